"""The front panel in a browser: what hands do to it, and what the instrument makes of that."""
import base64
import os
import shutil
import tempfile
import time
import unittest

import numpy
from selenium import webdriver
from selenium.webdriver.chrome.service import Service
from selenium.webdriver.common.action_chains import ActionChains
from selenium.webdriver.common.keys import Keys

from scope import InstrumentTest, busyness, indexed_picture, wait_until

START = (":CHANnel1:SCALe 1;OFFSet 0.5;:CHANnel2:DISPlay OFF;:TIMebase:SCALe 1E-4;POSition 2E-4;VERNier OFF;"
         ":ACQuire:TYPE NORMal;:MARKer:MODE OFF;:CHANnel3:DISPlay OFF;:RUN")
STATE = {"scale": ":CHANnel1:SCALe", "offset": ":CHANnel1:OFFSet", "fine": ":CHANnel1:VERNier",
         "channel 2": ":CHANnel2:DISPlay", "time": ":TIMebase:SCALe", "position": ":TIMebase:POSition",
         "mode": ":ACQuire:TYPE", "cursors": ":MARKer:MODE", "runs": ":OPERegister:CONDition"}


class Page(InstrumentTest):
    @classmethod
    def setUpClass(cls):
        profile = tempfile.mkdtemp(prefix="orvista-browser-")
        cls.addClassCleanup(shutil.rmtree, profile, ignore_errors=True)
        options = webdriver.ChromeOptions()
        options.binary_location = shutil.which("chromium")
        for option in ("headless", "disable-gpu", "disable-quic", "no-first-run", "disable-background-networking",
                       "disable-component-update", "disable-sync", f"user-data-dir={profile}"):
            options.add_argument("--" + option)
        if os.geteuid() == 0:
            options.add_argument("--no-sandbox")
        cls.browser = webdriver.Chrome(service=Service(shutil.which("chromedriver")), options=options)
        cls.addClassCleanup(cls.browser.quit)
        super().setUpClass()

    def open(self, width, height, is_phone=False):
        self.tell("Emulation.setDeviceMetricsOverride", width=width, height=height, deviceScaleFactor=1,
                  mobile=is_phone)
        self.tell("Emulation.setTouchEmulationEnabled", enabled=is_phone)
        wait_until(self.scope.has_page, 30, "the page's server")  # on a busy computer it comes later than the instrument
        self.browser.get(f"http://127.0.0.1:{self.scope.port(5850)}")
        wait_until(lambda: self.run_script("return document.querySelector('.connected .lit') !== null"), 30, "the page")
        self.slowness = busyness()  # of hands, and of what the page takes for a long press
        self.run_script("""
            const [slowness, timer] = [arguments[0], setTimeout];
            window.setTimeout = (act, time, ...rest) => timer(act, slowness * time, ...rest);""", self.slowness)

    def tell(self, command, **parameters):
        return self.browser.execute_cdp_cmd(command, parameters)

    def run_script(self, script, *arguments):
        return self.browser.execute_script(script, *arguments)

    # --- Hands

    def place(self, what, right=0, down=0):
        """The middle of what has this token, or of what else a selector names."""
        selector = f"[data-token={what}]" if "_" in what else what
        x, y = self.run_script("""
            const target = document.querySelector(arguments[0]);
            target.scrollIntoView({block: "center"});
            const area = target.getBoundingClientRect();
            return [area.x + area.width / 2, area.y + area.height / 2];""", selector)
        return x + right, y + down

    def on_screen(self, x, y):
        left, top, width = self.run_script("""
            const area = document.querySelector("#screen canvas").getBoundingClientRect();
            return [area.x, area.y, area.width];""")
        return left + x * width / 800, top + y * width / 800

    def mouse(self, *way, seconds=0):
        """Presses at the first place, and lets go at the last one after so long."""
        events = [("mousePressed", way[0]), *[("mouseMoved", place) for place in way[1:]], ("mouseReleased", way[-1])]
        for kind, (x, y) in events:
            time.sleep(seconds * self.slowness if kind == "mouseReleased" else 0)
            self.tell("Input.dispatchMouseEvent", type=kind, x=x, y=y, button="left", buttons=1, clickCount=1)

    def finger(self, *way):
        """It rests before it lifts, so that the page doesn't go on scrolling."""
        for n, (x, y) in enumerate([*way, way[-1]] if len(way) > 1 else way):
            time.sleep(0.1 if n == len(way) else 0)
            self.tell("Input.dispatchTouchEvent", type="touchMove" if n else "touchStart", touchPoints=[{"x": x, "y": y}])
        self.tell("Input.dispatchTouchEvent", type="touchEnd", touchPoints=[])

    def wheel(self, place, right=0, down=0, times=1):
        for _ in range(times):
            self.tell("Input.dispatchMouseEvent", type="mouseWheel", x=place[0], y=place[1], deltaX=right, deltaY=down)

    def focus(self, token):
        self.run_script("document.querySelector(arguments[0]).focus()", f"[data-token={token}]")

    def type(self, *keys):
        ActionChains(self.browser, duration=0).send_keys(*keys).perform()

    def type_with(self, modifier, key):
        ActionChains(self.browser, duration=0).key_down(modifier).send_keys(key).key_up(modifier).perform()

    # --- What comes of it

    def state(self):
        values = self.scpi.ask(";".join(query + "?" for query in STATE.values())).split(";")
        found = dict(zip(STATE, values))
        return {**found, "runs": bool(int(found["runs"]) & 8)}

    def begin(self):
        self.scpi.ask(START + ";*OPC?")
        return self.state()

    def await_gestures(self):
        """Until a key that the page presses after them has acted."""
        self.run_script("document.querySelector('[data-token=HK_CH3MODE]').click()")
        wait_until(lambda: self.scpi.ask(":CHANnel3:DISPlay?") == "1", what="the next key")

    def check(self, gestures):
        """Each with the settings that it changes, and no others."""
        for what, gesture, changes in gestures:
            with self.subTest(what):
                before = self.begin()
                gesture()
                self.await_gestures()
                self.assertEqual({**before, **changes}, self.state())

    def test_mouse_and_keyboard(self):
        self.open(1280, 800)
        place, scale, position = self.place, "PK_CH1VOLT", "PK_CH1POS"
        channel_2 = {"channel 2": "1"}
        one_step, two_steps = {"scale": "5.0E-01", "offset": "2.5E-01"}, {"scale": "2.0E-01", "offset": "1.0E-01"}
        averaging = 80, 394  # its line in the list of modes, on the instrument's own screen
        self.check([
            ("a little on a trackpad", lambda: self.wheel(place(scale), down=-3, times=12), {}),
            ("sideways on a trackpad", lambda: self.wheel(place(scale), right=30, times=12), {}),
            ("farther on a trackpad", lambda: self.wheel(place(scale), down=-10, times=10), two_steps),
            ("a notch of the wheel", lambda: self.wheel(place(scale), down=-120), one_step),
            ("dragged knob", lambda: self.mouse(place(scale), place(scale, 15), place(scale, 26)), two_steps),
            ("click beside a knob", lambda: self.mouse(place(".of-channel1 span")), {}),
            ("click on an arrow", lambda: self.mouse(place(".of-channel1 .turn:last-of-type")), one_step),
            ("arrow that is let go before it repeats",
             lambda: (self.run_script("window.setInterval = () => 0"),
                      self.mouse(place(".of-channel1 .turn:last-of-type"), seconds=0.6)), one_step),
            ("click on a knob", lambda: self.mouse(place(position)), {"offset": "0.0E+00"}),
            ("click on a key", lambda: self.mouse(place("HK_CH2MODE")), channel_2),
            ("changed mind", lambda: self.mouse(place("HK_DFLT_SETUP"), place("HK_SINGLE"), place("h2")), {}),
            ("held key", lambda: self.mouse(place("HK_CH2MODE"), seconds=1.5), {}),
            ("letter", lambda: self.type("r"), {"runs": False}),
            ("capital letter after a click on a heading", lambda: (self.mouse(place("h2")), self.type("R")),
             {"runs": False}),
            ("softkey and arrow key in a list", lambda: self.type("q", Keys.F1, Keys.ARROW_DOWN), {"mode": "PEAK"}),
            ("line of a list", lambda: (self.type("q", Keys.F1), self.mouse(self.on_screen(*averaging))), {"mode": "AVER"}),
            ("Enter on a key", lambda: (self.focus("HK_CH2MODE"), self.type(Keys.ENTER)), channel_2),
            ("Space on the key after it", lambda: (self.focus("HK_CH1MODE"), self.type(Keys.TAB, " ")), channel_2),
            ("arrow key and Enter on a knob",
             lambda: (self.focus(scale), self.type(Keys.ARROW_UP, Keys.ENTER)), {**one_step, "fine": "1"}),
        ])

    def test_the_browser_keeps_its_shortcuts(self):
        self.open(1280, 800)
        before = self.begin()
        self.run_script("""window.taken = [];
            window.addEventListener("keydown", (event) => event.defaultPrevented && taken.push(event.key));""")
        for key in "r-a2cs0lf":
            self.type_with(Keys.CONTROL, key)
        self.type_with(Keys.ALT, "r")
        self.type(Keys.F5, Keys.F11, Keys.F12, Keys.TAB, "?")
        self.await_gestures()
        self.assertEqual(self.run_script("return taken"), ["?"])
        self.assertTrue(self.run_script("""
            const menu = new MouseEvent("contextmenu", {bubbles: true, cancelable: true});
            return document.querySelector("#screen canvas").dispatchEvent(menu);"""), "the picture has no menu")
        self.assertEqual(self.state(), before)

    def test_fingers(self):
        self.open(390, 844, is_phone=True)
        place, scale = self.place, "PK_CH1VOLT"

        def swipe_up(what):
            x, y = place(what)
            self.finger(*[(x, y - way) for way in range(0, 200, 20)])

        self.check([
            ("tap on a key", lambda: self.finger(place("HK_CH2MODE")), {"channel 2": "1"}),
            ("swipe that begins on a key", lambda: swipe_up("HK_DFLT_SETUP"), {}),
            ("swipe that begins on a knob", lambda: swipe_up(scale), {}),
            ("knob turned by a finger", lambda: self.finger(*[place(scale, way) for way in range(0, 30, 5)]),
             {"scale": "2.0E-01", "offset": "1.0E-01"}),
        ])
        self.run_script("scrollTo(0, 0)")
        swipe_up("HK_DFLT_SETUP")
        wait_until(lambda: self.run_script("return scrollY") > 50, what="the page to scroll")

    def test_everything_has_a_name_and_tells_what_it_does(self):
        self.open(1280, 800)
        wait_until(lambda: self.run_script("return document.querySelector('[title^=Single]') !== null"), what="help")
        nodes = self.tell("Accessibility.getFullAXTree")["nodes"]
        found = [(node["role"]["value"], node["name"]["value"]) for node in nodes
                 if not node["ignored"] and node["role"]["value"] in ("button", "slider")]
        self.assertIn(("slider", "Channel 1 Scale"), found)
        self.assertGreater(len(found), 50)
        self.assertEqual(len(found), len(set(found)))
        self.assertNotIn("", [name for _, name in found])

    def test_the_screen_is_that_of_the_instrument(self):
        self.open(1280, 800)
        self.scpi.ask(":HARDcopy:INKSaver OFF;:STOP;*OPC?")

        def is_same():
            pixels = base64.b64decode(self.run_script("""
                const canvas = document.querySelector("#screen canvas");
                const bytes = canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height).data;
                let text = "";
                for (let n = 0; n < bytes.length; n += 4096) text += String.fromCharCode(...bytes.subarray(n, n + 4096));
                return btoa(text);"""))
            shown = numpy.frombuffer(pixels, numpy.uint8).reshape(480, 800, 4)
            return (shown[..., :3] == indexed_picture(self.scpi)).all()

        wait_until(is_same, what="the same picture")


if __name__ == "__main__":
    unittest.main(verbosity=2)

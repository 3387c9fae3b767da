"""The screen as viewers see it: over VNC, and in browsers."""
import contextlib
import pathlib
import re
import socket
import struct
import threading
import unittest
import urllib.request

import numpy

from scope import Instrument, indexed_picture, wait_until

WIDTH, HEIGHT = 800, 480
TOKENS = re.findall(r"\((\w+)\)", (pathlib.Path(__file__).parents[2] / "registers/front_panel_tokens.inc")
                    .read_text().partition("TOKEN")[2])
LEFT_BUTTON, WHEEL_DOWN = 1, 16
CONTROL = 0xFFE3


class Viewer:
    """A plain VNC viewer that takes pixels as they are."""

    def __init__(self, scope):
        self.socket = socket.create_connection(("127.0.0.1", scope.port(5900)), 10)
        self.stream = self.socket.makefile("rb")
        self.pixels = numpy.zeros((HEIGHT, WIDTH, 4), numpy.uint8)
        assert self.stream.read(12) == b"RFB 003.008\n"
        self.socket.sendall(b"RFB 003.008\n")
        self.stream.read(self.stream.read(1)[0])
        self.socket.sendall(b"\1\1")  # no password, shared
        result, width, height, length = struct.unpack(">IHH16xI", self.stream.read(28))
        assert (result, width, height) == (0, WIDTH, HEIGHT)
        self.title = self.stream.read(length).decode()
        self.socket.sendall(struct.pack(">BxHi", 2, 1, 0))

    def request(self, only_changes=True):
        self.socket.sendall(struct.pack(">BBHHHH", 3, only_changes, 0, 0, WIDTH, HEIGHT))

    def receive(self):
        for _ in range(struct.unpack(">2xH", self.stream.read(4))[0]):
            x, y, width, height, _ = struct.unpack(">HHHHi", self.stream.read(12))
            data = self.stream.read(width * height * 4)
            self.pixels[y:y + height, x:x + width] = numpy.frombuffer(data, numpy.uint8).reshape(height, width, 4)

    def update(self, only_changes=True):
        self.request(only_changes)
        self.receive()

    def key(self, symbol, is_down):
        self.socket.sendall(struct.pack(">BBxxI", 4, is_down, symbol))

    def type(self, text):
        for character in text:
            self.key(ord(character), True)
            self.key(ord(character), False)

    def command(self, number, first, second=0):
        """To the panel, as the keys and knobs of the page send it."""
        self.socket.sendall(struct.pack(">BBxxI", 4, 1, 0x11000000 | number << 16 | first << 8 | second))

    def click(self, x, y, button=LEFT_BUTTON):
        for buttons in (button, 0):
            self.socket.sendall(struct.pack(">BBHH", 5, buttons, x, y))

    def close(self):
        self.stream.close()
        self.socket.close()


def stays_connected(browser):
    try:
        while browser.recv(4096):
            pass
    except TimeoutError:
        return True
    except ConnectionError:
        pass
    return False


class Viewers(unittest.TestCase):
    def setUp(self):
        self.scope = Instrument()
        self.scpi = self.scope.scpi
        self.root = self.scope.root.stat()

    def tearDown(self):
        self.scope.stop()
        self.assertEqual(list(pathlib.Path("/dev/shm").glob(f"Vnc*-{self.root.st_dev}-{self.root.st_ino}")), [])

    def viewer(self):
        viewer = Viewer(self.scope)
        self.addCleanup(viewer.close)  # after the instrument has stopped
        return viewer

    def test_pictures_agree_while_a_viewer_polls(self):
        self.scpi.send(":HARDcopy:INKSaver OFF;:STOP")
        self.scpi.ask("*OPC?")
        viewer = self.viewer()
        ends = threading.Event()

        def poll():
            while not ends.is_set():
                viewer.update(only_changes=False)

        polling = threading.Thread(target=poll)
        polling.start()
        wait_until(lambda: (indexed_picture(self.scpi) == viewer.pixels[..., :3]).all(), what="the stopped screen")
        for _ in range(100):
            picture = indexed_picture(self.scpi)
            self.assertTrue((picture == viewer.pixels[..., :3]).all())
        ends.set()
        polling.join()

    def test_mouse_and_keyboard(self):
        viewer = self.viewer()
        self.assertIn(self.scpi.ask("*IDN?").split(",")[2], viewer.title)
        viewer.key(CONTROL, True)  # what is typed with it isn't for the instrument
        viewer.type("3")
        viewer.key(CONTROL, False)
        viewer.type("2")  # its key: switches on, and shows the channel's menu
        wait_until(lambda: self.scpi.ask(":CHANnel2:DISPlay?") == "1", what="the key")
        self.assertEqual(self.scpi.ask(":CHANnel3:DISPlay?"), "0")
        viewer.click(600, 460)  # Invert
        wait_until(lambda: self.scpi.ask(":CHANnel2:INVert?") == "1", what="the softkey")
        viewer.click(70, 460)  # Coupling, which the entry knob then turns
        viewer.click(300, 200, WHEEL_DOWN)
        wait_until(lambda: self.scpi.ask(":CHANnel2:COUPling?") == "AC", what="the wheel")

    def test_keys_and_knobs_do_the_same_from_everywhere(self):
        viewer = self.viewer()
        key, knob = TOKENS.index("HK_CH2MODE"), TOKENS.index("HKNB_TIMESDIV")

        def press_on_page():
            viewer.command(6, key)
            viewer.command(7, key)

        ways = {
            "board": (lambda: self.scope.board("key press CH2MODE"), lambda: self.scope.board("knob TIMESDIV +1")),
            "viewer": (lambda: viewer.type("2"), lambda: viewer.type(">")),
            "page": (press_on_page, lambda: viewer.command(10, knob, 1)),
            "remote": (lambda: self.scpi.send(f":SYSTem:PRODuction:KEY {key}"),
                       lambda: self.scpi.send(f":SYSTem:PRODuction:KNOB {knob},1")),
        }
        for name, (press, turn) in ways.items():
            with self.subTest(name):
                self.scpi.send("*RST")
                scale = self.scpi.number(":TIMebase:SCALe?")
                press()
                wait_until(lambda: self.scpi.ask(":CHANnel2:DISPlay?") == "1", what="the key")
                turn()
                wait_until(lambda: self.scpi.number(":TIMebase:SCALe?") == scale / 2, what="the knob")

    def test_one_that_hangs_disturbs_nobody(self):
        hanging = self.viewer()
        for _ in range(200):
            hanging.request(only_changes=False)
        silent = socket.create_connection(("127.0.0.1", self.scope.port(5900)))
        with contextlib.closing(silent):
            others = [self.viewer() for _ in range(3)]
            for viewer in others:
                viewer.update(only_changes=False)
            for _ in range(20):
                for viewer in others:
                    viewer.update()

    def test_browsers(self):
        address = f"127.0.0.1:{self.scope.port(5850)}"
        self.assertIn(f"http://{address}", self.scope.ready)
        with socket.socket() as browser:  # on a busy computer the page comes later
            wait_until(lambda: browser.connect_ex(("127.0.0.1", self.scope.port(5850))) == 0, what="the page")
        with urllib.request.urlopen(f"http://{address}") as page:
            self.assertIn(b"page.js", page.read())
        for port, origin, is_served in [(5850, f"http://{address}", True), (5850, "http://somewhere.else", False),
                                        (5900, f"http://{address}", False)]:
            with self.subTest(port=port, origin=origin), \
                    contextlib.closing(socket.create_connection(("127.0.0.1", self.scope.port(port)), 1)) as browser:
                browser.sendall((f"GET /vnc HTTP/1.1\r\nHost: {address}\r\nOrigin: {origin}\r\nUpgrade: websocket\r\n"
                                 "Connection: Upgrade\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Protocol: binary\r\n"
                                 "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n").encode())
                self.assertEqual(is_served, stays_connected(browser))


if __name__ == "__main__":
    unittest.main(verbosity=2)

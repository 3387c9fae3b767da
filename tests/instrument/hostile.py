"""What one client, page, disk or signal does or leaves undone, and what others notice of it."""
import contextlib
import os
import pathlib
import resource
import select
import signal
import socket
import struct
import subprocess
import threading
import time
import unittest

from scope import BIN, Instrument, InstrumentTest, free_offset, patiently, wait_until

LONGEST = 2  # seconds that others may wait for an answer


@contextlib.contextmanager
def others_are_served(test, scope):
    """During the block another program asks all the time, and gets its answers."""
    ends, waits, client = threading.Event(), [], scope.connect()

    def ask():
        while not ends.is_set():
            begin = time.monotonic()
            client.ask(":TIMebase:SCALe?")
            waits.append(time.monotonic() - begin)
            time.sleep(0.01)

    asking = threading.Thread(target=ask)
    asking.start()
    try:
        yield
    finally:
        ends.set()
        asking.join()
        client.close()
    test.assertLess(max(waits), patiently(LONGEST))


class Clients(InstrumentTest):
    def connect(self, port, timeout=10):
        client = socket.create_connection(("127.0.0.1", self.scope.port(port)), timeout)
        self.addCleanup(client.close)
        return client

    def test_forms_of_web_pages(self):
        form = (b"POST / HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Type: text/plain\r\n\r\n"
                b"a=\r\n:CHANnel1:SCALe 5\r\n:CHANnel1:SCALe 5\n")
        for port in 5024, 5025:
            for pieces in (form,), (form[:2], form[2:]):
                with self.subTest(port=port, pieces=len(pieces)):
                    browser = self.connect(port)
                    with contextlib.suppress(ConnectionError):
                        for piece in pieces:
                            browser.sendall(piece)
                            time.sleep(0.05)
                        while browser.recv(4096):
                            pass
                    self.assertEqual(self.scpi.number(":CHANnel1:SCALe?"), 1)

    def test_who_asks_and_does_not_read(self):
        self.scpi.send(":TIMebase:SCALe 1E-3;:DIGitize CHANnel1")
        self.scpi.ask("*OPC?")
        lazy = self.connect(5025)
        lazy.sendall(b":WAVeform:POINts:MODE RAW;:WAVeform:POINts MAXimum;:WAVeform:FORMat ASCii\n")
        with others_are_served(self, self.scope):
            lazy.sendall(b":WAVeform:DATA?" + b";DATA?" * 30 + b"\n")
            for _ in range(25):
                lazy.recv(1)
                time.sleep(0.2)

    def test_pipe_as_log(self):
        pipe = self.scope.root / "usb" / "pipe.txt"
        os.mkfifo(pipe)
        self.addCleanup(pipe.unlink)
        with others_are_served(self, self.scope):
            self.scpi.send(':SYSTem:DEBug:FNAMe "pipe";DESTination FILE;:SYSTem:DEBug ON')
            wait_until(lambda: self.scpi.ask(":SYSTem:DEBug:STATe?") == "0", what="the log's end")
        self.assertEqual(len(self.scpi.errors()), 1)

    def test_register_beyond_the_memory(self):
        poke = '<Req><Grp>PEEKPOKE</Grp><Fn>POKE</Fn><P N="NAME">cx_pix_mid_spbM_main_cur</P><P N="VALUE">{}</P></Req>'
        self.scpi.send(f":DEBug:COMMand '{poke.format(0xffffffff)}';:RUN")
        with others_are_served(self, self.scope):
            time.sleep(1)
        self.scpi.ask("*RST;*OPC?")

    def test_block_without_memory_for_it(self):
        client = self.scope.connect()
        self.addCleanup(client.close)
        client.ask("*OPC?")
        status = pathlib.Path(f"/proc/{self.scope.program.pid}/status").read_text()
        used = int(status.split("VmSize:")[1].split()[0]) * 1024
        before = resource.prlimit(self.scope.program.pid, resource.RLIMIT_AS, (used + (40 << 20), -1))
        size = 60_000_000
        client.socket.sendall(b":SYSTem:SETup #8%08d" % size + bytes(size) + b"\n")
        self.assertIn("-321", client.ask(":SYSTem:ERRor?"))
        resource.prlimit(self.scope.program.pid, resource.RLIMIT_AS, before)
        self.assertEqual(client.errors(), [])

    def test_silent_clients(self):
        silent = [self.connect(port) for port in 16 * [5900] + 32 * [5026]]
        time.sleep(1)

        def is_greeted():
            with socket.create_connection(("127.0.0.1", self.scope.port(5900)), 5) as viewer:
                with contextlib.suppress(ConnectionError):
                    return viewer.recv(12) == b"RFB 003.008\n"

        def is_served():
            call = struct.pack(">11I", 1 << 31 | 40, 1, 0, 2, 0x0607AF, 1, 0, 0, 0, 0, 0)  # VXI-11, nothing to do
            with socket.create_connection(("127.0.0.1", self.scope.port(5026)), 5) as program:
                with contextlib.suppress(ConnectionError):
                    program.sendall(call)
                    return program.recv(100) != b""

        self.assertFalse(is_greeted() or is_served())
        wait_until(is_greeted, 12, "a seat")
        wait_until(is_served, 3, "a place")
        self.assertEqual(len(silent), 48)

    def test_who_waits_for_a_trigger(self):
        self.scope.board("input ch1 square freq=5000 vpp=2")
        other = self.scope.connect()
        self.addCleanup(other.close)
        force = [lambda: other.send(":TRIGger:FORCe"), lambda: self.scope.board("key press FORCE_TRIG")]
        level = [lambda: other.send(":TRIGger:LEVel 0"), lambda: self.scope.board("knob TRIG_LEVEL -20")]
        stop = [lambda: other.send(":STOP"), lambda: self.scope.board("key press RUN_STOP")]
        for what, ways, frequency in ("force", force, 5000), ("level", level, 5000), ("stop", stop, 9.9e37):
            for way, act in enumerate(ways):
                with self.subTest(what, way=way):
                    self.scpi.ask("*RST;:TRIGger:SWEep NORMal;:CHANnel1:SCALe 0.5;:TRIGger:LEVel 1.2;*OPC?")
                    self.scpi.send(":MEASure:FREQuency? CHANnel1")
                    with others_are_served(self, self.scope):
                        time.sleep(0.3)
                        act()
                        while not select.select([self.scpi.socket], [], [], 3)[0]:  # it came before the program waited
                            act()
                        self.assertAlmostEqual(float(self.scpi.stream.readline()), frequency, delta=5)

    def test_whatever_wants_a_trigger(self):
        other = self.scope.connect()
        self.addCleanup(other.close)
        for command in ":WGEN:ARBitrary:STORe CHANnel1", ":POWer:HARMonics:APPLy", ":DIGitize":
            self.scpi.ask("*RST;:TRIGger:SWEep NORMal;:TRIGger:SOURce EXTernal;:TIMebase:SCALe 1;:RUN;*OPC?")
            with self.subTest(command), others_are_served(self, self.scope):
                self.scpi.send(command + ";*OPC?")
                self.assertFalse(select.select([self.scpi.socket], [], [], 0.3)[0])
                other.send(":STOP")
                self.assertEqual(self.scpi.stream.readline(), b"1\n")
            self.scpi.errors()

    def test_record_beside_a_busy_program(self):
        busy, ends = self.scope.connect(), threading.Event()
        self.addCleanup(busy.close)
        self.scpi.ask("*RST;:TIMebase:SCALe 0.05;*OPC?")

        def change():
            while not ends.is_set():
                busy.ask(":CHANnel1:SCALe 0.4;SCALe 0.5;*OPC?")

        changing = threading.Thread(target=change)
        changing.start()
        try:
            self.assertEqual(self.scpi.ask(":DIGitize;*OPC?"), "1")
        finally:
            ends.set()
            changing.join()

    # --- The page

    def ask_page(self, request, timeout=10):
        with socket.create_connection(("127.0.0.1", self.scope.port(5850)), timeout) as browser:
            browser.sendall(request.replace("\n", "\r\n").encode() + b"\r\n\r\n")
            with contextlib.suppress(TimeoutError):
                answer = b""
                while part := browser.recv(65536):
                    answer += part
            return answer.decode("latin1")

    def test_page_gives_only_itself(self):
        self.assertIn("frame-ancestors 'self'", self.ask_page("GET / HTTP/1.0"))
        self.assertIn(" 200 ", self.ask_page("GET /novnc/core/rfb.js HTTP/1.0")[:20])
        for path in "/bridge.py", "/novnc/vnc.html", "/novnc/", "/../Ostrel":
            self.assertIn(" 404 ", self.ask_page(f"GET {path} HTTP/1.0")[:20], path)
        own, port = "127.0.0.1", self.scope.port(5850)
        for name, is_served in (own, True), ("localhost", True), ("scope.example.com", False):
            answer = self.ask_page(f"GET /vnc HTTP/1.1\nHost: {name}:{port}\nOrigin: http://{name}:{port}\n"
                                   "Upgrade: websocket\nConnection: Upgrade\nSec-WebSocket-Version: 13\n"
                                   "Sec-WebSocket-Protocol: binary\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==", 0.5)
            self.assertEqual(" 101 " in answer[:20], is_served, name)

    def test_half_requests(self):
        for _ in range(300):
            self.connect(5850).sendall(b"GET / HT")
        begin = time.monotonic()
        self.assertIn("page.js", self.ask_page("GET / HTTP/1.0"))
        self.assertLess(time.monotonic() - begin, patiently(LONGEST))
        self.assertNotIn("Traceback", self.scope.console())


class Computer(unittest.TestCase):
    def test_slow_disk(self):
        scope = Instrument(environment={"LD_PRELOAD": str(BIN / "slow_disk.so")})
        self.addCleanup(scope.stop)
        brake = scope.root / "slow"  # as long as it is there, each file takes 2.5 s
        brake.touch()
        for command in "*SAV 3", ':SAVE:IMAGe "slow.png"', ':SAVE:WAVeform "slow.csv"':
            with self.subTest(command), others_are_served(self, scope):
                scope.scpi.ask(command + ";*OPC?")
        with others_are_served(self, scope):
            scope.scpi.ask("*RST;*OPC?")
            time.sleep(7)  # it keeps its state, and the one before
        brake.unlink()
        self.assertEqual(scope.scpi.errors(), [])

    def test_every_end_comes(self):
        scope = Instrument()
        sweep = scope.connect()
        sweep.send(":MTESt:TSEQuence:FSWeep")
        wait_until(lambda: scope.scpi.ask(":FUNCtion:OPERation?") == "MLOG", what="the sweep")
        sweep.send(":TRIGger:SWEep NORMal;:TRIGger:SOURce EXTernal")
        time.sleep(0.5)
        begin = time.monotonic()
        scope.scpi.send(":SYSTem:INTernal:REBoot")
        self.assertIn("ready", scope.program.stdout.readline())
        self.assertLess(time.monotonic() - begin, patiently(6))
        waiting = scope.connect()
        waiting.send("*RST;:TRIGger:SWEep NORMal;:TRIGger:SOURce EXTernal;:WGEN:ARBitrary:STORe CHANnel1")
        time.sleep(0.5)
        begin = time.monotonic()
        scope.stop()
        self.assertLess(time.monotonic() - begin, patiently(4))
        for client in sweep, waiting:
            client.close()

    def test_end_of_a_restart(self):
        """Who ends it while it restarts doesn't find it again."""
        scope = Instrument()
        scope.scpi.ask(":SYSTem:INTernal:REBoot")  # until it hangs up
        scope.program.terminate()
        scope.program.wait(30)

    def test_few_open_files(self):
        """It starts or says why not, and doesn't hang."""
        programs = {}
        for limit in 8, 16, 24, 32, 48:
            programs[limit] = subprocess.Popen(
                [BIN / "Ostrel", "--root", Instrument.new_root(), "--port-offset", str(free_offset())], text=True,
                stdout=subprocess.PIPE, stderr=subprocess.STDOUT,
                preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_NOFILE, (limit, limit)))
        for limit, program in programs.items():
            with self.subTest(limit):
                said = program.stdout.readline()
                program.send_signal(signal.SIGTERM)
                said += program.communicate(timeout=15)[0]
                self.assertGreater(len(said.strip()), 10)


if __name__ == "__main__":
    unittest.main(verbosity=2)

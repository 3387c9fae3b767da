"""A whole instrument: the real program on a root and on ports of its own."""
import os
import pathlib
import random
import re
import shutil
import signal
import socket
import subprocess
import tempfile
import time
import unittest

import numpy

BIN = pathlib.Path(os.environ.get("ORVISTA_BIN", "build/release/bin")).resolve()
PATIENCE = 3 if BIN.parent.name in ("asan", "tsan") else 1  # sanitizers take their time


def busyness():
    """How many programs share each processor now."""
    return max(1, os.getloadavg()[0] / os.cpu_count())


def patiently(seconds):
    """What takes that long where nobody else computes."""
    return seconds * PATIENCE * busyness()


# How much slower the board's clock runs where what happens once mustn't be missed (`clock speed=...`). Not slower than
# that: the instrument waits for events by its own clock.
SLOWNESS = 5 if PATIENCE > 1 else min(5, busyness())

PORTS = (5024, 5025, 5026, 5810, 5850, 5900)


def free_offset():
    """Below the ports that the system gives to outgoing connections. No two of these share a port."""
    while True:
        offset = random.randrange(9000, 26000, 13)
        try:
            for port in PORTS:
                with socket.socket() as probe:
                    probe.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
                    probe.bind(("127.0.0.1", port + offset))
            return offset
        except OSError:
            continue


class Client:
    """A remote program on the instrument's socket."""

    def __init__(self, port, timeout=10):
        self.socket = socket.create_connection(("127.0.0.1", port), patiently(timeout))
        self.socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self.stream = self.socket.makefile("rb")

    def send(self, message):
        self.socket.sendall(message.encode() + b"\n")

    def ask(self, message):
        self.send(message)
        return self.stream.readline().decode().rstrip("\n")

    def number(self, message):
        return float(self.ask(message))

    def block(self, message):
        self.send(message)
        head = self.stream.read(2)
        assert head[:1] == b"#", head + self.stream.readline()
        data = self.stream.read(int(self.stream.read(int(head[1:]))))
        self.stream.readline()
        return data

    def errors(self):
        found = []
        while not re.match(r"[+-]?0,", answer := self.ask(":SYSTem:ERRor?")):
            found.append(answer)
        return found

    def close(self):
        self.stream.close()
        self.socket.close()


class Instrument:
    @staticmethod
    def new_root():
        return pathlib.Path(tempfile.mkdtemp(prefix="orvista-"))

    def __init__(self, board="", root=None, environment=None, options=("--trace",)):
        self.own_root = root is None
        self.root = pathlib.Path(root or self.new_root())
        self.environment = {**os.environ, **(environment or {})}
        self.options = options
        if board:
            (self.root / "board.conf").write_text(board)
        self.log = open(self.root / "console.txt", "ab")
        self.start()
        while not self.ready and "is in use. Choose others" in self.console()[-100:]:  # another test was faster
            self.program.wait()
            self.start()
        if not self.ready:
            raise AssertionError("the instrument didn't start: " + self.console()[-2000:])
        self.scpi = self.connect()

    def start(self):
        self.offset = free_offset()
        self.program = subprocess.Popen(
            [BIN / "Ostrel", "--root", self.root, "--port-offset", str(self.offset), *self.options],
            stdout=subprocess.PIPE, stderr=self.log, text=True, env=self.environment)
        self.ready = self.program.stdout.readline()

    def port(self, usual):
        return usual + self.offset

    def connect(self):
        return Client(self.port(5025))

    def board(self, *commands):
        """Commands to the board: signals, keys, knobs."""
        answers = []
        with socket.socket(socket.AF_UNIX) as line:
            line.connect(str(self.root / "board.sock"))
            stream = line.makefile("rw")
            for command in commands:
                stream.write(command + "\n")
                stream.flush()
                answers.append(stream.readline().rstrip("\n"))
                assert not answers[-1].startswith("error"), f"{command}: {answers[-1]}"
        return answers[-1]

    def has_page(self):
        with socket.socket() as visitor:
            return visitor.connect_ex(("127.0.0.1", self.port(5850))) == 0

    def console(self):
        return (self.root / "console.txt").read_text(errors="replace")

    def kill(self):
        """As a power failure does; the root stays."""
        self.program.kill()
        self.program.wait()
        self.scpi.close()
        self.program.stdout.close()
        self.log.close()

    def stop(self, how=signal.SIGTERM):
        """Ends it in order, and finds out whether it complained about anything."""
        self.scpi.close()
        self.program.send_signal(how)
        code = self.program.wait(patiently(30))
        self.program.stdout.close()
        self.log.close()
        told = [line for line in self.console().splitlines()
                if re.search(r"Sanitizer|runtime error|ERROR:|Expected 0x|HARDWARE ERROR", line)]
        assert code == 0 and not told, f"exit code {code}; {told[:5]}; see {self.root}/console.txt"
        if self.own_root:
            shutil.rmtree(self.root)


class InstrumentTest(unittest.TestCase):
    """Tests that share an instrument: each begins with the defaults, on its own connection, and leaves no errors."""

    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument()

    @classmethod
    def tearDownClass(cls):
        cls.scope.stop()

    def setUp(self):
        self.scpi = self.scope.connect()
        self.addCleanup(self.scpi.close)
        self.scpi.ask("*RST;*CLS;*OPC?")  # while settings are recalled the panel takes no key

    def tearDown(self):
        self.assertEqual(self.scpi.errors(), [])

    def soon(self, check, seconds=5):
        """The next records make it true."""
        end = time.monotonic() + patiently(seconds)
        while True:
            try:
                return check()
            except self.failureException:
                if time.monotonic() > end:
                    raise

    def is_running(self):
        return int(self.scpi.ask(":OPERegister:CONDition?")) & 8 != 0


def wait_until(condition, seconds=10, what="that"):
    seconds = patiently(seconds)
    end = time.monotonic() + seconds
    while not condition():
        assert time.monotonic() < end, f"waited {seconds:.0f} s in vain for {what}"
        time.sleep(0.05)


def seconds(text):
    """Of a time as people read it: "-1.5ms"."""
    number, unit = re.fullmatch(r"([-+.\d]+)(\w+)", text).groups()
    return float(number) * {"s": 1, "ms": 1e-3, "us": 1e-6, "ns": 1e-9, "ps": 1e-12}[unit]


def waveform(client, source, points=None):
    """Times and volts of a source, as a program downloads them."""
    client.send(f":WAVeform:SOURce {source};:WAVeform:FORMat WORD;:WAVeform:BYTeorder LSBFirst")
    if points:
        client.send(f":WAVeform:POINts:MODE RAW;:WAVeform:POINts {points}")
    head = [float(field) for field in client.ask(":WAVeform:PREamble?").split(",")]
    x_increment, x_origin, x_reference, y_increment, y_origin, y_reference = head[4:10]
    codes = numpy.frombuffer(client.block(":WAVeform:DATA?"), "<u2").astype(float)
    index = numpy.arange(len(codes))
    assert len(codes) == int(head[2]), (len(codes), head)
    return ((index - x_reference) * x_increment + x_origin,
            (codes - y_reference) * y_increment + y_origin)


def picture(client):
    """The screen as rows of red, green and blue."""
    client.send(":HARDcopy:INKSaver OFF")
    data = client.block(":DISPlay:DATA? BMP,COLor")
    width, height, bits = (int.from_bytes(data[at:at + size], "little") for at, size in ((18, 4), (22, 4), (28, 2)))
    assert bits == 24, bits
    start = int.from_bytes(data[10:14], "little")
    rows = numpy.frombuffer(data, numpy.uint8, width * height * 3, start).reshape(height, width, 3)
    return rows[::-1, :, ::-1]


def indexed_picture(client):
    """The screen as an image file with 256 colours, decoded."""
    data = client.block(":PRINt? BMP8")
    colours = numpy.frombuffer(data, numpy.uint8, 1024, 54).reshape(256, 4)[:, 2::-1]
    return colours[numpy.frombuffer(data, numpy.uint8, 800 * 480, 1078).reshape(480, 800)[::-1]]

"""Setups of the older software: what the converter makes of them, and an instrument that recalls them as they lie."""
import pathlib
import struct
import subprocess
import tempfile
import unittest
from concurrent.futures import ThreadPoolExecutor
from xml.etree import ElementTree

from scope import BIN, Instrument

ON, OFF = '"on"', '"off"'
TRIGGER_MODE = 2, 0


def record(group, control, value):
    """A number is an enumeration's."""
    value = bytes([value]) if isinstance(value, int) else value
    return struct.pack(">BBH", group, control, len(value)) + value


def listed(group, control, *values):
    values = [bytes([value]) if isinstance(value, int) else value for value in values]
    return struct.pack(">BBHHH", group, control, 0, len(values), len(values[0])) + b"".join(b"\0\0" + v for v in values)


def real(value):
    return struct.pack(">d", value)


def text(value, size=16):
    return value.encode("latin-1").ljust(size, b"\0")


def pattern(width, bits):
    return struct.pack(">IBBBB", bits, 0, 0, width - 1, 0)


def wide_pattern(width, bits):
    return struct.pack(">IBBBBII", 0, 0, 1, width - 1, 0, bits & 0xFFFFFFFF, bits >> 32)


def old_setup(*records, end=b"\xff", size=0, marks=(1, 28, 42)):
    """`size`: filled up to it. The last byte makes the sum right."""
    body = b"".join(records) + end
    body = body.ljust(size - 9, b"\0")
    block = struct.pack(">HHHH", len(body) + 9, *marks) + body
    return block + bytes([-sum(block) % 256])


def with_header(block, version="1.0"):
    return f"40|scp|{version}|".encode().ljust(40, b".") + b"0123456789" + block


def convert(*arguments):
    done = subprocess.run([BIN / "Tabrix", *map(str, arguments)], capture_output=True, text=True, timeout=30)
    return done.returncode, done.stdout


class Converter(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = pathlib.Path(folder.name)

    def file(self, name, content):
        (self.folder / name).write_bytes(content)
        return self.folder / name

    def controls(self, content):
        """Type, name and value of each; a list's values by their positions."""
        path = self.file("old.scp", content)
        self.assertEqual(convert(path)[0], 0)
        setup = ElementTree.fromstring(path.read_bytes())
        self.assertEqual(setup.attrib, {"prod": "Orvista", "ver": "01.00.0000000000", "srver": "2.0"})
        self.assertEqual([part.tag for part in setup], ["command_section", "control_section"])
        found = []
        for control in setup[1]:
            values = {value.get("muxpos"): value.text for value in control.findall("val")}
            found.append((control.get("type"), control.findtext("name"),
                          values[None] if None in values else {int(at): value for at, value in values.items()}))
        return found

    def test_controls(self):
        four = lambda value: dict.fromkeys(range(4), value)
        decoding = lambda trigger, decoder: [record(*TRIGGER_MODE, trigger), record(16, 19, 1), record(16, 20, decoder)]
        decoded = lambda modes, states: [
            ("enum", "serialDecodeMasterState", ON), ("enum", "serialBusSel", '"serial1"'),
            ("enum", "serialDecodeMode", modes), ("enum", "serialDecodeState", states)]
        cases = [
            ("one of each type",
             [record(1, 2, real(2e-3)), record(2, 23, struct.pack(">h", -263)), record(5, 0, 1),
              record(5, 25, text("A<&>\"B")), record(16, 1, struct.pack(">i", 65536)),
              record(18, 6, bytes([192, 168, 0, 1]))],
             [("f64", "mainScale", "0.002"), ("i32", "tvLine", "-263"), ("enum", "chan3On", ON),
              ("str", "chan3Label", "A<&>\"B"), ("i32", "avgCount", "65536"), ("ui32", "ip", "-1062731775")]),
            ("in the order of the groups, whatever stands first",
             [record(11, 1, 5), record(9, 1, 255), record(0, 27, 2)],
             [("enum", "measWindow", '"auto"'), ("enum", "func2Op", '"none"'), ("enum", "func4Op", '"fft"')]),
            ("one value for four buses", [record(2, 60, 3), record(2, 78, real(1e-6)), record(2, 177, text("1X"))],
             [("enum", "i2cClkSrc", four('"ch4"')), ("f64", "spiTimeout", four("1e-06")), ("str", "i2sData", four("1X"))]),
            ("lists, one with a value that no longer exists",
             [listed(12, 36, real(10), real(20), real(12.5)), listed(12, 24, 0, 9, 1)],
             [("enum", "measDefThresholdType", {0: '"percent"', 2: '"absolute"'}),
              ("f64", "measDefThresholdPercentBot", {0: "10", 1: "20", 2: "12.5"})]),
            ("values that no longer exist, controls without a successor, a value that is too short",
             [record(1, 0, 77), record(13, 0, 6), record(0, 10, 1), record(0, 0, b"12345"), record(1, 2, b"\x40")], []),
            ("the zoomed display was a time mode", [record(1, 0, 2)],
             [("enum", "zoomMode", ON), ("enum", "timeMode", '"normal"')]),
            ("an edge's source is that of others", [record(2, 8, 29)],
             [("enum", name, '"b2"') for name in ("edgeSrc", "glitchSrc", "tvSrc", "nthEdgeSrc")]),
            ("a pattern with its edge",
             [record(*TRIGGER_MODE, 3), record(2, 27, pattern(4, 5)), record(2, 28, pattern(4, 3)), record(2, 29, 2),
              record(2, 30, 1), record(2, 32, 0), record(2, 33, pattern(4, 0)), record(2, 34, pattern(4, 0))],
             [("enum", "trigMode", '"pattern"'), ("str", "patnPattern", "10RX"), ("enum", "patnQual", '"entered"')]),
            ("a pattern with a time",
             [record(*TRIGGER_MODE, 8), record(2, 27, pattern(4, 0)), record(2, 28, pattern(4, 0)), record(2, 29, 32),
              record(2, 30, 1), record(2, 32, 1), record(2, 33, pattern(5, 9)), record(2, 34, pattern(5, 13))],
             [("enum", "trigMode", '"pattern"'), ("enum", "patnQual", '"gt"'), ("str", "patnPattern", "1X01X")]),
            ("patterns of buses; half a pattern is none",
             [record(2, 96, wide_pattern(40, 1 << 39 | 2)), record(2, 97, wide_pattern(40, 1 << 39 | 3)),
              record(2, 80, pattern(8, 255))],
             [("str", "canData", four("01" + "X" * 37 + "1"))]),
            ("digital channels and buses",
             [listed(7, 6, 0, 1), listed(7, 14, 0, 0), listed(7, 7, text("A"), text("B")), listed(7, 15, text("C")),
              listed(7, 31, 1, 0), listed(7, 34, 1), listed(7, 35, 0), listed(7, 38, text("Data"))],
             [("enum", "digitalBitState", {0: OFF, 1: ON, 2: OFF, 3: OFF}), ("enum", "digitalState", ON),
              ("str", "digitalBitLabel", {0: "A", 1: "B", 2: "C"}), ("enum", "digitalBus1State", ON),
              ("enum", "digitalBus2State", OFF), ("enum", "digitalBus2BitState", {0: ON, 1: OFF}),
              ("str", "digitalBus1Label", "Data")]),
            ("decoder without a serial trigger", decoding(1, 16),
             [("enum", "trigMode", '"edge"'), *decoded({0: '"uart"'}, {0: ON})]),
            ("trigger on another bus than the decoder", decoding(11, 6),
             [("enum", "trigMode", '"serial2"'), *decoded({0: '"i2c"', 1: '"can"'}, {0: ON, 1: OFF})]),
        ]
        for what, records, expected in cases:
            with self.subTest(what):
                self.assertEqual(self.controls(old_setup(*records)), expected)
        same = self.controls(old_setup(*decoding(6, 6)))
        self.assertEqual([value for _, name, value in same if name == "trigMode"], ['"serial2"', '"serial1"'])

    def test_files(self):
        rest = record(5, 0, 1)
        good = old_setup(rest)
        for what, content, taken in [
            ("without a header", good, True),
            ("with a header", with_header(good), True),
            ("with more behind it", good + b"more", True),
            ("of another version", with_header(good, "2.0"), False),
            ("nothing behind the header", with_header(b"")[:45], False),
            ("a wrong sum", good[:-1] + bytes([good[-1] ^ 1]), False),
            ("other marks", old_setup(rest, marks=(1, 28, 43)), False),
            ("another kind", old_setup(rest, marks=(2, 28, 42)), False),
            ("cut off", good[:-1], False),
            ("too large", old_setup(rest, size=5121), False),
            ("no records", old_setup(), False),
            ("no end", old_setup(rest, struct.pack(">BBH", 5, 12, 1), end=b""), False),
            ("a group that never was", old_setup(rest, record(19, 0, 1)), False),
            ("a control that never was", old_setup(rest, record(15, 7, 1)), False),
            ("a value longer than the block", old_setup(rest, struct.pack(">BBH", 5, 25, 9000)), False),
            ("a list longer than the block", old_setup(rest, struct.pack(">BBHHH", 7, 38, 0, 65535, 65535)), False),
            ("a text", b"Dear Sir or Madam", False),
            ("empty", b"", False),
        ]:
            with self.subTest(what):
                path = self.file("old.scp", content)
                code, told = convert(path)
                self.assertEqual(code, 0 if taken else 1)
                self.assertIn(f"{path}:  Conversion {'successful' if taken else 'failed'}.\n", told)
                self.assertEqual(path.read_bytes().startswith(b"<setup "), taken)
                self.assertTrue(taken or path.read_bytes() == content)
                self.assertEqual([entry.name for entry in self.folder.iterdir()], ["old.scp"])

    def test_arguments(self):
        good = old_setup(record(5, 0, 1))
        first, second, third = (self.file(name, content) for name, content in
                                [("a.scp", good), ("b.scp", b"?"), ("c.scp", good)])
        output = self.folder / "a.xml"
        code, told = convert(first, "-o", output, second, "-O", third, "-o")
        self.assertEqual(code, 2)
        self.assertEqual(told.split("\n\n\n")[1], f"{first} -> {output}: Conversion successful.\n"
                         f"{second}:  Conversion failed.\n{third}:  Conversion failed.\n")
        self.assertEqual((first.read_bytes(), third.read_bytes()), (good, good))
        self.assertIn(b'<name>chan3On</name>\r\n<val>"on"</val>\r\n', output.read_bytes())

        self.assertEqual(convert(first, "-o", self.folder / "missing" / "a.xml")[0], 1)
        self.assertEqual(convert(*[second] * 256)[0], 255)
        for arguments, end in [([], "Nothing to do.  Exiting...\n"), (["-V"], "Nothing to do.  Exiting...\n"),
                               ([first, "-Ver"], "\nv.20100623a\n"), ([first, "-Help"], "[-o outputfile2]...\n\n")]:
            code, told = convert(*arguments)
            self.assertEqual((code, told[-len(end):]), (0, end))
        self.assertEqual(first.read_bytes(), good)
        self.assertIn(f"\tOpening {second} now\n\tFile {second} is now open\n\tNo Header", convert("-v", second)[1])


SAVED = old_setup(
    record(1, 0, 0), record(1, 1, 1), record(1, 2, real(2e-5)), record(1, 3, real(1e-5)), record(1, 11, 1),
    record(*TRIGGER_MODE, 1), record(2, 8, 1), record(2, 9, 0),
    record(3, 0, 1), record(3, 2, real(10)), record(3, 9, real(0.5)), record(3, 10, real(0.25)), record(3, 13, 2),
    record(3, 25, text("CLOCK")),
    record(4, 0, 1), record(4, 2, real(1)), record(4, 9, real(0.2)), record(4, 10, real(-0.1)), record(4, 13, 1),
    record(4, 18, real(0.15)), record(4, 25, text("DATA")),
    record(16, 0, 2), record(16, 1, struct.pack(">i", 64)), record(17, 11, 1), size=2364)
ANSWERS = {
    ":TIMebase:SCALe?": 2e-5, ":TIMebase:POSition?": 1e-5,
    ":TRIGger:MODE?": "EDGE", ":TRIGger:EDGE:SOURce?": "CHAN2", ":TRIGger:EDGE:SLOPe?": "NEG",
    ":CHANnel1:PROBe?": 10, ":CHANnel1:SCALe?": 0.5, ":CHANnel1:OFFSet?": 0.25, ":CHANnel1:COUPling?": "AC",
    ":CHANnel1:LABel?": '"CLOCK"',
    ":CHANnel2:DISPlay?": "1", ":CHANnel2:PROBe?": 1, ":CHANnel2:SCALe?": 0.2, ":CHANnel2:OFFSet?": -0.1,
    ":CHANnel2:COUPling?": "DC", ":CHANnel2:LABel?": '"DATA"', ":TRIGger:EDGE:LEVel?": 0.15,
    ":ACQuire:TYPE?": "AVER", ":ACQuire:COUNt?": "64",
}


class Recall(unittest.TestCase):
    def check(self, scope):
        for query, expected in ANSWERS.items():
            with self.subTest(query):
                answer = scope.scpi.ask(query)
                self.assertEqual(answer if isinstance(expected, str) else float(answer), expected)

    def test_recall(self):
        scope = Instrument()
        (scope.root / "usb" / "old.scp").write_bytes(SAVED)
        scope.scpi.send('*RST;:RECall:SETup "old"')
        self.assertEqual(scope.scpi.errors(), [])
        self.check(scope)
        self.assertNotIn("Tabrix", scope.console())
        self.assertEqual((scope.root / "usb" / "old.scp").read_bytes(), SAVED)

        # Each program gets its own one.
        (scope.root / "usb" / "time.scp").write_bytes(old_setup(record(1, 2, real(2e-3))))
        (scope.root / "usb" / "level.scp").write_bytes(old_setup(record(3, 9, real(0.2))))

        def recall(client, name, setting):
            return {client.number(f':{setting} 1;:RECall:SETup "{name}";:{setting}?') for _ in range(20)}

        other = scope.connect()
        self.addCleanup(other.close)
        with ThreadPoolExecutor() as programs:
            time = programs.submit(recall, other, "time", "TIMebase:SCALe")
            self.assertEqual(recall(scope.scpi, "level", "CHANnel1:SCALe"), {0.2})
            self.assertEqual(time.result(), {2e-3})

        # An instrument that got the new software finds its last settings.
        scope.kill()
        last = scope.root / "Corvane Flash" / "config" / "setup.scp"
        self.assertTrue(last.exists())
        last.write_bytes(with_header(SAVED))
        scope = Instrument(root=scope.root)
        scope.own_root = True
        self.check(scope)
        scope.stop()


if __name__ == "__main__":
    unittest.main(verbosity=2)

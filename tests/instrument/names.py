"""Names that a person writes at the panel: what programs read of them, and what stays."""
import time
import unittest

from scope import PATIENCE, Instrument, wait_until
from viewers import TOKENS, Viewer


SOFTKEYS = [chr(0xFFBE + n) for n in range(6)]  # F1 to F6
DELETE = chr(0xFFFF)


class Names(unittest.TestCase):
    def setUp(self):
        self.scope = Instrument()
        self.scpi = self.scope.scpi
        self.viewer = Viewer(self.scope)

    def tearDown(self):
        self.assertEqual(self.scpi.errors(), [])
        self.scope.stop()
        self.viewer.close()

    def becomes(self, query, value):
        wait_until(lambda: self.scpi.ask(query) == value, what=f"{query} {value}")

    def test_labels(self):
        running = self.scpi.ask(":OPERegister:CONDition?")
        self.viewer.type("l" + DELETE * 6 + "data r\x031\r")  # no letter of these is the shortcut that it is elsewhere
        self.becomes(":CHANnel1:LABel?", '"DATA R1"')
        self.assertEqual(self.scpi.ask(":DISPlay:LABel?"), "1")
        self.assertEqual(self.scpi.ask(":OPERegister:CONDition?"), running)
        self.scpi.send(":CHANnel2:DISPlay ON")
        self.viewer.command(10, TOKENS.index("HKNB_ENTRY"), 1)  # the next channel gets the next name
        self.viewer.type(SOFTKEYS[4])
        self.becomes(":CHANnel2:LABel?", '"DATA R2"')
        self.viewer.type("a" * (1000 // PATIENCE) + "\r")
        self.becomes(":CHANnel2:LABel?", '"AAAAAAAAAA"')
        wait_until(lambda: self.scpi.block(":DISPlay:LABList?").endswith(b"\nDATA R1\nAAAAAAAAAA\n"), what="the names")

    def test_factory_default_has_the_usual_names(self):
        self.scpi.send(":DISPlay:LABList #15MINE\n")
        self.assertIn(b"MINE", self.scpi.block(":DISPlay:LABList?"))

        def has_usual_names():
            for key in "DFLT_SETUP", "SOFTKEY3", "SOFTKEY1":
                self.scope.board("key press " + key)
                time.sleep(0.4)
            return self.scpi.block(":DISPlay:LABList?").endswith(b"\nWR_\n")

        wait_until(has_usual_names, what="the usual names")  # the keys rest while settings come

    def test_file_name(self):
        (self.scope.root / "usb").mkdir(exist_ok=True)
        self.viewer.type("v" + SOFTKEYS[0] + SOFTKEYS[4] + "bench_7\r")
        wait_until((self.scope.root / "usb" / "bench_7.scp").exists, what="the saved setup")

    def test_annotation(self):
        self.viewer.type("u" + SOFTKEYS[5] + SOFTKEYS[1] + "Rev 2\rok?" + SOFTKEYS[5])
        self.becomes(":DISPlay:ANNotation?", "1")
        self.scpi.send(":DISPlay:ANNotation:TEXT?")
        self.assertEqual(self.scpi.stream.read(12), b'"Rev 2\rok?"\n')

    def test_digits(self):
        """The knob goes through the values that a digit can have: the highest one of 11 bits ends at 7."""
        def turn(steps):
            for _ in range(abs(steps)):
                self.viewer.command(10, TOKENS.index("HKNB_ENTRY"), 1 if steps > 0 else 2)

        self.scpi.send(':SBUS1:MODE CAN;:TRIGger:MODE SBUS1;:SBUS1:CAN:TRIGger ID;TRIGger:PATTern:ID "0x123"')
        self.assertEqual(self.scpi.ask("*OPC?"), "1")
        self.viewer.type("t" + SOFTKEYS[1] + SOFTKEYS[3] + SOFTKEYS[1])
        turn(-2)
        self.viewer.type(SOFTKEYS[2])
        turn(-20)
        self.becomes(":SBUS1:CAN:TRIGger:PATTern:ID?", '"' + 18 * "0" + "11100100011" + '"')
        self.viewer.type(SOFTKEYS[3])
        self.becomes(":SBUS1:CAN:TRIGger:PATTern:ID?", '"1' + "0111" * 7 + '"')

        self.scpi.send(":SBUS1:MODE I2S;:SBUS1:I2S:TWIDth 32;RWIDth 32;:SBUS1:I2S:TRIGger EQUal")
        self.assertEqual(self.scpi.ask("*OPC?"), "1")
        self.viewer.type("t" + SOFTKEYS[1] + SOFTKEYS[2] + SOFTKEYS[2])
        self.scpi.send(':SBUS1:I2S:TRIGger:PATTern:DATA "-2147483647"')
        self.assertEqual(self.scpi.ask("*OPC?"), "1")
        turn(-3)
        self.becomes(":SBUS1:I2S:TRIGger:PATTern:DATA?", '"-2147483648"')


if __name__ == "__main__":
    unittest.main()

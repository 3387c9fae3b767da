"""Files that a person opens at the panel."""
import time
import unittest

from scope import Instrument, wait_until
from viewers import TOKENS, Viewer

SOFTKEYS = [chr(0xFFBE + n) for n in range(6)]  # F1 to F6


class Explorer(unittest.TestCase):
    def setUp(self):
        self.scope = Instrument()
        self.scpi = self.scope.scpi
        self.viewer = Viewer(self.scope)
        self.usb = self.scope.root / "usb"

    def tearDown(self):
        self.scope.stop()
        self.viewer.close()

    def becomes(self, query, value):
        wait_until(lambda: self.scpi.ask(query) == value, what=f"{query} {value}")

    def test_command_file_and_deletion(self):
        """All lines run beside other programs; a line that waits leaves Run/Stop alive."""
        (self.usb / "bench.gpb").write_text(":CHANnel1:SCALe 0.2\r\n\r\n:NOTHing 1\n:STOP;:TRIGger:SWEep NORMal\n"
                                            ":TRIGger:SOURce CHANnel3;LEVel 0.7\n:DIGitize CHANnel1\n:CHANnel1:LABel 'RAN'\n")
        self.viewer.type("u" + SOFTKEYS[1])
        self.viewer.command(10, TOKENS.index("HKNB_ENTRY"), 1)
        self.viewer.type(SOFTKEYS[1])
        self.becomes(":TRIGger:LEVel?", "7.0E-01")
        self.assertEqual(self.scpi.ask(":CHANnel1:SCALe?"), "2.0E-01")
        wait_until(lambda: int(self.scpi.ask(":OPERegister:CONDition?")) & 8, what="the line that waits")
        self.assertNotEqual(self.scpi.ask(":CHANnel1:LABel?"), '"RAN"')
        self.scope.board("key press RUN_STOP")
        self.becomes(":CHANnel1:LABel?", '"RAN"')
        self.assertEqual(self.scpi.errors(), [])

        def is_deleted():
            self.viewer.type(SOFTKEYS[2])
            time.sleep(0.3)  # keys that come before the question don't answer it
            self.viewer.type(SOFTKEYS[0])
            return not (self.usb / "bench.gpb").exists()

        wait_until(is_deleted, what="the deletion")


if __name__ == "__main__":
    unittest.main()

"""The front panel's controller: its firmware is that of the instrument, or it is left out."""
import unittest

import scope


class Firmware(unittest.TestCase):
    def start(self, board):
        instrument = scope.Instrument(board)
        self.addCleanup(instrument.stop)
        return instrument

    def test_an_old_controller_gets_the_new_firmware(self):
        for version in (31, 255):  # 255: the power failed while it was written
            instrument = self.start(f"keyboard firmware={version}")
            self.assertEqual(instrument.board("keyboard"), "firmware=32")
            instrument.board("key press CH2MODE")
            scope.wait_until(lambda: instrument.scpi.ask(":CHANnel2:DISPlay?") == "1", what="the key")
            scale = instrument.scpi.number(":CHANnel1:SCALe?")
            instrument.board("knob CH1VOLT +1")
            scope.wait_until(lambda: instrument.scpi.number(":CHANnel1:SCALe?") != scale, what="the knob")

    def test_a_controller_that_cannot_be_written_is_left_out(self):
        instrument = self.start("keyboard firmware=31 worn")
        self.assertEqual(instrument.board("keyboard"), "firmware=31")
        instrument.scpi.send(":CHANnel2:DISPlay ON")
        self.assertEqual(instrument.scpi.ask(":CHANnel2:DISPlay?"), "1")
        self.assertIn("Unsucessful programming of the keyboard (EraseAll failed)", instrument.console())


if __name__ == "__main__":
    unittest.main()

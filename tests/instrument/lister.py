"""The list of decoded packets: files, programs and the panel get the same, and it goes with the trace."""
import time
import unittest

from scope import InstrumentTest, waveform, wait_until
from viewers import Viewer

UP, DOWN = 0xFF52, 0xFF54  # arrow keys
TRAFFIC = "bus can line=ch1 123:DE.AD 18DA00F1x:01 low=0 high=3.3"


class Lister(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scope.board(TRAFFIC)
        self.scpi.send(":CHANnel1:SCALe 2;:TRIGger:LEVel 1.5,CHANnel1;:TIMebase:SCALe 1E-3")
        self.scpi.send(":SBUS1:MODE CAN;:SBUS1:CAN:SOURce CHANnel1;DEFinition RX;:SBUS1:DISPlay ON")
        self.scpi.ask(":LISTer:DISPlay SBUS1;:SINGle;*OPC?")
        wait_until(lambda: not int(self.scpi.ask(":OPERegister:CONDition?")) & 8, what="the record")

    def press(self, *keys):
        for key in keys:
            self.scope.board(key)
            time.sleep(0.3)

    def test_files_and_programs_get_the_frames_at_the_times_of_the_line(self):
        data = self.scpi.block(":LISTer:DATA?")
        self.scpi.ask(':SAVE:LISTer "frames";*OPC?')
        self.assertEqual((self.scope.root / "usb/frames.csv").read_bytes(), data)

        self.scpi.send(":WAVeform:SOURce SBUS1")
        packets = [line.split(",", 1) for line in self.scpi.block(":WAVeform:DATA?").decode().splitlines()]
        self.assertEqual(self.scpi.number(":WAVeform:POINts?"), len(packets))
        sent = [text.strip() for _, text in packets if text.strip() in ("123", "18DA00F1")]
        self.assertEqual(sent, [row.split(",")[3] for row in data.decode().splitlines()[1:] if row.split(",")[3]])
        times, volts = waveform(self.scpi, "CHANnel1")
        edges = times[1:][(volts[1:] < 1.6) & (volts[:-1] >= 1.6)]
        starts = [float(at) for at, text in packets if text.strip() == "START"]
        self.assertGreater(len(starts), 5)
        for start in starts:
            self.assertLess(abs(edges - start).min(), 1e-5)

    def test_the_list_and_the_trace_follow_each_other(self):
        rows = self.scpi.block(":LISTer:DATA?").decode().splitlines()[1:]
        self.assertGreater(len(rows), 9)
        self.press("key press SERIAL_DECODE", "key press SOFTKEY6", "key press SOFTKEY2", "knob ENTRY +1")
        position, scale = self.scpi.number(":TIMebase:POSition?"), self.scpi.number(":TIMebase:SCALe?")
        self.press("knob ENTRY +1")
        next_one = self.scpi.number(":TIMebase:POSition?")
        self.assertGreater(next_one, position)
        viewer = Viewer(self.scope)
        self.addCleanup(viewer.close)
        for key, expected in (UP, position), (DOWN, next_one):  # as the list goes
            viewer.key(key, True)
            wait_until(lambda: self.scpi.number(":TIMebase:POSition?") == expected, what="the arrow key")
        position = self.scpi.number(":TIMebase:POSition?")
        self.press("key press SOFTKEY3")
        self.assertLess(self.scpi.number(":TIMebase:SCALe?"), scale)
        self.press("key press SOFTKEY4")
        self.assertEqual(self.scpi.number(":TIMebase:SCALe?"), scale)
        self.assertAlmostEqual(self.scpi.number(":TIMebase:POSition?"), position, 8)

    def test_a_bus_that_the_record_was_taken_without_says_why_there_is_nothing(self):
        self.scpi.send(":SBUS1:MODE UART;:WAVeform:SOURce SBUS1")
        for query in ":LISTer:DATA?", ":WAVeform:DATA?":
            self.assertLess(self.scpi.block(query).count(b"\n"), 2)
            self.assertIn("acquire a new one", "".join(self.scpi.errors()))
        self.scpi.ask(':SAVE:LISTer "none";*OPC?')
        self.assertIn("acquire a new one", "".join(self.scpi.errors()))
        self.scpi.ask(":DIGitize;*OPC?")
        self.scpi.block(":LISTer:DATA?")


if __name__ == "__main__":
    unittest.main()

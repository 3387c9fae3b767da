"""Search and navigation: from the signal to the count, the ticks on the grid and the keys."""
import time
import unittest

import numpy

from scope import InstrumentTest, picture, wait_until


class Search(InstrumentTest):
    def press(self, key):
        self.scope.board(f"key press {key}")
        time.sleep(0.2)

    def becomes(self, value, query):
        wait_until(lambda: self.scpi.number(query) == value, what=f"{value} from {query}")

    def single(self):
        self.scpi.ask(":SINGle;*OPC?")
        wait_until(lambda: not int(self.scpi.ask(":OPERegister:CONDition?")) & 8, what="the acquisition")

    def ticks(self):
        """Columns of the grid at which marks point, without those of trigger and reference."""
        tips = picture(self.scpi)[27, 17:657]
        columns = numpy.flatnonzero(tips.min(axis=1) == 255)
        return columns[numpy.abs(columns - 320) > 2]

    def test_count_ticks_and_keys_agree_with_the_signal(self):
        self.scope.board("input ch1 square freq=10e3 vpp=2")
        self.scpi.ask(":CHANnel1:SCALe 0.5;:TIMebase:SCALe 1E-4;*OPC?")
        self.press("SEARCH")
        self.becomes(1, ":SEARch:STATe?")
        self.assertEqual(self.scpi.ask(":SEARch:MODE?"), "EDGE")
        # Found while it runs, and on the stopped record, too.
        self.assertEqual(self.scpi.number(":SEARch:COUNt?"), 9)
        self.single()
        self.assertEqual(self.scpi.number(":SEARch:EDGE:SLOPe EITHer;:SEARch:COUNt?"), 19)
        wait_until(lambda: len(self.ticks()) == 18, what="the ticks")
        wanted = numpy.delete(32 * numpy.arange(1, 20), 9)
        self.assertLessEqual(numpy.abs(self.ticks() - wanted).max(), 1)

        # From event to event, to the last one and back.
        self.scpi.ask(":SEARch:EVENt 17;*OPC?")
        for key, event in zip(["NAV_RIGHT"] * 3 + ["NAV_LEFT"] * 3, (18, 19, 19, 18, 17, 16)):
            self.press(key)
            self.becomes(event, ":SEARch:EVENt?")
            self.assertAlmostEqual(self.scpi.number(":TIMebase:POSition?"), (event - 10) * 5e-5, delta=2e-9)
        self.assertEqual(self.scpi.number(":SEARch:COUNt?"), 19)  # whatever the screen shows
        self.press("SEARCH")
        self.becomes(0, ":SEARch:STATe?")
        self.assertEqual(self.scpi.number(":SEARch:COUNt?"), 0)

    def test_short_pulses_of_a_long_record(self):
        self.scope.board("input ch1 drawn 0:0 1e-4:0 1.0001e-4:2 1.001e-4:2 1.0011e-4:0 5e-4:0 5.0001e-4:2 "
                         "5.003e-4:2 5.0031e-4:0 period=1e-3")
        self.scpi.send(":CHANnel1:SCALe 0.5;:TIMebase:SCALe 1E-3;POSition 2E-4;:TRIGger:LEVel 1;:SEARch:STATe ON;MODE GLITch;"
                       "GLITch:QUALifier RANGe")
        self.single()
        for limits, count in (("90E-9,110E-9", 10), ("50E-9,350E-9", 20), ("150E-9,250E-9", 0)):
            self.assertEqual(self.scpi.number(f":SEARch:GLITch:RANGe {limits};:SEARch:COUNt?"), count)

    def test_a_rare_pulse_among_thousands(self):
        """However far from the trigger."""
        pulses = [(at * 1e-6, 1e-7 if at == 7600 else 5e-7) for at in range(8000)]
        points = " ".join(f"{at:.10f}:0 {at + 2e-9:.10f}:2 {at + width:.10f}:2 {at + width + 2e-9:.10f}:0"
                          for at, width in pulses)
        self.scope.board(f"input ch1 drawn {points} period=1e-2", "input ch2 pulse freq=100 width=1e-4 vpp=2")
        self.scpi.send(":CHANnel1:SCALe 0.5;:CHANnel2:DISPlay ON;:TIMebase:SCALe 1E-3;POSition 4E-3")
        self.scpi.send(":TRIGger:SOURce CHANnel2;:SEARch:STATe ON;MODE GLITch;GLITch:QUALifier LESSthan;LESSthan 2E-7")
        self.single()
        self.assertEqual(self.scpi.number(":SEARch:COUNt?"), 1)
        self.scpi.send(":SEARch:EVENt 1")
        self.assertAlmostEqual(self.scpi.number(":TIMebase:POSition?"), 7.6e-3, delta=1e-7)

    def test_keys_go_through_time_and_segments(self):
        def place(query):
            return self.scpi.number(query)

        self.scope.board("input ch1 square freq=10e3 vpp=2")
        self.scpi.send(":CHANnel1:SCALe 0.5;:TIMebase:SCALe 1E-4")
        self.single()
        self.scpi.ask(":TIMebase:SCALe 1E-6;*OPC?")
        self.press("NAV_RIGHT")
        self.press("NAV_RIGHT")  # 1.5 divisions ten times a second
        begin, before = time.monotonic(), place(":TIMebase:POSition?")
        time.sleep(1)
        speed = (place(":TIMebase:POSition?") - before) / (time.monotonic() - begin)
        self.assertTrue(8e-6 < speed < 16.6e-6, speed)
        self.press("NAV_STOP")

        def rests():
            before = place(":TIMebase:POSition?")
            time.sleep(0.3)
            self.assertEqual(place(":TIMebase:POSition?"), before)

        self.soon(rests)
        self.scpi.ask(":TIMebase:SCALe 1E-4;*OPC?")
        self.press("NAV_LEFT")
        wait_until(lambda: abs(place(":TIMebase:POSition?") + 5e-4) < 1e-9, what="the start of the record")

        self.scpi.ask(":TIMebase:POSition 0;:ACQuire:MODE SEGMented;SEGMented:COUNt 20;*OPC?")
        self.single()
        self.press("NAV_RIGHT")
        self.press("NAV_RIGHT")
        self.press("NAV_LEFT")
        self.becomes(2, ":ACQuire:SEGMented:INDex?")
        self.press("NAVIGATE")
        self.press("SOFTKEY2")
        self.press("SOFTKEY2")  # plays by itself
        self.press("NAV_RIGHT")
        self.becomes(20, ":ACQuire:SEGMented:INDex?")
        self.scpi.ask("*RST;*OPC?")
        self.press("NAV_RIGHT")
        self.scpi.ask("*RST;*OPC?")
        time.sleep(0.3)
        self.assertEqual(place(":TIMebase:POSition?"), 0)  # a reset stops it

    def test_keys_go_from_packet_to_packet_through_all_segments(self):
        self.scope.board("bus uart rx=ch1 parity=odd 48.2C low=0 high=3.3")
        self.scpi.send(":CHANnel1:SCALe 2;:TRIGger:LEVel 1.5,CHANnel1;:TIMebase:SCALe 3E-4;:SBUS1:MODE UART;"
                       "UART:SOURce:RX CHANnel1;:SBUS1:UART:POLarity HIGH;PARity ODD;:SBUS1:DISPlay ON;"
                       ":LISTer:DISPlay SBUS1;:ACQuire:MODE SEGMented;SEGMented:COUNt 5;"
                       ":SEARch:STATe ON;MODE SERial1;SERial:UART:DATA 72")
        self.single()

        def marked():
            rows = self.scpi.block(":LISTer:DATA?").decode().splitlines()[1:]
            return [row.split(",", 3)[3] for row in rows if row[0] == "X"]

        count = self.scpi.number(":SEARch:COUNt?")
        self.assertEqual(marked(), ["48,,"] * int(count))
        self.assertGreaterEqual(count, 5)
        self.scpi.ask(":SEARch:EVENt 1;*OPC?")
        segments = []
        for event in range(2, int(count) + 1):
            self.press("NAV_RIGHT")
            self.becomes(event, ":SEARch:EVENt?")
            segments.append(self.scpi.number(":ACQuire:SEGMented:INDex?"))
        self.assertEqual(sorted(segments), segments)
        self.assertEqual(segments[-1], 5)
        # One that nobody wants any more; then all of them are read in another way.
        self.press("NAV_STOP")
        self.becomes(count - 1, ":SEARch:COUNt?")
        self.press("NAV_LEFT")
        self.becomes(count - 1, ":SEARch:EVENt?")
        self.assertEqual(self.scpi.number(":SBUS1:UART:BASE ASCii;:SEARch:COUNt?"), count)
        self.assertEqual(marked(), ["H,,"] * int(count))
        # While it runs, programs get all segments of a run, too.
        self.scpi.send(":TIMebase:SCALe 3E-4;POSition 0;:RUN")
        self.assertGreaterEqual(len(marked()), 5)
        self.assertGreaterEqual(self.scpi.number(":SEARch:COUNt?"), 5)

    def test_what_is_not_possible_is_refused(self):
        self.scpi.send(":SEARch:STATe ON;EVENt 1000000")
        self.assertEqual(len(self.scpi.errors()), 1)
        self.scpi.send(":SEARch:EDGE:SOURce CHANnel2")  # which is off
        self.assertEqual(len(self.scpi.errors()), 1)
        self.assertEqual(self.scpi.ask(":SEARch:EDGE:SOURce?;:TIMebase:MODE XY;:SEARch:STATe?"), "CHAN1;0")
        self.scpi.send(":SEARch:STATe ON")
        self.assertEqual(len(self.scpi.errors()), 1)


if __name__ == "__main__":
    unittest.main(verbosity=2)

"""Programs for another family of instruments: their command set instead of the instrument's own."""
import signal
import unittest

import numpy

from scope import Instrument, waveform


class Languages(unittest.TestCase):
    def setUp(self):
        self.scope = Instrument()
        self.scpi = self.scope.scpi
        self.scope.board("input ch1 sine freq=1000 vpp=2 offset=0.5")
        self.scpi.ask(":CHANnel1:SCALe 0.5;OFFSet 0.2;:TIMebase:SCALe 2E-4;*OPC?")

    def tearDown(self):
        self.scope.stop()

    def test_everybody_speaks_it_and_it_stays(self):
        other = self.scope.connect()
        self.assertEqual(other.ask(":CHANnel1:SCALe?"), "5.0E-01")
        self.scpi.ask(':SYSTem:SIDNstring "ACME,7";:SYSTem:LANGuage TDS3K;*OPC?')
        for client in (self.scpi, other, self.scope.connect()):
            self.assertEqual(client.ask("CH1:SCALE?;*IDN?"), "5.0E-01;ACME,7")
            client.send(":CHANnel1:SCALe 1")
            self.assertEqual([error.split(",")[0] for error in client.errors()], ["-113"])
            client.close()
        last = self.scope.connect()
        last.ask("CH1:SCALE 0.2;*OPC?")
        last.close()

        self.scope.program.send_signal(signal.SIGTERM)
        self.assertEqual(self.scope.program.wait(30), 0)
        self.scope.program.stdout.close()
        self.scope.start()
        self.scope.scpi = self.scope.connect()
        self.assertEqual(self.scope.scpi.ask("SYSTem:LANGuage?;:CH1:SCALE?"), "TDS3K;2.0E-01")
        self.scope.scpi.ask("SYSTem:LANGuage ORVista;*OPC?")
        self.assertEqual(self.scope.scpi.ask(":CHANnel1:SCALe?"), "2.0E-01")
        self.assertEqual(self.scope.scpi.errors(), [])

    def test_waveforms(self):
        self.scpi.send(":STOP;:DIGitize CHANnel1")
        times, volts = waveform(self.scpi, "CHANnel1")
        self.scpi.ask(":SYSTem:LANGuage TDS3K;*OPC?")
        for encoding, order, sign in (("RIBinary", ">", "i"), ("RPBinary", ">", "u"),
                                      ("SRIbinary", "<", "i"), ("SRPbinary", "<", "u")):
            for width in (1, 2):
                with self.subTest(encoding, width=width):
                    self.scpi.send(f"DATa:SOUrce CH1;ENCdg {encoding};WIDth {width}")
                    codes = numpy.frombuffer(self.scpi.block("CURVe?"), f"{order}{sign}{width}")
                    self.assertEqual(len(codes), int(self.scpi.ask("WFMPre:NR_Pt?")))
                    reference, factor, zero = (self.scpi.number(f"WFMPre:{name}?") for name in ("YOFf", "YMUlt", "YZEro"))
                    got = (codes.astype(float) - reference) * factor + zero
                    self.assertLess(numpy.abs(got - volts).max(), 0.02)
        self.scpi.send("DATa:ENCdg ASCIi")
        text = self.scpi.block("CURVe?").decode()
        self.assertLess(numpy.abs(numpy.array([float(value) for value in text.split(",") if value]) - volts).max(), 0.02)
        start, step = (self.scpi.number(f"WFMPre:CH1:{name}?") for name in ("XZEro", "XINcr"))
        self.assertAlmostEqual(start, times[0], delta=step)
        self.assertAlmostEqual(step, times[1] - times[0], delta=step / 1000)
        signal_there = 0.5 + numpy.sin(2 * numpy.pi * 1000 * times + numpy.arcsin((volts[len(volts) // 2] - 0.5)))
        self.assertLess(numpy.abs(signal_there - volts).max(), 0.1)
        self.assertEqual(self.scpi.errors(), [])


if __name__ == "__main__":
    unittest.main(verbosity=2)

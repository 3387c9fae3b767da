"""The earlier build of the software: the same road through the instrument, and what it does differently."""
import time
import unittest

import road
from scope import Instrument


class EarlierBuild(road.Road):
    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument(options=("--trace", "--build", "earlier"))

    def error(self, message):
        self.scpi.send(message)
        return [error.split(",")[0] for error in self.scpi.errors()]

    def test_what_it_lacks(self):
        self.assertEqual(self.error(':SYSTem:SIDNstring "ACME,7"'), ["-241"])
        self.assertNotIn("userIdnString", self.scpi.block(":SYSTem:SETup?").decode())
        self.assertGreater(self.scpi.number(":MEASure:BRATe? CHANnel1"), 9e37)
        own = self.scpi.ask("*IDN?")
        self.assertEqual(self.scpi.ask(":SYSTem:LANGuage TDS3K;*IDN?;:SYSTem:LANGuage ORVista"), own)

    def test_no_arbitrary_waveform_at_the_start(self):
        self.scope.board("input ch2 wavegen")
        self.scpi.send(":CHANnel2:DISPlay 1;SCALe 0.2;:WGEN:FUNCtion ARB;VOLTage 1;OUTPut 1")
        self.assertLess(self.scpi.number(":MEASure:VPP? CHANnel2"), 0.1)
        self.scpi.send(":WGEN:FUNCtion SIN")
        self.assertAlmostEqual(self.scpi.number(":MEASure:VPP? CHANnel2"), 1, delta=0.1)
        self.scpi.send(":WGEN:OUTPut 0")

    def test_segments_as_they_lie_in_the_memory(self):
        """Filled in circles, the first one there is hardly ever the oldest: those before it have negative times."""
        self.scpi.send(":TIMebase:SCALe 1E-5;:ACQuire:SEGMented:COUNt 20;MODE CIR")
        times = []
        for _ in range(5):
            self.scpi.send(":RUN")
            time.sleep(0.3)
            count = int(self.scpi.ask(":STOP;*OPC?;:WAVeform:SEGMented:COUNt?").split(";")[1])
            times = [self.scpi.number(f":ACQuire:SEGMented:INDex {i + 1};:WAVeform:SEGMented:TTAG?")
                     for i in range(count)]
            self.assertEqual(times[0], 0)
            if min(times) < 0:
                break
        self.assertLess(times[-1], 0)
        self.assertEqual(sum(after < before for before, after in zip(times, times[1:])), 1)


if __name__ == "__main__":
    unittest.main(verbosity=2)

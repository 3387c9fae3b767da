"""How exact a channel's converter is, told by the instrument itself."""
import unittest

import scope


class EffectiveBits(scope.InstrumentTest):
    def show(self, channel, signal):
        self.scope.board(f"input ch{channel} {signal}")
        self.scpi.send(f":CHANnel{channel}:DISPlay ON;SCALe 1")

    def test_a_sine_tells_them_for_each_channel(self):
        self.scpi.send(":STOP;:TIMebase:SCALe 0.02")  # settings and run don't matter, and stay
        for channel, frequency in enumerate((10e6, 2e6, 33.3e6, 150e6)):
            self.show(channel + 1, f"sine freq={frequency} vpp=7")
            for given in ("", f",{frequency}"):
                bits = self.scpi.number(f":CALibrate:EFBits? {channel},8192{given}")
                self.assertTrue(6 < bits < 6.6, (channel, given, bits))
        self.assertGreater(self.scpi.number(":CALibrate:EFBits? 0,999968"), 6)
        self.assertEqual(self.scpi.number(":TIMebase:SCALe?"), 0.02)

    def test_the_converters_calibration_raises_them(self):
        self.scope.board("clock speed=50", "errors seed=7")

        def measure(channels):
            for channel in range(1, 5):
                self.scpi.send(f":CHANnel{channel}:DISPlay {'ON' if channel in channels else 'OFF'}")
            for channel in channels:
                self.show(channel, "sine freq=1e7 vpp=7")
            return [self.scpi.number(f":CALibrate:EFBits? {channel - 1},8192") for channel in channels]

        self.assertLess(max(measure((1, 2, 3, 4))), 4.6)
        self.scope.board(*(f"input ch{channel} calibrator" for channel in range(1, 5)))
        for step in ("Zirra Calibrator", "Zirra"):
            self.scpi.send(":DEBug:COMMand '<Req><Grp>CAL_CONTROL</Grp><Fn>RUN_CAL</Fn>"
                           f"<P N=\"P1\">{step}</P><P N=\"P2\">0</P></Req>'")
            self.assertEqual(self.scpi.errors(), [], step)
        for channels in ((1, 2, 3, 4), (1, 3), (2,), (4,)):
            self.assertGreater(min(measure(channels)), 6, channels)
        self.scope.board("errors none", "clock speed=1")

    def test_what_cannot_be_measured_leaves_an_error(self):
        self.show(1, "sine freq=1e7 vpp=7")
        for question, error in (("0,100", -220), ("4,8192", -220), ("-1,8192", -220), ("0,0", -220),
                                ("0,4000032", -220), ("2,8192", -221)):
            self.scpi.send(f":CALibrate:EFBits? {question}")
            self.assertEqual([int(found.split(",")[0]) for found in self.scpi.errors()], [error], question)
        for signal in "open", "sine freq=5e6 vpp=12":
            self.show(1, signal)
            self.scpi.send(":CALibrate:EFBits? 0,8192")
            self.assertEqual([int(found.split(",")[0]) for found in self.scpi.errors()], [-231], signal)


if __name__ == "__main__":
    unittest.main()

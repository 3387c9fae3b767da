"""Power analyses need the right signals at the right channels, and at the same time."""
import time
import unittest

from power import Supply
from scope import SLOWNESS


class Wiring(Supply):
    def test_deskew(self):
        for delay in (20e-9, 50e-9, -30e-9):
            self.wire("square freq=100e3 vpp=5 offset=2.5",
                      f"square freq=100e3 vpp=2 offset=1 phase={-360 * delay * 100e3}")
            self.scpi.send(":POWer:DESKew")
            self.assertEqual(self.scpi.errors(), [])
            for channel, skew in ((1, 0), (2, delay)):
                self.assertLess(abs(self.scpi.number(f":CHANnel{channel}:PROBe:SKEW?") - skew), 1e-9)
        self.scpi.send(":CHANnel2:PROBe:SKEW 0")

    def test_wrong_wiring(self):
        """A sentence for each, soon; and the instrument goes on."""
        mains = "sine freq=50 vpp=4"
        for analysis, wires, error in (("QUALity", ("open", "open"), "+109"), ("QUALity", (mains, "open"), "-221"),
                                       ("QUALity", ("dc offset=2", mains), "-221"),
                                       ("RIPPle", ("dc offset=12",), "-221"),
                                       ("MODulation", ("open", "open"), "+109"),
                                       ("EFFiciency", (mains, "open", mains, mains), "-221"),
                                       ("SLEW", ("square freq=1e5 vpp=4", "open"), "")):  # dV/dt needs no current
            with self.subTest(analysis, wires=wires):
                self.wire(*wires)
                start = time.monotonic()
                self.scpi.send(f":POWer:SIGNals:AUTosetup {analysis}")
                errors = self.scpi.errors()
                self.assertEqual([told.split(",")[0] for told in errors], [error] if error else [])
                self.assertTrue(all(";" in told for told in errors), errors)
                self.assertLess(time.monotonic() - start, 10 * SLOWNESS)
                self.assertTrue(self.is_running())
        self.scpi.send(":POWer:SIGNals:SOURce:CURRent1 CHANnel1")
        self.assertEqual([told.split(",")[0] for told in self.scpi.errors()], ["-221"])


if __name__ == "__main__":
    unittest.main()

"""Waveforms as programs download them: by the preamble they are the signal, whatever the encoding and the record."""
import unittest

import numpy

from scope import InstrumentTest

TURN = 2 * numpy.pi * 1250
ENCODINGS = {"FORMat BYTE;UNSigned 1": "u1", "FORMat BYTE;UNSigned 0": "i1",
             "FORMat WORD;UNSigned 1;BYTeorder LSBFirst": "<u2", "FORMat WORD;UNSigned 0;BYTeorder MSBFirst": ">i2",
             "FORMat ASCii": None}


class Downloads(InstrumentTest):
    def download(self, encoding, kind):
        """Type, count, times and values."""
        self.scpi.send(f":WAVeform:{encoding}")
        head = [float(field) for field in self.scpi.ask(":WAVeform:PREamble?").split(",")]
        _, waveform_type, points, count, x_increment, x_origin, x_reference, y_increment, y_origin, y_reference = head
        data = self.scpi.block(":WAVeform:DATA?")
        if kind:
            values = (numpy.frombuffer(data, kind).astype(float) - y_reference) * y_increment + y_origin
        else:
            values = numpy.array([float(text) for text in data.decode().split(",")])
        index = numpy.arange(len(values)) // (len(values) // int(points))  # minimum and maximum have one time
        return waveform_type, count, (index - x_reference) * x_increment + x_origin, values

    def test_analog(self):
        self.scope.board("input ch1 sine freq=1250 vpp=2 offset=0.5")
        setup = ":CHANnel1:SCALe 0.5;OFFSet 0.5;:TRIGger:LEVel 0.5;:TIMebase:SCALe 2E-4;"
        cases = [  # settings, type, count, how far words may be off, the signal's sign
            ("", 0, 1, 0.05, 1),
            (":ACQuire:TYPE PEAK", 1, 1, 0.05, 1),
            (":ACQuire:TYPE HIREsolution", 3, 1, 0.012, 1),
            (":ACQuire:TYPE AVERage;COUNt 16", 2, 16, 0.012, 1),
            (":ACQuire:TYPE AVERage;COUNt 16;:WAVeform:POINts:MODE MAXimum", 2, 16, 0.012, 1),
            (":ACQuire:TYPE AVERage;COUNt 16;:WAVeform:POINts:MODE RAW;:WAVeform:POINts 20000", 0, 1, 0.05, 1),
            (":CHANnel1:INVert 1;OFFSet -0.5", 0, 1, 0.05, -1),
            (":TIMebase:MODE WINDow;WINDow:SCALe 2E-5;:WAVeform:VIEW WINDow", 0, 1, 0.05, 1),
        ]
        for settings, waveform_type, count, limit, sign in cases:
            self.scpi.send("*RST;" + setup + settings + ";:DIGitize CHANnel1")
            for encoding, kind in ENCODINGS.items():
                with self.subTest(settings + ";" + encoding):
                    found = self.download(encoding, kind)
                    self.assertEqual(found[:2], (waveform_type, count))
                    times, volts = found[2:]
                    error = numpy.abs(volts - sign * (0.5 + numpy.sin(TURN * times))).max()
                    self.assertLess(error, limit + (0.02 if kind in ("u1", "i1") else 0))

    def test_digital(self):
        self.scope.board(*(f"input d{bit} square freq={1000 * (bit + 1)} vpp=3 offset=1.5" for bit in range(16)))
        self.scpi.send(":POD1:DISPlay 1;:POD2:DISPlay 1;:BUS1:DISPlay 1;BITS 5;:BUS2:DISPlay 1;MASK 65280")
        self.scpi.send(":TRIGger:SOURce DIGital0;:TIMebase:SCALe 2E-4;:DIGitize")
        for source, bits in (("POD1", range(8)), ("POD2", range(8, 16)), ("BUS1", (0, 2)), ("BUS2", range(8, 16))):
            self.scpi.send(":WAVeform:SOURce " + source)
            for encoding in ("FORMat BYTE", "FORMat WORD;BYTeorder MSBFirst"):
                with self.subTest(source + ";" + encoding):
                    _, _, times, values = self.download(encoding, "u1" if "BYTE" in encoding else ">u2")
                    wanted = sum((times * 1000 * (bit + 1) % 1 < 0.5) << place for place, bit in enumerate(bits))
                    self.assertLess((values != wanted).mean(), 0.001)

    def test_number_of_points(self):
        self.scpi.send(":TIMebase:SCALe 2E-4;:DIGitize CHANnel1")
        every = int(self.scpi.ask(":WAVeform:POINts?"))
        for decimation in (1, 7, 300, 4001):
            self.scpi.send(f":WAVeform:POINts:DECimation {decimation}")
            self.assertEqual(int(self.scpi.ask(":WAVeform:POINts:DECimation?")), decimation)
            self.assertEqual(len(self.scpi.block(":WAVeform:DATA?")), every // decimation)
        for wanted in (1000, 5000, 100):
            self.scpi.send(f":WAVeform:POINts {wanted}")
            points = int(self.scpi.ask(":WAVeform:POINts?"))
            self.assertIn(points, range(wanted * 9 // 10, wanted + 1))
            self.assertEqual(int(self.scpi.ask(f":WAVeform:POINts {points};POINts?")), points)
            self.assertEqual(len(self.scpi.block(":WAVeform:DATA?")), points)


if __name__ == "__main__":
    unittest.main(verbosity=2)

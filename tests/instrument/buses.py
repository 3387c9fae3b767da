"""Serial buses: the frames on the wires are those of the list, of the transferred packets and of the file."""
import csv
import time
import unittest

import numpy

from scope import InstrumentTest, picture, seconds, wait_until, waveform

class Bus:
    """How a bus is set up, and the bits a second of its line."""

    def __init__(self, mode, rate, *setup, level=1.65, levels=None):
        self.rate = rate
        self.setup = [f":SBUS1:MODE {mode}", *setup]
        if levels:
            self.setup += [f":TRIGger:LEVel:HIGH {levels},CHANnel1", f":TRIGger:LEVel:LOW {-levels},CHANnel1"]
        else:
            self.setup += [f":TRIGger:LEVel {level},CHANnel{channel}" for channel in (1, 2, 3)]


BUSES = {
    "i2c": Bus("IIC", 100e3),
    "spi": Bus("SPI", 1e6, ":DIGital0:DISPlay ON;:POD1:THReshold 1.65",
               ":SBUS1:SPI:SOURce:CLOCk DIGital0;MOSI DIGital1;MISO DIGital2;FRAMe DIGital3"),
    "can": Bus("CAN", 125e3, ":SBUS1:CAN:SIGNal:DEFinition RX"),
    "lin": Bus("LIN", 19200),
    "uart": Bus("UART", 19200, ":SBUS1:UART:POLarity HIGH;PARity ODD"),
    "i2s": Bus("I2S", 1e6),
    "flexray": Bus("FLEXray", 10e6, ":CHANnel1:SCALe 0.5", level=-0.3),
    "m1553": Bus("M1553", 1e6, levels=1),
    "a429": Bus("A429", 100e3, ":CHANnel1:SCALe 5", levels=3),
}

# The rows of a line's frames, without mark, time and bus.
FRAMES = [
    ("i2c scl=ch1 sda=ch2", {
        "50w:A5.01": ",50W,A5 01,,", "50r:12": ",50R,12,,", "50w:01+50r:12": [",50W,01,,", "X,50R,12,,"],
        "79w:23.A5": ",79W,23 A5,,", "51w!adr": ",51W,,Addr,", "50w:03!nak": ",50W,03,Data,"}),
    ("spi clk=d0 mosi=d1 miso=d2 cs=d3", {"A5.01/FF.7E": "A5 01,FF 7E,", "55/AA": "55,AA,"}),
    ("spi clk=d0 mosi=d1 miso=d2 cs=d3 width=13 order=lsb", {"1ABC.1/2.1555": "1ABC 0001,0002 1555,"},
     ":SBUS1:SPI:WIDTh 13;BITorder LSB"),
    ("can line=ch1", {
        "123:DE.AD": "123,Data,2,DE AD,0B6E,", "18DA00F1x:01": "18DA00F1,Data,1,01,296D,", "123:r4": "123,RMT,4,,4352,",
        "124:01!crc": '124,Data,1,01,4850,"C,Fr"', "125:02!stuff": "125,Data,1,02,,Frame",
        "126:03!form": '126,Data,1,03,76EE,"Fo,Fr"', "127:04!ack": "127,Data,1,04,1D19,Frame",
        "128:05!ovl": ["128,Data,1,05,7E4D,", ",OVLD,,,,"]}),
    ("lin line=ch1", {
        "21:01.02": "21,01 02,FC,", "22": "22,,,", "0A:01.02.03.04": "0A,01 02 03 04,F5,", "wake": ",,,WUP",
        "21:01!par": "21,01,FE,Parity", "21:01!sum": "21,01,FF,Checksum", "21:01!sync": "21,01,FE,SYNC",
        "21:01!late": '21,01,FE,"THM,TFM"'}),
    ("uart rx=ch1 tx=ch2 parity=odd", {
        "48.69": ["48,,", "69,,"], "t4A": ",4A,", "4B!par": "4B,,Rx Parity Error", "t4C!par": ",4C,Tx Parity Error",
        "49!stop": ",,Unknown Rx Error"}),
    ("i2s sclk=ch1 ws=ch2 sdata=ch3", {"-5/17": ["-5,,", ",+17,"], "100/-100": ["+100,,", ",-100,"],
                                       "0/1!bits": ["+0,,", ",,Word"]}),
    ("flexray line=ch1", {
        "17:3:DE.AD": "4,17,1,6C5,03,DE AD,46731E,", "17:4nsu:01.02": "3,17,1,1E6,04,01 02,8C3DA4,",
        "18:5:01.02!hcrc": "4,18,1,4DB,05,01 02,A8D663,CRC", "wake": [],
        "19:6:01.02!fcrc": "4,19,1,52F,06,01 02,CFC0D7,CRC"}),
    ("m1553 line=ch1", {"c0843+d1234": ["01,Cmd/Status,043,", ",Data,1234,"], "d0001!par": ",Data,0001,Parity",
                        "d1!sync": ",,,SYNC", "d1!man": ",,,Manchester"}),
    ("a429 line=ch1", {"115:2:6ABCD:3": "115,10,6ABCD,11,", "116:0:1:0!par": "116,00,00001,00,Parity",
                       "117:0:1:0!bits": "117,00,00001,,Word", "120:0:1:0!gap": "120,00,00001,00,",
                       "121:0:1:0": "121,00,00001,00,Gap"}),
]

# What a search on a line finds of its rows.
SEARCHES = [
    ("i2c scl=ch1 sda=ch2 50w:A5.01 50r:12 79w:23.A5 51w!adr 50w:01+50r:10.34", {
        "IIC:MODE READ7;PATTern:ADDRess 80": [",50R,12,,", "X,50R,10 34,,"],
        "IIC:PATTern:DATA 18": [",50R,12,,"],
        "IIC:MODE WRITE7;PATTern:ADDRess -1;DATA 165": [",50W,A5 01,,"],
        "IIC:MODE RESTART": ["X,50R,10 34,,"], "IIC:MODE ADDRNOACK": [",51W,,Addr,"],
        "IIC:MODE EEPROM;QUALifier GREaterthan;PATTern:DATA 18": ["X,50R,10 34,,"]}),
    ("spi clk=d0 mosi=d1 miso=d2 cs=d3 A5.01.02/FF.7E.00 55/AA", {
        'SPI:PATTern:WIDTh 2;DATA "0xA501"': ["A5 01 02,FF 7E 00,"],
        'SPI:MODE MISO;PATTern:WIDTh 1;DATA "1010XXXX"': ["55,AA,"]}),
    ("can line=ch1 123:DE.AD 18DA00F1x:01 123:r4 724:01!crc 125:DE.AD.01", {
        'CAN:MODE ID;PATTern:ID "0xX23"': ["123,Data,2,DE AD,0B6E,", "123,RMT,4,,4352,"],
        "CAN:MODE RTR": ["123,RMT,4,,4352,"],
        'CAN:MODE PAYLOAD;PATTern:ID "0xXXX";DATA:LENGth 2;:SEARch:SERial:CAN:PATTern:DATA "0xDEAX"':
            ["123,Data,2,DE AD,0B6E,"]}),
    ("lin line=ch1 21:01.02 22:03 21:01!sum", {
        "LIN:MODE ID;ID 34": ["22,03,FC,"],
        "LIN:MODE ERRor": ["21,01,FF,Checksum"]}),
    ("uart rx=ch1 tx=ch2 parity=odd 48.69 t4A 4B!par", {
        "UART:DATA 72": ["48,,"], "UART:QUALifier NOTequal": ["69,,", "4B,,Rx Parity Error"],
        "UART:MODE TXDATA;QUALifier LESSthan;DATA 128": [",4A,"], "UART:MODE PARITYERR": ["4B,,Rx Parity Error"]}),
    ("i2s sclk=ch1 ws=ch2 sdata=ch3 -5/17 100/-100", {
        'I2S:PATTern:DATA "-5"': ["-5,,"], "I2S:MODE INRange;AUDio EITHer;RANGe -5,50": ["-5,,", ",+17,"]}),
    ("flexray line=ch1 17:3:DE.AD 18:5:01.02!hcrc 19:6:01.02!fcrc", {
        "FLEXray:FRAMe 17": ["4,17,1,6C5,03,DE AD,46731E,"],
        "FLEXray:MODE FRAMECRC": ["4,19,1,52F,06,01 02,CFC0D7,CRC"]}),
    ("m1553 line=ch1 c0843+d1234 c1001", {
        "M1553:MODE RTA;RTA 1": ["01,Cmd/Status,043,"], "M1553:MODE DATASTART": [",Data,1234,"],
        'M1553:MODE RTA11;RTA 2;PATTern:DATA "00000000001"': ["02,Cmd/Status,001,"]}),
    ("a429 line=ch1 115:2:6ABCD:3 116:0:1:0!par", {
        "A429:LABel 77": ["115,10,6ABCD,11,"], "A429:MODE PARITYERROR": ["116,00,00001,00,Parity"],
        'A429:MODE LABELBITS;PATTern:DATA "1101010101111001101";SDI "10";SSM "11"': ["115,10,6ABCD,11,"]}),
]


class Buses(InstrumentTest):
    def set_up(self, line, *more, time_scale=None):
        """Traffic on the line, and the bus that it fits."""
        bus = BUSES[line.split()[0]]
        self.scope.board("input ch2 open", "input ch3 open", f"bus {line}")
        self.scpi.send("*RST;:CHANnel2:DISPlay ON;:CHANnel3:DISPlay ON")
        if time_scale:
            self.scpi.send(f":TIMebase:SCALe {time_scale}")
        for command in (*bus.setup, ":SBUS1:DISPlay ON;:LISTer:DISPlay SBUS1", *more):
            self.scpi.send(command)
        return bus

    def single(self, force=False):
        """One record; a forced one where nothing triggers."""
        self.scpi.ask(":SINGle;*OPC?")
        if force:
            time.sleep(0.3)
            if self.is_running():
                self.scpi.send(":TRIGger:FORCe")
                self.assertIn([error[:4] for error in self.scpi.errors()], ([], ["-221"]))  # it has just triggered
        wait_until(lambda: not self.is_running(), what="the acquisition")

    def list(self):
        """Times and texts of the rows."""
        lines = self.scpi.block(":LISTer:DATA?").decode("latin1").splitlines()
        return [(seconds(line.split(",")[1]), ",".join(line.split(",")[3:])) for line in lines
                if not line.startswith("Marked")]

    def test_frames_that_were_sent_are_the_frames_that_are_listed(self):
        for line, frames, *more in FRAMES:
            with self.subTest(line):
                rows = []
                for texts in frames.values():
                    rows += [texts] if isinstance(texts, str) else texts
                bus = self.set_up(f"{line} {' '.join(frames)}", *more, ":TRIGger:MODE SBUS1;SWEep NORMal")
                self.scpi.send(f":TIMebase:SCALe {(130 * len(frames) + 200) / bus.rate / 5}")
                self.single()
                times, texts = zip(*self.list())
                # All of them in their order, round and round; what the record's ends cut is left out.
                start = texts.index(rows[0], 1)
                whole = texts[start:-1]
                self.assertGreaterEqual(len(whole), len(rows))
                self.assertEqual(list(whole), [rows[i % len(rows)] for i in range(len(whole))])
                self.assertEqual(sorted(times), list(times))

    def test_a_search_marks_the_rows_that_match(self):
        for line, searches in SEARCHES:
            with self.subTest(line):
                bus = self.set_up(line, ":TRIGger:MODE SBUS1;SWEep NORMal")
                self.scpi.send(f":TIMebase:SCALe {1000 / bus.rate / 5}")
                self.single(force=True)
                self.scpi.send(":SEARch:STATe ON;MODE SERial1")
                for search, rows in searches.items():
                    self.scpi.send(f":SEARch:SERial:{search}")
                    count = self.scpi.number(":SEARch:COUNt?")
                    self.assertEqual(self.scpi.errors(), [], search)
                    lines = self.scpi.block(":LISTer:DATA?").decode("latin1").splitlines()[1:]
                    found = {row.split(",", 3)[3] for row in lines[1:-1] if row[0] == "X"}  # the ends are cut
                    self.assertEqual(found, set(rows), search)
                    self.assertEqual(sum(row[0] == "X" for row in lines), count)

    def test_frames_stand_where_the_trace_has_them(self):
        """The start of a frame is the first edge after a rest."""
        for line, frame in (("can line=ch1", "123:DE.AD"), ("lin line=ch1", "21:01.02"),
                            ("uart rx=ch1 parity=odd", "48"), ("flexray line=ch1", "17:3:DE.AD"),
                            ("m1553 line=ch1", "c0843"), ("a429 line=ch1", "115:2:6ABCD:3")):
            with self.subTest(line):
                bus = self.set_up(f"{line} {frame}", ":TRIGger:MODE SBUS1;SWEep NORMal")
                scale = 100 / bus.rate
                self.scpi.send(f":TIMebase:SCALe {scale}")
                self.single()
                instants, volts = waveform(self.scpi, "CHANnel1", 100000)
                rest = 0 if line.split()[0] in ("m1553", "a429", "flexray") else numpy.median(volts)
                moves = instants[1:][numpy.abs(numpy.diff(volts)) > 0.4 * numpy.abs(volts - rest).max()]
                starts = moves[1:][numpy.diff(moves) > 15 / bus.rate]
                found = [when for when, _ in self.list()]
                for start in starts[starts < found[-1] + 10 / bus.rate]:  # the last one may only have begun
                    self.assertLess(min(abs(start - when) for when in found), 10 * scale / 1000, (start, found))

    def test_wrong_settings_give_wrong_frames_or_none(self):
        for line, wrong, right in (
                ("can line=ch1 123:DE.AD", ":SBUS1:CAN:SIGNal:BAUDrate 250000", ":SBUS1:CAN:SIGNal:BAUDrate 125000"),
                ("can line=ch1 123:DE.AD", ":SBUS1:CAN:SIGNal:DEFinition CANHigh", ":SBUS1:CAN:SIGNal:DEFinition RX"),
                ("can line=ch1 123:DE.AD", ":TRIGger:LEVel 5,CHANnel1", ":TRIGger:LEVel 1,CHANnel1"),
                ("i2c scl=ch1 sda=ch2 50w:A5", ":SBUS1:IIC:SOURce:CLOCk CHANnel3", ":SBUS1:IIC:SOURce:CLOCk CHANnel1"),
                ("uart rx=ch1 tx=ch2 parity=odd 48", ":SBUS1:UART:BITorder MSB", ":SBUS1:UART:BITorder LSB"),
                ("spi clk=d0 mosi=d1 miso=d2 cs=d3 A5.01/FF.7E", ":SBUS1:SPI:WIDTh 6", ":SBUS1:SPI:WIDTh 8"),
                ("spi clk=d0 mosi=d1 miso=d2 cs=d3 A5.01/FF.7E", ":SBUS1:SPI:CLOCk:SLOPe NEGative",
                 ":SBUS1:SPI:CLOCk:SLOPe POSitive"),
                ("a429 line=ch1 115:2:6ABCD:3", ":SBUS1:A429:SPEed LOW", ":SBUS1:A429:SPEed HIGH")):
            with self.subTest(line=line, wrong=wrong):
                bus = self.set_up(line)
                self.scpi.send(f":TIMebase:SCALe {60 / bus.rate}")
                texts = {}
                for name, setting in (("first", right), ("wrong", wrong), ("right", right)):
                    self.scpi.send(setting)
                    self.single(force=True)
                    texts[name] = {text for _, text in self.list()[1:-1]}
                self.assertEqual(len(texts["first"]), 1)
                self.assertEqual(texts["right"], texts["first"])
                self.assertFalse(texts["wrong"] & texts["first"], texts)

    def test_edge_triggers_leave_the_threshold_of_a_bus_alone(self):
        self.set_up("can line=ch1 123:DE.AD", ":CHANnel1:SCALe 5", time_scale=5e-4)  # 3.3 V; a hysteresis of 2 V
        for slope in ("POSitive", "NEGative", "EITHer"):
            self.scpi.send(f":TRIGger:EDGE:SLOPe {slope}")
            self.single(force=True)
            self.assertEqual({text for _, text in self.list()[1:-1]}, {"123,Data,2,DE AD,0B6E,"}, slope)

    def test_a_running_instrument_lists_and_searches_all_segments(self):
        self.set_up("can line=ch1 123:DE.AD 124:01 gap=1e-3", ":TRIGger:MODE SBUS1;SWEep NORMal", time_scale=1e-4)
        self.scpi.send(':SEARch:STATe ON;MODE SERial1;SERial:CAN:MODE ID;PATTern:ID "0x124"')
        for mode, goes_on in (("CIR", True), ("ON", False)):  # a full memory ends the run
            with self.subTest(mode):
                self.scpi.send(f":ACQuire:SEGMented:MODE {mode};COUNt 10;:RUN")
                self.assertEqual(len(self.list()), 10)
                self.assertEqual(self.scpi.number(":SEARch:COUNt?"), 5)
                self.assertEqual(self.is_running(), goes_on)
        self.scpi.ask(":ACQuire:SEGMented:MODE OFF;*OPC?")
        self.assertEqual(len(self.list()), 1)  # of the one that is shown

    def test_a_bus_finds_a_place_beside_the_bits(self):
        self.scope.board("bus uart rx=ch1 48.61")
        self.scpi.send("*RST;:CHANnel1:SCALe 0.5;OFFSet 1.65;:TRIGger:LEVel 1.65;:TIMebase:SCALe 1E-3")
        self.single()

        def low_bits():
            """How much of the low level can be seen, 3.3 divisions below the middle."""
            time.sleep(0.5)
            red, green, blue = picture(self.scpi)[380:390, 20:650].transpose(2, 0, 1)
            return ((red > 60) & (red == green) & (blue == 0)).any(axis=0).sum()

        before = low_bits()
        self.assertGreater(before, 100)
        self.scpi.ask(":SBUS1:MODE UART;:SBUS1:UART:POLarity HIGH;:SBUS1:DISPlay ON;*OPC?")
        self.single()
        self.assertGreater(low_bits(), 0.8 * before)
        self.scope.board("key press SERIAL_DECODE")
        time.sleep(0.5)
        self.scope.board(*["knob MUX_POS -1"] * 20)  # down again
        self.assertLess(low_bits(), 0.5 * before)

    def test_files_and_programs_get_the_same(self):
        self.set_up("can line=ch1 123:DE.AD 18DA00F1x:01!crc 124:r4", ":TIMebase:SCALe 1E-3")
        self.single()
        data = self.scpi.block(":LISTer:DATA?")
        self.scpi.ask(':SAVE:LISTer "frames";*OPC?')
        self.assertEqual((self.scope.root / "usb/frames.csv").read_bytes(), data)
        self.scpi.send(":WAVeform:SOURce SBUS1")
        packets = [line.split(",", 1) for line in self.scpi.block(":WAVeform:DATA?").decode().splitlines()]
        ids = [text.strip() for _, text in packets if text.strip() in ("123", "18DA00F1", "124")]
        self.assertEqual(ids, [text.split(",")[0] for _, text in self.list() if text[0] != ","])

    def test_each_line_has_a_file_of_its_packets(self):
        self.set_up("uart rx=ch1 tx=ch2 parity=odd 48 t2C", ":SBUS1:UART:BASE ASCii", ":TIMebase:SCALe 1E-3")
        self.single()
        self.scpi.ask(':SAVE:WAVeform:FORMat ASCiixy;:SAVE:WAVeform "wires";*OPC?')
        for sub, (line, character) in enumerate({"RX": "H", "TX": ","}.items()):
            with open(self.scope.root / f"usb/wires_SBUS1_{line}.csv", newline="") as file:
                names, units, *rows = csv.reader(file)
            self.assertEqual((names, units), (["x-axis", f"SBUS1_{line}"], ["second", ""]))
            self.scpi.send(f":WAVeform:SOURce SBUS1;:WAVeform:SOURce:SUBSource SUB{sub}")
            packets = [row.split(",", 1) for row in self.scpi.block(":WAVeform:DATA?").decode().splitlines()]
            self.assertEqual([text for _, text in rows], [text.strip() for _, text in packets])
            numpy.testing.assert_allclose(*([float(when) for when, _ in lines] for lines in (rows, packets)), rtol=1e-9)
            self.assertIn(character, [text for _, text in rows])

    def test_a_pause_that_the_trigger_waits_for_is_no_matter_of_the_list(self):
        self.set_up("uart rx=ch1 rate=8000000 55", ":SBUS1:UART:BAUDrate 8000000;PARity NONE",
                    ":SBUS1:UART:TRIGger:BURSt 3;IDLE 1", time_scale=1e-5)
        self.scope.board("bus uart tx=ch2 rate=8000000 t55 gap=1.37e-5")  # they don't repeat together
        self.single()
        self.assertEqual({text for _, text in self.list()[1:-1]}, {"55,,", ",55,"})

    def test_a_stopped_record_is_read_anew(self):
        self.set_up("uart rx=ch1 tx=ch2 parity=odd 48.2C", ":TIMebase:SCALe 1E-3")
        self.single()
        for setting, wanted in (("BASE ASCii", {"H,,", '",",,'}), ("BASE HEX", {"48,,", "2C,,"}),
                                ("WIDTh 7", set()), ("WIDTh 8", {"48,,", "2C,,"})):
            self.scpi.ask(f":SBUS1:UART:{setting};*OPC?")
            self.assertEqual({text for _, text in self.list()[1:-1]}, wanted, setting)
            self.assertEqual(len(self.scpi.errors()), 0 if wanted else 1, setting)  # an empty list says why

    def test_two_buses_share_a_list(self):
        self.set_up("spi clk=d0 mosi=d1 miso=d2 cs=d3 A5.01/FF.7E rate=1e5")
        self.scope.board("bus can line=ch1 123:DE.AD")
        self.scpi.ask(":SBUS2:MODE CAN;:SBUS2:CAN:SOURce CHANnel1;DEFinition RX;:SBUS2:DISPlay ON;"
                      ":TRIGger:LEVel 1.65,CHANnel1;:TIMebase:SCALe 2E-4;:LISTer:DISPlay ALL;*OPC?")
        self.single()
        rows = self.list()[2:-2]
        self.assertEqual({text for _, text in rows}, {"A5 01,FF 7E,", "123,Data,2,DE AD,0B6E,"})
        self.assertEqual([when for when, _ in rows], sorted(when for when, _ in rows))


if __name__ == "__main__":
    unittest.main(verbosity=2)

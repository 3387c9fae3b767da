"""Serial buses: each trigger finds its frame among others, and the counters follow the traffic."""
import time
import unittest

from scope import InstrumentTest, seconds, wait_until

# Traffic, bits a second, settings, how a trigger type is chosen; then the triggers: their settings, how many bits after
# the time of its row each comes, and what that row begins with.
TRIGGERS = [
    ("can line=ch1 123:DE.AD 124:02 18DA00F1x:01 123:r4 125:02!crc 126:03!ovl 127:04!ack", 125e3,
     "MODE CAN;:SBUS1:CAN:SIGNal:DEFinition RX", "CAN:TRIGger", [
         ('RTR;TRIGger:PATTern:ID "0x123"', 13.75, "123,RMT"),
         ('ID;TRIGger:PATTern:ID "0x124"', 13.75, "124"),
         ('ID;TRIGger:PATTern:ID:MODE EXT;:SBUS1:CAN:TRIGger:PATTern:ID "0x18DA00F1"', 33.75, "18DA00F1"),
         ('PAYLoad;TRIGger:PATTern:ID:MODE STD;:SBUS1:CAN:TRIGger:PATTern:ID "0x124";DATA:LENGth 1;:SBUS1:CAN:TRIGger:PATTern:DATA "0x02"', 28.75, "124"),
         ("ACKerror", 45.75, "127"), ("OVERload", 0.5, ",OVLD"), ("ALLerrors", None, "12[57]")]),
    ("i2c scl=ch1 sda=ch2 50w:A5.01 50r:12 50w:01+51r:12 79w:23.A5 51w!adr 50w:03!nak 50w:02+50r:07.09", 100e3,
     "MODE IIC", "IIC:TRIGger:TYPE", [
         ("STOP", None, "X?,"), ("ADDRnoack", 9, ",51W,,Addr"),
         ("READ7;PATTern:ADDRess 81;DATA 18", 17, "X,51R,12"), ("WRITE7;PATTern:ADDRess 80;DATA 3", 17, ",50W,03"),
         ("WRITE10;PATTern:ADDRess 291;DATA 165", 26, ",79W,23 A5"),
         ("EEPRom;QUALifier EQUal;PATTern:DATA 9", 26, "X,50R,07 09")]),
    ("spi clk=d0 mosi=d1 miso=d2 cs=d3 06.07/01.02 A5.01/FF.7E 08.01/02.03", 1e6,
     "MODE SPI;:SBUS1:SPI:SOURce:CLOCk DIGital0;MOSI DIGital1;MISO DIGital2;FRAMe DIGital3", "SPI:TRIGger:TYPE", [
         ('MOSI;PATTern:MOSI:WIDTh 16;DATA "0000011000000111"', 16, "06 07"),
         ('MISO;PATTern:MISO:WIDTh 8;DATA "00000010"', 8, "08 01")]),
    ("lin line=ch1 21:01.02 22 0A:01.02.03.04 wake 21:03!par 21:01!sum 23:05", 19200, "MODE LIN", "LIN:TRIGger", [
        ("SYNC", 14, "2|0A"), ("ID;TRIGger:ID 34", 31.6, "22"), ("PARityerror", 33.6, "21,03")]),
    ("uart rx=ch1 tx=ch2 parity=odd 41.42 t43.44 41!par 45 t46 47", 19200,
     "MODE UART;:SBUS1:UART:POLarity HIGH;PARity ODD", "UART:TRIGger:TYPE", [
         ("RXDATA;DATA 66", 8.5, "42"), ("TXDATA;DATA 67;QUALifier GREaterthan", 8.5, ",4[46]"),
         ("PARITYERR", 9.5, "41,,Rx"), ("RXDATA;DATA 71;QUALifier EQUal;BURSt 1;IDLe 1E-3", 8.5, "47")]),
    ("i2s sclk=ch1 ws=ch2 sdata=ch3 -5/17 100/-100 0/1 -7/99", 1e6, "MODE I2S", "I2S:TRIGger", [
        ('EQUal;TRIGger:PATTern:DATA "100"', 7.5, r"\+100"), ("INRange;TRIGger:RANGe -6,-1", 7.5, "-5"),
        ('EQUal;TRIGger:AUDio RIGHt;PATTern:DATA "17"', 7.5, r",\+17")]),
    ("flexray line=ch1 17:3:DE.AD 17:4nsu:01.02 wake 18:5:01.02!hcrc 19:6:01.02!fcrc 20:6s:00.00", 10e6,
     "MODE FLEXray", "FLEXray:TRIGger", [
         ("FRAMe;TRIGger:FRAMe:ID 17;CCRepetition 8;CCBase 4", 61.5, "3,17,1,1E6,04"),
         ("FRAMe;TRIGger:FRAMe:TYPE SYNC", 61.5, "3,17|6,20"), ("ERRor;TRIGger:ERRor:TYPE FRAMecrcerr", 111.5, "4,19"),
         ("EVENt;TRIGger:EVENt:TYPE BSS;BSS:ID 19", None, "4,19")]),
    ("m1553 line=ch1 c0843+d1234 d0001!par c1043 d1!sync d1!man", 1e6, "MODE M1553", "M1553:TRIGger:TYPE", [
        ("RTA;RTA 2", 7.75, "02,Cmd"), ("DATASTOP", 19.75, ",Data"), ("PARITYERR", 19.75, ",Data,0001"),
        ("MANCHERR", 11.75, ",,,Manchester")]),
    ("a429 line=ch1 115:2:6ABCD:3 116:0:1:0!par 117:0:1:0!bits 120:0:1:0!gap 121:0:1:0 122:0:7FFFF:0", 100e3,
     "MODE A429", "A429:TRIGger:TYPE", [
         ("LABel;LABel 78", 7.5, "116"), ("LABELRANGE;RANGe 82,83", 7.5, "122"), ("WORDERROR", 30.5, "117"),
         ("PARITYERROR", 31.5, "116")]),
]


class BusTriggers(InstrumentTest):
    triggers = TRIGGERS

    def set_up(self, line, rate, setup):
        self.scope.board("input ch2 open", "input ch3 open", f"bus {line}")
        levels = {"f": "LEVel -0.3", "m": "LEVel:HIGH 1,CHANnel1;LOW -1", "a": "LEVel:HIGH 3,CHANnel1;LOW -3"}
        scale = {"f": 0.5, "a": 5}.get(line[0], 1)
        self.scpi.send(f"*RST;:CHANnel1:SCALe {scale};:CHANnel2:DISPlay ON;:CHANnel3:DISPlay ON;:SBUS1:{setup}")
        self.scpi.send(f":POD1:THReshold 1.65;:TIMebase:SCALe {200 / rate}")
        for channel in (1,) if line[0] in levels else (1, 2, 3):
            self.scpi.send(f":TRIGger:{levels.get(line[0], 'LEVel 1.65')},CHANnel{channel}")

    def single(self):
        self.scpi.ask(":SINGle;*OPC?")
        wait_until(lambda: not self.is_running(), what="the trigger")

    def triggered_row(self, rate):
        """What the list tells of the last row that has begun at the trigger, and how many bits before it began."""
        rows = [line.split(",", 3) for line in self.scpi.block(":LISTer:DATA?").decode("latin1").splitlines()[1:]]
        _, when, _, text = [row for row in rows if seconds(row[1]) < 0.4 / rate][-1]
        return -seconds(when) * rate, text

    def test_each_finds_its_frame_among_others(self):
        for line, rate, setup, types, triggers in self.triggers:
            self.set_up(line, rate, setup)
            self.scpi.send(":SBUS1:DISPlay ON;:LISTer:DISPlay SBUS1;:TRIGger:MODE SBUS1;SWEep NORMal")
            for trigger, place, wanted in triggers:
                with self.subTest(bus=line.split()[0], trigger=trigger):
                    self.scpi.send(f":SBUS1:{types} {trigger}")
                    for _ in range(3):
                        self.single()
                        bits, text = self.triggered_row(rate)
                        self.assertRegex(text, f"^({wanted})")
                        if place is not None:
                            self.assertAlmostEqual(bits, place, delta=0.3)

    def test_without_the_frame_nothing_is_acquired(self):
        self.set_up("can line=ch1 123:DE.AD", 125e3, "MODE CAN;:SBUS1:CAN:SIGNal:DEFinition RX")
        # Also while the bus isn't decoded.
        self.scpi.ask(':SBUS1:CAN:TRIGger ID;TRIGger:PATTern:ID "0x124";:TRIGger:MODE SBUS1;SWEep NORMal;:SINGle;*OPC?')
        time.sleep(0.5)
        self.assertTrue(self.is_running())
        self.scope.board("bus can line=ch1 123:DE.AD 124:02")
        wait_until(lambda: not self.is_running(), what="the frame")
        self.scpi.send(":TRIGger:MODE EDGE;LEVel 1.65")
        self.single()

    def test_counters_follow_the_traffic_of_a_stopped_instrument(self):
        for line, rate, setup, frame, counters in (
                ("can line=ch1 123:DE.AD 124:01!crc 125:02!ovl 123:r4 gap=1e-3", 125e3,
                 "MODE CAN;:SBUS1:CAN:SIGNal:DEFinition RX", "123,Data", {"TOTal": 5, "ERRor": 1, "OVERload": 1}),
                ("uart rx=ch1 tx=ch2 parity=odd 41.42.43!par t44", 19200,
                 "MODE UART;:SBUS1:UART:POLarity HIGH;PARity ODD", "41", {"RXFRames": 3, "TXFRames": 1, "ERRor": 1}),
                ("a429 line=ch1 115:2:6ABCD:3 116:0:1:0!par", 100e3, "MODE A429", "115", {"WORD": 2, "ERRor": 1}),
                ("flexray line=ch1 17:3:DE.AD 17:4nsu:01.02 18:4s", 10e6, "MODE FLEXray", "4,17",
                 {"TOTal": 3, "NULL": 1, "SYNC": 2})):
            with self.subTest(line):
                count = f":SBUS1:{setup.split(';')[0].split()[1]}:COUNt:"
                self.set_up(line, rate, setup)
                self.scpi.send(":SBUS1:DISPlay ON;:LISTer:DISPlay SBUS1;:TRIGger:MODE SBUS1;SWEep NORMal")
                self.single()
                rows = [row.split(",", 3) for row in self.scpi.block(":LISTer:DATA?").decode("latin1").splitlines()]
                times = [seconds(row[1]) for row in rows if row[3].startswith(frame)]
                period = times[-1] - times[-2]
                begun = time.monotonic()
                self.scpi.ask(f"{count}RESet;*OPC?")
                reset = time.monotonic()
                time.sleep(1)
                for counter, wanted in counters.items():
                    least = (time.monotonic() - reset) / period * wanted
                    found = self.scpi.number(f"{count}{counter}?")
                    most = (time.monotonic() - begun) / period * wanted
                    self.assertTrue(0.99 * least - 1 <= found <= 1.01 * most + 1, (counter, least, found, most))
                if line.startswith("can"):
                    load = self.scpi.number(f"{count}UTILization?")
                    self.assertAlmostEqual(load, 100 * (1 - 4e-3 / period), delta=1)

    def test_a_bus_goes_on_counting_when_another_one_rests(self):
        self.set_up("can line=ch1 123:01!crc", 125e3, "MODE CAN;:SBUS1:CAN:SIGNal:DEFinition RX")
        self.scope.board("bus can line=ch2 124:02")
        self.scpi.send(":SBUS2:MODE CAN;:SBUS2:CAN:SOURce CHANnel2;SIGNal:DEFinition RX")
        self.scpi.send(":SBUS1:DISPlay ON;:SBUS2:DISPlay ON")
        wait_until(lambda: self.scpi.number(":SBUS1:CAN:COUNt:ERRor?") > 50, what="frames")
        wait_until(lambda: self.scpi.number(":SBUS2:CAN:COUNt:TOTal?") > 0, what="frames of the other one")
        before = self.scpi.number(":SBUS2:CAN:COUNt:TOTal?")
        for state in ("OFF", "ON"):
            total, errors = self.scpi.ask(f":SBUS1:DISPlay {state};*OPC?;:SBUS2:CAN:COUNt:TOTal?;ERRor?").split(";")[1:]
            self.assertGreaterEqual(float(total), before)
            self.assertEqual(float(errors), 0)

    def test_counters_begin_anew_when_the_bus_is_read_in_another_way(self):
        self.set_up("uart rx=ch1 tx=ch2 41", 19200, "MODE UART")
        self.scpi.send(":SBUS1:DISPlay ON")
        wait_until(lambda: self.scpi.number(":SBUS1:UART:COUNt:RXFRames?") > 0, what="frames")
        self.scope.board("input ch1 open")
        for setting, counter in (("UART:POLarity HIGH", "UART:COUNt:RXFRames"), ("MODE A429", "A429:COUNt:WORD")):
            self.assertEqual(self.scpi.ask(f":SBUS1:{setting};*OPC?;:SBUS1:{counter}?"), "1;+0")


if __name__ == "__main__":
    unittest.main(verbosity=2)

"""Who wants an acquisition gets his own, whoever comes between. Each event is a level of its own, so it can be told."""
import contextlib
import itertools
import socket
import struct
import time
import unittest

from scope import PATIENCE, SLOWNESS, Instrument, InstrumentTest, wait_until

RUN, SINGLE, DIGITIZE = ":RUN", ":SINGle", ":DIGitize CHANnel1;*OPC?"
QUESTION = ":MEASure:VAVerage? CHANnel1"
ASKS = f"{RUN};{QUESTION}"
SETUP = ":CHANnel1:SCALe 0.5;:TIMebase:SCALe 1E-2;:TRIGger:SWEep NORMal;LEVel 1.9"
CHANGE, STOP, LEAVES = ":CHANnel1:OFFSet 0.1;*OPC?", ":STOP;*OPC?", "leaves"


class Orders(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.scpi.ask(f"{SETUP};:STOP;*OPC?")

    def armed(self):
        wait_until(lambda: self.scpi.ask(":AER?") == "+1", what="the arming")

    def event(self, volts):
        """Its record is complete 50 ms later."""
        self.scope.board(f"input ch1 dc offset={volts}")
        self.scpi.ask(":TRIGger:FORCe;*OPC?")

    def answers(self, program, order, volts):
        """Programs that wait hear of their record; 9.9E+37: there was none."""
        if "?" in order:
            answer = float(program.stream.readline())
            self.assertAlmostEqual(answer, volts if order.endswith(QUESTION) else 1, delta=0.05)

    def try_between(self, one, two, first, second, is_late):
        self.scpi.ask(":CHANnel1:OFFSet 0;*OPC?;:AER?")
        one.send(first)
        self.armed()
        if is_late:
            self.event(0.4)
        if second == LEAVES:
            one.close()
        else:
            two.send(second)
        holds = second if second in (RUN, SINGLE, DIGITIZE) else first
        if second in (STOP, LEAVES):  # what follows is nobody else's
            if second == STOP:
                self.answers(two, second, 1)
                self.answers(one, first, 9.9e37)
            two.send(SINGLE)
            holds = SINGLE
        goes_on = holds in (RUN, ASKS)
        waits = 0.4 if is_late else 0.8  # what is coming in for somebody who waits comes first
        volts = waits if second == QUESTION or (first, second) == (DIGITIZE, CHANGE) else 0.8
        if volts == 0.8:
            joins = not is_late and (second == QUESTION or (second == RUN and first in (RUN, ASKS)))
            time.sleep(0.05 * PATIENCE) if joins else self.armed()
            self.event(volts)
        if second not in (STOP, LEAVES):
            self.answers(one, first, waits)
            self.answers(two, second, volts)
        if goes_on:
            time.sleep(0.15 * SLOWNESS)
        wait_until(lambda: self.is_running() == goes_on, 2, "the end of the run")
        self.assertAlmostEqual(float(two.ask(f":STOP;{QUESTION}")), volts, delta=0.05)

    def test_between(self):
        self.scope.board(f"clock speed={1 / SLOWNESS}")
        self.addCleanup(self.scope.board, "clock speed=1")
        for first, second, is_late in itertools.product(
                (RUN, SINGLE, DIGITIZE, ASKS), (RUN, SINGLE, DIGITIZE, QUESTION, CHANGE, STOP, LEAVES), (False, True)):
            with (self.subTest(first=first, second=second, is_late=is_late),
                  contextlib.closing(self.scope.connect()) as one, contextlib.closing(self.scope.connect()) as two):
                self.try_between(one, two, first, second, is_late)

    def test_a_wait_goes_on_whatever_others_do(self):
        """One program waits for events; behind some of them another one acts, and leaves."""
        segments, average = ";:ACQuire:SEGMented:COUNt 4;:ACQuire:MODE SEGMented", ";:ACQuire:TYPE AVERage;COUNt 4"
        for setup, before, act, after in (
                ("", 0, DIGITIZE, 1), ("", 0, "*TRG;*OPC?", 1), ("", 0, RUN, 1),
                (segments, 2, ":SEARch:STATe ON;*OPC?", 2), (average, 2, ":DVM:ENABle ON;*OPC?", 2),
                (average, 2, CHANGE, 2), (";:TIMebase:SCALe 0.3", 1, CHANGE, 0)):
            with (self.subTest(setup=setup, act=act), contextlib.closing(self.scope.connect()) as one):
                self.scpi.ask(f"*RST;{SETUP}{setup};:STOP;*OPC?;:AER?")
                one.send(f"{DIGITIZE[:-6]};{QUESTION};{QUESTION}")
                self.armed()
                for number in range(before + after):
                    if number == before:
                        self.act_and_leave(act)
                    self.event(0.4)
                    time.sleep(0.2)
                if not after:
                    self.act_and_leave(act)
                for answer in one.stream.readline().split(b";"):
                    self.assertAlmostEqual(float(answer), 0.4, delta=0.05)
                wait_until(lambda: self.is_running() == (act == RUN), 2, "the end of the run")

    def act_and_leave(self, act):
        other = self.scope.connect()
        other.send(act)
        time.sleep(0.1 * PATIENCE)
        other.socket.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))  # without a word
        other.close()

    def test_each_program_hears_of_each_trigger_once(self):
        with contextlib.closing(self.scope.connect()) as other:
            other.ask("*CLS;*SRE 1;*OPC?")
            self.scpi.ask(":AER?;:TIMebase:SCALe 1E-5;:RUN;:TER?")
            for turn in range(10):
                self.armed()
                self.event(0)
                told = [int(self.scpi.ask(":TER?")) for _ in range(5)]
                self.assertEqual(told, [1, 0, 0, 0, 0])
            self.assertEqual([other.ask(":TER?"), other.ask(":TER?")], ["+1", "+0"])
            for order in (SINGLE, ":DIGitize CHANnel1"):  # whose run is over before anybody asks
                self.scpi.ask(":STOP;*OPC?;:AER?")
                other.send(f"*CLS;{order}")
                self.armed()
                self.event(0)
                wait_until(lambda: not self.is_running(), what="the record")
                self.assertEqual(int(other.ask("*STB?")) & 65, 65)

    def test_a_forced_trigger_waits_for_the_arming(self):
        for scale in 0.2, 0.5, 1:  # the input settles first
            self.scpi.send(f":CHANnel1:SCALe {scale};:SINGle;:TRIGger:FORCe")
            wait_until(lambda: not self.is_running(), what="the record")

    def test_the_trace_can_be_used_while_the_next_trigger_is_far_off(self):
        self.scope.board("input ch1 square freq=5000 vpp=2")
        self.scpi.ask(":TIMebase:SCALe 1E-4;:TRIGger:LEVel 0;:RUN;:TER?")
        wait_until(lambda: self.scpi.ask(":TER?") == "+1", what="a trace")
        time.sleep(0.1)
        self.scope.board("input ch1 dc offset=0")
        self.scpi.ask(":CHANnel1:PROBe 10;*OPC?")
        time.sleep(0.5 * PATIENCE)
        for key in "REF_WFM", "SOFTKEY4":  # saves it
            self.scope.board(f"key press {key}")
            time.sleep(0.5 * PATIENCE)
        wait_until(lambda: self.scpi.ask(":WMEMory1:DISPlay?") == "1", what="the reference")
        # References need no acquisition, whoever asks.
        self.scpi.send(":MEASure:VPP WMEMory1;:WAVeform:SOURce WMEMory1")
        for question in ":MEASure:VPP? WMEMory1", ":MEASure:STATistics CURRent;:MEASure:RESults?":
            self.assertAlmostEqual(self.scpi.number(question), 20, delta=1)
        self.assertGreater(self.scpi.number(":WAVeform:POINts?"), 100)
        self.scpi.send(":MARKer:MODE WAVeform;X1Y1source WMEMory1;X2Y2source WMEMory1")
        self.assertAlmostEqual(abs(self.scpi.number(":MARKer:Y1Position?")), 10, delta=1)
        self.assertTrue(self.is_running())


if __name__ == "__main__":
    unittest.main(verbosity=2)

"""Programs of others: with their usual libraries, several at once, and some that vanish."""
import random
import socket
import threading
import time
import unittest
from unittest import mock

import pyvisa
from pyvisa_py.protocols import rpc

from scope import Instrument, patiently, wait_until


class Programs(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.scope = Instrument()
        cls.scope.scpi.ask("*IDN?")  # who has never said anything gives its place to others

    @classmethod
    def tearDownClass(cls):
        cls.scope.stop()

    def use(self, instrument):
        """What a first program does, whatever the connection."""
        instrument.timeout = 1000 * patiently(2)
        self.assertEqual(len(instrument.query("*IDN?").split(",")), 4)
        instrument.write("*RST;*CLS;:CHANnel1:SCALe 0.5;:DIGitize CHANnel1;:WAVeform:FORMat BYTE")
        self.assertEqual(len(instrument.query_binary_values(":WAVeform:DATA?", "B")),
                         int(instrument.query(":WAVeform:POINts?")))
        instrument.write(":MEASure:NONSENSE CHANnel1")
        self.assertIn("-113", instrument.query(":SYSTem:ERRor?"))
        self.assertIn("No error", instrument.query(":SYSTem:ERRor?"))
        setup = instrument.query_binary_values(":SYSTem:SETup?", "B", container=bytes)
        instrument.write(":CHANnel1:SCALe 2")
        instrument.write_binary_values(":SYSTem:SETup ", setup, "B")
        self.assertEqual(float(instrument.query(":CHANnel1:SCALe?")), 0.5)

    def test_visa(self):
        manager = pyvisa.ResourceManager("@py")
        ends = {"read_termination": "\n", "write_termination": "\n"}
        with manager.open_resource(f"TCPIP::127.0.0.1::{self.scope.port(5025)}::SOCKET", **ends) as instrument:
            self.use(instrument)
        # Beside others on one computer an instrument isn't the one that the port mapper names.
        with (mock.patch.object(rpc.TCPPortMapperClient, "__init__", lambda *_: None),
              mock.patch.object(rpc.TCPPortMapperClient, "close", lambda _: None),
              mock.patch.object(rpc.TCPPortMapperClient, "get_port", lambda *_: self.scope.port(5026)),
              manager.open_resource("TCPIP::127.0.0.1::inst0::INSTR") as instrument):
            self.use(instrument)

    def test_overload_reaches_the_status_byte(self):
        scpi = self.scope.scpi
        scpi.send("*RST;*CLS;:OPEE 2048;:CHANnel2:IMPedance FIFTy")  # a run that begins isn't waited for
        self.assertEqual(scpi.ask(":CHANnel2:IMPedance?;:OVLR?"), "FIFT;+0")
        self.scope.board("input ch2 sine freq=1000 vpp=100")
        self.addCleanup(self.scope.board, "input ch2 start")
        wait_until(lambda: int(scpi.ask("*STB?")) & 128, what="the overload")
        self.assertTrue(int(scpi.ask(":OPERegister?")) & 2048)
        self.assertEqual(scpi.ask(":OVLR?;:OVLR?;:CHANnel2:IMPedance?"), "+2;+0;ONEM")
        scpi.send(":CHANnel2:PROTection:CLEar")

    def test_events_come_again(self):
        """A program that waits by its status byte learns of each new trigger and arming, however fast they follow."""
        scpi = self.scope.scpi
        scpi.send("*RST;*CLS;:TIMebase:SCALe 1E-6")
        for _ in range(5):
            scpi.ask(":TER?;:AER?")
            wait_until(lambda: int(scpi.ask("*STB?")) & 1, 1, "the next trigger")
            wait_until(lambda: int(scpi.ask(":OPERegister?")) & 32, 1, "the next arming")
        scpi.ask(":STOP;*OPC?;:TER?")
        self.assertEqual(scpi.ask(":TER?;*STB?"), "+0;+0")

    def test_programs_count_in_turns(self):
        """There is one counter, and each of its counts takes a fifth of a second."""
        self.scope.scpi.ask("*RST;:CHANnel2:DISPlay ON;*OPC?")
        self.scope.board("input ch2 sine freq=20000 vpp=2")
        order = []

        def count(program, source):
            for _ in range(6):
                program.ask(f":MEASure:COUNter? {source}")
                order.append(source)

        programs = [(self.scope.connect(), source) for source in ("CHANnel1", "CHANnel2")]
        threads = [threading.Thread(target=count, args=program) for program in programs]
        for thread in threads:
            thread.start()
        for thread in threads:
            thread.join()
        for program, _ in programs:
            program.close()
        self.assertLessEqual(abs(order[:6].count("CHANnel1") - 3), 1, order)

    def test_errors_stay_with_the_program_that_made_them(self):
        surprises = []

        def work(seed):
            client, chance = self.scope.connect(), random.Random(seed)
            for _ in range(60):
                message, errors = chance.choice([("NONSENSE", 1), (":CHANnel1:SCALe 99", 1), ("*CLS", 0),
                                                 (":TIMebase:SCALe 1E-5", 0), (":CHANnel1:SCALe 0.5", 0)])
                client.send(message)
                if len(found := client.errors()) != errors:
                    surprises.append((message, found))
            client.close()

        workers = [threading.Thread(target=work, args=(seed,)) for seed in range(3)]
        for worker in workers:
            worker.start()
        for leaves in (b":WAVeform:DATA?\n" * 5, b":MEASure:FREQuency? CHANnel1\n*LRN?\n", b":CHAN1:SC", b"*ESE #9") * 5:
            with socket.create_connection(("127.0.0.1", self.scope.port(5025))) as client:
                client.sendall(leaves)
            time.sleep(0.02)
        for worker in workers:
            worker.join()
        self.assertEqual(surprises, [])


if __name__ == "__main__":
    unittest.main(verbosity=2)

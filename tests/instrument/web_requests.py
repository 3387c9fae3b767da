"""What the instrument's pages ask it for, by a peer in a few lines."""
import socket
import struct
import time
import unittest
import xml.etree.ElementTree

from scope import InstrumentTest, patiently, wait_until

LAN_INFO, IDENTIFY, CONFIGURE, PASSWORD, CHECK, SAVE, CHOICES, RECALL = 2, 3, 7, 9, 10, 11, 12, 13
# By their places in the list of formats.
SETUP, MASK, PNG, CSV, ASCII_XY, KIV, BINARY = 0, 1, 7, 8, 12, 15, 16


class Peer:
    def __init__(self, scope):
        self.socket = socket.socket(socket.AF_UNIX, socket.SOCK_SEQPACKET)
        self.socket.settimeout(patiently(10))
        self.socket.connect(str(scope.root / "web.sock"))

    def send(self, code, first=0, second=0, text=None):
        if text is not None:
            self.socket.sendall(text.encode().ljust(1024, b"\0"))
        self.socket.sendall(struct.pack("<HII", code, first, second))

    def ask(self, *request, **options):
        self.send(*request, **options)
        answered, result, value = struct.unpack("<HII", self.socket.recv(2000))
        assert answered == 0
        return result, value

    def text(self, *request):
        assert self.ask(*request)[0] == 0
        record = self.socket.recv(2000)
        assert len(record) == 1024
        return record.partition(b"\0")[0].decode()

    def file(self, *request):
        assert self.ask(*request)[0] == 0
        content = b""
        while True:
            record = self.socket.recv(2000)
            assert len(record) == 1024
            length, = struct.unpack_from("<H", record)
            if length == 0:
                return content
            content += record[2:2 + length]


class WebRequests(InstrumentTest):
    def setUp(self):
        super().setUp()
        self.peer = Peer(self.scope)
        self.addCleanup(self.peer.socket.close)

    def test_information(self):
        info = xml.etree.ElementTree.fromstring(self.peer.text(1))
        model, serial = self.scpi.ask("*IDN?").split(",")[1:3]
        self.assertEqual((info.findtext("MODEL"), info.findtext("SERIAL")), (model, serial))
        self.assertEqual(info.findtext("VISALAN"), "TCPIP0::127.0.0.1::INSTR")
        lan = xml.etree.ElementTree.fromstring(self.peer.text(LAN_INFO))
        self.assertEqual(lan.findtext("IP"), self.scpi.ask(':SYSTem:DATA:VALue? "IO:LAN:ADDR:IP"'))
        self.assertEqual(self.peer.ask(15), (0, 0))
        self.peer.send(IDENTIFY, 1)
        self.assertEqual(self.peer.ask(IDENTIFY, 2), (0, 1))
        self.peer.send(IDENTIFY, 0)
        self.assertIn('<OPTION value="8">', self.peer.text(CHOICES, 0))
        self.assertEqual(self.peer.ask(CHOICES, 6), (1, 0))
        result, number = self.peer.ask(4)
        self.assertEqual((self.scope.root / f"Temp/image{number}.png").read_bytes()[:4], b"\x89PNG")

    def test_names_and_password_are_set_and_the_password_never_told(self):
        changes = "<LanInfo><MDNS_DESC>Bench 7</MDNS_DESC><IP>nc</IP><PWD>Secret5</PWD></LanInfo>"
        self.assertEqual(self.peer.ask(CONFIGURE, text=changes), (0, 0))
        told = self.peer.text(LAN_INFO)
        self.assertIn("Bench 7", told)
        self.assertNotIn("Secret5", told)
        self.assertEqual([self.peer.ask(PASSWORD, text=word)[0] for word in ("Secret5", "secret", "")], [0, 1, 1])

    def test_files_are_those_that_a_save_writes(self):
        self.scope.board("input ch1 sine freq=5e4 vpp=2", "input ch2 square freq=1e5 vpp=2")
        self.scpi.send(":CHANnel2:DISPlay ON;:TIMebase:SCALe 5E-6;:DIGitize;:SAVE:WAVeform:LENGth:MAX 1")
        for code, name in (CSV, "a.csv"), (BINARY, "a.bin"), (KIV, "a.kiv"):
            with self.subTest(name):
                self.assertEqual(self.scpi.ask(f':SAVE:WAVeform "{name}";*OPC?'), "1")
                self.assertEqual(self.peer.file(SAVE, code), (self.scope.root / "usb" / name).read_bytes())
        for _ in range(50):  # whoever has read one file to its end gets the next one
            self.peer.file(SAVE, CSV, 100)
        self.assertEqual(self.peer.ask(CHECK, KIV | 6 << 8), (4, 0))  # SPI needs a third signal
        self.assertEqual(self.peer.ask(SAVE, MASK), (6, 0))  # there is none yet
        self.scpi.ask(":MTESt:ENABle ON;:MTESt:AMASk:CREate;*OPC?")
        self.assertEqual(self.peer.file(SAVE, MASK)[:9], b"MASK_FILE")
        self.scpi.ask(":MTESt:ENABle OFF;*OPC?")
        names = self.peer.text(CHECK, ASCII_XY)
        self.assertEqual(names.split(","), ["1", "2"])
        self.assertNotEqual(self.peer.file(SAVE, ASCII_XY | 1 << 24), self.peer.file(SAVE, ASCII_XY | 2 << 24))

        setup = self.peer.file(SAVE, SETUP)
        self.scpi.send(":TIMebase:SCALe 1E-3")
        self.scpi.ask("*OPC?")
        (self.scope.root / "Temp/web.scp").write_bytes(setup)
        self.assertEqual(self.peer.ask(RECALL, 0), (0, 0))
        self.assertEqual(self.scpi.number(":TIMebase:SCALe?"), 5e-6)

    def test_peers_dont_disturb_each_other(self):
        self.scpi.send(":TIMebase:SCALe 1E-4;:DIGitize")
        self.scpi.ask("*OPC?")
        broken, leaving = Peer(self.scope), Peer(self.scope)
        broken.socket.sendall(b"GET / HTTP/1.0")
        self.assertEqual(broken.socket.recv(100), b"")
        broken.socket.close()
        self.assertEqual(leaving.ask(SAVE, CSV), (0, 0))
        leaving.socket.recv(2000)
        leaving.socket.close()  # and the save ends

        def can_save():
            return self.peer.ask(SAVE, PNG)[0] == 0

        wait_until(can_save, 3, "the next save")
        self.peer.socket.recv(2000)
        time.sleep(0.2)
        self.scpi.send("*CLS")  # the cancelled one is told

    def test_who_only_hangs_there_gives_its_place_away(self):
        peers = [Peer(self.scope) for _ in range(7)]
        time.sleep(1.1)
        peers.append(Peer(self.scope))
        self.assertEqual([peer.ask(15) for peer in peers[-2:]], [(0, 0)] * 2)
        for peer in peers:
            peer.socket.close()


if __name__ == "__main__":
    unittest.main(verbosity=2)

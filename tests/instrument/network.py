"""The LAN: a cable that is pulled, a name server and an mDNS service, all in a network of the test's own."""
import os
import pathlib
import re
import select
import shutil
import socket
import struct
import subprocess
import sys
import tempfile
import threading
import time
import unittest

from scope import Instrument, patiently, wait_until

OWN, OTHER, ROUTER = "10.77.0.2", "10.77.0.9", "10.77.0.1"
UNASSIGNED = "169.254.7.7"  # what a computer takes until somebody gives it an address
LAN = ":SYSTem:INTernal:LAN:"
INSIDE = "ORVISTA_TEST_NETWORK"


def run(command):
    return subprocess.run(command.split(), check=True, capture_output=True, text=True).stdout


def build_network(folder):
    """Nothing here reaches the computer's own network or files."""
    run("mount -t tmpfs none /run")
    files = {"resolv.conf": f"nameserver {ROUTER}\nsearch lab.example\n",
             "passwd": "root:x:0:0::/:/bin/sh\navahi:x:0:0::/:/bin/sh\n",  # there is only one user here
             "group": "root:x:0:\navahi:x:0:\n"}
    for name, text in files.items():
        (folder / name).write_text(text)
        run(f"mount --bind {folder}/{name} {os.path.realpath('/etc/' + name)}")
    for command in ("link set lo up", "link add cable0 type veth peer name plug0", f"addr add {OWN}/24 dev cable0",
                    f"addr add {ROUTER}/24 dev plug0", "link set cable0 up", "link set plug0 up",
                    f"route add default via {ROUTER} dev cable0"):
        run("ip " + command)


class NameServer:
    """Has a name for every address, and confirms it only for one."""

    def __init__(self):
        self.socket = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
        self.socket.bind((ROUTER, 53))
        self.delay = 0
        threading.Thread(target=self.serve, daemon=True).start()

    def serve(self):
        while True:
            question, peer = self.socket.recvfrom(512)
            time.sleep(self.delay)
            is_reverse = question[12:].lower().find(b"in-addr") >= 0
            name = b"".join(bytes([len(part)]) + part for part in (b"bench7", b"lab", b"example")) + b"\0"
            kind, data = (12, name) if is_reverse else (1, socket.inet_aton(OWN))
            record = struct.pack(">HHHIH", 0xC00C, kind, 1, 60, len(data)) + data
            end = question.index(b"\0", 12) + 5
            self.socket.sendto(question[:2] + struct.pack(">HHHHH", 0x8180, 1, 1, 0, 0) + question[12:end] + record,
                               peer)


class MdnsService:
    def __init__(self, folder):
        address = f"unix:path={folder}/bus"
        (folder / "bus.conf").write_text(
            f'<busconfig><type>system</type><listen>{address}</listen><policy context="default"><allow own="*"/>'
            '<allow user="*"/><allow send_destination="*" eavesdrop="true"/><allow eavesdrop="true"/></policy>'
            '</busconfig>')
        (folder / "avahi.conf").write_text("[server]\nhost-name=computer\nallow-interfaces=cable0\n")
        self.environment = {"DBUS_SYSTEM_BUS_ADDRESS": address}
        self.log = open(folder / "mdns.txt", "wb")
        self.programs = [self.start(f"dbus-daemon --nofork --config-file={folder}/bus.conf")]
        wait_until((folder / "bus").exists)
        os.makedirs("/run/avahi-daemon", exist_ok=True)
        self.programs.append(
            self.start(f"avahi-daemon -f {folder}/avahi.conf --no-drop-root --no-chroot --no-rlimits"))

    def start(self, command):
        return subprocess.Popen(command.split(), env={**os.environ, **self.environment}, stdout=self.log,
                                stderr=self.log)

    def found(self, kind):
        """Name: host, address, port and texts."""
        listed = subprocess.run(["avahi-browse", "-prt", kind], env={**os.environ, **self.environment},
                                capture_output=True, text=True).stdout
        rows = [line.split(";", 9) for line in listed.splitlines() if line.startswith("=")]
        return {row[3].replace("\\032", " ").replace("\\045", "-").replace("\\035", "#"): row[6:] for row in rows}

    def stop(self):
        for program in reversed(self.programs):
            program.terminate()
            program.wait(10)
        self.log.close()


class NetworkTest(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.folder = pathlib.Path(tempfile.mkdtemp(prefix="orvista-network-"))
        build_network(cls.folder)
        cls.names = NameServer()
        cls.mdns = MdnsService(cls.folder)
        cls.scope = cls.start()

    @classmethod
    def tearDownClass(cls):
        cls.scope.stop()
        cls.mdns.stop()
        shutil.rmtree(cls.folder)

    @classmethod
    def start(cls, root=None, build="current"):
        return Instrument(root=root, environment=cls.mdns.environment,
                          options=("--listen", "0.0.0.0", "--build", build))

    def setUp(self):
        self.scpi = self.scope.connect()
        self.addCleanup(self.scpi.close)
        wait_until(self.is_configured, 3, "the LAN")

    def tearDown(self):
        self.assertEqual(self.scpi.errors(), [])

    def is_configured(self, scpi=None):
        """Identification is possible only then."""
        scpi = scpi or self.scpi
        scpi.send(":LXI:IDENtify ON")
        configured = scpi.ask(":LXI:IDENtify?") == "1"
        scpi.send(":LXI:IDENtify OFF;*CLS")
        return configured

    def value(self, key):
        return self.scpi.ask(f':SYSTem:DATA:VALue? "IO:LAN:{key}"')

    def addresses(self):
        return self.scpi.ask(LAN + "CONF?").strip('"').split(",")

    def test_it_follows_cable_and_address(self):
        self.assertEqual(self.addresses(), [OWN, "255.255.255.0", ROUTER, ROUTER])
        self.assertEqual((self.value("ADDR:IP"), self.value("NAME:DOM")), (OWN, "lab.example"))
        run("ip link set plug0 down")
        wait_until(lambda: not self.is_configured(), 1, "the pulled cable")
        self.assertEqual(self.value("ADDR:IP"), OWN)
        run("ip link set plug0 up")
        wait_until(self.is_configured, 1, "the cable")

        run(f"ip addr add {OTHER}/16 dev cable0")
        run(f"ip addr del {OWN}/24 dev cable0")
        wait_until(lambda: self.scpi.ask(LAN + "ADDRess:IP?") == f'"{OTHER}"', 1, "the new address")
        self.assertEqual(self.addresses()[:2], [OTHER, "255.255.0.0"])
        run(f"ip addr add {OWN}/24 dev cable0")
        run(f"ip addr del {OTHER}/16 dev cable0")
        run(f"ip route replace default via {ROUTER} dev cable0")
        wait_until(lambda: self.value("ADDR:IP") == OWN, 1, "the old address")

    def test_its_coming_applies_no_printer_that_is_being_typed(self):
        run(f"ip addr add {UNASSIGNED}/16 dev cable0")
        run(f"ip addr del {OWN}/24 dev cable0")
        scope = self.start()
        self.addCleanup(scope.stop)
        typed, applied = (socket.create_server(("127.0.0.1", 0), backlog=1) for _ in range(2))
        address = ':HARDcopy:NETWork:SLOT NETPRT%d;ADDRess "socket://127.0.0.1:%d"'
        scope.scpi.send(address % (0, typed.getsockname()[1]))
        self.assertFalse(self.is_configured(scope.scpi))
        run(f"ip addr add {OWN}/24 dev cable0")
        run(f"ip addr del {UNASSIGNED}/16 dev cable0")
        run(f"ip route replace default via {ROUTER} dev cable0")
        wait_until(lambda: self.is_configured(scope.scpi), 3, "the address")
        scope.scpi.send(address % (1, applied.getsockname()[1]) + ";APPLy")  # is asked after the other one
        with typed, applied:
            applied.settimeout(patiently(10))
            applied.accept()[0].close()
            self.assertEqual(select.select([typed], [], [], 0)[0], [])

    def test_the_computers_network_stays_whatever_is_applied(self):
        def state():
            return [run("ip -4 -o addr"), run("ip route"), run("ip -o link"), os.uname().nodename,
                    pathlib.Path("/etc/resolv.conf").read_text()]

        before = state()
        self.scpi.send(f'{LAN}AUTomatic OFF;ADDRess:IP "192.168.3.4";:{LAN[1:]}APPLy')
        self.assertTrue(self.scpi.ask(":SYSTem:ERRor?").startswith("-221"))
        wait_until(lambda: not self.is_configured(), 2, "the refusal")
        self.assertEqual(self.addresses()[0], OWN)
        self.scpi.send(f'{LAN}ADDRess:IP "{OWN}";:{LAN[1:]}NAMe:HOST "2scope";:{LAN[1:]}APPLy')
        self.assertTrue(self.scpi.ask(":SYSTem:ERRor?").startswith("-224"))
        self.scpi.send(f'{LAN}NAMe:HOST "my-scope";:{LAN[1:]}APPLy')
        wait_until(self.is_configured, 2, "the accepted address")
        self.scpi.send(":SYSTem:PRODuction:LAN:RESet")
        wait_until(self.is_configured, 2, "the reset")
        self.assertEqual(self.scpi.ask(LAN + "AUTomatic?"), "0")
        self.scpi.send(f"{LAN}AUTomatic ON;:{LAN[1:]}APPLy")
        wait_until(self.is_configured, 2, "the addresses of the network")
        self.assertEqual(state(), before)

    def test_its_host_name_is_the_one_that_the_name_server_confirms(self):
        wait_until(lambda: self.value("NAME:HOST") == "bench7", 3, "the name")
        self.names.delay = 0.7
        try:
            run(f"ip addr add {OTHER}/16 dev cable0")
            run(f"ip addr del {OWN}/24 dev cable0")  # the same name, which belongs to the other address
            wait_until(lambda: self.value("ADDR:IP") == OTHER, 1, "the new address")
            for _ in range(20):
                self.assertTrue(self.value("NAME:HOST").startswith("orvista-"))
                time.sleep(0.1)
        finally:
            self.names.delay = 0
            run(f"ip addr add {OWN}/24 dev cable0")
            run(f"ip addr del {OTHER}/16 dev cable0")
            run(f"ip route replace default via {ROUTER} dev cable0")
        wait_until(lambda: self.value("NAME:HOST") == "bench7", 3, "the name")

    def test_it_is_found_with_its_services_until_it_ends(self):
        scope = self.start()
        serial = scope.scpi.ask("*IDN?").split(",")[2]
        ports = {"_lxi": 5850, "_http": 5850, "_vxi-11": 5026, "_scpi-raw": 5025, "_scpi-telnet": 5024}

        def named(kind):
            return {name: entry for name, entry in self.mdns.found(kind + "._tcp").items() if serial in name}

        for kind, port in ports.items():
            wait_until(lambda: named(kind), 10, kind)
            (host, address, found_port, texts), = named(kind).values()
            self.assertEqual((host, address, int(found_port)),
                             (f"orvista-{serial[2:]}.local", OWN, scope.port(port)))
            self.assertIn(f'"SerialNumber={serial}"', texts)

        # A copy of it, with the same names, gets a number.
        copy = self.folder / "copy"
        shutil.copytree(scope.root / "Secure", copy / "Secure")
        twin = self.start(copy)
        wait_until(lambda: len(named("_lxi")) == 2, 10, "both")
        self.assertEqual({int(entry[2]) for entry in named("_lxi").values()}, {scope.port(5850), twin.port(5850)})
        twin.stop()
        scope.stop()
        wait_until(lambda: not named("_lxi"), 2, "their end")

    def test_the_earlier_build_has_a_name_for_mdns_alone(self):
        """It comes from the setup of the last run, and a reset of the LAN leaves it announced."""
        root = self.folder / "earlier"
        setup = root / "Corvane Flash/config/setup.scp"
        root.mkdir()
        scope = self.start(root, "earlier")
        scope.scpi.ask(":TIMebase:SCALe 1E-3;*OPC?")
        scope.stop()
        text, found = re.subn(r"(<name>mdnsHostname</name>\s*)<val />", r"\1<val>bench-7</val>", setup.read_text())
        self.assertEqual(found, 1)
        setup.write_text(text)
        scope = self.start(root, "earlier")
        serial = scope.scpi.ask("*IDN?").split(",")[2]

        def hosts():
            return [entry[0] for name, entry in self.mdns.found("_lxi._tcp").items() if serial in name]

        wait_until(lambda: hosts() == ["bench-7.local"], 10, "the name")
        scope.scpi.ask(":SYSTem:INTernal:LAN:NAMe:HOST \"other\";:SYSTem:PRODuction:LAN:RESet;*OPC?")
        time.sleep(2)
        self.assertEqual(hosts(), ["bench-7.local"])
        scope.stop()


if __name__ == "__main__":
    if INSIDE not in os.environ:
        if subprocess.run(["unshare", "-rnm", "true"], capture_output=True).returncode:
            sys.exit("This computer doesn't let its users have networks of their own.")
        os.environ[INSIDE] = "1"
        os.execvp("unshare", ["unshare", "-rnm", sys.executable, *sys.argv])
    unittest.main()

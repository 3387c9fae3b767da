"""The screen on paper: printers that do what they should, and others."""
import contextlib
import os
import pathlib
import select
import shutil
import socket
import subprocess
import tempfile
import threading
import time
import unittest

import numpy

from scope import Instrument, patiently, picture, wait_until

SHEET, MARGIN, WIDTH, HEIGHT = (2550, 3300), 75, 2295, 1377


def free_port():
    with socket.create_server(("127.0.0.1", 0)) as probe:
        return probe.getsockname()[1]


class Discovery:
    """A name service of the test's own, which printers don't start without."""

    def __init__(self):
        self.folder = pathlib.Path(tempfile.mkdtemp(prefix="orvista-mdns-"))
        bus = self.folder / "bus"
        (self.folder / "dbus.conf").write_text(
            f"<busconfig><type>system</type><listen>unix:path={bus}</listen><auth>EXTERNAL</auth>"
            '<policy context="default"><allow user="*"/><allow own="*"/><allow send_destination="*"/>'
            '<allow eavesdrop="true"/></policy></busconfig>')
        (self.folder / "avahi.conf").write_text("[server]\nallow-interfaces=lo\nuse-ipv6=no\n")
        self.environment = {**os.environ, "DBUS_SYSTEM_BUS_ADDRESS": f"unix:path={bus}"}
        self.programs = []
        if os.geteuid() != 0:  # then the computer's own has to do
            self.environment = dict(os.environ)
            return
        self.start("dbus-daemon", f"--config-file={self.folder}/dbus.conf", "--nofork", "--nopidfile")
        wait_until(bus.exists, what="the bus")
        # There is one for each computer, by a file in /run: this one has a /run of its own.
        self.start("unshare", "-m", "sh", "-c", "mount -t tmpfs none /run && mkdir /run/avahi-daemon && exec "
                   f"avahi-daemon -f {self.folder}/avahi.conf --no-drop-root --no-chroot --no-rlimits")
        wait_until(self.answers, what="the name service")

    def answers(self):
        return subprocess.run(["avahi-browse", "-t", "_ipp._tcp"], env=self.environment, stdout=subprocess.DEVNULL,
                              stderr=subprocess.DEVNULL).returncode == 0

    def start(self, *arguments):
        self.programs.append(subprocess.Popen(arguments, env=self.environment, stdout=subprocess.DEVNULL,
                                              stderr=subprocess.DEVNULL))
        return self.programs[-1]

    def stop(self):
        for program in reversed(self.programs):
            program.terminate()
            program.wait()
        shutil.rmtree(self.folder)


class IppPrinter:
    def __init__(self, discovery, *options):
        self.jobs, self.port = discovery.folder / f"jobs{len(discovery.programs)}", free_port()
        self.jobs.mkdir()
        self.program = discovery.start("ippeveprinter", "-p", str(self.port), "-d", str(self.jobs), "-k",
                                       *options, f"Printer {self.port}")
        self.address = f"ipp://127.0.0.1:{self.port}/ipp/print"
        wait_until(self.answers, what="the printer")

    def answers(self):
        with contextlib.suppress(OSError), socket.create_connection(("127.0.0.1", self.port), 1):
            return True
        return False

    def files(self):
        return sorted(self.jobs.glob("[0-9]*"))


class Listener:
    """A raw printer: `serve` is what it does with a connection."""

    def __init__(self, serve):
        self.socket = socket.create_server(("127.0.0.1", 0))
        self.address = "socket://127.0.0.1:%d" % self.socket.getsockname()[1]
        self.jobs = []
        self.serve = serve
        threading.Thread(target=self.run, daemon=True).start()

    def run(self):
        with contextlib.suppress(OSError):
            while True:
                connection = self.socket.accept()[0]
                threading.Thread(target=self.serve, args=(self, connection), daemon=True).start()

    def prints(self, connection):
        with connection, connection.makefile("rb") as stream:
            if job := stream.read():
                self.jobs.append(job)

    def never_reads(self, connection):
        self.kept = connection
        time.sleep(60)

    def never_ends(self, connection):
        """An IPP printer that always has more to tell."""
        self.kept = connection
        connection.recv(1000)
        with contextlib.suppress(OSError):
            while True:
                connection.sendall(b"HTTP/1.1 100 Continue\r\n\r\n")
                time.sleep(0.1)

    def vanishes(self, connection):
        with connection:
            connection.recv(1000)


def read_raster(data):
    """The dots of a page in PWG raster: grey, or red, green and blue."""
    assert data[:4] == b"RaS2", data[:4]
    number = lambda at: int.from_bytes(data[4 + at:8 + at], "big")
    width, height, size = number(372), number(376), number(388) // 8
    rows, at = [], 4 + 1796
    while len(rows) < height:
        repeated, at, row = data[at] + 1, at + 1, bytearray()
        while len(row) < width * size:
            code, at = data[at], at + 1
            if code < 128:
                row += data[at:at + size] * (code + 1)
                at += size
            else:
                row += data[at:at + (257 - code) * size]
                at += (257 - code) * size
        rows += [bytes(row)] * repeated
    assert (len(rows), at) == (height, len(data)), "more than one page"
    return numpy.frombuffer(b"".join(rows), numpy.uint8).reshape(height, width, size)


class Printing(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.discovery = Discovery()

    @classmethod
    def tearDownClass(cls):
        cls.discovery.stop()

    def setUp(self):
        self.scope = Instrument()
        self.scpi = self.scope.scpi
        self.scpi.send("*RST;:STOP;:CHANnel1:DISPlay OFF;:HARDcopy:INKSaver OFF")
        self.assertEqual(self.scpi.ask("*OPC?"), "1")

    def tearDown(self):
        self.assertEqual(self.scpi.errors(), [])
        self.scope.stop()

    def apply(self, address, slot=0):
        self.scpi.send(f':HARDcopy:NETWork:SLOT NETPRT{slot};ADDRess "{address}";APPLy')

    def message(self):
        """The line that tells what becomes of a job, as it looks."""
        return picture(self.scpi)[390:419, 17:657].tobytes()

    def becomes(self, before):
        """The next message."""
        wait_until(lambda: self.message() != before, 15, "a message")
        return self.message()

    def test_ipp(self):
        """One job, with the screen of the moment of the request, also while the printer is still being set up."""
        printer = IppPrinter(self.discovery)
        screen = picture(self.scpi).astype(float) @ (0.114, 0.587, 0.299)
        self.apply(printer.address)
        self.scpi.send(":HARDcopy:STARt;:DISPlay:LABel ON;:CHANnel1:DISPlay ON;:CHANnel2:DISPlay ON")
        wait_until(printer.files, 15, "the job")
        self.assertEqual(self.scpi.ask(":HARDcopy:APRinter?"), f'"Printer {printer.port}"')
        wait_until(lambda: self.scpi.ask(":HARDcopy:PALette?") == "GRAY", what="what the printer can do")
        time.sleep(1)
        [job] = printer.files()
        page = read_raster(job.read_bytes())[:, :, 0].astype(float)
        self.assertEqual(page.shape, (SHEET[1], SHEET[0]))
        rows, columns = numpy.nonzero(page < 250)
        self.assertEqual((columns.min(), columns.max()), (MARGIN, MARGIN + WIDTH - 1))
        self.assertEqual((rows.min(), rows.max()), (MARGIN, MARGIN + HEIGHT - 1))
        scale = WIDTH / 800
        at = lambda count: (MARGIN + (numpy.arange(count) + 0.5) * scale).astype(int)
        printed = page[numpy.ix_(at(480), at(800))]
        self.assertLess(numpy.abs(printed - screen).mean(), 6)
        self.assertGreater(numpy.corrcoef(printed.ravel(), screen.ravel())[0, 1], 0.95)

    def test_usb(self):
        """A folder is a printer, and the chosen one where no other is set up; without one, none can be chosen."""
        self.assertEqual(self.scpi.ask(":HARDcopy:PRINter:LIST?"), '"15,Network Printer 0;16,Network Printer 1"')
        folder = self.scope.root / "printer"
        folder.mkdir()
        wait_until(lambda: "13,printer" in self.scpi.ask(":HARDcopy:PRINter:LIST?"), what="the new printer")
        for number, choice in (1, ""), (2, "DESTination PRINter0;"):
            self.scpi.send(f":HARDcopy:{choice}FACTors ON;FFEed ON;STARt")
            job = folder / f"print_{number}.pdf"
            wait_until(job.exists, what=job.name)
            wait_until(lambda: self.scpi.ask(":HARDcopy:PRINter:LIST?"))
            self.assertTrue(job.read_bytes().startswith(b"%PDF"))
            self.assertIn(b"/Count 2", job.read_bytes())
            time.sleep(0.5)
        self.scpi.send(":PRINt PRINter1")  # which isn't there: no other one prints in its place
        self.assertEqual(len(self.scpi.errors()), 1)
        self.assertEqual(len(list(folder.iterdir())), 2)

    def test_none(self):
        self.scpi.send(":HARDcopy:STARt")
        self.assertEqual(len(self.scpi.errors()), 1)

    def test_bad_printers(self):
        """Who prints waits for the page and learns of its failure within 15 s; nobody else waits meanwhile."""
        good, silent, gone = (Listener(kind) for kind in (Listener.prints, Listener.never_reads, Listener.vanishes))
        other = self.scope.connect()
        for printer, isPrinted in (silent, False), (gone, False), (good, True):
            self.apply(printer.address)
            begin = time.monotonic()
            self.scpi.send(":HARDcopy:STARt;:HARDcopy:STARt;*OPC?")
            while not select.select([self.scpi.socket], [], [], 0.5)[0]:
                asked = time.monotonic()
                other.ask(":CHANnel1:SCALe 1;SCALe?")
                self.assertLess(time.monotonic() - asked, patiently(1))
            self.assertEqual(self.scpi.stream.readline(), b"1\n")
            self.assertLess(time.monotonic() - begin, patiently(30))
            self.assertEqual(self.scpi.errors(), [] if isPrinted else ['-200,"Execution error;Print failed."'] * 2)
        self.assertEqual([job[:4] for job in good.jobs], [b"%!PS"] * 2)

    def test_endless_answers(self):
        """They are given up, and don't keep the instrument from ending."""
        printer = Listener(Listener.never_ends)
        nothing = self.message()
        self.apply(printer.address.replace("socket:", "ipp:"))
        announced = self.becomes(nothing)
        wait_until(lambda: self.message() not in (nothing, announced), 15, "the end of the set-up")
        self.apply(printer.address.replace("socket:", "ipp:"))
        time.sleep(1)
        self.assertEqual(self.scpi.errors(), [])
        begin = time.monotonic()
        self.scope.stop()
        self.assertLess(time.monotonic() - begin, patiently(3))
        self.setUp()


class Shares(unittest.TestCase):
    def test_password(self):
        """The share's program gets it where nobody else can read it, also after the next start."""
        password, root = "Qu!te 5ecret", Instrument.new_root()
        account, job, told = (root / name for name in ("account", "job", "told"))
        script = root / "smbclient"
        script.write_text(f"""#!/bin/sh
echo "$@" >>{told}
while [ $# -gt 0 ]; do
    [ "$1" = -A ] && cat "$2" >{account}
    case "$1" in "print "*) cat "${{1#print }}" >{job} ;; esac
    shift
done
""")
        script.chmod(0o755)
        for run in range(2):
            scope = Instrument(root=root, environment={"PATH": f"{root}:{os.environ['PATH']}"})
            if run == 0:
                scope.scpi.send(r':HARDcopy:NETWork:ADDRess "\\server\printer";USERname "me";APPLy')
                self.assertEqual(scope.scpi.ask("*OPC?"), "1")
                time.sleep(0.5)
                self.assertFalse(told.exists())  # that is half an account
                scope.scpi.send(f':HARDcopy:NETWork:DOMain "lab";PASSword "{password}";APPLy')
            scope.scpi.send(":HARDcopy:STARt")
            wait_until(job.exists, what="the job")
            self.assertEqual(account.read_text(), f"username = me\npassword = {password}\ndomain = lab\n")
            self.assertIn("//server/printer", told.read_text())
            account.unlink(), job.unlink()
            self.assertEqual(scope.scpi.errors(), [])
            scope.stop()
            for path in root.rglob("*"):
                if path.is_file():
                    self.assertNotIn(password.encode(), path.read_bytes(), path)
        shutil.rmtree(root)


if __name__ == "__main__":
    unittest.main()

#!/usr/bin/env python3
"""How fast a whole instrument is, beside its goals. Takes the folder of its programs in ORVISTA_BIN."""
import multiprocessing
import pathlib
import socket
import statistics
import sys
import time

sys.path.insert(0, str(pathlib.Path(__file__).resolve().parent.parent / "tests" / "instrument"))
from scope import Instrument


def tell(what, value, goal="", good=True):
    print(f"{what:46}{value:>24}   {goal:24}{'' if good else 'missed'}")


def median_time(action, times):
    taken = []
    for _ in range(times):
        start = time.perf_counter()
        action()
        taken.append(time.perf_counter() - start)
    return statistics.median(taken)


def serve(answer):
    """A bare server, a process of its own as an instrument is, that answers each received line with these bytes."""
    server = socket.create_server(("127.0.0.1", 0))

    def run():
        client, _ = server.accept()
        client.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        with client, client.makefile("rb") as lines:
            for line in lines:
                client.sendall(answer or line)

    multiprocessing.get_context("fork").Process(target=run, daemon=True).start()
    client = socket.create_connection(server.getsockname())
    client.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
    return client, client.makefile("rb")


def processor_seconds(process):
    fields = pathlib.Path(f"/proc/{process}/stat").read_text().rsplit(")", 1)[1].split()
    return (int(fields[11]) + int(fields[12])) / 100


def start():
    begin = time.perf_counter()
    scope = Instrument(options=())
    scope.scpi.ask("*IDN?")
    taken = time.perf_counter() - begin
    tell("start to first answer", f"{taken:.2f} s", "0.9 s", taken <= 0.9)
    return scope


def rate(scpi, seconds=2):
    """Statistics count the records that were acquired, measured and drawn."""
    def count():
        return int(scpi.ask(":MEASure:RESults?").split(",")[-1])

    time.sleep(0.3)
    before, begin = count(), time.perf_counter()
    time.sleep(seconds)
    return (count() - before) / (time.perf_counter() - begin)


def acquisitions(scope):
    scpi = scope.scpi
    scpi.ask(":MEASure:FREQuency CHANnel1;:MEASure:STATistics ON;*OPC?")
    for scale in (100e-6, 10e-6, 1e-6):
        # So slow a sweep spends its time on the record; with an edge every other division it would also wait for them.
        edges = 40 if scale == 100e-6 else 1
        scope.board(f"input ch1 square freq={edges * 0.5 / scale} vpp=2")
        scpi.ask(f":TIMebase:SCALe {scale};*OPC?")
        found = rate(scpi)
        goal = {100e-6: 900, 10e-6: 2500, 1e-6: 14_000}[scale]
        tell(f"acquisitions a second at {scale * 1e6:.0f} us/div", f"{found:.0f} = {found * 10 * scale:.1%}",
             f"{goal}", found >= goal)
    # Every one of them stays on the screen, however rare what it shows.
    scpi.ask(":DISPlay:PERSistence INFinite;*OPC?")
    found = rate(scpi)
    tell("the same with persistence", f"{found:.0f}", "13000", found >= 13_000)
    scpi.ask(":DISPlay:PERSistence MINimum;*OPC?")
    scpi.ask(":MEASure:CLEar;*OPC?")


def daily_signals(scope):
    """What people look at has pauses, and edges that aren't alike."""
    scpi, process = scope.scpi, scope.program.pid
    scpi.ask(":TIMebase:SCALe 1E-4;:TRIGger:LEVel 1;:MEASure:VPP CHANnel1;:MEASure:STATistics ON;*OPC?")
    for name, signal, goal in (("a UART", "bus uart rx=ch1 rate=115200 55.41.42.43", 600),
                               ("a CAN bus", "bus can line=ch1 123:DE.AD 124:r4", 500),
                               ("the probe compensation", "input ch1 compensation", 300),
                               ("the training signal I2C", "input ch1 start", 450)):
        scope.board(signal)
        scpi.ask(f":DEMO:FUNCtion I2C;OUTPut {int(signal == 'input ch1 start')};*OPC?")
        before, begin = processor_seconds(process), time.perf_counter()
        found = rate(scpi)
        taken = (processor_seconds(process) - before) / (time.perf_counter() - begin) / found
        tell(f"records a second of {name}", f"{found:.0f}, {taken * 1e3:.1f} ms of processor",
             f"{goal}, 4 ms each", found >= goal and taken < 4e-3)
    scpi.ask("*RST;*OPC?")


def functions(scope):
    """With a math function on, beside the rates without it just before and after."""
    scpi = scope.scpi
    scpi.ask(":CHANnel2:DISPlay ON;:MEASure:FREQuency CHANnel1;:MEASure:STATistics ON;*OPC?")
    for scale, goals in ((1e-3, {"MULTiply": 0.95, "LOWPass": 0.95, "FFT": 0.95}),
                         (100e-6, {"MULTiply": 0.8, "LOWPass": 0, "FFT": 0.6})):
        scope.board(f"input ch1 sine freq={0.5 / scale} vpp=2", f"input ch2 sine freq={1 / scale} vpp=1")
        scpi.ask(f":TIMebase:SCALe {scale};*OPC?")
        before = rate(scpi, 1)
        for operation, goal in goals.items():
            scpi.ask(f":FUNCtion:OPERation {operation};:FUNCtion:DISPlay ON;*OPC?")
            found = rate(scpi, 1)
            scpi.ask(":FUNCtion:DISPlay OFF;*OPC?")
            after = rate(scpi, 1)
            share = found / ((before + after) / 2)
            before = after
            tell(f"with {operation} at {scale * 1e6:.0f} us/div", f"{found:.0f} a second = {share:.0%}",
                 f"{goal:.0%} of those without" if goal else "", share >= goal)
    scpi.ask(":CHANnel2:DISPlay OFF;:MEASure:CLEar;*OPC?")


def mask_test(scope):
    scpi = scope.scpi
    scope.board("input ch1 sine freq=1e6 vpp=2")
    scpi.ask(":TIMebase:SCALe 1E-6;:MTESt:AMASk:CREate;*OPC?")
    time.sleep(1)
    begin = int(scpi.ask(":MTESt:COUNt:RESet;:MTESt:COUNt:WAVeforms?"))
    start = time.perf_counter()
    time.sleep(3)
    found = (int(scpi.ask(":MTESt:COUNt:WAVeforms?")) - begin) / (time.perf_counter() - start)
    tell("mask tests a second at 1 us/div", f"{found:.0f}", "10000", found >= 10_000)
    scpi.ask(":MTESt:DELete;*OPC?")


def round_trips(scope):
    client, stream = serve(b"")

    def echo():
        client.sendall(b":TIMebase:SCALe?\n")
        stream.readline()

    bare = median_time(echo, 2000)
    asked = median_time(lambda: scope.scpi.ask(":TIMebase:SCALe?"), 2000)
    tell("query", f"{asked * 1e6:.0f} us = {asked / bare:.1f} echoes", "1.5 echoes", asked <= 1.5 * bare)

    # As most libraries have it: the second message waits until the first one is acknowledged.
    plain = scope.connect()
    plain.socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 0)

    def set_and_check():
        plain.send(":TIMebase:SCALe 1E-4")
        plain.ask(":SYSTem:ERRor?")

    pair = median_time(set_and_check, 200)
    tell("setting and query on a plain socket", f"{pair * 1e3:.2f} ms", "1 ms", pair <= 1e-3)
    plain.close()


def transfer(scope):
    scpi = scope.scpi
    scpi.ask(":TIMebase:SCALe 1E-4;:DIGitize CHANnel1;*OPC?")
    scpi.send(":WAVeform:SOURce CHANnel1;POINts:MODE RAW;:WAVeform:POINts MAXimum")
    for form in ("BYTE", "WORD"):
        scpi.send(f":WAVeform:FORMat {form}")
        size = len(scpi.block(":WAVeform:DATA?"))

        # How fast one connection is depends on the processors that its threads have found: many tell it.
        bare = asked = 0
        for _ in range(100):
            client, stream = serve(b"\x55" * size)  # bytes(size) is one page of zeros, again and again

            def raw():
                client.sendall(b"\n")
                stream.read(size)

            bare += median_time(raw, 30) / 100
            client.close()
            program = scope.connect()
            asked += median_time(lambda: program.block(":WAVeform:DATA?"), 30) / 100
            program.close()
        tell(f"waveform of {size / 1e6:.1f} MB as {form}", f"{size / asked / 1e6:.0f} MB/s = {bare / asked:.0%}",
             "80% of a raw socket", bare >= 0.8 * asked)


def picture(scope):
    for form in ("BMP", "PNG"):
        taken = median_time(lambda: scope.scpi.block(f":DISPlay:DATA? {form},COLor"), 20)
        tell(f"screen image as {form}", f"{taken * 1e3:.1f} ms")


def rest(scope):
    process = scope.program.pid
    scope.scpi.ask(":STOP;*OPC?")
    time.sleep(0.5)
    before = processor_seconds(process)
    time.sleep(5)
    load = (processor_seconds(process) - before) / 5
    tell("processor time of a stopped instrument", f"{load:.1%}", "1% of a core", load <= 0.01)
    status = pathlib.Path(f"/proc/{process}/status").read_text()
    memory = int(status.split("VmHWM:")[1].split()[0]) / 1024
    tell("most memory", f"{memory:.0f} MB", "150 MB", memory <= 150)


if __name__ == "__main__":
    instrument = start()
    for part in (acquisitions, daily_signals, functions, mask_test, round_trips, transfer, picture, rest):
        part(instrument)
    instrument.stop()

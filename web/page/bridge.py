"""Serves the instrument's page to browsers and passes their WebSockets on to the VNC server.

    bridge.py ADDRESS PORT VNC_ADDRESS VNC_PORT ROOT
"""
import io
import ipaddress
import json
import os
import pathlib
import socket
import socketserver
import struct
import sys
import time
import urllib.parse

from websockify.auth_plugins import AuthenticationError
from websockify.websocketproxy import LibProxyServer, ProxyRequestHandler

MOST_REQUESTS, SECONDS = 64, 10  # at once, and for each
PAGE = {"/", "/index.html", "/icon.svg", "/page.css", "/page.js", "/front_panel_tokens.inc"}
PANEL_HELP = 17  # as web/requests/web_protocol.h numbers it


def is_own_name(host):
    """Other names for this computer's addresses are how foreign pages get in: anybody can have one made."""
    name = urllib.parse.urlsplit("//" + host).hostname or ""
    try:
        return bool(ipaddress.ip_address(name))
    except ValueError:
        own = socket.gethostname().lower()
        return name in ("localhost", own, own + ".local") or name == socket.getfqdn().lower()


class OwnPageOnly:
    """Any page that a browser shows may open a WebSocket to this computer; only ours gets through."""

    def authenticate(self, headers, target_host, target_port):
        host = headers.get("Host", "")
        if headers.get("Origin", "").partition("://")[2] != host or not is_own_name(host):
            raise AuthenticationError(response_msg="This page isn't the instrument's.")


def panel_help(root):
    """What the instrument tells of each key and knob, by their tokens."""
    folder = os.open(root, os.O_PATH)
    try:
        with socket.socket(socket.AF_UNIX, socket.SOCK_SEQPACKET) as core:
            core.settimeout(SECONDS / 2)
            core.connect(f"/proc/self/fd/{folder}/web.sock")  # however long the path is
            texts = []
            while True:
                core.sendall(struct.pack("<HII", PANEL_HELP, len(texts), 0))
                if struct.unpack("<HII", core.recv(100))[1]:
                    return texts
                texts.append(core.recv(2000).partition(b"\0")[0].decode(errors="replace"))
    finally:
        os.close(folder)


class Handler(ProxyRequestHandler):
    disable_nagle_algorithm = True

    def send_head(self):
        path = urllib.parse.urlsplit(self.path).path
        if path == "/panel_help":
            return self.send_panel_help()
        if path in PAGE or (path.startswith("/novnc/") and path.endswith(".js")):
            return super().send_head()
        return self.send_error(404)

    def send_panel_help(self):
        try:
            content = json.dumps(panel_help(self.server.root)).encode()
        except (OSError, struct.error):
            return self.send_error(503)
        self.send_response(200)
        self.send_header("Content-Type", "application/json")
        self.send_header("Content-Length", str(len(content)))
        self.send_header("Cache-Control", "no-store")
        self.end_headers()
        return io.BytesIO(content)

    def end_headers(self):
        self.send_header("Content-Security-Policy", "frame-ancestors 'self'")
        super().end_headers()

    def new_websocket_client(self):
        self.server.requests.pop(self.connection, None)
        super().new_websocket_client()


class Bridge(LibProxyServer):
    daemon_threads = True
    request_queue_size = 64

    def __init__(self, *arguments, **options):
        self.requests = {}  # until when each may take
        self.silent_until = 0
        super().__init__(*arguments, **options)

    def server_bind(self):
        socketserver.TCPServer.server_bind(self)  # without looking up a name for the address

    def process_request(self, request, client_address):
        if len(self.requests) >= MOST_REQUESTS:
            self.give_up(next(iter(self.requests)))  # the oldest: whoever means it is done in no time
        self.requests[request] = time.monotonic() + SECONDS
        super().process_request(request, client_address)

    def service_actions(self):
        now = time.monotonic()
        for request, until in list(self.requests.items()):
            if until < now:
                self.give_up(request)

    def give_up(self, request):
        self.requests.pop(request, None)
        try:
            request.shutdown(socket.SHUT_RDWR)
        except OSError:
            pass

    def shutdown_request(self, request):
        self.requests.pop(request, None)
        super().shutdown_request(request)

    def handle_error(self, request, client_address):
        error = sys.exc_info()[1]
        if isinstance(error, AuthenticationError) or time.monotonic() < self.silent_until:
            return
        self.silent_until = time.monotonic() + 60
        print(f"The page: a request of {client_address[0]} failed: {error}", file=sys.stderr)


def main(address, port, vnc_address, vnc_port, root):
    Bridge.address_family = socket.getaddrinfo(address, port, type=socket.SOCK_STREAM)[0][0]
    try:
        bridge = Bridge(Handler, listen_host=address, listen_port=int(port), target_host=vnc_address,
                        target_port=int(vnc_port), web=pathlib.Path(__file__).parent)
    except OSError as error:
        sys.exit(f"Browsers can't connect: port {port} of {address}: {error.strerror}.")
    bridge.auth_plugin = OwnPageOnly()
    bridge.root = root
    bridge.serve_forever()


main(*sys.argv[1:])

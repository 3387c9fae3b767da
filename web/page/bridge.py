"""Serves the instrument's page to browsers and passes their WebSockets on to the VNC server.

    bridge.py ADDRESS PORT VNC_ADDRESS VNC_PORT
"""
import pathlib
import socket
import socketserver
import sys

from websockify.auth_plugins import AuthenticationError
from websockify.websocketproxy import LibProxyServer, ProxyRequestHandler


class OwnPageOnly:
    """Any page that a browser shows may open a WebSocket to this computer; only ours gets through."""

    def authenticate(self, headers, target_host, target_port):
        if headers.get("Origin", "").partition("://")[2] != headers.get("Host"):
            raise AuthenticationError(response_msg="This page isn't the instrument's.")


class Handler(ProxyRequestHandler):
    disable_nagle_algorithm = True

    def list_directory(self, path):
        self.send_error(404)


class Bridge(LibProxyServer):
    daemon_threads = True
    request_queue_size = 64

    def server_bind(self):
        socketserver.TCPServer.server_bind(self)  # without looking up a name for the address


def main(address, port, vnc_address, vnc_port):
    Bridge.address_family = socket.getaddrinfo(address, port, type=socket.SOCK_STREAM)[0][0]
    try:
        bridge = Bridge(Handler, listen_host=address, listen_port=int(port), target_host=vnc_address,
                        target_port=int(vnc_port), web=pathlib.Path(__file__).parent)
    except OSError as error:
        sys.exit(f"Browsers can't connect: port {port} of {address}: {error.strerror}.")
    bridge.auth_plugin = OwnPageOnly()
    bridge.serve_forever()


main(*sys.argv[1:])

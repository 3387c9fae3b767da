#pragma once

#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <string>
#include <string_view>

// A program at the other end of a port of this computer. Whatever doesn't come within half a minute never does.
class cRemoteClient {
public:
    explicit cRemoteClient(int port, int receiveBuffer = 0) : mSocket(socket(AF_INET, SOCK_STREAM, 0)) {
        const timeval limit{.tv_sec = 30, .tv_usec = 0};
        for (const int direction : {SO_RCVTIMEO, SO_SNDTIMEO}) {
            setsockopt(mSocket, SOL_SOCKET, direction, &limit, sizeof limit);
        }
        if (receiveBuffer) setsockopt(mSocket, SOL_SOCKET, SO_RCVBUF, &receiveBuffer, sizeof receiveBuffer);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        REQUIRE(connect(mSocket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0);
    }
    ~cRemoteClient() { Leave(); }
    cRemoteClient(const cRemoteClient&) = delete;
    cRemoteClient& operator=(const cRemoteClient&) = delete;

    int Handle() const { return mSocket; }
    bool Send(std::string_view text) {
        return ::send(mSocket, text.data(), text.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(text.size());
    }
    // Up to and including `end`; what came so far when the instrument hangs up or is silent.
    std::string ReadUntil(std::string_view end) {
        std::string text;
        for (char c; !text.ends_with(end) && recv(mSocket, &c, 1, 0) == 1;) text += c;
        return text;
    }
    std::string Ask(std::string_view message) {
        Send(std::string(message) + "\n");
        return ReadUntil("\n");
    }
    void SendNoMore() { shutdown(mSocket, SHUT_WR); }
    bool IsHungUp() {
        char c;
        return recv(mSocket, &c, 1, 0) == 0;
    }
    void Leave() {
        if (mSocket >= 0) close(mSocket);
        mSocket = -1;
    }

private:
    int mSocket;
};

#pragma once

#include <chrono>
#include <string>

namespace orvista {

// A program that has sent commands may pause for so long before another one can have its place.
inline constexpr std::chrono::minutes longestPause(5);

// A port that clients come to.
class cServerPort {
public:
    static constexpr int closed = -1;

    // Port 0: any free one.
    cServerPort(const std::string& listenAddress, int port);
    ~cServerPort();
    cServerPort(const cServerPort&) = delete;
    cServerPort& operator=(const cServerPort&) = delete;

    bool IsOpen() const { return mSocket >= 0; }
    int Port() const { return mPort; }
    int Socket() const { return mSocket; }  // readable when a client waits
    // The next client's socket and name; -1 when there is none.
    int Accept(std::string& peerName) const;

private:
    int mSocket = -1;
    int mPort = 0;
};

}  // namespace orvista

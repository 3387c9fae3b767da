#pragma once

// Connections to printers, which may answer late, never, or stop in the middle.

#include <sys/socket.h>

#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/clocks.h"
#include "storage/printing/printer.h"

namespace orvista {

// What a printer may take: to answer at all, between two signs of life, and for a whole job.
constexpr std::chrono::seconds printerConnects{3}, printerProgresses{10}, printerFinishes{300};

// "scheme://host:port/path"; what the text leaves out is as it was.
struct tPrinterUrl {
    std::string host{};
    int port;
    std::string path;
};
std::optional<tPrinterUrl> ParsePrinterUrl(std::string_view text, tPrinterUrl usual);

struct tHostAddress {
    sockaddr_storage address{};
    socklen_t size = 0;
    std::string Text() const;  // "192.168.1.20"
};
// The address among the host's at which somebody listens on this port.
std::optional<tHostAddress> FindHost(const std::string& host, int port, tGoesOn goesOn);

class cPrinterConnection {
public:
    cPrinterConnection(const tHostAddress& host, tGoesOn goesOn);
    ~cPrinterConnection();
    cPrinterConnection(const cPrinterConnection&) = delete;
    cPrinterConnection& operator=(const cPrinterConnection&) = delete;

    explicit operator bool() const { return mSocket >= 0; }
    bool Write(std::string_view bytes);
    std::optional<char> Read();  // none: the connection has ended
    bool End();                  // all is written; true when the printer has closed the connection, too

private:
    bool Wait(short events, std::chrono::nanoseconds limit);
    int mSocket = -1;
    const tGoesOn mGoesOn;
    const cDeadline mDeadline{printerFinishes};
};

}  // namespace orvista

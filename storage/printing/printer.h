#pragma once

// One printer that has answered, whatever way leads to it. All of this waits for a network: never hold the action lock.

#include <memory>
#include <string>
#include <string_view>

#include "storage/output_port.h"

namespace orvista {

struct tPrinterAddress {
    std::string address{};                     // "ipp://host:631/ipp/print", "host", "\\server\printer"
    std::string domain{}, user{}, password{};  // of a share
    bool operator==(const tPrinterAddress&) const = default;
};

// Asked at least twice a second; false: give up.
using tGoesOn = bool (*)();

class cPrinter {
public:
    virtual ~cPrinter() = default;
    virtual std::string Name() const = 0;  // by which people know it; may be empty
    virtual tPageKind PageKind() const = 0;
    // True when the printer has the whole document and says so.
    virtual bool Send(std::string_view document, tGoesOn goesOn) = 0;
};
using tPrinter = std::shared_ptr<cPrinter>;

// Null when nobody answers there. An address without a scheme is tried as whatever it can be.
tPrinter FindPrinter(const tPrinterAddress& address, tGoesOn goesOn);

tPrinter FindIppPrinter(std::string_view address, tGoesOn goesOn);         // "ipp://..."
tPrinter FindLinePrinter(std::string_view address, tGoesOn goesOn);        // "lpd://..."
tPrinter FindRawPrinter(std::string_view address, tGoesOn goesOn);         // "socket://..."
tPrinter FindSharedPrinter(const tPrinterAddress& share, tGoesOn goesOn);  // of a Windows host
constexpr std::string_view shareStart = "\\\\";

}  // namespace orvista

#pragma once

// Serves the instrument's pages. Each peer has a connection and a thread of its own, and is answered in order; what is
// asked runs there, in turn with all who act on the instrument.

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "storage/output_port.h"
#include "web/requests/web_protocol.h"

namespace orvista {

class cWebPeer;

struct tWebRequest {
    std::uint32_t first = 0, second = 0;
    std::string text;
    std::shared_ptr<cWebPeer> peer;
};
struct tWebAnswer {
    bool isSent = true;
    std::uint32_t result = 0, value = 0;
    std::optional<std::string> text{};
    bool hasFile = false;    // a port made for the peer brings it
    bool onlyTells = false;  // no setting has changed
};

//     const cWebCommand identify(web::eRequest::identify, [](const tWebRequest& request) { ... });
class cWebCommand {
public:
    cWebCommand(web::eRequest code, std::function<tWebAnswer(const tWebRequest&)> run);
};

// For a job whose file goes to the peer. Of several files, only the part of that name; none: the first.
std::unique_ptr<cPrintIo> MakeWebPort(std::shared_ptr<cWebPeer> peer, std::string part = {});
void EndWebFile(cWebPeer& peer);  // the peer may ask for the next one

}  // namespace orvista

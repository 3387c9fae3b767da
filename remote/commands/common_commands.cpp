#include "remote/commands/command_tables.h"
#include "runtime/version_info.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

Happening identify(RemoteCall& call) {
    call.answer("ORVISTA,SIMULATED,0," + getSoftwareVersion());
    return Happening::success;
}

constexpr CommandRow commonRows[] = {
    {"*CLS", later, none}, {"*ESE", later},       {"*ESR", none, later}, {"*IDN", get(identify)}, {"*LRN", none, later},
    {"*OPC", later},       {"*OPT", none, later}, {"*RCL", later, none}, {"*RST", later, none},   {"*SAV", later, none},
    {"*SRE", later},       {"*STB", none, later}, {"*TRG", later, none}, {"*TST", none, later},   {"*WAI", later, none},
};

}  // namespace

constinit const cCommandTree::Table commonCommands = commonRows;

}  // namespace orvista

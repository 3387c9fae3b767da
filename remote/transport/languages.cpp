#include "remote/transport/languages.h"

#include "remote/commands/command_tree.h"
#include "remote/engine/status_module.h"
#include "runtime/version_info.h"
#include "settings/areas/channel/channel_controls.h"

namespace orvista {
namespace {

using namespace rows;

Happening identify(RemoteCall& call) {
    call.answer("ORVISTA,SIMULATED,0," + getSoftwareVersion());
    return Happening::success;
}

Happening nextError(RemoteCall& call) {
    char text[256];
    call.answer(call.status().PopError(text));
    call.answerQuoted(text);
    return Happening::success;
}

constexpr CommandRow firstRows[] = {
    {"*IDN", get(identify)},
    {":SYSTem:ERRor", get(nextError)},
    {":CHANnel<n>:SCALe", control(ctrl::chanScale)},
};

}  // namespace

tRemoteLanguages RemoteLanguages() {
    static const cCommandTree main{firstRows};
    return {&main, &main};
}

}  // namespace orvista

#include "remote/transport/languages.h"

#include "remote/commands/command_tables.h"

namespace orvista {

tRemoteLanguages RemoteLanguages() {
    static const cCommandTree main(MainCommands());
    return {&main, &main};
}

}  // namespace orvista

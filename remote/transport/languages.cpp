/*
 * Builds two command trees on first use and returns pointers to them, main first.
 */
#include "remote/transport/languages.h"

#include "remote/compatibility/compatibility_tables.h"

namespace orvista {

tRemoteLanguages RemoteLanguages() {
    static const cCommandTree main(MainCommands()), compatibility(CompatibilityCommands());
    return {&main, &compatibility};
}

}  // namespace orvista

#pragma once

#include "controls/enumerations/logic_family.h"
#include "controls/signal_sources.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Where triggers and logic inputs tell low from high. All channels of a pod share one threshold.

// The line and the generator have none.
bool HasThreshold(eChanId source);

// Triggers on transitions and runts compare an analog channel with two levels.
enum class eLevelKind : std::int16_t { trigger, upper, lower };

struct tThreshold {
    eLogicFamily family = eLogicFamily::user;
    tScpiParam level{};  // of the user's family; the others know theirs
};

// A user's level that is just that of a family chooses the family.
Happening SetSourceThreshold(eChanId source, tThreshold threshold, eLevelKind kind = eLevelKind::trigger);
Happening AnswerSourceThreshold(RemoteCall& call, eChanId source, eLevelKind kind = eLevelKind::trigger);
// Of what isn't a logic input: the user's.
eLogicFamily LogicFamilyOf(eChanId source);

}  // namespace orvista

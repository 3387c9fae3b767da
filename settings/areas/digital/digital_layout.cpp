// Where the digital traces stand on the screen, and which one is the current channel.
#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/serial/serial_controls.h"
#include "settings/areas/timebase/timebase_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eTraceSize> digitalTraceSize({
    .group = Group::digital, .index = 21, .name = "digitalTraceSize", .label = "Digital Trace Size",
    .initial = eTraceSize::medium, .dependsOn = {&zoomMode},
});
// Each channel starts at the place of its own number, so no two share one at first. The limits of
// 0 to 31 give twice as many places as channels and must agree with the 32 of
// digitalSelectByPosition and digitalAtPosition.
cI32Ctrl digitalBitPosition({
    .group = Group::digital, .index = 22, .name = "digitalBitPosition", .label = "Digital Bit Position",
    .initial = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15}, .limits = {0, 31, 1, 1}, .digits = 2,
    .muxedBy = &digitalBitSelect, .muxCount = 16,
    .dependsOn = {&digitalYScale, &digitalTraceSize, &zoomMode, &serialDecodeMasterState, &serialDecodeState,
                  &serialDecodeMode, &digitalBus1State, &digitalBus2State, &configTimeMode},
});
// A new trace size arrives here directly and also through digitalBitPosition, which depends on it
// too.
cMntCtrl digitalConfigPosition({
    .group = Group::digital, .index = 27, .name = "digitalConfigPosition", .label = "Digital Config Position",
    .dependsOn = {&digitalTraceSize, &digitalBitPosition},
});

// --- The current channel: by its number, by its place in the stack, by its position
cEnumCtrl<eChanId> digitalChanSelect({
    .group = Group::digital, .index = 20, .name = "digitalChanSelect", .label = "Digital Channel Select",
    .initial = eChanId::none, .allowed = kDigitalBits, .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&digitalYScale},
});
// Stands between the positions and digitalSelectByOrder: a moved trace changes digitalBitPosition,
// then this, and only then the selection by order.
cMntCtrl digitalComputeOrder({
    .group = Group::digital, .index = 23, .name = "digitalComputeOrder", .label = "Digital Compute Order",
    .dependsOn = {&digitalYScale, &digitalBitPosition},
});
cI32Ctrl digitalSelectByOrder({
    .group = Group::digital, .index = 24, .name = "digitalSelectByOrder", .label = "Digital Select By Order",
    .limits = {0, 31, 1, 1}, .digits = 2, .attributes = noLimitMessage, .dependsOn = {&digitalComputeOrder},
});
// The values are plain numbers rather than an enum, so count has to give their range, 0 to 31. It
// selects the entry of digitalAtPosition and must be set before that is used.
cEnumCtrl<int> digitalSelectByPosition({
    .group = Group::digital, .index = 25, .name = "digitalSelectByPosition", .label = "Digital Select By Position",
    .count = 32, .attributes = immediate | notRecalled,
});
// The reverse of digitalBitPosition: from a place to the channel there. With the initial
// positions, place 5 belongs to channel 5, while places 16 to 31 belong to none, hence mayBeEmpty.
// As it follows from the states and positions, it is not recalled itself.
cEnumCtrl<eChanId> digitalAtPosition({
    .group = Group::digital, .index = 26, .name = "digitalAtPosition", .label = "Digital At Position",
    .initial = eChanId::d0, .allowed = kDigitalBits, .mayBeEmpty = true,
    .muxedBy = &digitalSelectByPosition, .muxCount = 32,
    .attributes = notRecalled | adjustOnly | noLimitMessage | muxedLimits,
    .dependsOn = {&digitalBitState, &digitalBitPosition},
});
// clang-format on

}  // namespace orvista::ctrl

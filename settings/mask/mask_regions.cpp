// The automatic mask, and the polygons of the mask in use: so it is saved with the setup.
#include <cfloat>

#include "settings/channel/channel_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// Bounds the count of vertices as well as the entries of a vertex control. The two must stay
// equal, or a count could go beyond the entries there are.
constexpr int maxVertices = 1002;
// Sizes the table below, the selector and the counts alike. A larger number without new rows would
// leave null pointers in that table, and the loop below it would follow them.
constexpr int regions = 8;

// Only the vertices in use stand in setups.
void EffMaskRegionNumVertices(cCtrl& control) {
    // The row is the number of the region, so the order must be that of MaskRegionSel:
    // CurrentMux() picks the row of the count that has changed.
    cF64Ctrl* const vertices[regions][2] = {
        {&MaskRegion0XVertices, &MaskRegion0YVertices}, {&MaskRegion1XVertices, &MaskRegion1YVertices},
        {&MaskRegion2XVertices, &MaskRegion2YVertices}, {&MaskRegion3XVertices, &MaskRegion3YVertices},
        {&MaskRegion4XVertices, &MaskRegion4YVertices}, {&MaskRegion5XVertices, &MaskRegion5YVertices},
        {&MaskRegion6XVertices, &MaskRegion6YVertices}, {&MaskRegion7XVertices, &MaskRegion7YVertices},
    };
    // With mux 3 and a count of 5, MaskRegion3XVertices and MaskRegion3YVertices both get 5, so
    // neither axis is saved longer than the other.
    for (cF64Ctrl* axis : vertices[control.CurrentMux()]) axis->SetSavedEntries(MaskRegionNumVertices);
}

// clang-format off
cF64Ctrl::Definition Vertices(int index, const char* name, const char* label, const tUnit& format) {
    // DBL_MIN is the smallest positive normal number and not the lowest one, so the lower limit
    // has to be -DBL_MAX. The 1002 entries have no selector control, unlike the counts of the
    // regions.
    return {.group = Group::maskTest, .index = index, .name = name, .label = label,
            .limits = {-DBL_MAX, DBL_MAX, DBL_MIN, DBL_MIN}, .digits = 15, .format = format, .muxCount = maxVertices,
            .attributes = factoryDefaultOnly};
}

}  // namespace

cEnumCtrl<eAutoUnits> maskTestAutoUnits({
    .group = Group::maskTest, .index = 21, .name = "maskTestAutoUnits", .label = "Mask Test Auto Units",
});
// Divisions need no dependency on the channel: 0.25 means 0.25 V at 1 V per division and 25 mV at
// 100 mV per division.
cF64Ctrl maskTestAutoVertDiv({
    .group = Group::maskTest, .index = 22, .name = "maskTestAutoVertDiv", .label = "Mask Test Auto Vert Div",
    .initial = 0.25, .limits = {0, 4, 0.01, 0.05}, .digits = 3, .format = divisions,
});
// At 100 us per division the 0.25 here comes to 25 us, which is where maskTestAutoHorzTime starts.
cF64Ctrl maskTestAutoHorzDiv({
    .group = Group::maskTest, .index = 23, .name = "maskTestAutoHorzDiv", .label = "Mask Test Auto Horz Div",
    .initial = 0.25, .limits = {0, 4, 0.01, 0.05}, .digits = 3, .format = divisions,
});
// Volts are absolute, so this value has to be looked at again after a new source or another
// channel scale, which the one in divisions doesn't need.
cF64Ctrl maskTestAutoVertVolt({
    .group = Group::maskTest, .index = 24, .name = "maskTestAutoVertVolt", .label = "Mask Test Auto Vert Volt",
    .initial = 1.25, .limits = {0, 20, 0.001, 0.001}, .digits = 6, .format = volts,
    .dependsOn = {&maskTestSrc, &chanScale},
});
// Counts in steps of 25 us, so the start value is the first one above zero, and the upper limit is
// sixteen steps away from it.
cF64Ctrl maskTestAutoHorzTime({
    .group = Group::maskTest, .index = 25, .name = "maskTestAutoHorzTime", .label = "Mask Test Auto Horizontal Time",
    .initial = 25e-6, .limits = {0, 400e-6, 25e-6, 25e-6}, .digits = 6, .format = seconds, .dependsOn = {&mainScale},
});
cMntCtrl maskTestAutoCreate({
    .group = Group::maskTest, .index = 26, .name = "maskTestAutoCreate", .label = "AutoMask",
});
cMntCtrl maskTestAutoCreateDone({
    .group = Group::maskTest, .index = 27, .name = "maskTestAutoCreateDone", .label = "AutoMask Done",
});
// A change of the main scale or the main delay reaches this control too, not only a direct
// setting.
cMntCtrl maskTestAutoCreateCancel({
    .group = Group::maskTest, .index = 28, .name = "maskTestAutoCreateCancel",
    .label = "Mask Test Auto Create Cancel", .dependsOn = {&mainScale, &mainDelay},
});

cStringCtrl maskTitle({
    .group = Group::maskTest, .index = 36, .name = "maskTitle", .label = "Mask Title", .length = 46,
});
// Regions count from 0 to 7, as the names of the vertex controls do.
cEnumCtrl<int> MaskRegionSel({
    .group = Group::maskTest, .index = 35, .name = "MaskRegionSel", .label = "Mask Region", .count = regions,
    .attributes = immediate,
});
// Holds eight counts, one for each region, behind a single control. A new count goes to
// EffMaskRegionNumVertices, which passes it on to both axes of that region.
cI32Ctrl MaskRegionNumVertices({
    .group = Group::maskTest, .index = 37, .name = "MaskRegionNumVertices", .label = "Mask Region Vertices",
    .limits = {0, maxVertices, 1}, .digits = 4, .muxedBy = &MaskRegionSel, .muxCount = regions,
    .attributes = noLimitMessage | muxedLimits, .onChange = EffMaskRegionNumVertices,
});
// The indices go in pairs: region n has X at 38 + 2n and Y at 39 + 2n, so region 3 has 44 and 45.
cF64Ctrl MaskRegion0XVertices(Vertices(38, "MaskRegion0XVertices", "Mask Region 0 X-Vertices", seconds));
cF64Ctrl MaskRegion0YVertices(Vertices(39, "MaskRegion0YVertices", "Mask Region 0 Y-Vertices", volts));
cF64Ctrl MaskRegion1XVertices(Vertices(40, "MaskRegion1XVertices", "Mask Region 1 X-Vertices", seconds));
cF64Ctrl MaskRegion1YVertices(Vertices(41, "MaskRegion1YVertices", "Mask Region 1 Y-Vertices", volts));
cF64Ctrl MaskRegion2XVertices(Vertices(42, "MaskRegion2XVertices", "Mask Region 2 X-Vertices", seconds));
cF64Ctrl MaskRegion2YVertices(Vertices(43, "MaskRegion2YVertices", "Mask Region 2 Y-Vertices", volts));
cF64Ctrl MaskRegion3XVertices(Vertices(44, "MaskRegion3XVertices", "Mask Region 3 X-Vertices", seconds));
cF64Ctrl MaskRegion3YVertices(Vertices(45, "MaskRegion3YVertices", "Mask Region 3 Y-Vertices", volts));
cF64Ctrl MaskRegion4XVertices(Vertices(46, "MaskRegion4XVertices", "Mask Region 4 X-Vertices", seconds));
cF64Ctrl MaskRegion4YVertices(Vertices(47, "MaskRegion4YVertices", "Mask Region 4 Y-Vertices", volts));
cF64Ctrl MaskRegion5XVertices(Vertices(48, "MaskRegion5XVertices", "Mask Region 5 X-Vertices", seconds));
cF64Ctrl MaskRegion5YVertices(Vertices(49, "MaskRegion5YVertices", "Mask Region 5 Y-Vertices", volts));
cF64Ctrl MaskRegion6XVertices(Vertices(50, "MaskRegion6XVertices", "Mask Region 6 X-Vertices", seconds));
cF64Ctrl MaskRegion6YVertices(Vertices(51, "MaskRegion6YVertices", "Mask Region 6 Y-Vertices", volts));
cF64Ctrl MaskRegion7XVertices(Vertices(52, "MaskRegion7XVertices", "Mask Region 7 X-Vertices", seconds));
cF64Ctrl MaskRegion7YVertices(Vertices(53, "MaskRegion7YVertices", "Mask Region 7 Y-Vertices", volts));
// Has to list both axes of each region: with one left out, a change of those vertices alone
// wouldn't reach this control.
cMntCtrl maskRegion({
    .group = Group::maskTest, .index = 54, .name = "maskRegion", .label = "Mask Region",
    .dependsOn = {&maskTestState, &MaskRegionNumVertices,
                  &MaskRegion0XVertices, &MaskRegion0YVertices, &MaskRegion1XVertices, &MaskRegion1YVertices,
                  &MaskRegion2XVertices, &MaskRegion2YVertices, &MaskRegion3XVertices, &MaskRegion3YVertices,
                  &MaskRegion4XVertices, &MaskRegion4YVertices, &MaskRegion5XVertices, &MaskRegion5YVertices,
                  &MaskRegion6XVertices, &MaskRegion6YVertices, &MaskRegion7XVertices, &MaskRegion7YVertices},
});
// clang-format on

}  // namespace orvista::ctrl

// The line above the grid: how the channels, the time base and the trigger are set, and whether the instrument runs.

#include <algorithm>
#include <cmath>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_timer.h"
#include "settings/trigger/trigger_types.h"
#include "settings/ui/ui_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/softkeys/softkey_drawing.h"
#include "ui/state/trigger_level.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

// Fills the fields of the line above the grid, each by a view of its own that formats the current
// settings whenever it draws. The channels form one list, and delay, time scale, run state and
// trigger fields the other. Most texts are fitted to the width of their field by
// FormatCtrlValueToWidth. The run state also depends on polling the trigger, so its view is
// periodic while the others name just the controls they read.
constexpr std::uint8_t stoppedInk = 77;

// --- Channels

void DrawChannelScale(View& view) {
    const int channel = view.unit;
    // There are always four views, but on a model with fewer analog channels the surplus ones draw
    // nothing.
    if (channel >= PlatformProfile().analogChannels) return;
    const bool on = bool(chanOn[channel]);
    const Rect& area = view.area;
    // The badge is drawn for a channel that is off too, in its other form; the scale then begins
    // right of the column returned.
    const int left = DrawSourceBadge(eChanId::ch1 + channel, area.left + 1, area.bottom - 1, on) + 1;
    if (!on) return;
    const Rect line{left, area.right, area.bottom - 1, area.top + 2};
    DrawLeft(FormatCtrlValueToWidth(chanScale[channel], line.Width(), plainFont), line, colour::channel[channel]);
}

View MakeChannelView(int channel) {
    return {.area = layout::ChannelScale(channel),
            .unit = channel,
            .draw = DrawChannelScale,
            .reads = {&chanOn, &chanScale, &chanUnits}};
}
// The list of channels below refers to this array through a span and does not copy it, so the
// array has to live as long as the list.
View channelViews[] = {MakeChannelView(0), MakeChannelView(1), MakeChannelView(2), MakeChannelView(3)};

// --- Time

void DrawTime(const View& view, const cF64Ctrl& time, int digits = 0) {
    // Leaves 4 columns free at the right, which also reduces the width that the value may take.
    const Rect line{view.area.left, view.area.right - 4, view.area.bottom - 1, view.area.top + 2};
    DrawRight(FormatCtrlValueToWidth(time, line.Width(), plainFont, digits), line, ink::text);
}

// Down to a hundredth of a division, where there is room.
void DrawDelay(const View& view, const cF64Ctrl& delay, const cF64Ctrl& scale) {
    constexpr int fewest = 4;
    // The sign is dropped because a delay may be negative and the logarithm needs a positive
    // number.
    const double hundredths = std::abs(delay) / scale * 100;
    // Counts the digits before the point of the delay in hundredths of a division: 5 ms at 1 us
    // per division is 500000 hundredths, so 6 digits. 3 divisions would need 3 and get the minimum
    // of 4. Small delays skip the logarithm, which has no finite value at 0.
    DrawTime(view, delay, hundredths > 1 ? std::max(static_cast<int>(std::log10(hundredths)) + 1, fewest) : fewest);
}

View delayView{
    .area = layout::delay,
    .draw =
        [](View& view) { zoomMode ? DrawDelay(view, dlydDelay, dlydScale) : DrawDelay(view, mainDelay, mainScale); },
    .reads = {&mainDelay, &dlydDelay, &mainScale, &dlydScale, &zoomMode}};
View timeScaleView{.area = layout::timeScale,
                   .draw = [](View& view) { DrawTime(view, zoomMode ? dlydScale : mainScale); },
                   .reads = {&mainScale, &dlydScale, &zoomMode}};

// --- Run state

struct tRunWord {
    tMenuText text;
    std::uint8_t colour;
};
// The first state that applies wins, so the order counts: a stopped instrument shows Stop even in
// roll mode, and the trigger is polled only when it runs outside of roll mode.
tRunWord RunWord() {
    if (runMode == eRunMode::stopped || runMode == eRunMode::deepStop) return {"Stop", stoppedInk};
    if (timeMode == eTimeMode::roll) return {"Roll", ink::value};
    if (PollTrigFound()) return {"Trig'd", ink::value};
    // The automatic sweep counts in continuous running only. In other run modes an awaited trigger
    // shows as Trig'd? even if the sweep is automatic.
    const bool automatic = trigSweepMode == eTrigSweepMode::automatic && runMode == eRunMode::running;
    return automatic || !IsTriggerAwaited() ? tRunWord{"Auto", ink::text} : tRunWord{"Trig'd?", ink::text};
}

// Whether a trigger was found is no control that could be listed under reads, so the word is
// renewed every 200 ms.
View runStateView{.area = layout::runState,
                  .draw =
                      [](View& view) {
                          const tRunWord word = RunWord();
                          const Rect line{view.area.left, view.area.right, view.area.bottom - 1, view.area.top + 2};
                          DrawCentred(MenuText(word.text), line, word.colour, boldFont);
                      },
                  .reads = {&runMode, &timeMode, &trigSweepMode},
                  .manage = {.mode = eViewMode::periodic, .period = 200ms}};

// --- Trigger

int TriggerSign() {
    // A trigger on a bus takes the sign of the bus's protocol, ahead of any sign by trigger type.
    if (TriggeringBus() >= 0) return ProtocolOf(TriggeringBus()).sign;
    const tTriggerType* const type = TriggerType();
    // 0 means no sign, and the icon's view then draws nothing.
    if (!type) return 0;
    if (type->signs.size() == 1) return type->signs[0];
    // The slope's value is the index, so a type with several signs needs them in the order of the
    // slope's values, and a slope on its first line.
    return type->signs[static_cast<std::size_t>(type->lines[0].slope->Get())];
}

View triggerIconView{.area = layout::triggerIcon,
                     .draw =
                         [](View& view) {
                             const int sign = TriggerSign();
                             if (sign == 0) return;
                             const Rect& area = view.area;
                             const int width = GetCharBitmapWidth(sign, symbolFont),
                                       height = GetCharBitmapHeight(sign, symbolFont);
                             // Centres the symbol, with the row given as its lowest: in an area 20
                             // rows high a symbol of 10 ends at top + 14, with 5 rows free above
                             // and below.
                             DrawSymbol(sign, ink::text, 0, area.left + (area.Width() - width) / 2,
                                        area.top + (area.Height() + height) / 2 - 1, symbolFont, kDrawingPlane);
                         },
                     .reads = {&trigMode, &triggerSignals, &serialDecodeMode}};

View triggerSourceView{.area = layout::triggerSource,
                       .draw =
                           [](View& view) {
                               const eChanId source = TriggerSource();
                               if (source == eChanId::none) return;
                               const std::string suffix = trigLevelSel == eTrigLevelSel::upper   ? SymbolText("\222")
                                                          : trigLevelSel == eTrigLevelSel::lower ? SymbolText("\223")
                                                                                                 : "";
                               // The same suffix goes into the measuring and the drawing;
                               // otherwise the badge would not end 4 columns before the right
                               // edge.
                               const int width = SourceBadgeWidth(source, suffix);
                               DrawSourceBadge(source, view.area.right - width - 4, view.area.bottom - 1, true, suffix);
                           },
                       .reads = {&trigMode, &edgeSrc, &trigSrcSel, &trigLevelSel}};

std::string LevelText(int width) {
    // A level control of the trigger comes first. Without one a digital source shows the threshold
    // of its pod, and other sources leave the field empty.
    if (const cF64Ctrl* level = TriggerLevel()) return FormatCtrlValueToWidth(*level, width, plainFont);
    const eChanId source = TriggerSource();
    return kDigitalBits.IsMember(source) ? FormatCtrlValueToWidth(PodOf(source).level, width, plainFont) : "";
}

View triggerLevelView{
    .area = layout::triggerLevel,
    .draw =
        [](View& view) {
            const Rect line{view.area.left + 4, view.area.right - 4, view.area.bottom - 1, view.area.top + 2};
            DrawLeft(LevelText(line.Width()), line, GetChanLabelStyle(TriggerSource()));
        },
    .reads = {&trigMode, &edgeSrc, &trigSrcSel, &trigLevelSel, &chanTrigLevel, &chanTrigLevelHigh, &chanTrigLevelLow,
              &chanExtTrigLevel, &digitalPod0Level, &digitalPod1Level}};

const cViewList channels{std::span<View>(channelViews)};
const cViewList views{&delayView,       &timeScaleView,     &runStateView,
                      &triggerIconView, &triggerSourceView, &triggerLevelView};

}  // namespace
}  // namespace orvista

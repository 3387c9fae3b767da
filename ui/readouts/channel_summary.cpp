// The analog channels: a panel with a line for each at the right, and a box for each below the grid while no menu is
// shown.

#include "ui/readouts/channel_summary.h"

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// Shows coupling, bandwidth limit, input impedance and probe ratio of the analog channels in two
// places. Both the panel and the boxes take their texts from FillChannelSummary, so the wording is
// decided there, while each place chooses its own layout and dims channels that are off. The boxes
// add the offset. The number of channels comes from PlatformProfile.
constexpr tMenuText channelsTitle{"Channels"};
// Octal escapes end after three digits, so the letters behind \033 stay separate; a hex escape
// would swallow the "f".
constexpr char bwMark[] = "BW", fiftyOhmMark[] = "50\033fg\270\033fd";  // with the ohm sign

// Both ends belong to the range. It rests on the numeric values of eProbeId, so renumbering them
// would move it.
bool HasPreciseRatio(eProbeId probe) {
    return int(probe) >= 44 && int(probe) <= 46;
}

// --- The panel

void DrawChannelLine(int channel, const Rect& line) {
    const tChannelSummary summary = FillChannelSummary(channel);
    const std::uint8_t colour = chanOn[channel] ? summary.colour : ink::dim;
    const int couplingWidth = GetTextWidth(plainFont, "AC "), bwWidth = GetTextWidth(plainFont, "BW ");
    DrawLeft(summary.coupling, line, colour);
    int x = line.left + couplingWidth;
    if (summary.bwLimit) DrawLeft(bwMark, {x, line.right, line.bottom, line.top}, colour);
    // Advances even without the mark, so that the impedance stands in the same column on every
    // line.
    x += bwWidth;
    if (summary.fiftyOhm) {
        DrawLeft(fiftyOhmMark, {x, line.right, line.bottom, line.top}, colour);
        x += GetTextWidth(plainFont, fiftyOhmMark);
    }
    DrawRight(summary.probeRatio, {x, line.right, line.bottom, line.top}, colour);
}

void DrawChannelsPanel(View& view) {
    constexpr int lineHeight = 20;
    const Rect inner = DrawPanel(view.area, MenuText(channelsTitle));
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel) {
        const int top = inner.top + 5 + channel * lineHeight;
        DrawChannelLine(channel, {inner.left, inner.right, top + 15, top});
    }
}

// The offset is missing from `reads` because the lines don't show it, although FillChannelSummary
// formats it too.
View panelView{.area = layout::channelsPanel,
               .draw = DrawChannelsPanel,
               .reads = {&chanOn, &chanCoupling, &chanBwLimit, &chanImpedance, &chanProbeAtten, &chanProbeId}};

// --- The boxes

void DrawChannelBox(View& view) {
    const int channel = view.unit;
    constexpr int frameStyle = 2;
    DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, ink::behind}, kDrawingPlane, frameStyle);
    const Rect& area = view.area;
    // The two rows share pixel row 19 below the box's top.
    const Rect upper{area.left + 6, area.right - 6, area.top + 19, area.top + 3},
        lower{area.left + 6, area.right - 6, area.top + 35, area.top + 19};
    const tChannelSummary summary = FillChannelSummary(channel);
    const std::uint8_t colour = chanOn[channel] ? summary.colour : ink::dim;
    DrawCentred(summary.offset, upper, colour);
    DrawLeft(summary.coupling, lower, colour);
    DrawRight(summary.probeRatio, lower, colour);
    std::string marks = summary.bwLimit ? bwMark : "";
    // The gap is added only between two marks. The std::string on the right makes the + possible,
    // as two plain character pointers can't be added.
    if (summary.fiftyOhm) marks += (marks.empty() ? "" : "  ") + std::string(fiftyOhmMark);
    DrawCentred(marks, lower, colour);
}

const cRule withoutMenu = rules::Is(menu, eMenuId::off);
View MakeBoxView(int channel) {
    return {
        .place =
            [](const View& view) {
                // There are four views on every model; those beyond its channels get an empty
                // rectangle.
                return view.unit < PlatformProfile().analogChannels ? layout::ChannelBox(view.unit) : Rect{};
            },
        .rule = &withoutMenu,
        .unit = channel,
        .draw = DrawChannelBox,
        .reads = {&chanOn, &chanCoupling, &chanBwLimit, &chanImpedance, &chanProbeAtten, &chanProbeId, &chanOffset}};
}
View boxViews[] = {MakeBoxView(0), MakeBoxView(1), MakeBoxView(2), MakeBoxView(3)};

const cViewList panel{&panelView};
const cViewList boxes{std::span<View>(boxViews)};

}  // namespace

// The colour is the channel's own even when it is off; dimming is left to the callers. The extra
// digit for some probes goes to the ratio, not to the offset. Any coupling other than DC reads
// "AC".
tChannelSummary FillChannelSummary(int channel) {
    const int digits = HasPreciseRatio(chanProbeId[channel]) ? 4 : 3;
    return {.bwLimit = chanBwLimit[channel] == eBwLimit::on,
            .fiftyOhm = chanImpedance[channel] == eImpedance::fiftyOhm,
            .colour = colour::channel[channel],
            .offset = chanOffset[channel].FormatValue(readoutText, 6),
            .probeRatio = chanProbeAtten[channel].FormatValue(readoutNumber, digits) + ":1",
            .coupling = chanCoupling[channel] == eCoupling::dc ? "DC" : "AC"};
}

}  // namespace orvista

// Small pictures that tell what goes on: a trigger is waited for, a file is written, a program wants this instrument to
// be found among others. And its name, where a model with two channels has room for it.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "hardware/screen/drawing.h"
#include "hardware/screen/logo.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/lan/lan_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_timer.h"
#include "settings/ui/ui_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using namespace ctrl;
using namespace rules;

constexpr int frames = 8;

// Dots on a circle, of which one after another shines; the ones before it still glow.
void DrawWheel(const Rect& area, int radius, int dot, int frame) {
    const int x = (area.left + area.right) / 2, y = (area.top + area.bottom) / 2;
    for (int n = 0; n < frames; ++n) {
        const double angle = 2 * std::numbers::pi * n / frames;
        const int left = x + int(std::lround(radius * std::sin(angle))) - dot / 2;
        const int top = y - int(std::lround(radius * std::cos(angle))) - dot / 2;
        const int age = (frame - n + frames) % frames;
        const std::uint8_t ink = frame < 0 || age > 2 ? ink::face : age == 0 ? ink::value : ink::dim;
        FillRect({left, left + dot - 1, top + dot - 1, top}, ink, kDrawingPlane);
    }
}

// --- It turns as long as no trigger comes

void DrawWaiting(View& view) {
    static int frame = 0;
    frame = IsTriggerAwaited() ? (frame + 1) % frames : -1;
    DrawWheel(view.area, 6, 3, frame);
}
View waiting{.area = layout::activitySign,
             .draw = DrawWaiting,
             .reads = {&runMode},
             .manage = {.mode = eViewMode::periodic, .period = 200ms}};

// --- Beside the softkey that cancels what runs

const cRule writesFile = Is(menu, eMenuId::cancel);
View writing{.area = {751, 799, 479, 431},
             .layer = eLayer::sheet,
             .rule = &writesFile,
             .draw =
                 [](View& view) {
                     static int frame = 0;
                     frame = (frame + 1) % frames;
                     DrawWheel(view.area, 17, 7, frame);
                 },
             .manage = {.mode = eViewMode::periodic, .period = 200ms}};

// --- Which of many instruments it is

const cRule isIdentified = Is(lanIdentify, eState::on);
View identified{.area = {300, 373, 110, 50},
                .layer = eLayer::sheet,
                .rule = &isIdentified,
                .draw =
                    [](View& view) {
                        const std::uint8_t face = view.phase ? ink::entryKnob : ink::face;
                        DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, face, colour::transparent},
                                      kDrawingPlane, 2);
                        DrawCentred("LAN", view.area, view.phase ? colour::background : ink::text, boldFont);
                    },
                .manage = {.mode = eViewMode::blinks, .period = 400ms}};

// --- The name, in place of channels 3 and 4

const cRule hasRoom = All(Is(menu, eMenuId::off), When([] { return PlatformProfile().analogChannels == 2; }, {}));
View name{.area = {330, 650, 478, 441}, .rule = &hasRoom, .draw = [](View& view) {
              constexpr int half = 2, width = kLogoWidth / half, height = kLogoHeight / half;
              std::vector<std::uint8_t> pixels = LogoPixels(half);
              std::ranges::replace(pixels, colour::background, ink::behind);
              Rect place;
              CenterRect(width, height, view.area, place);
              GuiDvr().DrawImage({pixels.data(), width, height}, place.left, place.top, kDrawingPlane);
          }};

const cViewList views{&waiting, &writing, &identified, &name};

}  // namespace
}  // namespace orvista

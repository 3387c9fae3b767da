// What remote programs sent and got lately, over the picture.

#include "storage/remote_command_log.h"

#include <algorithm>

#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/text_utilities.h"
#include "settings/system/system_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// Also the number of entries asked for: an entry gives at least one line, so that many entries are
// enough to fill the picture.
constexpr std::size_t linesShown = 22;
constexpr std::size_t markPlace = 10;  // behind the line's number
constexpr std::uint8_t error = 77, command = 28, answer = 70;

// Long entries go on in lines without a mark.
std::uint8_t ColourOf(const std::string& line, std::uint8_t before) {
    // A line of ten characters or fewer has nothing at this place and counts as unmarked, so it
    // keeps the colour of the line before.
    switch (line.size() > markPlace ? line[markPlace] : ' ') {
        case '!':
        case '?':
            return error;
        case '<':
            return command;
        case '>':
            return answer;
        default:
            return before;
    }
}

std::vector<std::string> LastLines() {
    std::vector<std::string> lines;
    for (const std::string& entry : GetRemoteLogLines(linesShown)) {
        // With <= an empty entry still gives one empty line, and "a\n" gives "a" and an empty one.
        // At the last piece find returns npos, which min turns into the size; start then lies
        // behind it and the loop ends.
        for (std::size_t start = 0; start <= entry.size();) {
            const std::size_t end = std::min(entry.find('\n', start), entry.size());
            lines.push_back(entry.substr(start, end - start));
            start = end + 1;
        }
    }
    // Entries of several lines can exceed the limit. The surplus goes from the front: of 30 lines
    // the first 8 are dropped.
    if (lines.size() > linesShown) lines.erase(lines.begin(), lines.end() - linesShown);
    return lines;
}

std::string Status() {
    const auto word = [](bool on) { return on ? "ON" : "OFF"; };
    // A destination that is neither the file nor the screen counts as both, so both words are ON.
    const bool toScreen = remoteLogDest != eRemLogDest::file, toFile = remoteLogDest != eRemLogDest::screen;
    return std::string("Monitoring ") + word(remoteLogState == eState::on) + ", Display " + word(toScreen) +
           ", Logging " + word(toFile);
}

void DrawLog(View& view) {
    constexpr int margin = 2, lineGap = 2;
    const Rect& area = view.area;
    const int pitch = GetFontHeight(fixedFont) + lineGap;
    const auto most = std::size_t((area.Width() - 2 * margin) / GetCharWidth('W', fixedFont));
    FillRect(area, remoteLogTransparent == eState::on ? colour::transparent : colour::background, kDrawingPlane);
    int bottom = area.top + pitch + margin;
    const auto write = [&](const std::string& line, std::uint8_t ink) {
        DrawText(line, ink, colour::none, area.left + margin, bottom, fixedFont, kDrawingPlane);
        bottom += pitch;
    };
    write(Status(), remoteLogState == eState::on ? colour::channel[1] : error);
    // For lines at the top whose marked first line was cut off by LastLines.
    std::uint8_t ink = answer;
    for (const std::string& each : LastLines()) {
        // Taken from the raw text, since ForScreen and the shortening below may move or remove the
        // mark.
        ink = ColourOf(each, ink);
        std::string line = ForScreen(each);
        std::ranges::replace_if(
            line, [](unsigned char c) { return c < ' '; }, ' ');
        // The dots count too: with room for 80 characters, a line of 81 keeps 77 and gets three
        // dots.
        if (line.size() > most) line = line.substr(0, most - 3) + "...";
        write(line, ink);
    }
}

// The state of the monitoring plays no part here: when it is off, the log can still be up, with
// its status line in the error colour.
const cRule isShown = rules::Is(remoteLogScreenDisp, eState::on);
View logView{.area = kGraticule,
             .layer = eLayer::sheet,
             .rule = &isShown,
             .draw = DrawLog,
             .reads = {&remoteLogPublish, &remoteLogState, &remoteLogDest, &remoteLogTransparent}};
const cViewList views{&logView};

}  // namespace
}  // namespace orvista

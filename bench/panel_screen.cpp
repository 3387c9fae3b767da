// Pictures of a running instrument's screen, and how long it takes to draw all of it. The first argument may be another
// model, as in board.conf: "model entry channels=2". All others are steps:
//     mainScale=2e-4 chan2On=on     settings, numbers or keywords as setup files have them
//     "key press TRIGGER"           what the board's socket takes
//     wait=300                      milliseconds
//     message=283 text=... progress=40 lock=
//     shot=screen.png

#include <png.h>

#include <charconv>
#include <chrono>
#include <cstdio>

#define DOCTEST_CONFIG_IMPLEMENT
#include <doctest/doctest.h>

#include "controls/enumerated_control.h"
#include "hardware/screen/screen_snapshot.h"
#include "runtime/hooks/hooks.h"
#include "tests/ui/running_instrument.h"
#include "ui/input/front_panel_message.h"
#include "ui/views/view_manager.h"

using namespace orvista;

namespace {

// Starts an instrument on a simulated board, carries out the steps from the command line in order,
// and then prints the mean time of twenty updates of all views. Do compares a step with its few
// fixed words first, then SetByName looks for a control of that name, and what neither knows goes
// to the board as a command. SavePng writes the screen as it is when its step comes, so settings
// and waits belong before the shot.
void SavePng(const std::string& name) {
    cBitmap bitmap;
    TakeSnapshot(bitmap, {});
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(bitmap.Width());
    image.height = static_cast<png_uint_32>(bitmap.Height());
    image.format = PNG_FORMAT_RGB;
    // Rows follow one another from the top without padding. The row stride of 0 given to libpng
    // below means just that layout.
    std::vector<Rgb> pixels;
    for (int y = 0; y < bitmap.Height(); y++) {
        for (int x = 0; x < bitmap.Width(); x++) pixels.push_back(bitmap.GetPixel(x, y));
    }
    if (!png_image_write_to_file(&image, name.c_str(), 0, pixels.data(), 0, nullptr))
        std::printf("%s\n", image.message);
}

bool SetByName(const std::string& name, const std::string& value) {
    ctrl::cCtrl* control = ctrl::cCtrlEngineOperator::Get().FindControl(name);
    if (!control) return false;
    if (auto* choice = dynamic_cast<ctrl::cEnumBaseCtrl*>(control)) {
        // A keyword of the table wins, and other text is read as a number: "3" selects 3, while a
        // word that is no keyword gives 0.
        const tEnumEntry* entry = FindEntry(choice->Table(), std::string_view(value));
        choice->SetValue(entry ? entry->value : std::atoi(value.c_str()));
    } else if (control->Kind() == ctrl::eKind::text) {
        SetControl(*control, value);
    } else {
        SetControl(*control, std::strtod(value.c_str(), nullptr));
    }
    // Settles what depends on the new value before the next step runs.
    ctrl::ResolveChanges(false);
    return true;
}

void Do(tRunningInstrument& instrument, const std::string& step) {
    const std::size_t equals = step.find('=');
    // Splits at the first equals sign, so a text may contain more of them. Without one, as in "key
    // press TRIGGER", the name is the whole step and the value is empty.
    const std::string name = step.substr(0, equals), value = equals == step.npos ? "" : step.substr(equals + 1);
    if (name == "wait") return (void)Os::Sleep(std::chrono::milliseconds(std::atoi(value.c_str())));
    if (name == "shot") return SavePng(value);
    if (name == "text") return hooks::showMessage({.type = MessageType::panelStays, .texts = {value}});
    // The comma joins two calls in one return: the display has to be started before it can be
    // given a value.
    if (name == "progress")
        return hooks::startProgress({.id = eMessage::savingFile, .texts = {"scope_1.png"}}),
               hooks::setProgress(std::atoi(value.c_str()));
    if (name == "lock") return hooks::lockPanel(true, eLockAction::swallow);
    if (name == "message") return hooks::showMessage({.id = eMessage{std::atoi(value.c_str())}, .texts = {"1"}});
    bool known = false;
    // The result comes back through the captured reference, so Act must have run the call by the
    // time it returns.
    instrument.Act([&] { known = SetByName(name, value); });
    if (!known) std::printf("%s: %s\n", step.c_str(), instrument.board.Run(step).c_str());
}

}  // namespace

int main(int argc, char** argv) {
    // Comes before the instrument, because doctest needs a default context for asserts that fail
    // outside a test case.
    doctest::Context context;
    context.setAsDefaultForAssertsOutOfTestCases();
    // Without a model the first argument is already a step, so the loop below starts at 1 instead
    // of 2.
    const bool hasModel = argc > 1 && std::string(argv[1]).starts_with("model ");
    tRunningInstrument instrument(0, hasModel ? argv[1] : "model brask");
    instrument.board.Run("clock speed=1");
    Os::Sleep(std::chrono::milliseconds(500));
    for (int i = hasModel ? 2 : 1; i < argc; ++i) Do(instrument, argv[i]);

    constexpr int times = 20;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; i++) DoAllViewUpdate();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("draw all views %.2f ms\n", time.count() / times);
}

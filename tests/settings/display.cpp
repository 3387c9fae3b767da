// What the display settings do to the picture.
#include <algorithm>
#include <thread>

#include "hardware/screen/drawing.h"
#include "hardware/screen/graticule_image.h"
#include "hardware/screen/palettes.h"
#include "hardware/setup/display_settings.h"
#include "runtime/clocks.h"
#include "runtime/os_threads.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/display/display_controls.h"
#include "settings/display/drawing_order.h"
#include "tests/display/traces.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;
using namespace std::chrono_literals;

namespace {

// Counting pixels of this colour tells collected traces from the live one, which isn't drawn in
// it.
constexpr int collected = colour::autostore;  // of channel 1

// An instrument with a picture to look at. Both channels get the same signal at the same scale, so
// that their traces cover each other when both are shown without an offset.
struct tPicture : tInstrument {
    tPicture() {
        GuiDvr().InitDispForFirstGuiDraw();
        // Takes back the speed of 1000 that the base constructor has set; the tests below wait for
        // fading in real milliseconds.
        board.Run("clock speed=1");
        board.Run("input ch1 square freq=5000 vpp=2");
        board.Run("input ch2 square freq=5000 vpp=2");
        Set("chan1Scale=0.5 chan2Scale=0.5");
        Wait();
    }
    // Waits for two updates in a row; the second isn't waited for if the first fails. The inner
    // parentheses are needed because doctest's CHECK can't take an expression with && apart.
    static void Wait() { CHECK((WaitForSigPathUpdate() && WaitForSigPathUpdate())); }
    // Once the glow of what came before has faded.
    template <class Condition>
    static bool Comes(const Condition& condition) {
        // Looks every 5 ms for up to 2 s. The condition is evaluated once more for the result, so
        // one that comes true during the last sleep still counts, but it has to stay true once it
        // is.
        for (const cDeadline limit(2s); !condition() && !limit.Expired();) Os::Sleep(5ms);
        return condition();
    }
    // Pixels of a colour between these rows.
    static int Count(int colour, int top = kTop, int bottom = kBottom) {
        const cTraces traces;
        int count = 0;
        // Both top and bottom are counted; the columns are the 640 that begin at kLeft.
        for (int y = top; y <= bottom; ++y)
            for (int x = kLeft; x < kLeft + 640; ++x) count += traces.At(x, y) == colour;
        return count;
    }
};

}  // namespace

TEST_CASE("Each display setting limits itself to what the instrument's state allows") {
    tInstrument instrument;
    // Outcomes are what is left after the last change. The graticule ire needs its conditions to
    // last: with chan2Scale at 0.14 it is taken, and the step to 0.15 puts it back to full without
    // a message. Vectors are forced on by xy only for as long as it lasts, so off returns with
    // normal.
    const struct {
        const char *settings, *outcome;
        std::vector<eMessage> messages;
    } cases[] = {
        {"gratType=mv", "gratType=full", {refused}},
        {"trigMode=tv gratType=ire", "gratType=full", {refused}},
        {"chan2On=on chan2Scale=0.14 trigMode=tv gratType=ire", "gratType=ire", {}},
        {"chan2On=on chan2Scale=0.14 trigMode=tv gratType=ire chan2Scale=0.15", "gratType=full", {}},
        {"gratType=fullLog", "gratType=full", {absent}},
        {"vectors=off", "vectors=off", {}},
        {"vectors=off timeMode=xy", "vectors=on", {}},
        {"vectors=off timeMode=xy timeMode=normal", "vectors=off", {}},
        {"labels=on timeMode=xy", "labels=off", {}},
        {"persistTime=0.01", "persistTime=0.1", {limited}},
        {"persistTime=100", "persistTime=60", {limited}},
        {"gratInten=101", "gratInten=100", {limited}},
        {"traceInten=101", "traceInten=100", {}},
        {"backlightLevel=low", "backlightLevel=high", {absent}},
        {"annotationTextColor=50 annotationTextColor=51", "annotationTextColor=50", {absent}},
    };
    for (const auto& each : cases) {
        CAPTURE(each.settings);
        instrument.Reset();
        instrument.Set(each.settings);
        instrument.Check(each.outcome);
        CHECK(instrument.TakeMessages() == each.messages);
    }
}

TEST_CASE("What is switched on or touched last lies in front") {
    tInstrument instrument;
    // Set is static and acts on the one engine, so the lambda needs no instrument. Nothing is
    // reset between the calls: each expected order builds on the one before.
    const auto order = [](const char* settings) {
        tInstrument::Set(settings);
        return GetDrawOrder();
    };
    using enum eChanId;
    // The order runs from back to front. Channel 1 is on by default; 3 and then 2 are laid over
    // it, and touching the offset of 1 moves it to the end.
    CHECK(order("chan3On=on chan2On=on") == std::vector{ch1, ch3, ch2});
    CHECK(order("chan1Offset=1") == std::vector{ch3, ch2, ch1});
    CHECK(GetDisplaySettings().drawOrder == GetDrawOrder());
    const std::string before = zOrder;
    // A text that isn't a valid order is dropped: neither the order nor the stored text changes.
    CHECK(order("zOrder=12") == std::vector{ch3, ch2, ch1});
    CHECK(zOrder.Get() == before);
    CHECK(order("chan1On=off") == std::vector{ch3, ch2});
    CHECK(GetDisplaySettings().drawOrder == GetDrawOrder());
    // Asked for all sources, it lists hidden ones too, although channel 1 is off by now.
    CHECK(GetDrawOrder(cSourceSet::All()).size() == kSources);
}

TEST_CASE("Traces lie over each other in their order, joined or as points, and leave what they are told to") {
    tPicture picture;
    // Tells which channel is in front by counting the columns where each can be seen. The traces
    // coincide, so the one behind is mostly covered and is found in fewer columns.
    const auto inFront = [&](const char* settings) {
        picture.Set(settings);
        picture.Wait();
        const cTraces traces;
        int first = 0, second = 0;
        for (int column = 0; column < 640; ++column) {
            first += !traces.Channel(0, column).IsEmpty();
            second += !traces.Channel(1, column).IsEmpty();
        }
        return first > second ? 1 : 2;
    };
    CHECK(inFront("chan2On=on") == 2);
    // Moving the offset away and back counts as a touch, yet leaves the trace exactly over the
    // other one.
    CHECK(inFront("chan1Offset=0.5 chan1Offset=0") == 1);
    picture.Set("chan2On=off mainScale=10e-9");
    picture.Wait();
    // Between its levels a square wave has nothing but the edge, which takes less than a sample.
    const auto edges = [] {
        const cTraces traces;
        int rows = 0;
        // Looks at one pixel at a time, in rows between the two levels, so the flat parts of the
        // wave add nothing.
        for (int column = 0; column < 640; ++column)
            for (int y = 150; y < 290; ++y) rows += !traces.Channel(0, column, y, y).IsEmpty();
        return rows;
    };
    CHECK(edges() > 100);
    // While they come, the points of many waveforms fill the edges; the last one alone has hardly any there.
    picture.Set("vectors=off");
    // Lets waveforms be drawn as points before the stop; what is counted afterwards belongs to the
    // last one.
    picture.Wait();
    picture.Set("runMode=stop");
    CHECK(edges() < 20);
}

TEST_CASE("Earlier traces go when one that is shown is moved, rescaled or hidden") {
    tPicture picture;
    // shown is set up before the capture, change comes after it. goes is false where the captured
    // picture stays valid: a trigger level moves no trace, channel 2 is hidden when it is
    // rescaled, and a channel that is added leaves the others where they are.
    const struct {
        std::string shown, change;
        bool goes = true;
    } cases[] = {
        {"", "chan1Scale=2"},
        {"", "chan1Invert=on"},
        {"", "mainDelay=1e-5"},
        {"chan2On=on", "chan2On=off"},
        {"chan2On=on", "chan1TrigLevel=0.1", false},
        {"", "chan2Scale=2", false},
        {"", "chan2On=on", false},
        {"func1Op=fft func1On=on", "func1FftSpan=1e6"},
        {"func1Op=fft func1On=on", "func1Offset=-30"},
        {"func1Op=add func1On=on", "func1Scale=2"},
        {"wfmMemLoadMem", "wfmMem1YOffset=1"},
        {"digitalBitState[3]=on", "digitalBitPosition[3]=9"},
    };
    for (const auto& each : cases) {
        CAPTURE(each.change);
        picture.Reset();
        picture.Set("chan1Scale=0.5");
        // Reset recalls settings but doesn't touch the board, where the previous pass has left 1
        // V.
        picture.board.Run("input ch1 square freq=5000 vpp=2");
        picture.Wait();
        picture.Set(each.shown);
        picture.Wait();
        picture.Set("captureWfmPersist");
        // Halving the signal moves the live trace away from the captured one, which then shows in
        // its own colour. Without this there would be little to count, and nothing to see
        // disappear.
        picture.board.Run("input ch1 square freq=5000 vpp=1");
        picture.Wait();
        CHECK(tPicture::Comes([] { return tPicture::Count(collected) > 500; }));
        picture.Set(each.change);
        picture.Wait();
        // Compares "nothing is left" with what the row expects, so rows with goes false fail if
        // the picture is cleared needlessly.
        CHECK((tPicture::Count(collected) == 0) == each.goes);
    }
}

TEST_CASE("Persistence collects, fades, captures and clears; a cleared or frozen display stays so") {
    tPicture picture;
    const auto kept = [] { return tPicture::Count(collected); };
    const auto live = [] { return !cTraces().Channel(0, 330).IsEmpty(); };
    const auto change = [&](const char* signal) {
        picture.board.Run(signal);
        picture.Wait();
    };
    CHECK(kept() == 0);
    picture.Set("persistMode=infinite");
    picture.Wait();
    // The 2 V trace stays behind as collected pixels once the signal has shrunk to 1 V.
    change("input ch1 square freq=5000 vpp=1");
    const int all = kept();
    CHECK(all > 500);
    // The time is set before the mode, so that variable persistence starts with 0.1 s. The sleep
    // is three times that, after which less than half may be left.
    picture.Set("persistTime=0.1 persistMode=variable");
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    CHECK(kept() < all / 2);
    // Clears once while collecting and once with persistence off; nothing may remain after either.
    picture.Set("persistMode=infinite dispClearPersist persistMode=off dispClearPersist");
    CHECK(kept() == 0);

    picture.Set("captureWfmPersist");
    change("input ch1 square freq=5000 vpp=3");
    CHECK(tPicture::Comes([&] { return kept() > 500; }));
    change("input ch1 square freq=5000 vpp=2");
    // Kept in a variable because dispClear wipes the pixels it looks for. A further change of the
    // signal must not have removed the captured trace.
    const bool isCaptured = tPicture::Comes([&] { return kept() > 500; });
    picture.Set("dispClear");
    CHECK(kept() == 0);
    CHECK(isCaptured);
    // After the clear, a new trace has to be drawn before the freeze, or the frozen picture would
    // have none to compare.
    picture.Wait();
    picture.Set("freezeWfmDisp");
    // The open input would give a flat line near the middle. While frozen, column 330 must still
    // show the top of the square wave, above row 150; the second freezeWfmDisp releases the
    // picture, and the trace then comes down below row 200.
    change("input ch1 open");
    CHECK(cTraces().Channel(0, 330).top < 150);
    picture.Set("freezeWfmDisp");
    CHECK(tPicture::Comes([] { return cTraces().Channel(0, 330).top > 200; }));

    picture.Set("runMode=stop");
    CHECK(live());
    CHECK(picture.messages.empty());
    picture.Set("freezeWfmDisp");  // nothing moves
    CHECK(picture.TakeMessages() == std::vector{eMessage::freezeNotPossible});
    picture.Set("dispClear");
    CHECK(!live());
    // With acquisition stopped, rescaling must not bring the cleared trace back from the last
    // waveform.
    picture.Set("mainScale=10e-9");
    CHECK(!live());
}

TEST_CASE("The grid is as bright as it is set") {
    tPicture picture;
    DrawGraticule();
    // Grid pixels keep their colour number, and the brightness is in the palette entry behind it,
    // so that is what is read. One component stands for the grey.
    const auto brightness = [] {
        std::array<Rgb, 256> palette;
        GuiDvr().GetPalette(0, palette);
        return int(palette[colour::gridLine].red);
    };
    CHECK(tPicture::Count(colour::gridLine) > 500);
    // Percent of 255: 40 gives 0.4 * 255 = 102. The first entry spells out std::pair, which gives
    // the other braces their type.
    for (const auto& [setting, grey] : {std::pair{"gratInten=100", 255}, {"gratInten=40", 102}, {"gratInten=0", 0}}) {
        picture.Set(setting);
        CHECK(brightness() == grey);
    }
}

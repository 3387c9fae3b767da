/*
 * Drives the digital channel settings with strings of changes and checks what follows from them.
 * Most cases are table rows: CheckAll resets the instrument, applies the row's changes one after
 * the other, then compares the resulting settings and the messages collected on the way. The last
 * two tests go past the settings, to the input thresholds of the simulated board and to the screen
 * rows that the traces get.
 */
#include "hardware/setup/change_records.h"
#include "hardware/setup/display_settings.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// A row without messages demands that none came, not that they don't matter.
struct tCase {
    const char *set, *then;
    std::vector<eMessage> messages = {};
};

template <std::size_t N>
void CheckAll(tInstrument& instrument, const tCase (&cases)[N]) {
    for (const tCase& each : cases) {
        // Recalls the defaults and empties the message list, so no row depends on the one before
        // it.
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        instrument.Check(each.then);
        // Compares number and order too, so a message that comes twice fails the row.
        CHECK(instrument.messages == each.messages);
    }
}

}  // namespace

TEST_CASE("Digital channels, pods and buses") {
    // Changes are resolved from left to right, so history counts: digitalState=on shows channels 0
    // and 15 from the defaults, but after digitalBitState[3]=on and digitalState=off it brings
    // back 3 and leaves 4 off. Order in the stack counts from the top: with all channels on, 1 is
    // d15 and 2 is d14. At the large size channels 7 and 15 both have position 7.
    const tCase cases[] = {
        // The first channel brings the others' switch with it, and the last one takes it away.
        {"digitalBitState[3]=on", "digitalState=on digitalChanSelect=d3 digitalBitSelect=3"},
        {"digitalBitState[3]=on digitalBitState[3]=off", "digitalState=off digitalChanSelect=-1"},
        {"digitalState=on", "digitalBitState[0]=on digitalBitState[15]=on"},
        {"digitalBitState[3]=on digitalState=off digitalState=on", "digitalBitState[3]=on digitalBitState[4]=off"},
        {"timeMode=xy digitalState=on", "digitalState=off", {refused}},
        {"digitalPod1State=off", "digitalPod1State=on", {absent}},
        // Thresholds
        {"digitalPod0LogicFamily=cmos", "digitalPod0Level=2.5 digitalPod1Level=1.4"},
        {"digitalPod1LogicFamily=ecl", "digitalPod1Level=-1.3"},
        {"digitalPod0UserLevel=0.7", "digitalPod0Level=1.4"},
        {"digitalPod0UserLevel=0.7 digitalPod0LogicFamily=user", "digitalPod0Level=0.7"},
        {"digitalPod0LogicFamily=user digitalPod0UserLevel=-9", "digitalPod0Level=-8", {limited}},
        // Positions
        {"digitalTraceSize=large", "digitalBitPosition[7]=7 digitalBitPosition[15]=7"},
        {"digitalTraceSize=large digitalTraceSize=medium", "digitalBitPosition[15]=15"},
        {"zoomMode=on digitalTraceSize=small", "digitalTraceSize=medium", {refused}},
        {"digitalBus1State=on digitalBus2State=on", "digitalBitPosition[0]=2 digitalBitPosition[3]=3"},
        {"digitalBus1State=on zoomMode=on", "digitalBitPosition[0]=2"},
        // Buses at the bottom push up what is shown, without laying it on each other.
        {"digitalBitState[0]=on digitalBitState[1]=on digitalBitState[9]=on digitalBus1State=on digitalBus2State=on",
         "digitalBitPosition[0]=2 digitalBitPosition[1]=3 digitalBitPosition[9]=9"},
        {"digitalBitState[0]=on digitalBitState[1]=on digitalBus1State=on digitalBus2State=on digitalBitPosition[0]=5 "
         "digitalTraceSize=large digitalTraceSize=medium",
         "digitalBitPosition[0]=5 digitalBitPosition[1]=3"},
        {"digitalBitState[0]=on digitalBitState[1]=on digitalBus1State=on digitalBus2State=on digitalBus1State=off "
         "digitalBus2State=off",
         "digitalBitPosition[0]=0 digitalBitPosition[1]=1"},
        {"digitalBitState[0]=on digitalBitState[1]=on digitalBus1State=on digitalBus2State=on defaultSetup "
         "undoDefaultSetup",
         "digitalBitPosition[0]=2 digitalBitPosition[1]=3",
         {eMessage::defaultSetupLoaded}},
        {"digitalBitState[14]=on digitalBitState[15]=on digitalTraceSize=large",
         "digitalBitPosition[14]=6 digitalBitPosition[15]=7"},
        // The current channel, by its number, its place in the stack, its position
        {"digitalState=on digitalSelectByOrder=1", "digitalChanSelect=d15 digitalSelectByPosition=15"},
        {"digitalState=on digitalChanSelect=d14", "digitalSelectByOrder=2 digitalBitSelect=14"},
        {"digitalBitState[3]=on digitalBitState[5]=on digitalBitPosition[3]=5 digitalSelectByOrder=2",
         "digitalChanSelect=d3"},
        {"digitalBitState[3]=on digitalChanSelect=d5", "digitalChanSelect=-1"},
        {"digitalState=on digitalSelectByPosition=4", "digitalAtPosition=d4"},
    };
    tInstrument instrument;
    CheckAll(instrument, cases);
}

TEST_CASE("A model with eight digital channels has one pod") {
    // A channel that the model lacks is answered with absent and changes nothing:
    // digitalBitSelect=9 leaves 0 selected.
    const tCase cases[] = {
        {"digitalState=on", "digitalBitState[7]=on digitalBitState[8]=off digitalPod1State=off"},
        {"digitalBitState[9]=on", "digitalBitState[9]=off digitalState=off", {absent}},
        {"digitalBitSelect=9", "digitalBitSelect=0", {absent}},
    };
    tInstrument instrument("model entry channels=2");
    CheckAll(instrument, cases);
}

TEST_CASE("A pod's inputs switch at its threshold") {
    tInstrument instrument;
    // The value is copied out before the lock is released, so the caller compares a number and not
    // live board state.
    const auto threshold = [&](int bit) {
        const auto lock = board::Lock();
        return instrument.board->Get<board::AnalogFrontEnd>().DigitalInput(bit).rises;
    };
    // Set through d3 but checked at input 0, because the inputs of a pod share one threshold.
    SetSourceTrigLevel(eChanId::d3, -2.2);
    instrument.Set("digitalPod1LogicFamily=cmos");
    // Approx allows epsilon times one plus the larger magnitude, here about 0.05 * (1 + 2.2) =
    // 0.16 V.
    CHECK(threshold(0) == doctest::Approx(-2.2).epsilon(0.05));
    CHECK(threshold(8) == doctest::Approx(2.5).epsilon(0.05));
}

TEST_CASE("Digital traces share the grid by their positions") {
    tInstrument instrument;
    const auto rows = [](eWindow window, eChanId bit) {
        return GetDisplaySettings().digitalRows[Index(window)][BitIndex(bit)];
    };
    // size is a std::string so that + can append it to the literal below.
    for (const std::string size : {"small", "medium", "large"}) {
        instrument.Reset();
        instrument.Set("digitalState=on digitalTraceSize=" + size);
        CAPTURE(size);
        CHECK(rows(eWindow::main, eChanId::d0).bottom < 420);
        // Rows are counted downwards, so a higher channel must end above the top of the one below
        // it. The loop stops at channel 7, because at the large size channel 15 is back at the
        // position of channel 7.
        for (int bit = 1; bit < 8; ++bit)
            CHECK(rows(eWindow::main, eChanId::d0 + bit).bottom < rows(eWindow::main, eChanId::d0 + (bit - 1)).top);
        CHECK(rows(eWindow::main, eChanId::d15).top > 20);
    }
    // No reset comes after the loop, so the channels are still on and large. With zoom, main has
    // to keep above row 220 and zoom below it.
    instrument.Set("zoomMode=on");
    CHECK(rows(eWindow::main, eChanId::d0).bottom < 220);
    CHECK(rows(eWindow::zoom, eChanId::d7).top > 220);
    CHECK(rows(eWindow::zoom, eChanId::d0).bottom < 420);
}

/*
 * Checks the waveform search against signals whose events are known in advance. The board plays a
 * drawn signal, Acquire takes a record, and changed search settings then look through that same
 * record again, with the results read from SearchResult. Further cases cover the moment when a
 * search counts as over, the choice of neighbouring events for stepping, and the copying of
 * settings between search and trigger.
 */
#include <doctest/doctest.h>

#include "analysis/search/waveform_search.h"
#include "settings/channel/channel_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

// In each record, as channel 2 triggers it: a pulse of 1 us, a runt of 2 us, a pulse of 4.5 us that rises in 1 us, a
// long one with a dip of 3 us.
void ConnectEvents(tInstrument& instrument) {
    instrument.board.Run(
        "input ch1 drawn 0:0 1e-4:0 1.0002e-4:2 1.01e-4:2 1.0102e-4:0 2e-4:0 2.0002e-4:1 2.02e-4:1 2.0202e-4:0 "
        "3e-4:0 3.01e-4:2 3.05e-4:2 3.0502e-4:0 6e-4:0 6.0002e-4:2 7e-4:2 7.0002e-4:1 7.03e-4:1 7.0302e-4:2 "
        "8e-4:2 8.0002e-4:0 period=2e-3");
    // Channel 2 rises 500 us into the common period of 2 ms, and that is time 0 of the record. An
    // event drawn at 1e-4 s is thus found at -400 us.
    instrument.board.Run("input ch2 drawn 0:-1 5e-4:-1 5.0001e-4:1 6e-4:1 6.0001e-4:-1 period=2e-3");
    instrument.Set("chan1Scale=0.5 chan1Offset=1 chan2On=on chan2Scale=0.5 edgeSrc=ch2 mainScale=1e-4");
}

std::vector<double> Microseconds() {
    std::vector<double> times;
    for (const tSearchEvent& event : SearchResult()->events) times.push_back(event.time * 1e6);
    return times;
}

}  // namespace

TEST_CASE("a search finds the events of its kind and no others") {
    tInstrument instrument;
    ConnectEvents(instrument);
    instrument.Acquire();
    instrument.Set("searchState=on");

    // Each row keeps the settings of those before it. Widths are taken at the middle, so the
    // negative pulse below 250 us is the gap from -399 to -199.5 us; the next gap lasts 295 us.
    // The 1 us rise takes 0.8 us from 10 to 90 %, more than 750 ns but less than 850 ns. In the
    // last row the middle is 30 % of 2 V, or 0.6 V, so the 1 V runt counts as an edge too, and the
    // slow rise is met at 0.3 us instead of 0.5 us.
    const struct {
        const char* search;
        std::vector<double> times;  // microseconds from the trigger
    } cases[] = {
        {"searchMode=edge", {-400, -199.5, 100}},
        {"searchWfmEdgeSlope=negative", {-399, -195, 300}},
        {"searchWfmEdgeSlope=either", {-400, -399, -199.5, -195, 100, 300}},
        {"searchMode=pulse searchWfmGlitchMaxWidth=2e-6", {-400}},
        {"searchWfmGlitchMode=gt searchWfmGlitchMinWidth=2e-6", {-199.5, 100}},
        {"searchWfmGlitchMode=inRng searchWfmGlitchRangeMaxWidth=5e-6 searchWfmGlitchRangeMinWidth=4e-6", {-199.5}},
        {"searchWfmGlitchMode=lt searchWfmGlitchPolarity=negative searchWfmGlitchMaxWidth=250e-6", {-399}},
        {"searchMode=edgeTrans searchWfmEdgeTransQualTime=100e-9", {-400, 100}},
        {"searchWfmEdgeTransQual=gt searchWfmEdgeTransQualTime=750e-9", {-199.5}},
        {"searchWfmEdgeTransQualTime=850e-9", {}},
        {"searchMode=runt", {-300}},
        {"searchWfmRuntPolarity=negative", {200}},
        {"searchWfmRuntPolarity=either", {-300, 200}},
        {"searchWfmRuntQual=gt searchWfmRuntQualTime=2.5e-6", {200}},
        {"searchMode=edge searchWfmEdgeSlope=positive measDefThresholdPercentTop[0]=40 "
         "measDefThresholdPercentMid[0]=30",
         {-400, -300, -199.7, 100}},
    };
    for (const auto& [search, times] : cases) {
        CAPTURE(search);
        instrument.Set(search);
        // The record stays as it is; the search runs over it anew. Without this the times could
        // still be those of the row before.
        REQUIRE(RequestSigPathReprocess());
        const std::vector<double> found = Microseconds();
        // The count has to match before the loop may index both lists.
        REQUIRE(found.size() == times.size());
        for (std::size_t i = 0; i < times.size(); ++i) CHECK(std::abs(found[i] - times[i]) < 0.03);
    }
    CHECK_FALSE(IsSearchPending());
    instrument.Set("searchState=off");
    CHECK(CountSearchEvents() == 0);
}

TEST_CASE("who sees that a search is over finds its events") {
    tInstrument instrument;
    instrument.board.Run("input ch1 square freq=1e6 vpp=2");
    instrument.Acquire();
    instrument.Set("mainScale=1e-4 searchState=on searchMode=edge");
    for (int i = 0; i < 200; ++i) {
        // Switching the slope makes each pass a real change that starts a new search. If the
        // pending state ended before the events were in place, one of the 200 passes could see a
        // count of 0.
        instrument.Set(i % 2 ? "searchWfmEdgeSlope=positive" : "searchWfmEdgeSlope=negative");
        while (IsSearchPending()) continue;
        REQUIRE(CountSearchEvents() > 0);
    }
}

TEST_CASE("steps visit each event, however close, and stop at the last one") {
    std::vector<tSearchEvent> events;
    for (const double time : {0.0, 1e-9, 1.2e-9, 5e-6}) events.push_back({.time = time});
    constexpr double step = 20e-12;
    // A range holds the index of the event before and that of the event after, kept within 0 to 3.
    // An offset of 9 ps, less than half a step, still counts as being on the event: from 1e-9 +
    // 9e-12 the neighbours are 0 and 2, not 1 and 2.
    const struct {
        double from;
        tEventRange around;
    } cases[] = {
        {-1, {0, 0}},           {0, {0, 1}}, {1e-9 + 9e-12, {0, 2}}, {1.2e-9 - 9e-12, {1, 3}}, {1.1e-9, {1, 2}},
        {5e-6 + 9e-12, {2, 3}}, {1, {3, 3}}};
    for (const auto& [from, around] : cases) {
        CAPTURE(from);
        CHECK(FindSearchEventWindow(events, from, step) == around);
    }
    CHECK(FindSearchEventWindow({}, 0, step) == tEventRange{});
}

TEST_CASE("search and trigger copy each other, and the undo brings everything back") {
    tInstrument instrument;
    ConnectEvents(instrument);
    instrument.Acquire();
    instrument.Set("searchState=on searchMode=pulse searchWfmGlitchMode=gt searchWfmGlitchMinWidth=3e-6");
    instrument.Set("searchCopyToTrigger");
    instrument.Check("trigMode=pulse glitchSrc=ch1 glitchMode=gt glitchMinWidth=3e-6 searchCopyUndoEnable=on");
    // The signal runs from 0 to 2 V, and the search's middle threshold of 1 V becomes the trigger
    // level.
    CHECK(std::abs(ctrl::chanTrigLevel[0] - 1) < 0.05);
    instrument.Set("searchCopyUndo");
    // The undo gives the trigger its old settings back and leaves those of the search alone.
    instrument.Check("trigMode=edge edgeSrc=ch2 searchCopyUndoEnable=off searchWfmGlitchMinWidth=3e-6");

    // What the other side can't take changes nothing.
    instrument.Set("searchWfmGlitchMinWidth=2e-9 trigMode=pattern searchCopyFromTrigger");
    instrument.Check("searchMode=pulse searchCopyUndoEnable=off");

    // The copy switches the channel on, and absolute thresholds go to the trigger's level.
    instrument.Set("trigMode=edge edgeSrc=ch3 edgeSlope=negative chan3TrigLevel=0.3 measDefThresholdType[2]=absolute");
    instrument.Set("searchCopyFromTrigger");
    instrument.Check(
        "searchMode=edge searchWfmEdgeSrc=ch3 searchWfmEdgeSlope=negative chan3On=on "
        "measDefThresholdAbsoluteMid[2]=0.3 searchCopyUndoEnable=on");
    // A default setup ends the chance to undo, as the settings to return to no longer fit.
    instrument.Set("defaultSetup");
    instrument.Check("searchCopyUndoEnable=off");
}

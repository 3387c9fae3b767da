/*
 * Checks shared bookkeeping piece by piece, without a board: how time axes snap, how change marks
 * travel from a setting to the buffers of its sources, which edges a full database keeps, how
 * edges pair into pulses, and in what order an abort calls its routines. The change marks, the
 * displayed sources and the abort list outlive a case. So the cases that touch them empty the
 * displayed set and take the key watch away before they end.
 */
#include <doctest/doctest.h>

#include <vector>

#include "hardware/records/edge_database.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/abort_service.h"

using namespace orvista;

TEST_CASE("time bases snap to the step that still holds the window") {
    // Between two steps the larger one is expected: 7 ms gives 10 ms and 1.01 us gives 2 us, while
    // 5 ms is a step itself. Beyond the ends of the table the result stays at the end, so 100 s
    // gives 50 s and 100 ps gives 500 ps.
    const struct {
        double timePerDiv;
        double step;
    } rows[] = {{7e-3, 10e-3}, {5e-3, 5e-3}, {100, 50}, {100e-12, 500e-12}, {499e-12, 500e-12}, {1.01e-6, 2e-6}};
    for (const auto& row : rows) CHECK(TimebaseStep(TimebaseIndexOf(ToTicks(row.timePerDiv))) == ToTicks(row.step));
}

TEST_CASE("an axis places its edges around the delay, which lies on a pixel") {
    cDvrXAxis axis;  // 100 us a division
    axis.SetDelay(250.4e-6);
    axis.SetReference(0.1);
    axis.Apply();
    CHECK(axis.ScrTimeDelayPix() % axis.ScrTimePerPix() == 0);
    // The left edge is the delay less a tenth of the 1 ms width: about 250 us - 100 us, once the
    // delay has moved to a whole pixel.
    CHECK(ToSeconds(axis.ScrLeft()) == doctest::Approx(150e-6));
    CHECK(axis.ScrRight() - axis.ScrLeft() == ToTicks(1e-3));
}

TEST_CASE("a change reaches the buffers of the sources it concerns, once") {
    tDvrChanges& changes = DvrChanges();
    SignalSources().displayed.Set({eChanId::ch1, eChanId::f1});
    // Takes in the new source set first, so that whatever it marks is cleared below and the checks
    // see the test's own marks alone.
    changes.UpdateSourceSets();
    for (eChanId source : {eChanId::ch1, eChanId::ch2, eChanId::f1}) {
        changes.OfBuffer(source, eWindow::main).Clear();
        GetSigWaveBuffer(source, eWaveType::screenMain)->flags.Set(eWaveFlag::filled);
    }

    changes.Of(eChanId::ch1).Mark(eChange::scale | eChange::label);
    CHECK(changes.UpdateSourceSets());
    // Of the two marks only the scale concerns the samples, so the label must not arrive here.
    CHECK(changes.OfBuffer(eChanId::ch1, eWindow::main).Get() == eChange::scale);
    CHECK_FALSE(changes.OfBuffer(eChanId::ch2, eWindow::main).IsAny());
    CHECK_FALSE(GetSigWaveBuffer(eChanId::ch1, eWaveType::screenMain)->IsValid());
    CHECK(GetSigWaveBuffer(eChanId::f1, eWaveType::screenMain)->IsValid());  // its sources tell it to compute anew
    CHECK_FALSE(changes.UpdateSourceSets());

    // A mark on a time base reaches the acquisition through Propagate, and leaves something to do
    // for the next update.
    changes.timebase[1].Mark(eChange::timePosition);
    changes.Propagate({eChanId::ch1});
    CHECK(changes.acquisition.Has(eChange::timePosition));
    CHECK(changes.UpdateSourceSets());
    SignalSources().displayed.Set({});
}

TEST_CASE("a full edge database keeps the edges around its centre") {
    tMeasDb edges("test", 10);
    // Offers rising edges at 0, 1, 2 and so on until the database wants no more. Around a centre
    // of 50 the ten kept are 45 to 54, so it must refuse soon after 54; the limit of 100 ends the
    // loop if it never does.
    const auto fill = [&](double centre) {
        edges.Reset();
        edges.SetCentre(centre);
        int offered = 0;
        for (bool more = true; more && offered < 100; ++offered)
            more = edges.Accept({offered + 0.1, offered + 0.0, offered - 0.1, true});
        return offered;
    };
    CHECK(fill(50) < 60);
    CHECK(edges.Count() == 10);
    CHECK(edges.IsWrapped());
    CHECK(edges.GetEntry(0).middle == 45);
    CHECK(edges.GetEntry(edges.FindNearest(48.5)).middle == 49);  // of two equally near ones the later
    CHECK(edges.GetEntry(edges.FindNearest(0)).middle == 45);
    CHECK(edges.GetEntry(edges.FindNearest(99)).middle == 54);
    CHECK_FALSE(edges.GetEntry(10).IsValid());
    fill(kNoTime);
    CHECK(edges.GetEntry(0).middle == 0);  // without a centre the first ones

    edges.Reset();
    edges.Accept({kNoTime, 1, 0.9, true});  // a runt
    CHECK(edges.IsEmpty());
    edges.SetFilter(eEdgeFilter::all);
    edges.Accept({kNoTime, 1, 0.9, true});
    edges.Accept({2.1, 2, 1.9, true});
    // The runt lies exactly at 1, yet the complete edge at 2 is found unless runts are asked for.
    CHECK(edges.FindNearest(1) == 1);
    CHECK(edges.FindNearest(1, true) == 0);
}

TEST_CASE("pulses are counted between edges of opposite polarity") {
    tMeasDbStats stats;
    int at = 0;
    // Rising edges at 0, 20 and 40 and falling ones at 10 and 30 make the positive pulses 0 to 10
    // and 20 to 30, and the negative ones 10 to 20 and 30 to 40.
    for (bool rising : {true, false, true, false, true}) stats.Update({at, at + 1, at + 2, rising}), at += 10;
    stats.Update({-1, 61, 62, false});  // a runt counts nowhere
    CHECK(stats.rising.count == 3);
    CHECK(stats.falling.count == 2);
    CHECK(stats.positive.count == 2);
    CHECK(stats.negative.count == 2);
    CHECK(stats.positive.first.start.upper == 0);
    CHECK(stats.positive.last.end.upper == 30);
    CHECK(stats.negative.last.end.upper == 40);
}

namespace {
std::vector<char> gRan;
void A() {
    gRan.push_back('A');
}
void B() {
    gRan.push_back('B');
}
}  // namespace

TEST_CASE("an abort runs what is registered, the last first, and late comers at once") {
    bool watched = false;
    SetAbortKeyWatch([&](bool on) { watched = on; });
    AtAbort(A);
    AtAbort(B);
    ClearAbort();  // a program's command is over: others still wait
    CHECK(watched);
    DoAbort();
    CHECK(gRan == std::vector{'B', 'A'});
    AtAbort(A);
    CHECK(gRan.size() == 3);

    // Also ends the aborted state: from here on AtAbort registers again instead of calling at
    // once.
    ClearAbort();
    gRan.clear();
    AtAbort(A);
    AtAbort(B);
    ClearAbort(A);  // whose wait ended first: that of B can still be aborted
    CHECK(watched);
    DoAbort();
    CHECK(gRan == std::vector{'B'});
    ClearAbort();
    CHECK_FALSE(watched);
    // The list has sixteen places, and the same routine takes one for each registration, so the
    // seventeenth is refused.
    for (int i = 0; i < 16; ++i) CHECK(AtAbort(A));
    CHECK_FALSE(AtAbort(A));
    for (int i = 0; i < 16; ++i) ClearAbort(A);
    CHECK_FALSE(watched);
    // The watch holds a reference to a local variable and must be gone before the case returns.
    SetAbortKeyWatch({});
}

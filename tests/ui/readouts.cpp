/*
 * Compares what is drawn with where the layout functions say it should be. A case changes
 * settings, calls ResolveChanges to bring them into force, and then looks at a snapshot of the
 * screen. Readouts that follow settings are checked inside Act as soon as ResolveChanges returns;
 * traces and decoded buses depend on new records, so they are polled with Becomes after Act has
 * given the lock back. Colours are taken from the display's own table, which lets pixels be
 * compared exactly.
 */
#include <doctest/doctest.h>

#include <string>

#include "hardware/records/signal_path.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/screen_snapshot.h"
#include "hardware/setup/horizontal_axis.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "tests/ui/running_instrument.h"
#include "ui/readouts/measurement_text.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

// Looks up the colour as the display has it now, so the checks follow a change of the palette.
Rgb ColourOf(int entry) {
    return GuiDvr().GetColourRgb(static_cast<std::uint16_t>(entry), 0);
}

// Traces are drawn darker where they come rarely, so only their hue tells them.
bool IsYellow(Rgb pixel) {
    // Equal red and green with little blue, at any brightness above 100: (200, 200, 40) passes
    // because 40 is below 66, (200, 200, 100) doesn't.
    return pixel.red > 100 && pixel.red == pixel.green && pixel.blue < pixel.red / 3;
}

// One moment of the screen, taken when the object is made. To see a later state, make a new one,
// as the polled conditions do.
struct tPicture {
    cBitmap bitmap;
    tPicture() { TakeSnapshot(bitmap, {}); }

    // The middle of what channel 1 draws in a column.
    double TraceRow(int column, const Rect& area) const {
        // Eight rows at each end of the area are left out. Yellow from row 100 to 103 gives 101.5,
        // and a column without yellow gives -1.
        int first = -1, last = -1;
        for (int y = area.top + 8; y <= area.bottom - 8; ++y) {
            if (!IsYellow(bitmap.GetPixel(column, y))) continue;
            if (first < 0) first = y;
            last = y;
        }
        return first < 0 ? -1 : (first + last) / 2.0;
    }
    // All four edges belong to the area, so one with equal left and right is a single column.
    int Count(const Rect& area, Rgb colour) const {
        int count = 0;
        for (int y = area.top; y <= area.bottom; ++y) {
            for (int x = area.left; x <= area.right; ++x) count += bitmap.GetPixel(x, y) == colour;
        }
        return count;
    }
};

}  // namespace

TEST_CASE("Levels and times are marked where the traces show them") {
    tRunningInstrument instrument;
    // 2 V peak to peak around 0.5 V stands at 1.5 V and -0.5 V, the two levels looked up below,
    // with the trigger level of 0.5 V halfway between.
    instrument.board.Run("input ch1 square freq=1000 vpp=2 offset=0.5");
    const struct {
        double scale, offset;
        bool zoom;
    } cases[] = {{1, 0, false}, {0.5, 0.5, false}, {2, -3, false}, {1, 0, true}, {1, 1, true}};
    for (const auto& each : cases) {
        CAPTURE(each.scale);
        CAPTURE(each.offset);
        CAPTURE(each.zoom);
        instrument.Act([&] {
            ctrl::chanScale[0].Set(each.scale);
            ctrl::chanOffset[0].Set(each.offset);
            ctrl::chanTrigLevel[0].Set(0.5);
            ctrl::mainScale.Set(200e-6);
            ctrl::mainDelay.Set(250e-6);  // the high half stands in the middle
            ctrl::zoomMode.Set(each.zoom ? eState::on : eState::off);
            ctrl::ResolveChanges(false);
        });
        const eWindow window = eWindow::main;
        const double high = RowOfLevel(eChanId::ch1, 1.5, window), low = RowOfLevel(eChanId::ch1, -0.5, window);
        // Time 0 is the trigger, so this is the column of the rising edge: low on its left, high
        // on its right.
        const int edge = ColumnOf(0, window);
        // The trace needs a record taken with the new settings, so a fresh picture is compared
        // until it fits. This must stay outside Act, which holds the action lock.
        CHECK(Becomes([&] {
            const tPicture picture;
            // 20 columns keep clear of the edge itself, where the column would hold the whole
            // height of the step. 1.5 rows allow for the thickness of the trace and for rounding.
            return std::abs(picture.TraceRow(edge + 20, AreaOf(window)) - high) <= 1.5 &&
                   std::abs(picture.TraceRow(edge - 20, AreaOf(window)) - low) <= 1.5;
        }));
    }
}

TEST_CASE("A frequency is marked where the zoomed spectrum shows it") {
    tRunningInstrument instrument;
    instrument.Act([&] {
        ctrl::mainScale.Set(10e-6);
        ctrl::funcOp[0].Set(eFiltType::fft);
        ctrl::funcOn[0].Set(eState::on);
        ctrl::zoomMode.Set(eState::on);
        ctrl::ResolveChanges(false);
        // Span and centre are set after the function and the zoom are in force, and take a
        // ResolveChanges of their own.
        ctrl::funcFftSpan[0].Set(2e6);
        ctrl::funcFftCenter[0].Set(1e6);
        ctrl::dlydScale.Set(2e-6);
        ctrl::dlydDelay.Set(10e-6);
        ctrl::ResolveChanges(false);
        // The axis that the driver really uses is asked for its ends, and ColumnOf must put them
        // at the edges of the grid, give or take one pixel.
        const cDvrXAxis& shown = TimeDriver().GetSourceDriver(eChanId::f1, eWindow::zoom);
        CHECK(std::abs(ColumnOf(shown.LeftEdge(), eWindow::zoom, eChanId::f1) - kGraticule.left) <= 1);
        CHECK(std::abs(ColumnOf(shown.RightEdge(), eWindow::zoom, eChanId::f1) - kGraticule.right) <= 1);
    });
}

TEST_CASE("What stands around the grid follows the settings at once") {
    tRunningInstrument instrument;
    const Rgb green = ColourOf(16);
    // Looks in three places for channel 2's colour: its scale, the channels' panel and the marker
    // strip. The limits only ask for a fair amount of ink, so small changes of the drawing don't
    // matter.
    const auto shown = [&] {
        const tPicture picture;
        return std::array{picture.Count(layout::ChannelScale(1), green) > 50,
                          picture.Count(layout::channelsPanel, green) > 20,
                          picture.Count(layout::markerStrip, green) > 50};
    };
    // Everything happens within one Act and without waiting, so the drawing must be done by the
    // time ResolveChanges returns.
    instrument.Act([&] {
        CHECK(shown() == std::array{false, false, false});
        ctrl::chanOn[1].Set(eState::on);
        ctrl::ResolveChanges(false);
        CHECK(shown() == std::array{true, true, true});
        ctrl::chanOn[1].Set(eState::off);
        ctrl::ResolveChanges(false);
        CHECK(shown() == std::array{false, false, false});
        // Just the unit changes, from volts to amperes, while the level stays the same. A
        // different number of pixels shows that the readout was drawn again.
        const auto levelInk = [] { return tPicture().Count(layout::triggerLevel, ColourOf(ink::behind)); };
        const int volts = levelInk();
        ctrl::chanUnits[0].Set(eBaseUnits::ampere);  // the level stays 0
        ctrl::ResolveChanges(false);
        CHECK(levelInk() != volts);
    });
}

TEST_CASE("What is read over the grid leaves the row of a bus free") {
    tRunningInstrument instrument;
    instrument.board.Run("bus i2c scl=ch1 sda=ch2 50w:12.34");
    // Counts the pixels of the bus's frame. A readout lying over the row would hide part of it and
    // bring the count below the limit.
    const auto isRowWhole = [] {
        constexpr int frame = 120;
        return tPicture().Count(AreaOfBus(eChanId::ser1), ColourOf(frame)) > 600;
    };
    // Changes add up: a later readout has to find room beside those already shown. The wait is
    // outside Act, since the bus is decoded from records.
    const auto show = [&](auto&& change) {
        instrument.Act([&] {
            change();
            ctrl::ResolveChanges(false);
        });
        CHECK(Becomes(isRowWhole));
    };
    // The second round moves the row by half a division, so the readouts have to make way for it
    // in another place.
    for (const double divisions : {0., 0.5}) {
        show([&] {
            ctrl::chanOn[1].Set(eState::on);
            ctrl::serialDecodeMasterState.Set(eState::on);
            ctrl::serialDecodeState.Set(eState::on, 0);
            ctrl::serialRowPosition.Set(divisions, 0);
        });
        show([] {
            ctrl::newMeas.Set();
            ctrl::displayMeasStats.Set(eState::on);
        });
        show([] {
            ctrl::markerMode.Set(eMarkerMode::manual);
            ctrl::menu.Set(eMenuId::cursors);
        });
        show([] { ctrl::menu.Set(eMenuId::trigger); });
    }
}

TEST_CASE("What is read at the grid's lower end stands one above the other, whichever comes first") {
    tRunningInstrument instrument;
    // Brought up in an order that isn't the order they stand in, which shows that the place
    // doesn't depend on which came first.
    const std::function<void()> shows[] = {
        [] { ctrl::menu.Set(eMenuId::reference); },
        [] { ctrl::maskTestState.Set(eState::on); },
        [] {
            ctrl::newMeas.Set();
            ctrl::displayMeasStats.Set(eState::on);
        },
        [] {
            ctrl::trigMode.Set(eTrigMode::sequence);
            ctrl::menu.Set(eMenuId::trigger);
        },
    };
    instrument.Act([&] {
        // With transparent readouts, the edge would mix with what is behind it and the exact
        // comparison of its colour would fail.
        ctrl::transparentReadout.Set(eState::off);
        for (const auto& show : shows) {
            show();
            ctrl::ResolveChanges(false);
            const tPicture picture;
            int below = kGraticule.bottom + 1;
            // Goes from the lowest floor upwards, with below as the top of the one underneath,
            // starting just under the grid.
            for (const eFloor floor : {eFloor::statistics, eFloor::maskTest, eFloor::settings}) {
                const int top = TopOfFloors(floor, eFloor(int(floor) + 1));
                // A floor that has nothing to show has its top below the grid and takes no room,
                // so below stays as it was.
                if (top > kGraticule.bottom) continue;
                CAPTURE(int(floor));
                // More than 30 rows to the floor beneath: the two don't overlap, and the readout
                // has its height.
                CHECK(top < below - 30);
                CHECK(picture.bitmap.GetPixel(kGraticule.left + 60, top) == ColourOf(ink::lightEdge));
                below = top;
            }
        }
    });
}

TEST_CASE("The ends of a ratio are named in full where they lie beyond the grid") {
    tRunningInstrument instrument;
    instrument.Act([&] {
        ctrl::chanScale[0].Set(0.1);
        ctrl::markerMode.Set(eMarkerMode::manual);
        ctrl::measMode.Set(eMeasMode::cursor);
        ctrl::ResolveChanges(false);
        ctrl::markerYUnits.Set(eMarkerYUnits::ratio);
        ctrl::funcOp[0].Set(eFiltType::fft);
        ctrl::funcOn[0].Set(eState::on);
        ctrl::ResolveChanges(false);
        const tPicture picture;
        // The column passes beside the letters, where a label shows its plain face over all 17
        // rows. Two whole labels make 34, while a cut or overlapped one makes fewer.
        constexpr int height = 17, column = kGraticule.right - 3;  // beside the text
        // The rectangle is given as left, right, bottom, top.
        CHECK(picture.Count({column, column, kGraticule.bottom, kGraticule.top}, ColourOf(ink::face)) == 2 * height);
    });
}

TEST_CASE("A bus that was switched on after the record was taken says so until there is a new one") {
    tRunningInstrument instrument;
    instrument.board.Run("bus uart rx=ch1 rate=115200 55.41");
    const auto run = [&](eRunMode mode) {
        instrument.Act([=] {
            ctrl::runMode.Set(mode);
            ctrl::ResolveChanges(false);
        });
    };
    const auto tells = [] { return !ReasonForNoPackets(0).empty(); };
    // There must be a record from before the bus is switched on, and stopping keeps it.
    REQUIRE(WaitForSigPathUpdate());
    run(eRunMode::stopped);
    CHECK(!tells());
    instrument.Act([] {
        ctrl::serialDecodeMode.Set(eSerialDecodeMode::uart, 0);
        ctrl::serialDecodeMasterState.Set(eState::on);
        ctrl::serialDecodeState.Set(eState::on, 0);
        ctrl::ResolveChanges(false);
    });
    CHECK(Becomes(tells));
    run(eRunMode::running);
    // Two updates, as the first may belong to work already under way when running began. doctest
    // doesn't take a bare && in its expression, hence the inner brackets.
    REQUIRE((WaitForSigPathUpdate() && WaitForSigPathUpdate()));
    run(eRunMode::stopped);
    CHECK(Becomes([&] { return !tells(); }));
}

TEST_CASE("The names of sixteen digital channels have room in half the height") {
    tRunningInstrument instrument;
    instrument.Act([] {
        ctrl::chanOn[0].Set(eState::off);
        for (int bit = 0; bit < 16; ++bit) {
            ctrl::digitalBitState.Set(eState::on, bit);
            // The same letter for all of them, so that sixteen whole names have sixteen times the
            // pixels of one.
            ctrl::digitalBitLabel.Set("E", bit);
        }
        ctrl::labels.Set(eState::on);
        ctrl::zoomMode.Set(eState::on);
        ctrl::ResolveChanges(false);
        Rect names = AreaOf(eWindow::main);
        names.right = names.left + 12;
        const int ink = tPicture().Count(names, ColourOf(GetChanLabelStyle(eChanId::d0)));
        // More than 15 pixels for each name, and a number divisible by 16: a name cut off or
        // covered by its neighbour would upset the division.
        CHECK(ink > 16 * 15);
        CHECK(ink % 16 == 0);
    });
}

TEST_CASE("Measurements are told with their signals, and with as many digits as there is room for") {
    tRunningInstrument instrument;
    instrument.Act([] {
        ctrl::chanOn[1].Set(eState::on);
        ctrl::nextMeasAlg.Set(eMeasType::delay);
        ctrl::nextMeasSrc2.Set(eChanId::ch2);
        ctrl::nextMeasSrc2Slope.Set(eSlope::negative);
        // The type and sources must be in force before newMeas adds a measurement with them.
        ctrl::ResolveChanges(false);
        ctrl::newMeas.Set();
        ctrl::ResolveChanges(false);
        // Channel 1 rising to channel 2 falling.
        CHECK(FormatMeasTitleText(0) == "Delay(1R-2F)");
        ctrl::clearMeas.Set();
        ctrl::ResolveChanges(false);
    });
    constexpr int fixed = 1, letter = 9;
    tMeasResult result;
    result.status = eMeasStatus::ok;
    result.value = 5000.12;
    result.unit = eBaseUnits::hertz;
    // Nine letters of 9 pixels take 81 of the 100. With 72 there is room for eight and with 63 for
    // seven, so a decimal is dropped each time while the unit stays.
    CHECK(FormatMeasResultText(result, 100, fixed) == "5.0001kHz");
    CHECK(FormatMeasResultText(result, 8 * letter, fixed) == "5.000kHz");
    CHECK(FormatMeasResultText(result, 7 * letter, fixed) == "5.00kHz");
    result.status = eMeasStatus::less;
    // The sign and its space make eleven letters, 99 pixels, which just fits.
    CHECK(FormatMeasResultText(result, 100, fixed) == " <5.0001kHz");
    result.status = eMeasStatus::noEdges;
    // This status replaces the number, though the result still holds one.
    CHECK(FormatMeasResultText(result, 100, fixed) == "No edges");
}

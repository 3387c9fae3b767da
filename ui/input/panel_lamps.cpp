/*
 * Sets panel lamps to match the current settings. UpdateLamps does the channel lamps by arithmetic
 * on their ids and the others from a table that pairs a lamp with a test. It remembers nothing
 * between calls, so a changed setting shows at the next call.
 */
#include "ui/input/panel_lamps.h"

#include "hardware/panel/panel_keys.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/math/math_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/search/search_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/items/intensity_dial.h"

namespace orvista {
namespace {

using namespace ctrl;

// The test is a plain function pointer, so a lambda in the table can't capture anything; it reads
// the settings when UpdateLamps calls it, not when the table is built.
struct tLampRow {
    eLamp lamp;
    bool (*shines)();
};
const tLampRow lamps[] = {
    {lampRunning, [] { return runMode == eRunMode::running; }},
    {lampStopped, [] { return runMode == eRunMode::stopped; }},
    {lampSingle, [] { return runMode == eRunMode::single; }},
    {lampDigital, [] { return digitalState == eState::on; }},
    {lampMath, [] { return funcOn[0] == eState::on || funcOn[1] == eState::on; }},
    {lampReference, [] { return wfmMemMasterState == eState::on; }},
    {lampSerial, [] { return serialDecodeMasterState == eState::on; }},
    {lampSearch, [] { return searchState == eState::on; }},
    {lampZoom, [] { return zoomMode == eState::on; }},
    {lampWfmIntensity, HasIntensityKnob},
    {lampAnalyze, [] { return analyzeLed == eState::on; }},
    {lampWaveGen, [] { return wavegenMode == eWgMode::generator; }},
    {lampMuxSerial, [] { return muxKnobMode == eMuxKnobMode::serial; }},
    {lampMuxDigital, [] { return muxKnobMode == eMuxKnobMode::digital; }},
    {lampMuxMath, [] { return muxKnobMode == eMuxKnobMode::math; }},
    {lampMuxReference, [] { return muxKnobMode == eMuxKnobMode::reference; }},
};

}  // namespace

void UpdateLamps() {
    for (int n = 0; n < 4; ++n) {
        const bool on = chanOn[n] == eState::on;
        // The ids of a channel's two lamps must stand two apart from those of the next channel: n
        // = 3 gives lampCh1 + 6 and lampCh1Knobs + 6.
        SetLed(eLamp(lampCh1 + 2 * n), on);
        SetLed(eLamp(lampCh1Knobs + 2 * n), on);
    }
    for (const tLampRow& row : lamps) SetLed(row.lamp, row.shines());
}

}  // namespace orvista

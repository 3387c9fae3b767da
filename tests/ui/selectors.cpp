/*
 * Checks controls that stand for a part of another setting: one bit of a trigger pattern, the
 * allowed trigger sources, and the channels of a digital pod. Each case runs within Act, and
 * ResolveChanges must follow a Set before dependent controls are read.
 */
#include <doctest/doctest.h>

#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

TEST_CASE("A bit of a pattern is shown and changed where its selector stands") {
    tRunningInstrument instrument;
    instrument.Act([] {
        const auto select = [](eChanId channel) {
            patnChan.Set(channel);
            ResolveChanges(false);
        };
        trigMode.Set(eTrigMode::pattern);
        // The first character belongs to channel 1, the second to channel 2.
        patnPattern.Set("01");
        select(eChanId::ch2);
        CHECK(simplePatnBit == eStateBit::high);
        simplePatnBit.Set(eStateBit::rising);
        ResolveChanges(false);
        // Just channel 2's place went from 1 to R; places that were not given read X.
        CHECK(patnPattern.Get().starts_with("0RXX"));
        // Moving the selector only reads: the pattern must be the same afterwards.
        select(eChanId::ch1);
        CHECK(simplePatnBit == eStateBit::low);
        CHECK(patnPattern.Get().starts_with("0RXX"));
    });
}

TEST_CASE("Selectors offer what can be chosen; a pod's channels go on and off together") {
    tRunningInstrument instrument;
    instrument.Act([] {
        trigMode.Set(eTrigMode::setupHold);
        setupHoldClkSrc.Set(eChanId::ch2);
        setupHoldDataSrc.Set(eChanId::ch4);
        ResolveChanges(false);
        CHECK(trigSrcSel.Allowed() == cSourceSet{eChanId::ch2, eChanId::ch4});

        digitalState.Set(eState::on);
        ResolveChanges(false);
        // The pod is now mixed, with d0 on and d3 off. The first toggle must switch all on rather
        // than invert each.
        SetSourceOn(eChanId::d3, false);
        ResolveChanges(false);
        for (const bool on : {true, false}) {
            toggleAllPod0.Set();
            ResolveChanges(false);
            CHECK(IsSourceOn(eChanId::d0) == on);
            CHECK(IsSourceOn(eChanId::d3) == on);
        }

        const auto shown = [] { return SignalSources().displayed.Get() & kDigitalBits; };
        // The loop ended with the first pod off, so the second is left.
        REQUIRE(shown() == kPod2Bits);
        // Started from digital off, a toggle brings back its own pod alone, even if the other was
        // shown before.
        for (cMntCtrl* action : {&toggleAllPod1, &toggleAllPod0}) {
            digitalState.Set(eState::off);
            ResolveChanges(false);
            action->Set();
            ResolveChanges(false);
            CHECK(shown() == (action == &toggleAllPod1 ? kPod2Bits : kPod1Bits));
        }
    });
}

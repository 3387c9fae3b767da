// EXT_TRIG: the external trigger input. What is set here holds until a setting needs another value.

#include "calibration/console/console.h"
#include "hardware/frontend/external_inputs.h"
#include "settings/channel/channel_controls.h"

namespace orvista {
namespace {

tChanFrontEnd& Input() {
    return ChanFrontEnd(eChanId::ext);
}

void Apply() {
    ApplyExternalTrigger(Input());
    ctrl::chanExtTrigLevel.Expect(ctrl::forced);  // set again, it counts again
}

template <auto field>
double Read(const cDebugCall&) {
    return static_cast<double>(Input().*field);
}
template <auto field>
void Write(const cDebugCall&, double value) {
    using tValue = std::remove_reference_t<decltype(Input().*field)>;
    if constexpr (std::is_enum_v<tValue>)
        Input().*field = static_cast<tValue>(static_cast<int>(value));
    else
        Input().*field = value;
    Apply();
}

constexpr tDebugWord words[] = {
    {.word = "TRIGLEVEL",  // volts
     .read = Read<&tChanFrontEnd::mTrigLevel>,
     .write = Write<&tChanFrontEnd::mTrigLevel>,
     .highest = 8,
     .lowest = -8},
    {.word = "COUPLING",  // DC, AC, without low frequencies
     .read = Read<&tChanFrontEnd::mTrigCoupling>,
     .write = Write<&tChanFrontEnd::mTrigCoupling>,
     .highest = 3,
     .lowest = 1},
    {.word = "HFREJ", .read = Read<&tChanFrontEnd::mHfReject>, .write = Write<&tChanFrontEnd::mHfReject>},
    {.word = "NRREJ", .read = Read<&tChanFrontEnd::mNoiseReject>, .write = Write<&tChanFrontEnd::mNoiseReject>},
    {.word = "ATTEN",  // 0: the sensitive range, on boards that have one
     .read = [](const cDebugCall&) -> double { return Input().mRange > 2; },
     .write =
         [](const cDebugCall&, double divided) {
             Input().mRange = divided ? 8 : 1.6;
             Apply();
         }},
};

}  // namespace

constinit const cDebugGrp externalTriggerGroup{"EXT_TRIG", words};

}  // namespace orvista

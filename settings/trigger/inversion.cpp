#include "settings/trigger/inversion.h"

#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

void Flip(cEnumCtrl<eSlope>& slope) {
    if (slope == eSlope::positive)
        slope.Set(eSlope::negative, quiet);
    else if (slope == eSlope::negative)
        slope.Set(eSlope::positive, quiet);
}

void Flip(cStringCtrl& pattern, eChanId source) {
    std::string text = pattern.Get();
    if (std::size_t(Number(source)) >= text.size()) return;
    char& state = text[Number(source)];
    const std::string states = "01RF", opposite = "10FR";
    const auto known = states.find(state);
    if (known == states.npos) return;
    state = opposite[known];
    pattern.Set(text, quiet);
}

}  // namespace

void invertSourceSlopes(eChanId source) {
    const struct {
        const cEnumCtrl<eChanId>& source;
        cEnumCtrl<eSlope>& slope;
    } triggers[] = {{edgeSrc, edgeSlope},          {glitchSrc, glitchPolarity},
                    {nthEdgeSrc, nthEdgeSlope},    {edgeTransSrc, edgeTransSlope},
                    {runtSrc, runtPolarity},       {setupHoldClkSrc, setupHoldClkSlope},
                    {tvSrc, tvPolarity},           {seqE1Src, seqE1Slope},
                    {seqE2Src, seqE2Slope},        {delayArmSrc, delayArmSlope},
                    {delayTrigSrc, delayTrigSlope}};
    for (const auto& trigger : triggers)
        if (trigger.source == source) Flip(trigger.slope);
    for (cStringCtrl* pattern : {&patnPattern, &seqPattern1, &seqPattern2, &orData}) Flip(*pattern, source);
}

}  // namespace orvista::ctrl

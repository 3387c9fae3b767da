/*
 * Writes the general trigger settings on one line and the mode on the next, followed by the words
 * that the mode's row supplies.
 */
#include "settings/trigger/trigger_controls.h"
#include "ui/summary/summary_text.h"

namespace orvista {

using namespace ctrl;

std::string DescribeTrigger() {
    const tTriggerWords* const words = cTriggerWords::Find(trigMode);
    // A mode without a row has an empty condition, and no comma follows it then.
    const std::string condition = words ? words->condition() : "";
    return SummaryItems({{"Sweep Mode", trigSweepMode},
                         {"Coup", trigCoup},
                         {"Noise Rej", trigNRej},
                         {"HF Rej", trigHfRej},
                         {"Holdoff", trigHoldoff}}) +
           "\n" + SummaryItems({{"Mode", trigMode}}) + (condition.empty() || condition.starts_with('\n') ? "" : ", ") +
           condition + "\n";
}

}  // namespace orvista

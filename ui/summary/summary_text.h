#pragma once

// The instrument's settings as plain text, section by section, for files that lie beside a picture or a record.

#include <initializer_list>
#include <string>

#include "controls/controls.h"
#include "controls/rows_for.h"
#include "controls/signal_sources.h"
#include "hardware/trigger/trigger_setup.h"

namespace orvista {

// A setting's value without blanks around it: "500mV/", "2000pts", "Off".
std::string SummaryValueText(const ctrl::cCtrl& setting, int mux = ctrl::currentMux);
// "Ch1", "D7", "Ref 1"
std::string SummarySource(eChanId source);

struct tSummaryItem {
    const char* label;
    const ctrl::cCtrl& setting;
};
// "Source 1, Slope Rising", in the user's language on the screen
std::string SummaryItems(std::initializer_list<tSummaryItem> items, int mux = ctrl::currentMux);
// ", Level 1.40V": where the signal is told from noise; empty for one without a level.
std::string SummaryLevel(eChanId source, const char* label = "Level");

// The conditions of a trigger type. The rows stand beside its softkeys.
struct tTriggerWords {
    std::string (*condition)();
};
using cTriggerWords = cRowsFor<eTrigMode, tTriggerWords>;

std::string DescribeTrigger();

}  // namespace orvista

#include "controls/setting_list.h"

#include <charconv>
#include <cstdlib>
#include <sstream>

#include "controls/action_control.h"
#include "controls/engine.h"
#include "controls/enumerated_control.h"
#include "controls/numeric_control.h"
#include "controls/text_control.h"

namespace orvista::ctrl {
namespace {

bool SetOne(cCtrl& control, int mux, const std::string& value) {
    if (auto* number = dynamic_cast<cContCtrl*>(&control)) {
        char* end = nullptr;
        const double parsed = std::strtod(value.c_str(), &end);
        return end != value.c_str() && (number->SetNumber(parsed, mux), true);
    }
    if (auto* choice = dynamic_cast<cEnumBaseCtrl*>(&control)) {
        const tEnumEntry* entry = FindEntry(choice->Table(), value);
        return entry && (choice->SetValue(entry->value, mux), true);
    }
    if (auto* text = dynamic_cast<cStringCtrl*>(&control)) return text->Set(value, mux), true;
    if (auto* action = dynamic_cast<cMntCtrl*>(&control)) return action->Set(mux), true;
    return false;
}

}  // namespace

void ForEachInText(const std::string& settings,
                   const std::function<void(const std::string& name, cCtrl*, int mux, const std::string& value)>& use) {
    std::istringstream words(settings);
    for (std::string word; words >> word;) {
        const auto equals = word.find('='), bracket = word.find('[');
        const std::string name = word.substr(0, std::min(equals, bracket));
        const int mux = bracket == word.npos ? currentMux : std::atoi(word.c_str() + bracket + 1);
        use(name, cCtrlEngineOperator::Get().FindControl(name), mux,
            equals == word.npos ? "" : word.substr(equals + 1));
    }
}

bool SetByText(const std::string& settings) {
    bool areKnown = true;
    ForEachInText(settings, [&](const std::string&, cCtrl* control, int mux, const std::string& value) {
        areKnown &= control && SetOne(*control, mux, value);
    });
    return areKnown;
}

}  // namespace orvista::ctrl

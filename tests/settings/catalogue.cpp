/*
 * Goes through the whole catalogue of settings and checks rules that no single setting can check
 * for itself: full groups, known words, names for the values that can be chosen, and valid
 * defaults. Each case starts the shared engine with the catalogue before it looks at groups or
 * controls. Most failures are reported with FAIL_CHECK or CHECK, so one run lists all the
 * offenders.
 */
#include "settings/catalogue.h"

#include <doctest/doctest.h>

#include "controls/controls.h"
#include "controls/engine.h"
#include "controls/enumerations/meas_type.h"
#include "controls/setting_list.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// Calls visit once for each instance of a control. One that isn't muxed is visited with 0, and one
// with four instances with 0 to 3.
template <class Visit>
void ForEachValue(Visit visit) {
    for (const cCtrlGrp* group : cCtrlEngineOperator::Get().Groups())
        for (cCtrl* control : group->controls)
            for (int mux = 0; mux < (control->IsMuxed() ? control->MuxCount() : 1); ++mux) visit(*control, mux);
}

}  // namespace

TEST_CASE("Each setting has a place, a name and texts of its own, and no place is forgotten") {
    // Of settings that this instrument doesn't need.
    const std::map<Group, int> unused{{Group::pref, 3}, {Group::chanExt, 27}, {Group::cal, 1},      {Group::acq, 2},
                                      {Group::disp, 3}, {Group::io, 1},       {Group::maskTest, 1}, {Group::sys, 4},
                                      {Group::ui, 11},  {Group::power, 1},    {Group::time, 1}};
    for (const std::string& problem : cCtrlEngineOperator::Get().Start(Catalogue())) FAIL_CHECK(problem);
    for (const cCtrlGrp* group : cCtrlEngineOperator::Get().Groups()) {
        CAPTURE(group->row->name);
        const auto free = unused.find(group->row->id);
        // Places less the known gaps: with 3 gaps in pref, its controls must be 3 fewer than its
        // places. A setting that fills a gap lowers the number in unused, and one that goes
        // without a gap noted here fails.
        CHECK(int(group->controls.size()) == int(group->byIndex.size()) - (free == unused.end() ? 0 : free->second));
    }
    CHECK(cCtrlEngineOperator::Get().Groups().size() == 35);
}

TEST_CASE("Texts that set settings know all their words") {
    cCtrlEngineOperator::Get().Start(Catalogue());
    // Read before the wrong text is made, because that one adds its words to the same list.
    for (const std::string& word : cSettingText::UnknownWords()) FAIL_CHECK(word);
    const cSettingText wrong("chan1Scale=1 chan1Scale=wide acqMode=hires chan9Scale=1");
    // The good word isn't listed. The others fail in three ways: a number that isn't one, a value
    // without that name, and a setting that doesn't exist.
    CHECK(cSettingText::UnknownWords() == std::vector<std::string>{"chan1Scale=wide", "acqMode=hires", "chan9Scale=1"});
}

TEST_CASE("Each value that can be chosen has a name") {
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    engine.Start(Catalogue());
    // Comes before the visit, as what is present and accepted can depend on the other settings.
    engine.RecallDefault(true);
    ForEachValue([](cCtrl& control, int mux) {
        if (control.Kind() != eKind::enumerated || !control.IsPresent()) return;
        const auto& enumerated = static_cast<const cEnumBaseCtrl&>(control);
        const tEnumTable table = enumerated.Table();
        // Compares addresses, not contents: the question is whether the control uses this very
        // table.
        const bool isMeasType = table.data() == std::data(measTypeValues);  // those of power have a table of their own
        if (table.empty()) return;
        // Asks the control about each number from 0 to 127, so a value that is accepted but
        // missing in the table is found.
        for (int value = 0; value < 128; ++value)
            if (enumerated.Accepts(value, mux) && !FindEntry(table, value) &&
                !(isMeasType && FindEntry(powerMeasTypeValues, value)))
                FAIL_CHECK(control.Name() << " = " << value);
    });
}

TEST_CASE("Defaults are values that exist, and settle within their limits") {
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    engine.Start(Catalogue());
    ForEachValue([](cCtrl& control, int mux) {
        if (control.Kind() != eKind::enumerated) return;
        const auto& enumerated = static_cast<const cEnumBaseCtrl&>(control);
        const int value = enumerated.Value(mux);
        // A control without a table has no names to check, and noValue may go unnamed.
        const bool named = enumerated.Table().empty() || FindEntry(enumerated.Table(), value);
        CHECK_MESSAGE((enumerated.Accepts(value, mux) && (named || value == enumerated.noValue)), control.Name());
    });
    // The choices above are checked as they stand after Start(). The numbers wait for the recall,
    // since their limits depend on other settings and have to settle first.
    engine.RecallDefault(true);
    ForEachValue([](cCtrl& control, int mux) {
        if (control.Kind() != eKind::numeric || !control.IsPresent()) return;
        const auto& numeric = static_cast<const cContCtrl&>(control);
        CHECK_MESSAGE(numeric.Accepts(numeric.Number(mux), mux), control.Name());
    });
}

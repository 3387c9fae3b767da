// From settings to a driver's record by one list. The action that hands the record over copies by it and follows it, so
// that no setting can be forgotten:
//
//     const tRecordFields<tCanBus> canFields{{&tCanBus::trigger, canTrig}, {&tCanBus::source, canSrc, WithInversion}};
//
//     CopyFields(canFields, config.can, bus);                       // in its routine; without a bus the current mux
//     cCtrlList canSettings([] { return SettingsOf(canFields); });  // in its row: .dependsOn = {&canSettings}
//
// A field has the type of its setting's values; an on/off setting also fills a bool. Where they differ, a function
// makes one of the other.
#pragma once

#include <concepts>
#include <functional>
#include <utility>
#include <vector>

#include "controls/control.h"
#include "controls/enumerations/state.h"

namespace orvista::ctrl {

template <class Record>
struct tRecordField {
    cCtrl* setting;
    std::function<void(Record& record, int mux)> copy;

    template <class Field, class Setting>
    tRecordField(Field Record::*field, Setting& from) : setting(&from) {
        using tValue = decltype(from.Get());
        constexpr bool isSwitch = std::same_as<Field, bool> && std::same_as<tValue, eState>;
        static_assert(isSwitch || std::same_as<Field, tValue>, "the field holds something else than the setting");
        copy = [field, &from](Record& record, int mux) { record.*field = Field(from.Get(mux)); };
    }
    template <class Field, class Setting, class Make>
    tRecordField(Field Record::*field, Setting& from, Make make) : setting(&from) {
        copy = [field, &from, make](Record& record, int mux) { record.*field = make(from.Get(mux)); };
    }
    // One that fills a field only sometimes.
    tRecordField(cCtrl& setting, std::function<void(Record& record, int mux)> copy)
        : setting(&setting), copy(std::move(copy)) {}
};

template <class Record>
using tRecordFields = std::vector<tRecordField<Record>>;

template <class Record>
void CopyFields(const tRecordFields<Record>& fields, Record& record, int mux = currentMux) {
    for (const tRecordField<Record>& field : fields) field.copy(record, mux);
}

template <class Record>
cCtrlList::tSettings SettingsOf(const tRecordFields<Record>& fields) {
    cCtrlList::tSettings settings;
    for (const tRecordField<Record>& field : fields) settings.push_back(field.setting);
    return settings;
}

}  // namespace orvista::ctrl

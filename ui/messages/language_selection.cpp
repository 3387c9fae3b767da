// The language of the screen's texts.
#include "settings/system/message_controls.h"
#include "ui/messages/message_catalogue.h"
#include "ui/messages/message_test.h"
#include "ui/views/view_manager.h"

namespace orvista::ctrl {
namespace {

// Lets the user choose the language of the screen's texts and run a message test, through
// callbacks hooked into the controls defined at the end. For selectLang, the choices are first
// narrowed to loaded languages, a request is then checked with English as the fallback, and a
// change finally switches the catalogue and redraws the views. Triggering updateLang redraws the
// views without selecting a language. The test pair works in two steps: selectMsgTest holds the
// choice, and runMsgTest acts on it.
void AdjSelectLang(cCtrl&) {
    cSet<Lang> loaded;
    // The set starts empty and is filled from the control's own table, so a loaded language that
    // has no entry there is still not offered.
    for (const tEnumEntry& entry : selectLang.Table()) {
        if (IsLanguageLoaded(Lang{entry.value})) loaded.Add(Lang{entry.value});
    }
    selectLang.AllowOnly(loaded);
    selectLang.OfferAllowed();
}

eCheck ChkSelectLang(cCtrl&) {
    // The replacement has to come before the standard check, so that the check judges English and
    // not the language that is not loaded.
    if (!IsLanguageLoaded(selectLang.Requested())) selectLang.Request(Lang::english);
    return selectLang.StandardCheck();
}

void EffSelectLang(cCtrl&) {
    // The redraw depends on the result: when SelectLanguage returns false, the views are left as
    // they are.
    if (SelectLanguage(selectLang)) SmUpdateAllViews();
}

void EffUpdateLang(cCtrl&) {
    SmUpdateAllViews();
}

void EffRunMsgTest(cCtrl&) {
    RunMessageTest(selectMsgTest);
}

}  // namespace

// clang-format off
cMntCtrl updateLang({
    .group = Group::msg, .index = 0, .name = "updateLang", .label = "Update Lang", .onChange = EffUpdateLang,
});
cEnumCtrl<Lang> selectLang({
    .group = Group::msg, .index = 1, .name = "selectLang", .label = "Select Lang", .attributes = notRecalled | recalledAtPowerOn | factoryDefaultOnly,  // the user's, not a setup's
    .dependsOn = {&updateLang}, .adjustLimits = AdjSelectLang, .check = ChkSelectLang, .onChange = EffSelectLang,
});
// Has no onChange, so choosing a test starts nothing; the value waits until runMsgTest reads it.
cEnumCtrl<eTestMsgType> selectMsgTest({
    .group = Group::msg, .index = 2, .name = "selectMsgTest", .label = "Select Msg Test",
});
cMntCtrl runMsgTest({
    .group = Group::msg, .index = 3, .name = "runMsgTest", .label = "Run Msg Test",
    .onlyWhenSet = true, .onChange = EffRunMsgTest,
});
// Four digits are enough for the largest limit, 1523; a limit above 9999 would need more.
cI32Ctrl selectMsgMeaning({
    .group = Group::msg, .index = 4, .name = "selectMsgMeaning", .label = "Select Msg Meaning",
    .limits = {0, 1523, 1}, .digits = 4,
});
// clang-format on

}  // namespace orvista::ctrl

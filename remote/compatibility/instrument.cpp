#include "remote/commands/blocks.h"
#include "remote/commands/shared_handlers.h"
#include "remote/compatibility/choices.h"
#include "remote/compatibility/compatibility_tables.h"
#include "runtime/clocks.h"
#include "runtime/number_text.h"
#include "settings/display/display_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/languages.h"
#include "settings/system/message_controls.h"
#include "settings/system/system_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

constexpr Word languageWords[] = {
    {"ENGLish", int(Lang::english)},
    {"GERMan", int(Lang::german)},
    {"FRENch", int(Lang::french)},
    {"SPANish", int(Lang::spanish)},
    {"ITALian", int(Lang::italian)},
    {"SIMPlifiedchinese", int(Lang::chineseSimplified)},
    {"JAPAnese", int(Lang::japanese)},
    {"KOREan", int(Lang::korean)},
    {"TRADitionalchinese", int(Lang::chineseTraditional)},
    {"PORTUguese", int(Lang::portuguese)},
    {"RUSSian", int(Lang::russian)},
};
constexpr Word backlightWords[] = {{"HIGH", int(eBacklightLevel::high)}, {"LOW", int(eBacklightLevel::low)}};
constexpr Word persistenceWords[] = {
    {"INFInite", int(ePersistMode::infinite)}, {"AUTO", int(ePersistMode::off)}, {"MINImum", int(ePersistMode::off)}};
constexpr Word infiniteWord[] = {{"INFInite", 0}};

// Not at all and for ever are numbers, too.
Happening setPersistenceTime(RemoteCall& call) {
    constexpr double forEver = 9.9e37;
    const double time = call.kind(0) == eParamClass::number ? call.number(0) : 1;
    if (time != 0 && time < forEver) return setPersistence(call);
    persistMode.Set(time != 0 ? ePersistMode::infinite : ePersistMode::off);
    return success;
}
Happening persistence(RemoteCall& call) {
    ResolveCtrlSys();
    if (persistMode == ePersistMode::variable) return AnswerSetting(call, persistTime);
    call.answer(persistMode == ePersistMode::off ? "0" : "9.9E37");
    return success;
}

// The screen goes dark after so many minutes.
Happening setDarkAfter(RemoteCall& call) {
    const bool isLimited = call.kind(0) == eParamClass::number;
    screenSaverSelect.Set(isLimited ? eScreenSaverSelection::logo : eScreenSaverSelection::off);
    return isLimited ? SetSetting(screenSaverTimeout, call.parameter(0)) : success;
}
Happening darkAfter(RemoteCall& call) {
    ResolveCtrlSys();
    if (screenSaverSelect != eScreenSaverSelection::off) return AnswerSetting(call, screenSaverTimeout);
    call.answer("999999999");
    return success;
}

Happening date(RemoteCall& call) {
    updateClock.Set();
    ResolveCtrlSys();
    const std::tm now = readClock();
    call.answer(std::to_string(now.tm_year + 1900) + "-" + std::to_string(now.tm_mon + 1) + "-" +
                std::to_string(now.tm_mday));
    return success;
}

void setMessage(std::string_view text) {
    constexpr std::size_t longest = 254;
    EmulatedSettings().message = text.substr(0, longest);
    ShowStatusText(EmulatedSettings().message);
}
Happening showMessage(RemoteCall& call) {
    setMessage(call.text(0));
    return success;
}
Happening clearMessage(RemoteCall&) {
    setMessage({});
    return success;
}

constexpr CommandRow instrumentRows[] = {
    {":CLEARMenu", ignored()},
    {":DATE", get(date)},
    choice<backlightLevel, backlightWords>(":DISplay:INTENSITy:BACKLight"),
    {":DISplay:INTENSITy:WAVEform", control(traceInten)},
    {":DISplay:PERSistence", set(setPersistenceTime, Real.in(seconds) | words(persistenceWords)), get(persistence)},
    {":DISplay:PERSistence:CLEAR", control(dispClearPersist), none},
    {":EVMsg", get(nextError).atAnyTime()},
    {":HDR|HEADer", ignored(Boolean), get(answerZero)},
    {":ID", get(identify).atAnyTime()},
    choice<selectLang, languageWords>(":LANGuage"),
    {":MESSage:CLEAR", set(clearMessage)},
    {":MESSage:SHOW", set(showMessage, String), get(remembered<&tEmulatedSettings::message>)},
    {":POWer:AC:PRESENt", get(answerOne)},
    {":POWer:BACKLight", set(setDarkAfter, Real | words(infiniteWord)), get(darkAfter)},
    {":SYSTem:ERRor", get(nextError).atAnyTime()},
    {":SYSTem:INTernal:INSTall", set(installPackage, String)},
    {":SYSTem:LANGuage", control(remoteLang)},
    {":SYSTem:LANGuage:DEFault", control(remoteLang)},
    {":SYSTem:SETup", set(restoreSetup, Block)},  // which `*LRN?` answers
    {":SYSTem:SIDNstring", control(userIdnString)},
    {":VERBose", ignored(Boolean), get(answerZero)},
};

}  // namespace

constinit const cCommandTree::Table emulatedInstrument = instrumentRows;

}  // namespace orvista

/*
 * Answers the other command set's commands for display, messages, language, date and
 * identification. Many rows lead straight to a setting or to a shared handler; the handlers here
 * cover the cases where numbers and words mean something that the instrument splits over two
 * settings, such as persistence and the dark screen. Some commands are accepted without effect so
 * that programs which send them can go on. The message text lives in EmulatedSettings(), from
 * where it is both shown and read back.
 */
#include "controls/engine.h"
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
// AUTO and MINImum both switch persistence off. A word goes on to SetPersistence with the value
// from this table.
constexpr Word persistenceWords[] = {
    {"INFInite", int(ePersistMode::infinite)}, {"AUTO", int(ePersistMode::off)}, {"MINImum", int(ePersistMode::off)}};
// The value isn't looked at: SetDarkAfter tells the word from a number by the kind of the
// parameter.
constexpr Word infiniteWord[] = {{"INFInite", 0}};

// Not at all and for ever are numbers, too.
Happening SetPersistenceTime(RemoteCall& call) {
    constexpr double forEver = 9.9e37;
    // A word has no number to read, so 1 takes its place; it is neither 0 nor for ever and leads
    // to SetPersistence. Among numbers, 0 switches persistence off, 9.9e37 and above make it
    // infinite, and one such as 2 goes to SetPersistence.
    const double time = call.Kind(0) == eParamClass::number ? call.Number(0) : 1;
    if (time != 0 && time < forEver) return SetPersistence(call);
    persistMode.Set(time != 0 ? ePersistMode::infinite : ePersistMode::off);
    return success;
}
Happening Persistence(RemoteCall& call) {
    if (persistMode == ePersistMode::variable) return AnswerSetting(call, persistTime);
    // Both fixed answers are numbers that SetPersistenceTime takes back with the same meaning.
    call.Answer(persistMode == ePersistMode::off ? "0" : "9.9E37");
    return success;
}

// The screen goes dark after so many minutes.
Happening SetDarkAfter(RemoteCall& call) {
    const bool isLimited = call.Kind(0) == eParamClass::number;
    // The instrument has a switch and a time where the command has one value: a number turns the
    // screen saver on and then sets its time, while INFInite turns it off and leaves the time as
    // it was.
    screenSaverSelect.Set(isLimited ? eScreenSaverSelection::logo : eScreenSaverSelection::off);
    return isLimited ? SetSetting(screenSaverTimeout, call.Parameter(0)) : success;
}
Happening DarkAfter(RemoteCall& call) {
    if (screenSaverSelect != eScreenSaverSelection::off) return AnswerSetting(call, screenSaverTimeout);
    // The time setting still holds its old value while the screen saver is off, so a fixed large
    // number is answered instead.
    call.Answer("999999999");
    return success;
}

Happening Date(RemoteCall& call) {
    // The update is requested and worked off before the clock is read.
    updateClock.Set();
    ResolveCtrlSys();
    const std::tm now = ReadClock();
    // tm_year counts from 1900 and tm_mon from 0, so 125 and 0 become 2025 and 1. Month and day
    // have no leading zeros.
    call.Answer(std::to_string(now.tm_year + 1900) + "-" + std::to_string(now.tm_mon + 1) + "-" +
                std::to_string(now.tm_mday));
    return success;
}

// Keeps at most 254 bytes and shows the kept copy, so that a query returns exactly the text handed
// to the screen. An empty text is fine, as substr from 0 works on it.
void SetMessage(std::string_view text) {
    constexpr std::size_t longest = 254;
    EmulatedSettings().message = text.substr(0, longest);
    ShowStatusText(EmulatedSettings().message);
}
Happening ShowMessage(RemoteCall& call) {
    SetMessage(call.Text(0));
    return success;
}
Happening ClearMessage(RemoteCall&) {
    // Clearing stores an empty text, which a later query then answers.
    SetMessage({});
    return success;
}

// Ignored() rows still check their parameter where one is given, and the header and verbose
// queries answer 0 whatever was sent. Several headers share one handler or setting, such as both
// error queries and both language rows.
constexpr CommandRow instrumentRows[] = {
    {":CLEARMenu", Ignored()},
    {":DATE", Get(Date)},
    Choice<backlightLevel, backlightWords>(":DISplay:INTENSITy:BACKLight"),
    {":DISplay:INTENSITy:WAVEform", Control(traceInten)},
    {":DISplay:PERSistence", Set(SetPersistenceTime, Real.In(seconds) | OneOf(persistenceWords)), Get(Persistence)},
    {":DISplay:PERSistence:CLEAR", Control(dispClearPersist), none},
    {":EVMsg", Get(NextError).AtAnyTime()},
    {":HDR|HEADer", Ignored(Boolean), Get(AnswerZero)},
    {":ID", Get(Identify).AtAnyTime()},
    Choice<selectLang, languageWords>(":LANGuage"),
    {":MESSage:CLEAR", Set(ClearMessage)},
    {":MESSage:SHOW", Set(ShowMessage, String), Get(Remembered<&tEmulatedSettings::message>)},
    {":POWer:AC:PRESENt", Get(AnswerOne)},
    {":POWer:BACKLight", Set(SetDarkAfter, Real | OneOf(infiniteWord)), Get(DarkAfter)},
    {":SYSTem:ERRor", Get(NextError).AtAnyTime()},
    {":SYSTem:INTernal:INSTall", Set(InstallPackage, String)},
    {":SYSTem:LANGuage", Control(remoteLang)},
    {":SYSTem:LANGuage:DEFault", Control(remoteLang)},
    {":SYSTem:SETup", Set(RestoreSetup, Block)},  // which `*LRN?` answers
    {":SYSTem:SIDNstring", Control(userIdnString)},
    {":VERBose", Ignored(Boolean), Get(AnswerZero)},
};

}  // namespace

// The rows have internal linkage, so this table is how the rest of the program reaches them.
constinit const cCommandTree::Table emulatedInstrument = instrumentRows;

}  // namespace orvista

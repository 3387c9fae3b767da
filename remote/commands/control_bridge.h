#pragma once

#include "controls/control.h"
#include "controls/enumeration.h"
#include "remote/commands/command_row.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Commands that only set or read one setting need no code of their own: what they take and answer follows from the
// setting's class.

Parameter ParameterOf(const tParsedCommand& command);
std::string PossibleValues(const tParsedCommand& command);
Happening RemSetCtrlFromParam(const CommandForm& form, const RemoteCall& call);
Happening RemGetCtrlParam(const CommandForm& form, RemoteCall& call);

// For handlers that do more than that. What a parameter means depends on the setting: a number, one of its words ...
Happening SetSetting(ctrl::cCtrl& setting, const tScpiParam& parameter, int mux = ctrl::currentMux);
Happening AnswerSetting(RemoteCall& call, const ctrl::cCtrl& setting, int mux = ctrl::currentMux);

// How remote programs call a value: as its table says, or else after its name in setup files.
std::string KeywordOf(const tEnumEntry& entry);
const tEnumEntry* EntryCalled(tEnumTable table, std::string_view word);  // null: no value is called so

// Whether the parameters or the answer must not stand in a log: passwords.
bool IsSecret(const CommandForm& form);

}  // namespace orvista

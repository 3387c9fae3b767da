#pragma once

#include <atomic>

#include "remote/commands/command_tree.h"
#include "remote/engine/message_lexer.h"
#include "remote/engine/possible_words.h"
#include "remote/engine/remote_call.h"

namespace orvista {

class cMessageArena;
class cTrafficLog;

// Parses one program message unit after the other: header, then parameters.
class cUnitParser {
public:
    // The language counts that is set when a message begins to come. The log may be null.
    cUnitParser(const std::atomic<const cCommandTree*>& language, RemoteStream& stream, cMessageArena& arena,
                cTrafficLog* log)
        : mLanguage(language), mStream(stream), mLexer(stream, arena), mLog(log) {}

    // The next header is looked up from the root again.
    void StartMessage() { mTree = nullptr, mPath = {}; }

    // Waits for a unit and parses it. The result is success, the error, or a signal: emptyUnit, busTrigger,
    // deviceCleared, endOfInput. After an error the stream stands behind the unit, or behind the message when the rest
    // of it is dropped.
    Happening ParseUnit(tParsedCommand& command, bool& endOfMessage);

    // After a parameter that was refused: what it could have been. That may follow from the settings.
    std::string WhatIsPossible(const tParsedCommand& command) const;
    bool IsSettingRefused(const tParsedCommand& command) const;

private:
    // The parameter that comes next, and how often it has been given already.
    struct tParameterCursor {
        std::span<const Parameter> wanted;
        int given = 0;
    };

    Happening Next();
    Happening NextAfterBlank();
    Happening Parse(tParsedCommand& command);
    Happening ParseHeader(tParsedCommand& command);
    Happening Resolve(tParsedCommand& command, tHeaderPath path);
    Happening ParseParameters(tParsedCommand& command);
    Happening TakeParameter(tParsedCommand& command, tParameterCursor& cursor);
    bool AtUnitEnd() const { return mToken.kind == eLexeme::separator || mToken.kind == eLexeme::terminator; }

    const std::atomic<const cCommandTree*>& mLanguage;
    RemoteStream& mStream;
    cMessageLexer mLexer;
    cTrafficLog* mLog;
    const cCommandTree* mTree = nullptr;
    tHeaderPath mPath;
    tToken mToken;
    Parameter mSetting;  // what a command takes that sets a setting
    const Parameter* mRefusedBy = nullptr;
};

}  // namespace orvista

/*
 * Turns the symbols of a stream into a command: the header is looked up in the command tree, and
 * the parameters are matched one by one against what the command's form wants. The units of one
 * message share the tree and the path reached so far, until StartMessage() forgets both. A single
 * token is always the current one, and from it ParseUnit() sees where the unit ended and how much
 * has to be skipped after an error. The refused parameter is remembered until the next unit.
 */
#include "remote/engine/unit_parser.h"

#include "remote/commands/control_bridge.h"
#include "remote/engine/happening_table.h"
#include "remote/engine/parameter_converters.h"
#include "remote/engine/traffic_log.h"

namespace orvista {

using enum Happening;

Happening cUnitParser::ParseUnit(tParsedCommand& command, bool& endOfMessage) {
    mRefusedBy = nullptr;
    if (mLog) mLog->Reveal();
    const Happening result = Parse(command);
    // Next() has left a blank if it failed, so an old terminator can't be mistaken for the end
    // here.
    endOfMessage = mToken.kind == eLexeme::terminator || mToken.kind == eLexeme::trigger;
    switch (result) {
        case success:
        case emptyUnit:
        case busTrigger:
            return result;
        case queryUnterminated:
        case queryInterrupted:
        case deviceCleared:
        case endOfInput:
            // These signals end the message but aren't errors for the log, and nothing is skipped
            // after them.
            endOfMessage = true;
            return result;
        default:
            break;
    }
    if (mLog) mLog->MarkError(result);
    const bool dropsMessage = IsCommandError(result);
    // A command error drops the whole message, another error only this unit. If the separator has
    // already been read in the second case, skipping would swallow the next unit.
    if (!endOfMessage && (dropsMessage || mToken.kind != eLexeme::separator)) {
        endOfMessage = SkipRest(mStream, dropsMessage);
    }
    return result;
}

Happening cUnitParser::Next() {
    const Happening result = mLexer.NextToken(mToken);
    // The token would otherwise be the previous one, and ParseUnit() and AtUnitEnd() would take it
    // for current.
    if (result != success) mToken.kind = eLexeme::blank;
    return result;
}

Happening cUnitParser::NextAfterBlank() {
    const Happening result = Next();
    return result == success && mToken.kind == eLexeme::blank ? Next() : result;
}

Happening cUnitParser::Parse(tParsedCommand& command) {
    Happening result = Next();
    // A trigger counts only as the very first token. After a blank it's an error.
    if (result == success && mToken.kind == eLexeme::trigger) return busTrigger;
    if (result == success && mToken.kind == eLexeme::blank) result = Next();
    if (result != success) return result;
    if (mToken.kind == eLexeme::trigger) return triggerNotAllowed;
    if (AtUnitEnd()) return emptyUnit;
    result = ParseHeader(command);
    return result == success ? ParseParameters(command) : result;
}

Happening cUnitParser::ParseHeader(tParsedCommand& command) {
    // Taken once per message, so that a change of language in the middle doesn't mix two trees in
    // one path.
    if (!mTree) mTree = mLanguage;
    const bool isCommon = mToken.kind == eLexeme::star;
    // A leading colon goes back to the root. A common command leaves the path alone, so the unit
    // after it goes on where the one before it was.
    if (mToken.kind == eLexeme::colon) mPath = {};
    if (isCommon || mToken.kind == eLexeme::colon) {
        if (const Happening result = Next(); result != success) return result;
    }
    while (mToken.kind == eLexeme::pathMnemonic && !isCommon) {
        const int element = mTree->FindElement(mPath, mToken.text);
        if (element == cCommandTree::none) return unknownKeyword;
        const int child = mTree->ChildOf(element);
        if (child == cCommandTree::none) return undefinedHeader;
        mPath.node = child;
        if (const Happening result = Next(); result != success) return result;
    }
    if (mToken.kind != eLexeme::mnemonic && mToken.kind != eLexeme::queryMnemonic) return syntaxError;
    return Resolve(command, isCommon ? tHeaderPath{.node = cCommandTree::commonRoot} : mPath);
}

// Works on a copy of the path: the last keyword doesn't move it, so the next unit goes on beside this one.
Happening cUnitParser::Resolve(tParsedCommand& command, tHeaderPath path) {
    const int element = mTree->FindElement(path, mToken.text);
    if (element == cCommandTree::none) return unknownKeyword;
    command.isQuery = mToken.kind == eLexeme::queryMnemonic;
    command.form = mTree->FindForm(element, command.isQuery, path);
    if (!command.form) return undefinedHeader;
    // Asked after the form, so a header that doesn't exist is undefined even where hardware is
    // missing.
    if (path.isMissing) return hardwareMissing;
    // The selector is handed over like one more suffix behind those of the header.
    if (command.form->hasSelector && path.suffixCount < tParsedCommand::maxSuffixes) {
        path.suffixes[path.suffixCount++] = command.form->selector;
    }
    command.suffixes = path.suffixes;
    command.suffixCount = path.suffixCount;
    // Has to happen before the parameters are read, since the log copies each symbol as it is
    // read.
    if (mLog && IsSecret(*command.form)) mLog->Conceal();
    return success;
}

Happening cUnitParser::ParseParameters(tParsedCommand& command) {
    command.parameterCount = 0;
    tParameterCursor cursor{command.form->UsedParameters()};
    if (command.form->kind == CommandForm::eKind::control && !command.isQuery) {
        // Kept in a member, because mRefusedBy may point to it after this method has returned.
        mSetting = ParameterOf(command);
        cursor.wanted = {&mSetting, mSetting.IsUsed() ? 1u : 0u};
    }
    Happening result = Next();
    if (result == success && mToken.kind == eLexeme::blank) {
        result = Next();
    } else if (result == success && !AtUnitEnd()) {
        // Only a blank may stand between header and parameters.
        return invalidSeparator;
    }
    while (result == success && !AtUnitEnd()) {
        result = TakeParameter(command, cursor);
        if (result == success) result = NextAfterBlank();
        if (result != success || AtUnitEnd()) break;
        if (mToken.kind != eLexeme::comma) return invalidSeparator;
        result = NextAfterBlank();
        // A comma promises another parameter, so "1," is an error.
        if (result == success && AtUnitEnd()) return syntaxError;
    }
    if (result != success) return result;
    // A parameter that got at least one value isn't missing, even if it could take more. The rest
    // must all be optional.
    if (cursor.given) cursor.wanted = cursor.wanted.subspan(1);
    for (const Parameter& missing : cursor.wanted) {
        if (!missing.isOptional) return missingParameter;
    }
    return success;
}

Happening cUnitParser::TakeParameter(tParsedCommand& command, tParameterCursor& cursor) {
    Happening result = success;
    // Fills the unused places with empty values, so that later parameters keep their index. An
    // optional one that takes 2 and got 1 leaves one empty place.
    const auto leaveOut = [&](int count) {
        while (count-- > 0) command.parameters[command.parameterCount++] = {};
    };
    while (!cursor.wanted.empty()) {
        const Parameter& wanted = cursor.wanted.front();
        if (cursor.given < wanted.count) {
            if (Accepts(wanted, mToken.kind)) break;
            if (!wanted.isOptional) result = RefusalOf(mToken.kind), mRefusedBy = &wanted;
            if (result != success) break;
            leaveOut(wanted.count - cursor.given);
        }
        // The new cursor also starts again with 0 given.
        cursor = {cursor.wanted.subspan(1)};
    }
    // A refusal leaves the loop with its parameter still in front, so an empty list can only mean
    // one parameter too many.
    if (cursor.wanted.empty()) result = parameterNotAllowed;
    if (result != success) {
        // The bytes of the block are still in the stream and would otherwise be read as commands.
        if (mToken.kind == eLexeme::block) cBlockInput(mStream, mToken).Drop();
        return result;
    }
    ++cursor.given;
    result = Convert(cursor.wanted.front(), mToken, mLexer, command.parameters[command.parameterCount++]);
    const Parameter& wanted = cursor.wanted.front();
    // Out of range is worth an explanation only where there are limits or a short range to name.
    const bool hasLimits = &wanted == &mSetting || !SmallRange(wanted.number).empty();
    if (result == illegalKeyword || (result == dataOutOfRange && hasLimits)) mRefusedBy = &wanted;
    return result;
}

std::string cUnitParser::WhatIsPossible(const tParsedCommand& command) const {
    // Must be asked before the next unit is parsed, which clears the pointer.
    if (!mRefusedBy) return {};
    return IsSettingRefused(command) ? PossibleValues(command) : PossibleWords(*mRefusedBy);
}

bool cUnitParser::IsSettingRefused(const tParsedCommand& command) const {
    return mRefusedBy && (mRefusedBy == &mSetting || (mRefusedBy->anyWord && command.form->control));
}

}  // namespace orvista

#include "remote/engine/unit_parser.h"

#include "remote/commands/control_bridge.h"
#include "remote/engine/happening_table.h"
#include "remote/engine/parameter_converters.h"
#include "remote/engine/traffic_log.h"

namespace orvista {

using enum Happening;

Happening cUnitParser::parseUnit(tParsedCommand& command, bool& endOfMessage) {
    mRefusedBy = nullptr;
    if (mLog) mLog->reveal();
    const Happening result = parse(command);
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
            endOfMessage = true;
            return result;
        default:
            break;
    }
    if (mLog) mLog->markError(result);
    const bool dropsMessage = IsCommandError(result);
    if (!endOfMessage && (dropsMessage || mToken.kind != eLexeme::separator)) {
        endOfMessage = skipRest(mStream, dropsMessage);
    }
    return result;
}

Happening cUnitParser::next() {
    const Happening result = mLexer.nextToken(mToken);
    if (result != success) mToken.kind = eLexeme::blank;
    return result;
}

Happening cUnitParser::nextAfterBlank() {
    const Happening result = next();
    return result == success && mToken.kind == eLexeme::blank ? next() : result;
}

Happening cUnitParser::parse(tParsedCommand& command) {
    Happening result = next();
    if (result == success && mToken.kind == eLexeme::trigger) return busTrigger;
    if (result == success && mToken.kind == eLexeme::blank) result = next();
    if (result != success) return result;
    if (mToken.kind == eLexeme::trigger) return triggerNotAllowed;
    if (atUnitEnd()) return emptyUnit;
    result = parseHeader(command);
    return result == success ? parseParameters(command) : result;
}

Happening cUnitParser::parseHeader(tParsedCommand& command) {
    if (!mTree) mTree = mLanguage;
    const bool isCommon = mToken.kind == eLexeme::star;
    if (mToken.kind == eLexeme::colon) mPath = {};
    if (isCommon || mToken.kind == eLexeme::colon) {
        if (const Happening result = next(); result != success) return result;
    }
    while (mToken.kind == eLexeme::pathMnemonic && !isCommon) {
        const int element = mTree->findElement(mPath, mToken.text);
        if (element == cCommandTree::none) return unknownKeyword;
        const int child = mTree->childOf(element);
        if (child == cCommandTree::none) return undefinedHeader;
        mPath.node = child;
        if (const Happening result = next(); result != success) return result;
    }
    if (mToken.kind != eLexeme::mnemonic && mToken.kind != eLexeme::queryMnemonic) return syntaxError;
    return resolve(command, isCommon ? tHeaderPath{.node = cCommandTree::commonRoot} : mPath);
}

// Works on a copy of the path: the last keyword doesn't move it, so the next unit goes on beside this one.
Happening cUnitParser::resolve(tParsedCommand& command, tHeaderPath path) {
    const int element = mTree->findElement(path, mToken.text);
    if (element == cCommandTree::none) return unknownKeyword;
    command.isQuery = mToken.kind == eLexeme::queryMnemonic;
    command.form = mTree->findForm(element, command.isQuery, path);
    if (!command.form) return undefinedHeader;
    if (path.isMissing) return hardwareMissing;
    if (command.form->hasSelector && path.suffixCount < tParsedCommand::maxSuffixes) {
        path.suffixes[path.suffixCount++] = command.form->selector;
    }
    command.suffixes = path.suffixes;
    command.suffixCount = path.suffixCount;
    if (mLog && isSecret(*command.form)) mLog->conceal();
    return success;
}

Happening cUnitParser::parseParameters(tParsedCommand& command) {
    command.parameterCount = 0;
    tParameterCursor cursor{command.form->usedParameters()};
    if (command.form->kind == CommandForm::eKind::control && !command.isQuery) {
        mSetting = parameterOf(command);
        cursor.wanted = {&mSetting, mSetting.isUsed() ? 1u : 0u};
    }
    Happening result = next();
    if (result == success && mToken.kind == eLexeme::blank) {
        result = next();
    } else if (result == success && !atUnitEnd()) {
        return invalidSeparator;
    }
    while (result == success && !atUnitEnd()) {
        result = takeParameter(command, cursor);
        if (result == success) result = nextAfterBlank();
        if (result != success || atUnitEnd()) break;
        if (mToken.kind != eLexeme::comma) return invalidSeparator;
        result = nextAfterBlank();
        if (result == success && atUnitEnd()) return syntaxError;
    }
    if (result != success) return result;
    if (cursor.given) cursor.wanted = cursor.wanted.subspan(1);
    for (const Parameter& missing : cursor.wanted) {
        if (!missing.isOptional) return missingParameter;
    }
    return success;
}

Happening cUnitParser::takeParameter(tParsedCommand& command, tParameterCursor& cursor) {
    Happening result = success;
    const auto leaveOut = [&](int count) {
        while (count-- > 0) command.parameters[command.parameterCount++] = {};
    };
    while (!cursor.wanted.empty()) {
        const Parameter& wanted = cursor.wanted.front();
        if (cursor.given < wanted.count) {
            if (accepts(wanted, mToken.kind)) break;
            if (!wanted.isOptional) result = refusalOf(mToken.kind), mRefusedBy = &wanted;
            if (result != success) break;
            leaveOut(wanted.count - cursor.given);
        }
        cursor = {cursor.wanted.subspan(1)};
    }
    if (cursor.wanted.empty()) result = parameterNotAllowed;
    if (result != success) {
        if (mToken.kind == eLexeme::block) cBlockInput(mStream, mToken).drop();
        return result;
    }
    ++cursor.given;
    result = convert(cursor.wanted.front(), mToken, mLexer, command.parameters[command.parameterCount++]);
    const Parameter& wanted = cursor.wanted.front();
    const bool hasLimits = &wanted == &mSetting || !SmallRange(wanted.number).empty();
    if (result == illegalKeyword || (result == dataOutOfRange && hasLimits)) mRefusedBy = &wanted;
    return result;
}

std::string cUnitParser::whatIsPossible(const tParsedCommand& command) const {
    if (!mRefusedBy) return {};
    const bool isSettings = mRefusedBy == &mSetting || (mRefusedBy->anyWord && command.form->control);
    return isSettings ? PossibleValues(command) : PossibleWords(*mRefusedBy);
}

}  // namespace orvista

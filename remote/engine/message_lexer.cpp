/*
 * Cuts the symbols of a remote message into tokens and skips what is left of a message. NextToken
 * picks a scanner by the class of the first symbol; a scanner that reads one symbol too many puts
 * it back, so the stream stands right behind the token. Strings and expressions are copied into
 * the message arena and last until it is reset. For a block only the size is scanned: its data
 * stays in the stream and has to be taken through cBlockInput before the next token is read.
 */
#include "remote/engine/message_lexer.h"

#include <algorithm>

#include "remote/engine/character_classes.h"
#include "remote/engine/message_arena.h"
#include "remote/engine/remote_transport.h"

namespace orvista {
namespace {

constexpr std::size_t maxText = 255;

Happening SignalOf(int event) {
    switch (event) {
        case eventDeviceClear:
            return Happening::deviceCleared;
        case eventUnterminated:
            return Happening::queryUnterminated;
        case eventInterrupted:
            return Happening::queryInterrupted;
        default:
            return Happening::endOfInput;
    }
}

// The end of a message inside a string or an expression. Where no END marks it, every newline is one.
bool BreaksText(int symbol, const RemoteStream& stream) {
    // Symbols above 255 aren't characters but marks and events of the transport.
    return symbol > 255 || (symbol == '\n' && !stream.MarksEnd());
}

// -1 for what isn't a digit of the radix.
int DigitValue(int symbol, int bitsPerDigit) {
    const int upper = UpcaseIfLetter(symbol);
    const int value = upper >= 'A' && upper <= 'F'             ? upper - 'A' + 10
                      : ClassOf(symbol) == eSymbolClass::digit ? symbol - '0'
                                                               : -1;
    // One test refuses 8 and A in octal numbers as well as 2 in binary ones, and lets the -1
    // through.
    return value < 1 << bitsPerDigit ? value : -1;
}

}  // namespace

Happening cMessageLexer::NextToken(tToken& token) {
    int symbol = mStream.Read();
    const auto plain = [&token](eLexeme kind) {
        token.kind = kind;
        return Happening::success;
    };
    switch (ClassOf(symbol)) {
        case eSymbolClass::letter:
            return ScanMnemonic(token, symbol);
        case eSymbolClass::digit:
        case eSymbolClass::point:
            token.kind = eLexeme::number;
            token.number.negative = false;
            return ScanDecimal(token.number, symbol, mStream);
        case eSymbolClass::plus:
            return ScanSigned(token, false);
        case eSymbolClass::minus:
            return ScanSigned(token, true);
        case eSymbolClass::blank:
            while (ClassOf(symbol) == eSymbolClass::blank) symbol = mStream.Read();
            mStream.Unread();
            return plain(eLexeme::blank);
        case eSymbolClass::hash:
            return ScanAfterHash(token);
        case eSymbolClass::quote:
            return ScanString(token, symbol);
        case eSymbolClass::colon:
            return plain(eLexeme::colon);
        case eSymbolClass::semicolon:
            return plain(eLexeme::separator);
        case eSymbolClass::question:
            return plain(eLexeme::question);
        case eSymbolClass::openParenthesis:
            return plain(eLexeme::openParenthesis);
        case eSymbolClass::closeParenthesis:
            return plain(eLexeme::closeParenthesis);
        case eSymbolClass::star:
            return plain(eLexeme::star);
        case eSymbolClass::comma:
            return plain(eLexeme::comma);
        case eSymbolClass::at:
            return plain(eLexeme::at);
        case eSymbolClass::newline:
        case eSymbolClass::end:
            return plain(eLexeme::terminator);
        case eSymbolClass::trigger:
            return plain(eLexeme::trigger);
        case eSymbolClass::event:
            return SignalOf(symbol);
        case eSymbolClass::dollar:
            symbol = mStream.Read();
            if (symbol < '1' || symbol > '9') return Refuse(symbol, Happening::invalidCharacter);
            return plain(eLexeme::macroParameter);
        default:
            return Happening::invalidCharacter;
    }
}

// The symbol has to be the latest one read. It goes back, so that a newline or semicolon that
// caused the error still ends the unit for SkipRest. An event is used up instead and takes the
// place of the error.
Happening cMessageLexer::Refuse(int symbol, Happening error) {
    if (ClassOf(symbol) == eSymbolClass::event) return SignalOf(symbol);
    mStream.Unread();
    return error;
}

Happening cMessageLexer::ScanMnemonic(tToken& token, int symbol) {
    std::size_t length = 0;
    for (;; symbol = mStream.Read()) {
        const eSymbolClass kind = ClassOf(symbol);
        if (kind != eSymbolClass::letter && kind != eSymbolClass::digit && kind != eSymbolClass::underscore) break;
        if (length == token.mnemonic.size()) return Refuse(symbol, Happening::mnemonicTooLong);
        token.mnemonic[length++] = static_cast<char>(UpcaseIfLetter(symbol));
    }
    if (ClassOf(symbol) == eSymbolClass::event) return SignalOf(symbol);
    // The text points into the token itself, so it is valid only as long as this token lives and
    // isn't filled again.
    token.text = {token.mnemonic.data(), length};
    token.kind = symbol == '?' ? eLexeme::queryMnemonic : symbol == ':' ? eLexeme::pathMnemonic : eLexeme::mnemonic;
    // A "?" or ":" right behind the word is part of the token and stays taken; all else goes back.
    if (token.kind == eLexeme::mnemonic) mStream.Unread();
    return Happening::success;
}

Happening cMessageLexer::ScanSigned(tToken& token, bool negative) {
    const int symbol = mStream.Read();
    // A number has to follow its sign directly; "- 5" is refused.
    if (symbol != '.' && ClassOf(symbol) != eSymbolClass::digit) return Refuse(symbol, Happening::invalidNumber);
    token.kind = eLexeme::number;
    token.number.negative = negative;
    return ScanDecimal(token.number, symbol, mStream);
}

Happening cMessageLexer::ScanAfterHash(tToken& token) {
    const int symbol = mStream.Read();
    switch (UpcaseIfLetter(symbol)) {
        case 'H':
            return ScanRadixNumber(token, 4);
        case 'Q':
            return ScanRadixNumber(token, 3);
        case 'B':
            return ScanRadixNumber(token, 1);
        default:
            break;
    }
    if (ClassOf(symbol) != eSymbolClass::digit) return Refuse(symbol, Happening::invalidAfterHash);
    return ScanBlockSize(token, symbol - '0');
}

// "#3100" arrives with digits 3 and gives the value 100, with the stream at the first byte of
// data. "#0" has no size and is indefinite. Nine digits at most keep the value within 32 bits.
Happening cMessageLexer::ScanBlockSize(tToken& token, int digits) {
    token.kind = eLexeme::block;
    token.isIndefinite = digits == 0;
    token.value = 0;
    for (; digits > 0; --digits) {
        const int symbol = mStream.Read();
        if (ClassOf(symbol) != eSymbolClass::digit) return Refuse(symbol, Happening::invalidBlock);
        token.value = token.value * 10 + static_cast<std::uint32_t>(symbol - '0');
    }
    return Happening::success;
}

Happening cMessageLexer::ScanRadixNumber(tToken& token, int bitsPerDigit) {
    token.kind = eLexeme::radixNumber;
    token.value = 0;
    bool anyDigit = false, tooLarge = false;
    for (;; anyDigit = true) {
        const int symbol = mStream.Read();
        const eSymbolClass kind = ClassOf(symbol);
        // The first symbol has to be a digit of the radix. After it, a letter or digit that
        // doesn't fit is an error, while other symbols end the number.
        if (anyDigit && kind != eSymbolClass::letter && kind != eSymbolClass::digit) break;
        const int digit = DigitValue(symbol, bitsPerDigit);
        if (digit < 0) return Refuse(symbol, Happening::invalidRadixDigit);
        // Looks at the bits that the next shift would push out. For hex these are the top four:
        // eight F pass, a ninth digit doesn't, and leading zeros don't count. Scanning goes on, so
        // the whole number is taken before the error is returned.
        tooLarge |= token.value >> (32 - bitsPerDigit) != 0;
        token.value = token.value << bitsPerDigit | static_cast<std::uint32_t>(digit);
    }
    mStream.Unread();
    return tooLarge ? Happening::dataOutOfRange : Happening::success;
}

Happening cMessageLexer::ScanString(tToken& token, int quote) {
    // The length isn't known yet, so the largest is reserved and Trim gives the rest back. Nothing
    // else may allocate in between.
    char* text = mArena.Allocate(maxText);
    std::size_t length = 0;
    for (;;) {
        const int symbol = mStream.Read();
        if (BreaksText(symbol, mStream)) return Refuse(symbol, Happening::invalidString);
        // For a doubled quote the second one is read here and the first is stored below. After a
        // single quote, the symbol behind it has been read too early and goes back.
        if (symbol == quote && mStream.Read() != quote) {  // two of them stand for one inside
            mStream.Unread();
            break;
        }
        // Without memory or beyond 255 characters the string is still read to its closing quote,
        // so the stream doesn't stop inside it.
        if (text && length < maxText) text[length] = static_cast<char>(symbol);
        ++length;
    }
    if (!text || length > maxText) return Happening::tooMuchData;
    mArena.Trim(text, length);
    token.kind = eLexeme::string;
    token.text = {text, length};
    return Happening::success;
}

Happening cMessageLexer::CaptureExpression(std::string_view& result) {
    char* text = mArena.Allocate(maxText);
    if (!text) return Happening::tooMuchData;
    std::size_t length = 0;
    // The opening parenthesis is taken already, hence the 1. From "(1,(2))" the result is "1,(2)",
    // without the outer pair.
    for (int depth = 1;;) {
        const int symbol = mStream.Read();
        if (BreaksText(symbol, mStream)) return Refuse(symbol, Happening::invalidExpression);
        if (symbol == '(') ++depth;
        if (symbol == ')' && --depth == 0) break;
        if (length == maxText) return Happening::tooMuchData;
        text[length++] = static_cast<char>(symbol);
    }
    mArena.Trim(text, length);
    result = {text, length};
    return Happening::success;
}

namespace {

// Takes a string whose first quote is read already, or what of it came before the message's end.
void SkipString(RemoteStream& stream, int quote) {
    for (int symbol = stream.Read(); symbol != quote; symbol = stream.Read()) {
        if (!BreaksText(symbol, stream)) continue;
        stream.Unread();
        return;
    }
}

void SkipBlock(RemoteStream& stream) {
    const int digits = stream.Read();
    if (ClassOf(digits) != eSymbolClass::digit) return stream.Unread();
    tToken head;
    head.isIndefinite = digits == '0';
    // Counts in characters: for '3' it runs three times, for '0' not at all.
    for (int i = '0'; i < digits; ++i) {
        const int symbol = stream.Read();
        if (ClassOf(symbol) != eSymbolClass::digit) return stream.Unread();
        head.value = head.value * 10 + static_cast<std::uint32_t>(symbol - '0');
    }
    cBlockInput(stream, head).Drop();
}

}  // namespace

// True when the message is over, false when it stopped behind a semicolon and another unit
// follows. Strings and blocks are skipped as a whole, because a semicolon or newline inside them
// ends nothing. An event goes back, so that NextToken can still report it.
bool SkipRest(RemoteStream& stream, bool wholeMessage) {
    bool atParameter = false;  // only there "#" begins a block
    for (;;) {
        const int symbol = stream.Read();
        const eSymbolClass kind = ClassOf(symbol);
        switch (kind) {
            case eSymbolClass::newline:
            case eSymbolClass::end:
                return true;
            case eSymbolClass::event:
                stream.Unread();
                return true;
            case eSymbolClass::semicolon:
                if (!wholeMessage) return false;
                break;
            case eSymbolClass::quote:
                SkipString(stream, symbol);
                break;
            case eSymbolClass::hash:
                // "#H1F" gets here too; SkipBlock puts the H back and the loop goes on with it.
                if (atParameter) SkipBlock(stream);
                break;
            default:
                break;
        }
        atParameter = kind == eSymbolClass::blank || kind == eSymbolClass::comma;
    }
}

std::size_t cBlockInput::Read(char* data, std::size_t size) {
    if (mEnded) return 0;
    if (mIsIndefinite) return ReadToEnd(data, size);
    const std::size_t wanted = std::min<std::size_t>(size, mLeft);
    const std::size_t got = mStream.ReadBlock(data, wanted);
    mLeft -= static_cast<std::uint32_t>(got);
    // Getting less than wanted means that the data broke off. What is missing stays in mLeft,
    // which is how Drop can tell.
    mEnded = mLeft == 0 || got < wanted;
    return got;
}

std::size_t cBlockInput::ReadToEnd(char* data, std::size_t size) {
    std::size_t count = 0;
    while (count < size && !mEnded) {
        const int symbol = mStream.Read();
        mEnded = BreaksText(symbol, mStream);
        if (mEnded) {
            // What ended the block goes back and is the next token, usually the terminator.
            mStream.Unread();
        } else {
            data[count++] = static_cast<char>(symbol);
        }
    }
    return count;
}

// Takes what earlier reads have left. False only for a block of known size whose data didn't all
// come.
bool cBlockInput::Drop() {
    char dropped[4096];
    while (Read(dropped, sizeof dropped)) {
    }
    return mIsIndefinite || mLeft == 0;
}

}  // namespace orvista

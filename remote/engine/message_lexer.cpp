#include "remote/engine/message_lexer.h"

#include <algorithm>

#include "remote/engine/character_classes.h"
#include "remote/engine/message_arena.h"
#include "remote/engine/remote_transport.h"

namespace orvista {
namespace {

constexpr std::size_t maxText = 255;

Happening signalOf(int event) {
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
bool breaksText(int symbol, const RemoteStream& stream) {
    return symbol > 255 || (symbol == '\n' && !stream.marksEnd());
}

// -1 for what isn't a digit of the radix.
int digitValue(int symbol, int bitsPerDigit) {
    const int upper = upcaseIfLetter(symbol);
    const int value = upper >= 'A' && upper <= 'F'             ? upper - 'A' + 10
                      : classOf(symbol) == eSymbolClass::digit ? symbol - '0'
                                                               : -1;
    return value < 1 << bitsPerDigit ? value : -1;
}

}  // namespace

Happening cMessageLexer::nextToken(tToken& token) {
    int symbol = mStream.read();
    const auto plain = [&token](eLexeme kind) {
        token.kind = kind;
        return Happening::success;
    };
    switch (classOf(symbol)) {
        case eSymbolClass::letter:
            return scanMnemonic(token, symbol);
        case eSymbolClass::digit:
        case eSymbolClass::point:
            token.kind = eLexeme::number;
            token.number.negative = false;
            return scanDecimal(token.number, symbol, mStream);
        case eSymbolClass::plus:
            return scanSigned(token, false);
        case eSymbolClass::minus:
            return scanSigned(token, true);
        case eSymbolClass::blank:
            while (classOf(symbol) == eSymbolClass::blank) symbol = mStream.read();
            mStream.unread();
            return plain(eLexeme::blank);
        case eSymbolClass::hash:
            return scanAfterHash(token);
        case eSymbolClass::quote:
            return scanString(token, symbol);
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
            return signalOf(symbol);
        case eSymbolClass::dollar:
            symbol = mStream.read();
            if (symbol < '1' || symbol > '9') return refuse(symbol, Happening::invalidCharacter);
            return plain(eLexeme::macroParameter);
        default:
            return Happening::invalidCharacter;
    }
}

Happening cMessageLexer::refuse(int symbol, Happening error) {
    if (classOf(symbol) == eSymbolClass::event) return signalOf(symbol);
    mStream.unread();
    return error;
}

Happening cMessageLexer::scanMnemonic(tToken& token, int symbol) {
    std::size_t length = 0;
    for (;; symbol = mStream.read()) {
        const eSymbolClass kind = classOf(symbol);
        if (kind != eSymbolClass::letter && kind != eSymbolClass::digit && kind != eSymbolClass::underscore) break;
        if (length == token.mnemonic.size()) return refuse(symbol, Happening::mnemonicTooLong);
        token.mnemonic[length++] = static_cast<char>(upcaseIfLetter(symbol));
    }
    if (classOf(symbol) == eSymbolClass::event) return signalOf(symbol);
    token.text = {token.mnemonic.data(), length};
    token.kind = symbol == '?' ? eLexeme::queryMnemonic : symbol == ':' ? eLexeme::pathMnemonic : eLexeme::mnemonic;
    if (token.kind == eLexeme::mnemonic) mStream.unread();
    return Happening::success;
}

Happening cMessageLexer::scanSigned(tToken& token, bool negative) {
    const int symbol = mStream.read();
    if (symbol != '.' && classOf(symbol) != eSymbolClass::digit) return refuse(symbol, Happening::invalidNumber);
    token.kind = eLexeme::number;
    token.number.negative = negative;
    return scanDecimal(token.number, symbol, mStream);
}

Happening cMessageLexer::scanAfterHash(tToken& token) {
    const int symbol = mStream.read();
    switch (upcaseIfLetter(symbol)) {
        case 'H':
            return scanRadixNumber(token, 4);
        case 'Q':
            return scanRadixNumber(token, 3);
        case 'B':
            return scanRadixNumber(token, 1);
        default:
            break;
    }
    if (classOf(symbol) != eSymbolClass::digit) return refuse(symbol, Happening::invalidAfterHash);
    return scanBlockSize(token, symbol - '0');
}

Happening cMessageLexer::scanBlockSize(tToken& token, int digits) {
    token.kind = eLexeme::block;
    token.isIndefinite = digits == 0;
    token.value = 0;
    for (; digits > 0; --digits) {
        const int symbol = mStream.read();
        if (classOf(symbol) != eSymbolClass::digit) return refuse(symbol, Happening::invalidBlock);
        token.value = token.value * 10 + static_cast<std::uint32_t>(symbol - '0');
    }
    return Happening::success;
}

Happening cMessageLexer::scanRadixNumber(tToken& token, int bitsPerDigit) {
    token.kind = eLexeme::radixNumber;
    token.value = 0;
    bool anyDigit = false, tooLarge = false;
    for (;; anyDigit = true) {
        const int symbol = mStream.read();
        const eSymbolClass kind = classOf(symbol);
        if (anyDigit && kind != eSymbolClass::letter && kind != eSymbolClass::digit) break;
        const int digit = digitValue(symbol, bitsPerDigit);
        if (digit < 0) return refuse(symbol, Happening::invalidRadixDigit);
        tooLarge |= token.value >> (32 - bitsPerDigit) != 0;
        token.value = token.value << bitsPerDigit | static_cast<std::uint32_t>(digit);
    }
    mStream.unread();
    return tooLarge ? Happening::dataOutOfRange : Happening::success;
}

Happening cMessageLexer::scanString(tToken& token, int quote) {
    char* text = mArena.allocate(maxText);
    std::size_t length = 0;
    for (;;) {
        const int symbol = mStream.read();
        if (breaksText(symbol, mStream)) return refuse(symbol, Happening::invalidString);
        if (symbol == quote && mStream.read() != quote) {  // two of them stand for one inside
            mStream.unread();
            break;
        }
        if (text && length < maxText) text[length] = static_cast<char>(symbol);
        ++length;
    }
    if (!text || length > maxText) return Happening::tooMuchData;
    mArena.trim(text, length);
    token.kind = eLexeme::string;
    token.text = {text, length};
    return Happening::success;
}

Happening cMessageLexer::captureExpression(std::string_view& result) {
    char* text = mArena.allocate(maxText);
    if (!text) return Happening::tooMuchData;
    std::size_t length = 0;
    for (int depth = 1;;) {
        const int symbol = mStream.read();
        if (breaksText(symbol, mStream)) return refuse(symbol, Happening::invalidExpression);
        if (symbol == '(') ++depth;
        if (symbol == ')' && --depth == 0) break;
        if (length == maxText) return Happening::tooMuchData;
        text[length++] = static_cast<char>(symbol);
    }
    mArena.trim(text, length);
    result = {text, length};
    return Happening::success;
}

namespace {

// Takes a string whose first quote is read already, or what of it came before the message's end.
void skipString(RemoteStream& stream, int quote) {
    for (int symbol = stream.read(); symbol != quote; symbol = stream.read()) {
        if (!breaksText(symbol, stream)) continue;
        stream.unread();
        return;
    }
}

void skipBlock(RemoteStream& stream) {
    const int digits = stream.read();
    if (classOf(digits) != eSymbolClass::digit) return stream.unread();
    tToken head;
    head.isIndefinite = digits == '0';
    for (int i = '0'; i < digits; ++i) {
        const int symbol = stream.read();
        if (classOf(symbol) != eSymbolClass::digit) return stream.unread();
        head.value = head.value * 10 + static_cast<std::uint32_t>(symbol - '0');
    }
    cBlockInput(stream, head).drop();
}

}  // namespace

bool skipRest(RemoteStream& stream, bool wholeMessage) {
    bool atParameter = false;  // only there "#" begins a block
    for (;;) {
        const int symbol = stream.read();
        const eSymbolClass kind = classOf(symbol);
        switch (kind) {
            case eSymbolClass::newline:
            case eSymbolClass::end:
                return true;
            case eSymbolClass::event:
                stream.unread();
                return true;
            case eSymbolClass::semicolon:
                if (!wholeMessage) return false;
                break;
            case eSymbolClass::quote:
                skipString(stream, symbol);
                break;
            case eSymbolClass::hash:
                if (atParameter) skipBlock(stream);
                break;
            default:
                break;
        }
        atParameter = kind == eSymbolClass::blank || kind == eSymbolClass::comma;
    }
}

std::size_t cBlockInput::read(char* data, std::size_t size) {
    if (mEnded) return 0;
    if (mIsIndefinite) return readToEnd(data, size);
    const std::size_t wanted = std::min<std::size_t>(size, mLeft);
    const std::size_t got = mStream.readBlock(data, wanted);
    mLeft -= static_cast<std::uint32_t>(got);
    mEnded = mLeft == 0 || got < wanted;
    return got;
}

std::size_t cBlockInput::readToEnd(char* data, std::size_t size) {
    std::size_t count = 0;
    while (count < size && !mEnded) {
        const int symbol = mStream.read();
        mEnded = breaksText(symbol, mStream);
        if (mEnded) {
            mStream.unread();
        } else {
            data[count++] = static_cast<char>(symbol);
        }
    }
    return count;
}

bool cBlockInput::drop() {
    char dropped[4096];
    while (read(dropped, sizeof dropped)) {
    }
    return mIsIndefinite || mLeft == 0;
}

}  // namespace orvista

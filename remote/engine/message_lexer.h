#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "remote/engine/decimal_number.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

class cMessageArena;
class RemoteStream;

enum class eLexeme : std::uint8_t {
    separator,   // ";"
    terminator,  // newline or END
    trigger,     // group execute trigger
    blank,       // any run of white space
    comma,
    star,
    question,
    colon,
    at,
    openParenthesis,
    closeParenthesis,
    macroParameter,  // "$1" to "$9"
    mnemonic,
    pathMnemonic,   // directly followed by ":"
    queryMnemonic,  // directly followed by "?"
    number,
    radixNumber,  // "#H", "#Q" or "#B" and digits
    string,
    block,  // the head of a block; its bytes stay in the stream
};

struct tToken {
    static constexpr int maxMnemonic = 13;  // CONFIGURATION, ACTIVEPRINTER

    eLexeme kind = eLexeme::terminator;
    std::string_view text;      // mnemonic in upper case, string without its quotes
    std::uint32_t value = 0;    // of a radix number; the size of a block
    bool isIndefinite = false;  // a block that ends with its message
    tScpiDecimal number;
    std::array<char, maxMnemonic> mnemonic{};
};

// Turns a connection's symbols into the tokens of program messages. Reads one symbol ahead at most, and never skips
// anything after an error.
class cMessageLexer {
public:
    cMessageLexer(RemoteStream& stream, cMessageArena& arena) : mStream(stream), mArena(arena) {}

    // The result is success, an error, or the signal of an event that breaks the message off.
    Happening NextToken(tToken& token);
    // The text of an expression whose "(" is taken already, up to its ")"; inner parentheses belong to it.
    Happening CaptureExpression(std::string_view& text);

    RemoteStream& Stream() { return mStream; }
    cMessageArena& Arena() { return mArena; }

private:
    Happening ScanMnemonic(tToken& token, int symbol);
    Happening ScanSigned(tToken& token, bool negative);
    Happening ScanAfterHash(tToken& token);
    Happening ScanBlockSize(tToken& token, int digits);
    Happening ScanRadixNumber(tToken& token, int bitsPerDigit);
    Happening ScanString(tToken& token, int quote);
    // The error for a symbol that doesn't fit, unless it is an event: that one speaks for itself.
    Happening Refuse(int symbol, Happening error);

    RemoteStream& mStream;
    cMessageArena& mArena;
};

// Drops the rest of a unit, with its separator, or of a whole message, with its terminator. Blocks are dropped by their
// announced size and strings as a whole, so that nothing inside them is taken for a command. An event stays in the
// stream. True when the message has ended.
bool SkipRest(RemoteStream& stream, bool wholeMessage);

// The bytes of a block parameter.
class cBlockInput {
public:
    cBlockInput(RemoteStream& stream, const tToken& head)
        : mStream(stream), mLeft(head.value), mSize(head.value), mIsIndefinite(head.isIndefinite) {}

    // What the client announced; 0 for a block that ends with its message.
    std::uint32_t Announced() const { return mSize; }
    bool IsIndefinite() const { return mIsIndefinite; }
    // Gives fewer bytes than asked for at the end of the block only.
    std::size_t Read(char* data, std::size_t size);
    // Reads what nobody wanted. False when the message ended before the block did.
    bool Drop();

private:
    std::size_t ReadToEnd(char* data, std::size_t size);

    RemoteStream& mStream;
    std::uint32_t mLeft;
    std::uint32_t mSize;
    bool mIsIndefinite;
    bool mEnded = false;
};

}  // namespace orvista

#pragma once

#include <any>
#include <array>
#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

#include "remote/engine/parameters.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

class cMessageLoop;
class cStatusModule;
class RemoteStream;
struct CommandForm;

// A command as the parser leaves it.
struct tParsedCommand {
    static constexpr int maxSuffixes = 8;
    static constexpr int maxParameters = 8;

    const CommandForm* form = nullptr;
    bool isQuery = false;
    int suffixCount = 0;
    int parameterCount = 0;
    std::array<std::int16_t, maxSuffixes> suffixes{};
    std::array<tScpiParam, maxParameters> parameters{};

    // The values that the header's keywords stand for, first keyword first: 0 for CHANnel1. 0 where there is none.
    int Suffix(int i) const { return i < suffixCount ? suffixes[i] : 0; }
};

// Sends an answer that is too long to be kept, straight to the client.
using AnswerWriter = std::function<Happening(RemoteStream& out)>;

// What a query has answered so far. Nothing is sent before its handler has succeeded.
struct tAnswer {
    std::string text;
    int items = 0;
    Happening error = Happening::success;  // an item that can't be written
    AnswerWriter writer;
    std::any reading;  // that a message's queries share
};

// One command or query as its handler sees it: what the header selects, what the message gives, and the answer.
class RemoteCall {
public:
    RemoteCall(const tParsedCommand& command, tAnswer& answer, cMessageLoop& loop)
        : mCommand(command), mAnswer(answer), mLoop(loop) {}

    int Suffix(int i) const { return mCommand.Suffix(i); }

    const tScpiParam& Parameter(int i) const;
    bool Given(int i) const { return Parameter(i).given; }
    eParamClass Kind(int i) const { return Parameter(i).kind; }
    double Number(int i) const { return Parameter(i).number; }
    // The value of a keyword or of a boolean.
    int Value(int i) const { return Parameter(i).value; }
    std::string_view Text(int i) const { return Parameter(i).text; }

    // Each call answers one item; several are joined with ",". An item that the row describes by a keyword table is
    // answered by its keyword. Texts are copied, so a handler may build them where it likes.
    void Answer(bool value);
    void Answer(double value);
    void Answer(float value);
    template <typename T>
    requires(std::integral<T> || std::is_enum_v<T>) void Answer(T value) {
        if constexpr (std::is_enum_v<T> || std::is_signed_v<T>) {
            AnswerInteger(static_cast<long long>(value));
        } else {
            AnswerUnsigned(value);
        }
    }
    void Answer(std::string_view text);
    void Answer(const char* text) { Answer(std::string_view(text)); }
    // Text between quotes; those inside are doubled.
    void AnswerQuoted(std::string_view text);
    // The last item: `writer` sends it once the handler has succeeded, still under the action lock.
    void AnswerBy(AnswerWriter writer);
    // The settings that a list of queries reads, as the commands that would set them.
    Happening AnswerSettings(std::string_view queries);

    // Numbers of one moment for a message's queries until its next command: the first one reads them for all.
    template <class T>
    T ReadTogether(T (*read)()) {
        if (!std::any_cast<T>(&mAnswer.reading)) mAnswer.reading = read();
        return std::any_cast<T>(mAnswer.reading);
    }

    // The connection's own status registers and error queue.
    cStatusModule& Status();

private:
    void AnswerInteger(long long value);
    void AnswerUnsigned(unsigned long long value);
    std::string& NextItem();

    const tParsedCommand& mCommand;
    tAnswer& mAnswer;
    cMessageLoop& mLoop;
};

}  // namespace orvista

#pragma once

// One line from the board socket or from board.conf: "input ch1 sine freq=1250 vpp=2".

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace board {

// Refuses a command. The text says what would be right; the socket puts "error: " before it.
struct CommandError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Command {
public:
    Command(std::string_view line, bool atRest);  // throws CommandError

    const std::string& Name() const { return mName; }
    bool Empty() const { return mName.empty(); }  // a blank line or a comment
    bool AtRest() const { return mAtRest; }       // from board.conf: the state that others may replace and come back to

    // The words after the name, in order. Each is asked for by what it means: Word("channel").
    std::string Word(const std::string& meaning);
    std::string Word(const std::string& meaning, const std::string& fallback);
    bool Takes(std::string_view word);  // the next word, when it is this one
    int Whole(const std::string& meaning, int lowest, int highest);
    int Choice(const std::string& meaning, const std::vector<const char*>& choices);  // the place in the list

    // Values given as name=value.
    double Number(const std::string& name, double fallback);
    double Number(const std::string& name, double fallback, double lowest, double highest);
    std::string Text(const std::string& name, const std::string& fallback);

    // To call before anything is changed: refuses what nobody has asked for.
    void Done() const;

private:
    std::string mName;
    std::vector<std::string> mWords;
    std::map<std::string, std::string> mValues;
    std::vector<std::string> mKnown;
    std::size_t mNext = 0;
    bool mAtRest;
};

// Reads a whole text as a number; units and rests are refused.
double ToNumber(const std::string& what, const std::string& text);

}  // namespace board

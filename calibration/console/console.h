#pragma once

// The debug console: service people look into a working instrument and try its parts, by :DEBug:COMMand and
// :DEBug:QUERy?. A request names a group, one of its words, and arguments:
//
//     <Req><Grp>RUXEL</Grp><Fn>OFFSET</Fn><P N="CHAN">1</P><P N="VALUE">131072</P></Req>
//
// The answer holds what the word has found: <Response><P N="...">...</P></Response>. docs/debug-console.md lists all.

#include <concepts>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace orvista {

// A request as its word sees it. An argument that isn't given reads as an empty text, 0 or false.
class cDebugCall {
public:
    using tTexts = std::map<std::string, std::string, std::less<>>;
    explicit cDebugCall(tTexts arguments) : mArguments(std::move(arguments)) {}

    std::string_view GetArg(std::string_view name) const;
    std::uint32_t GetArgUInt(std::string_view name) const;                   // decimal
    bool GetArgBool(std::string_view name) const;                            // "True"
    std::optional<double> GetNumber(std::string_view name = "VALUE") const;  // also 0x12; nothing when it is none

    void SetResponse(const std::string& name, std::string value) { mResponse[name] = std::move(value); }
    void SetResponse(const std::string& name, const char* value) { mResponse[name] = value; }
    void SetResponse(const std::string& name, bool value) { mResponse[name] = value ? "True" : "False"; }
    void SetResponse(const std::string& name, double value);  // six digits
    void SetResponse(const std::string& name, std::integral auto value) { mResponse[name] = std::to_string(value); }
    void SetHex(const std::string& name, std::uint64_t value);
    void AddName(std::string name);  // of a list: COUNT, NAME0, NAME1 and so on

    const tTexts& Response() const { return mResponse; }

private:
    const tTexts mArguments;
    tTexts mResponse;
    int mNames = 0;
};

// A word runs a routine; false when it failed. Or it is a value, which the word sets to the argument VALUE, and which
// the group's REFRESH answers with all others.
struct tDebugWord {
    const char* word;
    bool (*run)(cDebugCall& call) = nullptr;
    double (*read)(const cDebugCall& call) = nullptr;
    void (*write)(const cDebugCall& call, double value) = nullptr;
    double highest = 1, lowest = 0;
};

struct cDebugGrp {
    const char* name;
    std::span<const tDebugWord> words;
    bool (*accepts)(const cDebugCall& call) = nullptr;  // whether there is what the arguments name
};

// In files of their own beside this one.
extern const cDebugGrp sysGroup, settingsGroup, registerGroup, preampGroup, externalTriggerGroup, frontPanelGroup,
    temperatureGroup, converterGroup, statusPageGroup, auxOutputGroup, waveGeneratorGroup, instrumentGroup,
    calibrationGroup;
std::span<const cDebugGrp* const> DebugGroups();

enum class eDebugResult {
    done,
    syntaxError,  // no such document
    failed,       // no such group or word, or it couldn't do it
};
eDebugResult DebugQuery(std::string_view request, std::string& answer);  // with the action lock held

}  // namespace orvista

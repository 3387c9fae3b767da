/*
 * Reads the command line into a tRunSettings and keeps the settings of this run for the whole
 * program. One table of options drives both the parser and the help text: ParseCommandLine finds
 * the option, gets its value and leaves the check to the option's own function. The caller hands
 * the result to SetRunSettings, and RunSettings, BuildVariant and PortOfThisRun answer from that
 * copy.
 */
#include "runtime/run_settings.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <string_view>

#include "runtime/ports.h"

namespace orvista {

namespace {

// The ports from 32768 on go to outgoing connections of any program.
constexpr int highestOffset = 26800;
// The highest usual port counts here: 26800 + 5900 = 32700.
static_assert(highestOffset + vncPort < 32768);

// A new option needs only a row in the table below. Its set function stores the value and returns
// false to refuse it.
struct tOption {
    std::string_view name;
    const char* value;  // what it takes, as the help names it; null: a switch
    bool (*set)(tRunSettings&, std::string_view);
    const char* help;
};

// The whole text must be a number within the limits: "12x", "+5" and an empty text are refused,
// and number then keeps its value.
bool ReadNumber(std::string_view text, int min, int max, int& number) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || value < min || value > max) return false;
    number = value;
    return true;
}

template <bool tRunSettings::*member>
bool SwitchOn(tRunSettings& settings, std::string_view) {
    // The value of the assignment, true, also reports success.
    return settings.*member = true;
}

bool ChooseBuild(tRunSettings& settings, std::string_view name) {
    const auto* const build = std::ranges::find(buildVariants, name, &tBuildVariant::name);
    if (build == std::end(buildVariants)) return false;
    settings.build = build;
    return true;
}

// Some rows store the value before they check it, as --root and --listen do, so settings from a
// refused command line shouldn't be used. --listen tries the address with port 0, which shows
// whether this computer has it without needing a certain port.
constexpr tOption options[] = {
    {"--root", "DIR", [](tRunSettings& s, std::string_view v) { return !(s.root = v).empty(); },
     "the folder with the instrument's flash, secure, temp and USB volumes"},
    {"--port-offset", "N",
     [](tRunSettings& s, std::string_view v) { return ReadNumber(v, 0, highestOffset, s.portOffset); },
     "adds N (0 to 26800) to every port, so that several instruments run side by side"},
    {"--listen", "ADDRESS",
     [](tRunSettings& s, std::string_view v) { return !v.empty() && CanListenOn(s.listenAddress = v, 0); },
     "the address of this computer that answers; 0.0.0.0 is every one"},
    {"--build", "NAME", ChooseBuild,
     "\"earlier\": works as the instrument's earlier software did; otherwise \"current\""},
    {"--trace", nullptr, SwitchOn<&tRunSettings::trace>,
     "tells here what remote programs send and get, and what the instrument does, as port 5810 does"},
    {"--trace-settings", nullptr, SwitchOn<&tRunSettings::traceSettings>,
     "tells here who sets which setting, and all that follows from it"},
    {"--calChannel", "N", [](tRunSettings& s, std::string_view v) { return ReadNumber(v, 1, 4, s.calibrationChannel); },
     "calibrates this channel only (1 to 4)"},
    {"--builtintexts", nullptr, SwitchOn<&tRunSettings::builtInTexts>, "built-in menu texts, without language files"},
    {"--quicksave", nullptr, SwitchOn<&tRunSettings::quickSave>,
     "keeps the last setup in a short form, for a slow flash memory"},
    {"--invsoft", nullptr, SwitchOn<&tRunSettings::invertedSoftkeys>, "softkeys in reverse order"},
    {"--oldadcstartup", nullptr, SwitchOn<&tRunSettings::oldAdcStartup>, "former start sequence of the converters"},
    {"--disdcc", nullptr, SwitchOn<&tRunSettings::disableDcc>, "converters without duty-cycle correction"},
    {"--mondll", nullptr, SwitchOn<&tRunSettings::monitorDll>, "watches the converters' delay loops"},
    {"--sliceid", nullptr, SwitchOn<&tRunSettings::sliceId>,
     "the converters tell their slices' numbers in place of samples"},
    {"--sliceid1", nullptr, SwitchOn<&tRunSettings::sliceId1>,
     "the converters give two patterns in turn, four slices each"},
    {"--sliceid2", nullptr, SwitchOn<&tRunSettings::sliceId2>, "the same two patterns, the second one first"},
};

std::string Help() {
    std::string text = "Options:\n";
    for (const tOption& option : options) {
        std::string name(option.name);
        if (option.value) name.append(" ").append(option.value);
        // Pads to 24 columns, so "--root DIR" gets 14 spaces; the maximum keeps a longer name from
        // being cut.
        name.resize(std::max<std::size_t>(name.size(), 24), ' ');
        text.append("  ").append(name).append(option.help).append("\n");
    }
    return text;
}

// Names must match in full, which keeps --trace and --trace-settings apart. Null for an unknown
// name.
const tOption* FindOption(std::string_view name) {
    for (const tOption& option : options) {
        if (option.name == name) return &option;
    }
    return nullptr;
}

tRunSettings theSettings;

}  // namespace

// Works from left to right and stops at the first help request or mistake; what came before is
// already in settings. When an option is repeated, the last one holds.
eCommandLine ParseCommandLine(std::span<const char* const> arguments, tRunSettings& settings, std::string& message) {
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--help" || argument == "-h") {
            message = Help();
            return eCommandLine::help;
        }
        const std::size_t equals = argument.find('=');
        // Without "=" the position is npos, and substr takes the whole argument.
        const std::string name(argument.substr(0, equals));
        const tOption* option = FindOption(name);
        if (!option) {
            message = "There is no option \"" + name + "\"; --help lists them.";
            return eCommandLine::refused;
        }
        std::string_view value;
        if (equals != std::string_view::npos) {
            value = argument.substr(equals + 1);
        } else if (option->value && i + 1 < arguments.size()) {
            // The increment makes the loop skip this argument, which is the value and not an
            // option.
            value = arguments[++i];
        }
        // A switch refuses a text after "=", as in --trace=1. An option that lacks its value hands
        // an empty text to its set function.
        if (option->value ? !option->set(settings, value) : !value.empty() || !option->set(settings, value)) {
            const std::string problem =
                value.empty() ? " needs a value: " : " can't be \"" + std::string(value) + "\": ";
            // --port-offset 30000, for example, gives: --port-offset can't be "30000":
            // --port-offset N, followed by the help text.
            message = option->value ? name + problem + name + " " + option->value + ", " + option->help + "."
                                    : name + " takes no value.";
            return eCommandLine::refused;
        }
    }
    return eCommandLine::run;
}

const tRunSettings& RunSettings() {
    return theSettings;
}

void SetRunSettings(const tRunSettings& settings) {
    theSettings = settings;
    // An absolute path keeps its meaning if the working folder changes later. Normalizing works on
    // the text alone and can leave a separator at the end, which the loop removes, except from "/"
    // itself.
    theSettings.root = std::filesystem::absolute(settings.root).lexically_normal().string();
    while (theSettings.root.size() > 1 && theSettings.root.ends_with('/')) theSettings.root.pop_back();
}

const tBuildVariant& BuildVariant() {
    return *theSettings.build;
}

int PortOfThisRun(int port) {
    return port + theSettings.portOffset;
}

}  // namespace orvista

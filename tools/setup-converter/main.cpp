// Turns setups of the older software into XML:
//
//     Tabrix [-v] FILE [-o OUTPUT] ...

#include <strings.h>

#include <algorithm>
#include <cstdio>
#include <fstream>

#include "conversion.h"
#include "progress.h"
#include "tools/own_limits.h"

namespace {

using namespace orvista::converter;

constexpr const char* usage =
    "\nTabrix:  Converts legacy Orvista 6.1 and past setups to XML format.\n\n"
    "Any number of setup files and corresponding output files may be specified.\n"
    "If an output file is not given, the input setup file will be overwritten.\n"
    "Format:  Tabrix [filename0] [-o outputfile0] [filename1] [-o outputfile1] [filename2] [-o outputfile2]...\n\n";

bool IsOneOf(const char* argument, std::initializer_list<const char*> options) {
    return std::ranges::any_of(options, [&](const char* option) { return strcasecmp(argument, option) == 0; });
}

bool ConvertFile(const std::string& input, const std::string& output) {
    Tell("Converting setup file: " + input);
    Tell(output.empty() ? "Overwriting input file." : "Outputting to file: " + output);
    Tell("Opening " + input + " now");
    std::ifstream file(input, std::ios::binary);
    if (!file) {
        Tell("Can't open " + input);
        return false;
    }
    Tell("File " + input + " is now open");
    const auto setup = cOldSetup::Read(file, input);
    if (!setup) return false;
    Tell("Converting settings to XML.");
    const std::string document = Convert(*setup).Text();
    Tell("Saving XML file to disk.");
    return WriteWholeFile(output.empty() ? input : output, document);
}

// The number of those that failed.
int ConvertAll(std::span<char*> arguments) {
    int failed = 0;
    for (std::size_t at = 0; at < arguments.size(); ++at) {
        const std::string input = arguments[at];
        if (input.starts_with('-')) continue;
        const bool isNamed = at + 1 < arguments.size() && std::string_view(arguments[at + 1]).starts_with("-o");
        const bool lacksName = isNamed && at + 2 == arguments.size();
        const std::string output = isNamed && !lacksName ? arguments[at + 2] : "";
        const bool isConverted = !lacksName && ConvertFile(input, output);
        const char* const result = isConverted ? "successful" : "failed";
        if (isNamed && !lacksName)
            std::printf("%s -> %s: Conversion %s.\n", input.c_str(), output.c_str(), result);
        else
            std::printf("%s:  Conversion %s.\n", input.c_str(), result);
        if (isNamed) at += 2;
        failed += !isConverted;
    }
    return failed;
}

}  // namespace

int main(int argc, char** argv) {
    orvista::LimitMemory(512 << 20);
    const std::span arguments(argv + std::min(argc, 1), argv + argc);
    std::printf("Corvane, 2010.\nFor help, use the '-help' or '-?' command switch.\n\n");
    bool hasWork = false;
    for (const char* argument : arguments) {
        if (IsOneOf(argument, {"-v", "-verbose"})) {
            TellProgress();
            std::printf("Verbose output enabled.\n");
        } else if (IsOneOf(argument, {"-ver"})) {
            std::printf("\nv.20100623a\n");
            return 0;
        } else if (IsOneOf(argument, {"-help", "-h", "-?"})) {
            std::printf("%s", usage);
            return 0;
        } else {
            hasWork = true;
        }
    }
    std::printf("\n");
    if (!hasWork) {
        std::printf("Nothing to do.  Exiting...\n");
        return 0;
    }
    return std::min(ConvertAll(arguments), 255);  // a program can't tell more
}

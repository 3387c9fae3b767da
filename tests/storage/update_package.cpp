/*
 * Opens a software package on a running instrument and watches from outside what follows. Cabinet
 * and Message build the package in memory. A shell script takes the place of the install service,
 * logs its arguments and answers with a chosen exit status, while the askUser hook records and
 * answers the questions. The main scale shows whether the instrument went back to its factory
 * settings. The steps build on each other, since the log, the script and the questions are kept
 * from one attempt to the next.
 */
#include "storage/requests/update_package.h"

#include <filesystem>
#include <fstream>

#include <doctest/doctest.h>

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "settings/timebase/timebase_controls.h"
#include "storage/requests/open_file.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;

namespace {

std::string Little(std::uint32_t number, int bytes) {
    std::string text;
    // The lowest byte goes first: 0x1234 in two bytes gives 34 12 (hex).
    for (int i = 0; i < bytes; ++i) text += static_cast<char>(number >> 8 * i);
    return text;
}

// A cabinet with these files, as they are.
std::string Cabinet(const std::vector<std::pair<std::string, std::string>>& files) {
    // One folder with one uncompressed data block holds the content. The block's sizes are written
    // in 16 bits, so the texts together have to stay below 64 KiB.
    constexpr std::uint32_t head = 36, folder = 8;
    std::string list, content;
    for (const auto& [name, text] : files) {
        // content.size() is where this text will start, so the entry must be made before the text
        // is appended. An entry takes 17 bytes plus the name: 27 for recipe.xml, and the next file
        // starts at 9, the length of "<recipe/>".
        list += Little(text.size(), 4) + Little(content.size(), 4) + Little(0, 8) + name + '\0';
        content += text;
    }
    // With recipe.xml and UpdateMsg.xml the list takes 27 + 30 bytes, so the block starts at 36 +
    // 8 + 57 = 101.
    const std::uint32_t data = head + folder + list.size();
    return "MSCF" + Little(0, 4) + Little(data + 8 + content.size(), 4) + Little(0, 4) + Little(head + folder, 4) +
           Little(0, 4) + "\x03\x01" + Little(1, 2) + Little(files.size(), 2) + Little(0, 6) + Little(data, 4) +
           Little(1, 2) + Little(0, 2) + list + Little(0, 4) + Little(content.size(), 2) + Little(content.size(), 2) +
           content;
}

std::string Message(const std::string& version, const std::string& meaning, const std::string& text = "") {
    return "<InstallMessage version=\"" + version + "\" msgMeaning=\"ADVM_UPGRADE_MSG_" + meaning + "\">" + text +
           "</InstallMessage>";
}

}  // namespace

TEST_CASE("An update package is judged before anything happens, and tells its messages first") {
    tRunningInstrument instrument;
    const std::filesystem::path service = instrument.board.root / "Secure/bin/orvistaInstallService",
                                log = instrument.board.root / "calls.txt";
    const auto install = [&](int judgement) {
        // The stream is a temporary that closes with this statement, so the script is whole before
        // it becomes executable.
        std::ofstream(service) << "#!/bin/sh\necho \"$@\" >>" << log << "\nexit " << judgement << "\n";
        std::filesystem::permissions(service, std::filesystem::perms::owner_all);
    };
    const auto calls = [&] {
        std::ifstream file(log);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string package = "\\usb\\new software.cab", copy = "\\Corvane Flash\\webupdate\\new software.cab";
    // Only the first and the third message leave a line in the question checked at the end.
    const std::string messages = "<InstallMessages>" + Message("99.00", "FEATURE", "More bits.") +
                                 Message("01.00", "DOWNGRADE") + Message("99.10", "REOMTE") +
                                 Message("99.10", "OTHER") + "</InstallMessages>";
    REQUIRE(WriteWholeFile(package, Cabinet({{"recipe.xml", "<recipe/>"}, {"UpdateMsg.xml", messages}})));

    std::vector<std::string> questions;
    bool agrees = true;
    hooks::askUser = [&](eDialog, const tMessage& message) {
        if (message.id == eMessage::askInstall) return 1;
        questions.push_back(message.texts.at(0));
        return int(agrees);
    };
    const auto open = [&] {
        instrument.Act([&] {
            // Serves as a mark: the factory value has to differ from it, or open could not tell an
            // installation from a refusal.
            ctrl::mainScale.Set(0.002);
            ctrl::ResolveChanges(false);
            OpenFileByType(package);
            ctrl::ResolveChanges(false);
        });
        return ctrl::mainScale != 0.002;  // it has its factory settings
    };

    CHECK_FALSE(open());  // nobody can judge it
    // Exit status 0 refuses the package and 1 lets it through, unlike the usual meaning in a
    // shell.
    install(0);
    CHECK_FALSE(open());
    // The whole log is compared, so there was one call, for the package where it lies.
    CHECK(calls() == "--validateOnly " + HostPath(package) + "\n");
    CHECK_FALSE(FileExists(copy));
    install(1);
    agrees = false;
    CHECK_FALSE(open());
    agrees = true;
    CHECK(open());
    // The newline before the path shows that the last call has no option in front of it.
    CHECK(Becomes([&] { return calls().ends_with("\n" + HostPath(copy) + "\n"); }));
    CHECK(ReadWholeFile(copy) == ReadWholeFile(package));
    REQUIRE(questions.size() == 4);
    CHECK(questions[0] ==
          "Some functions will work in another way. More bits.\nSome remote commands will work in another way.\n");
    // The hook above refers to locals that are destroyed before the instrument is, so it must not
    // stay in place.
    hooks::askUser = [](eDialog, const tMessage&) { return 0; };
}

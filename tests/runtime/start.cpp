/*
 * Checks starting and stopping on two levels. The first cases hand small recorded services to a
 * cServiceSequence and read the order of calls from one shared string, lower case for a start and
 * upper case for a stop. The later cases run the built program as a child process, collect both
 * its outputs through one pipe, and judge it by its text and exit code. Fresh port offsets and
 * temporary folders keep these runs out of each other's way.
 */
#include <doctest/doctest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <string>
#include <vector>

#include "remote/transport/server_port.h"
#include "runtime/file_system.h"
#include "runtime/ports.h"
#include "runtime/services.h"

using namespace orvista;
namespace fs = std::filesystem;

namespace {

std::string steps;

// The letter is a template argument, so the lambdas need no captures and each letter has a flag of
// its own. That flag is static: the latest call for a letter decides for all services made with
// it. A start that fails still leaves its letter, so "shS" reads as s started, h tried, s stopped.
template <char name>
tService Recorded(eService place, bool starts = true) {
    static bool works;
    works = starts;
    return {.place = place,
            .name = "recorded",
            .start = [](std::string& error) { return steps += name, error = works ? "" : "no hardware", works; },
            .stop = [] { steps += static_cast<char>(name - 'a' + 'A'); }};
}

// The instrument as people start it, with its two outputs.
class cProgram {
public:
    cProgram(const fs::path& program, std::vector<std::string> arguments) {
        int ends[2];
        REQUIRE(pipe(ends) == 0);
        mProcess = fork();
        if (mProcess == 0) {
            dup2(ends[1], STDOUT_FILENO);
            dup2(ends[1], STDERR_FILENO);
            close(ends[0]);
            close(ends[1]);
            std::vector<char*> all{const_cast<char*>(program.c_str())};
            for (std::string& argument : arguments) all.push_back(argument.data());
            all.push_back(nullptr);
            // The alarm survives execv, so a program that hangs is ended by SIGALRM after 60
            // seconds, and ExitCode() then returns a negative number instead of blocking the
            // tests.
            alarm(60);
            execv(program.c_str(), all.data());
            // Reached when execv fails. _exit skips the exit handlers that the child inherited
            // from the test program, and 99 is a code that no case expects.
            _exit(99);
        }
        // While the parent holds a write end, reading can't reach the end of the file after the
        // program has gone. Programs started later would inherit it too.
        close(ends[1]);
        mOutput = fdopen(ends[0], "r");
    }
    ~cProgram() { std::fclose(mOutput); }

    // Blocks until a line completes the text or the output ends. The search covers all that was
    // read so far, so a text may span several reads, but at least one new line has to arrive.
    bool ReadUntil(const std::string& text) {
        char line[1024];
        while (std::fgets(line, sizeof line, mOutput)) {
            mText += line;
            if (mText.find(text) != std::string::npos) return true;
        }
        return false;
    }
    void Signal(int number) const { kill(mProcess, number); }
    // Reads to the end first, as three line feeds in a row aren't expected: a program whose pipe
    // is full would block and not exit. After this Text() is complete. The process is reaped here,
    // so call it once. Death by a signal gives the negative signal number.
    int ExitCode() {
        ReadUntil("\n\n\n");
        int status = 0;
        waitpid(mProcess, &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
    }
    const std::string& Text() const { return mText; }

private:
    pid_t mProcess;
    std::FILE* mOutput;
    std::string mText;
};

// Below the ports that the system gives to outgoing connections.
std::string FreeOffset() {
    // The process number spreads test programs that run side by side. With process 100 the counter
    // starts at 700, so the first offset tried is 1000 + 701 * 10 = 8010. Offsets run from 1000 to
    // 8990 in tens, and the counter moves on with each call, so two instruments in one case don't
    // get the same one.
    static int tried = getpid() * 7;
    while (true) {
        const int offset = 1000 + ++tried % 800 * 10;
        const auto isFree = [offset](int port) { return CanListenOn("127.0.0.1", port + offset); };
        if (std::ranges::all_of(std::array{telnetPort, socketPort, vxi11Port, debugServerPort, pagePort, vncPort},
                                isFree))
            return std::to_string(offset);
    }
}

struct tTemporaryFolder {
    tTemporaryFolder() {
        // An array and not a pointer to the literal, because mkdtemp writes the final name into
        // it.
        char name[] = "/tmp/orvista-start-XXXXXX";
        path = mkdtemp(name);
    }
    ~tTemporaryFolder() { fs::remove_all(path); }
    fs::path path;
};

}  // namespace

TEST_CASE("Services start in order, stop in theirs, and a failure takes the started ones down") {
    std::string error;
    cServiceSequence all({Recorded<'r'>(eService::remote), Recorded<'h'>(eService::hardware),
                          Recorded<'u'>(eService::userInterface), Recorded<'s'>(eService::settings)});
    steps.clear();
    REQUIRE(all.Start(error));
    all.Stop();
    all.Stop();
    // Stopping isn't the reverse of starting: the user interface goes before the remote service,
    // though it also started before it. The second Stop() adds nothing.
    CHECK(steps == "shurURHS");

    cServiceSequence failing(
        {Recorded<'r'>(eService::remote), Recorded<'h'>(eService::hardware, false), Recorded<'s'>(eService::settings)});
    steps.clear();
    CHECK_FALSE(failing.Start(error));
    CHECK(error == "no hardware");
    CHECK(steps == "shS");

    error.clear();
    cServiceSequence silent({{.place = eService::vnc, .name = "tMute", .start = [](std::string&) { return false; }}});
    CHECK_FALSE(silent.Start(error));
    CHECK(error == "tMute can't start.");
}

TEST_CASE("A service starts after the one that it names, whatever their names are") {
    const auto named = [](tService service, const char* name, const char* after) {
        service.name = name;
        service.after = after;
        return service;
    };
    const tService front = named(Recorded<'f'>(eService::hardware), "a front end", "the chips"),
                   trigger = named(Recorded<'t'>(eService::hardware), "b trigger", "a front end"),
                   chips = named(Recorded<'c'>(eService::hardware), "the chips", nullptr),
                   late = named(Recorded<'l'>(eService::screen), "screen", nullptr);
    std::string error;
    steps.clear();
    cServiceSequence sequence({trigger, late, front, chips});
    REQUIRE(sequence.Start(error));
    sequence.Stop();
    // The list is given out of order. Within the hardware the names in "after" decide, giving c,
    // f, t; the screen comes later by its place.
    CHECK(steps == "cftlLTFC");

    steps.clear();
    // Three ways to name a wrong predecessor: one that starts later, one that isn't there, and the
    // service itself. They are found before anything starts, so steps stays empty.
    for (const char* wanted : {"screen", "nobody", "b trigger"}) {
        CHECK_FALSE(cServiceSequence({named(trigger, "b trigger", wanted), late}).Start(error));
        CHECK(error ==
              "The service \"b trigger\" waits for \"" + std::string(wanted) + "\", which doesn't start before it.");
    }
    CHECK(steps.empty());
}

TEST_CASE("The instrument starts, serves one user of its root, and leaves nothing behind") {
    const fs::path program = fs::path(GetProgramFolder()) / "Ostrel";
    const tTemporaryFolder folder;
    const std::string root = folder.path / "instrument";
    // The second round uses the same root, so it also shows that the first one left nothing there
    // that prevents a start.
    for (const int signal : {SIGINT, SIGTERM}) {
        cProgram instrument(program, {"--root", root, "--port-offset", FreeOffset()});
        REQUIRE(instrument.ReadUntil("Orvista is ready"));
        CHECK(fs::exists(root + "/board.sock"));

        // It has ports of its own, so the shared root is what makes it fail.
        cProgram second(program, {"--root", root, "--port-offset", FreeOffset()});
        CHECK(second.ExitCode() == 1);
        CHECK(second.Text().find("Another instrument runs in") != std::string::npos);

        instrument.Signal(signal);
        instrument.Signal(signal);  // as some supervisors do
        CHECK(instrument.ExitCode() == 0);
        CHECK(instrument.Text().find("still runs") == std::string::npos);
        CHECK_FALSE(fs::exists(root + "/board.sock"));
    }
}

TEST_CASE("What can't start says why") {
    const fs::path program = fs::path(GetProgramFolder()) / "Ostrel";
    cProgram mistaken(program, {"--rot", "/tmp"});
    // Code 2 stands for a command line that can't be used, code 1 for a start that failed.
    CHECK(mistaken.ExitCode() == 2);
    CHECK(mistaken.Text() == "There is no option \"--rot\"; --help lists them.\n");

    const tTemporaryFolder folder;
    // The copy has none of the files that lie beside the original, so it finds no core to load.
    fs::copy_file(program, folder.path / "Ostrel");
    cProgram alone(folder.path / "Ostrel", {});
    CHECK(alone.ExitCode() == 1);
    CHECK(alone.Text().starts_with("The instrument's core can't be loaded"));

    cProgram nowhere(program, {"--listen", "300.1.1.1"});
    CHECK(nowhere.ExitCode() == 2);
    CHECK(nowhere.Text().starts_with("--listen can't be \"300.1.1.1\": --listen ADDRESS"));

    const std::string offset = FreeOffset();
    // Opened after FreeOffset() found the port free, and held until the program has ended. With
    // offset 8010 this is port 13035.
    const cServerPort taken("127.0.0.1", 5025 + std::stoi(offset));
    cProgram late(program, {"--root", folder.path / "late", "--port-offset", offset});
    CHECK(late.ExitCode() == 1);
    CHECK(late.Text() == "Port " + std::to_string(taken.Port()) + " is in use. Choose others with --port-offset.\n");

    cProgram unwritable(program, {"--root", "/proc/nowhere", "--port-offset", FreeOffset()});
    CHECK(unwritable.ExitCode() == 1);
}

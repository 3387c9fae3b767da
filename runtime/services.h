#pragma once

// The parts of the instrument that start and stop with it. Each folder registers its own:
//
//     const cServiceEntry remoteService({.place = eService::remote, .name = "tRemote",
//                                        .start = StartRemote, .stop = KillRemote, .address = SocketAddress});
//
// Of several in one place those that need another one name it (`.after`); the others start in the order of their names.
//
// What isn't built in isn't in the list, and the instrument starts without it.

#include <cstdint>
#include <string>
#include <vector>

namespace orvista {

// In the order of the start. The order of the stop stands in services.cpp.
enum class eService : std::uint8_t {
    settings,       // the catalogue of controls; its stop saves what changed last
    hardware,       // drivers, from the first register to the front end
    calibration,    // factors and their files
    analysis,       // measurements, decoders, mask test
    panel,          // what the panel shows, before anybody draws it
    screen,         // tScreen
    userInterface,  // tLocal; recalls the last setup when event 0 lets it, then calls SetUserInterfaceReady
    remote,         // tRemote
    spooler,        // tSpooler
    signalPath,     // tSigPath
    vnc,            // tVnc
    web,
};

struct tService {
    eService place;
    const char* name;
    const char* after = nullptr;         // in one place: the service that must have started, by its name
    bool (*start)(std::string& error);   // false with a sentence ends the start of the instrument
    void (*stop)() = nullptr;            // returns when its threads, files and ports are gone
    std::string (*address)() = nullptr;  // where people reach it: "SCPI on port 5025"
};

class cServiceEntry {
public:
    explicit cServiceEntry(const tService& service);
};

class cServiceSequence {
public:
    explicit cServiceSequence(std::vector<tService> services);
    // On failure those that had started are stopped again.
    bool Start(std::string& error);
    void Stop();
    bool IsRunning(eService place) const;
    std::string Addresses() const;  // of those that run, separated by commas

private:
    std::vector<tService> mServices;
    std::string mFault;  // of their order
    std::vector<tService> mRunning;
};

std::vector<tService> RegisteredServices();

}  // namespace orvista

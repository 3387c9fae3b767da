// Putting the next measurement together, for programs.
#pragma once

namespace orvista::ctrl {

// While it lives, the next measurement may be one that only remote programs can ask for. After the last resolve of its
// scope the menu's list holds again.
class cByRemoteProgram {
public:
    cByRemoteProgram();
    ~cByRemoteProgram();
    cByRemoteProgram(const cByRemoteProgram&) = delete;
    cByRemoteProgram& operator=(const cByRemoteProgram&) = delete;
};

}  // namespace orvista::ctrl

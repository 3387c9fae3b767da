#pragma once

// Drivers that others call without knowing who they are. The interface's own class does nothing and answers "nothing
// there", so before an owner has installed its driver (and in tests) callers need no check:
//
//     Install<cGuiDvr>(&planes);       // at start; null before the owner goes
//     Installed<cGuiDvr>().FillRect(...)

#include <atomic>
#include <type_traits>

namespace orvista {

template <class Driver>
inline Driver gNothingThere;

template <class Driver>
inline std::atomic<Driver*> gInstalled{&gNothingThere<Driver>};

template <class Driver>
Driver& Installed() {
    return *gInstalled<Driver>.load();
}

template <class Driver>
void Install(std::type_identity_t<Driver>* driver) {
    gInstalled<Driver>.store(driver ? driver : &gNothingThere<Driver>);
}

}  // namespace orvista

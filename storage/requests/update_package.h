#pragma once

// Packages with a newer software. An install service, a program of its own, judges and installs them; without one every
// package is refused. By who holds the action lock.

#include <string>

namespace orvista {

bool IsUpdatePackage(const std::string& path);

// What the package wants to tell users of an earlier version; false when they decline. For the panel's thread.
bool ShowInstallMessages(const std::string& path);
// False, and everything is as it was: the package isn't valid or can't be installed; the user, or the program whose
// command it was, has been told why. True: the service installs it, and the instrument has its factory settings.
bool InstallUpdatePackage(const std::string& path);

}  // namespace orvista

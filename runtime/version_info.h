#pragma once

#include <ctime>
#include <string>

namespace orvista {

std::string GetSoftwareVersion();  // "01.00.2025030100": version, build date and the build's number on that day
std::string GetSoftwareVersionText(bool withDate);
std::tm GetBuildDate();  // the clock never shows an earlier one

}  // namespace orvista

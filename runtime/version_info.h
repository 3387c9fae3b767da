#pragma once

#include <ctime>
#include <string>

namespace orvista {

std::string getSoftwareVersion();  // "01.00.2025030100": version, build date and the build's number on that day
std::string getSoftwareVersionText(bool withDate);
std::tm getBuildDate();  // the clock never shows an earlier one

}  // namespace orvista

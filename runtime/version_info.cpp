/*
 * Builds the version text from a fixed number and the date on which this source was compiled;
 * until it is compiled again, the date stays the same.
 */
#include "runtime/version_info.h"

namespace orvista {

namespace {

constexpr const char* version = "01.00";
constexpr const char* buildDate = __DATE__;  // "Feb 26 2015"
constexpr const char* buildTime = __TIME__;

std::string BuildDateTime() {
    return std::string(buildDate) + ", " + buildTime;
}

}  // namespace

std::tm GetBuildDate() {
    std::tm date{};
    // A blank in the format also matches the two before a one-digit day.
    strptime(buildDate, "%b %d %Y", &date);
    return date;
}

std::string GetSoftwareVersion() {
    char date[16];
    const std::tm built = GetBuildDate();
    std::strftime(date, sizeof date, "%Y%m%d", &built);
    return std::string(version) + "." + date + "00";
}

std::string GetSoftwareVersionText(bool withDate) {
    return withDate ? GetSoftwareVersion() + "  " + BuildDateTime() : GetSoftwareVersion();
}

}  // namespace orvista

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

std::tm getBuildDate() {
    std::tm date{};
    strptime(buildDate, "%b %d %Y", &date);
    return date;
}

std::string getSoftwareVersion() {
    char date[16];
    const std::tm built = getBuildDate();
    std::strftime(date, sizeof date, "%Y%m%d", &built);
    return std::string(version) + "." + date + "00";
}

std::string getSoftwareVersionText(bool withDate) {
    return withDate ? getSoftwareVersion() + "  " + BuildDateTime() : getSoftwareVersion();
}

}  // namespace orvista

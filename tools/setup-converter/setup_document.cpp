#include "setup_document.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

namespace orvista::converter {

namespace {

std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        if (c == '<')
            escaped += "&lt;";
        else if (c == '&')
            escaped += "&amp;";
        else if (c == '>')
            escaped += "&gt;";
        else
            escaped += c;
    }
    return escaped;
}

bool WriteAll(int file, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        content.remove_prefix(std::size_t(written));
    }
    return true;
}

}  // namespace

void cSetupDocument::Open(const char* type, std::string_view name) {
    mControls += "<ctrl type=\"" + std::string(type) + "\">\r\n<name>" + std::string(name) + "</name>\r\n";
}

void cSetupDocument::Add(const char* type, std::string_view name, std::string_view value) {
    Open(type, name);
    mControls += "<val>" + Escaped(value) + "</val>\r\n</ctrl>\r\n";
}

void cSetupDocument::AddList(const char* type, std::string_view name,
                             const std::vector<std::optional<std::string>>& values) {
    if (std::ranges::none_of(values, &std::optional<std::string>::has_value)) return;
    Open(type, name);
    for (std::size_t at = 0; at < values.size(); ++at)
        if (values[at])
            mControls += "<val muxpos=\"" + std::to_string(at) + "\">" + Escaped(*values[at]) + "</val>\r\n";
    mControls += "</ctrl>\r\n";
}

std::string cSetupDocument::Text() const {
    return "<setup prod=\"Orvista\" ver=\"01.00.0000000000\" srver=\"2.0\">\r\n<command_section/>\r\n"
           "<control_section>\r\n" +
           mControls + "</control_section>\r\n</setup>\r\n";
}

bool WriteWholeFile(const std::string& path, std::string_view content) {
    std::error_code error;
    const std::filesystem::path linked = std::filesystem::canonical(path, error);
    const std::string target = error ? path : linked.string();
    struct stat before {};
    const bool exists = stat(target.c_str(), &before) == 0;
    if (exists && (!S_ISREG(before.st_mode) || before.st_nlink == 0)) {  // a terminal, a pipe, a file in memory
        const int file = open(target.c_str(), O_WRONLY | O_CLOEXEC);
        const bool written = file >= 0 && WriteAll(file, content);
        return file >= 0 && close(file) == 0 && written;
    }
    if (exists && access(target.c_str(), W_OK) != 0) return false;

    std::string beside = target + ".XXXXXX";
    const int file = mkostemp(beside.data(), O_CLOEXEC);
    if (file < 0) return false;
    const mode_t hidden = umask(0);
    umask(hidden);
    bool written = fchmod(file, exists ? before.st_mode & 07777 : 0666 & ~hidden) == 0;
    written = written && WriteAll(file, content) && fsync(file) == 0;
    written = close(file) == 0 && written && rename(beside.c_str(), target.c_str()) == 0;
    if (!written) unlink(beside.c_str());
    return written;
}

}  // namespace orvista::converter

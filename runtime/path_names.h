#pragma once

// Paths of the instrument: "\Corvane Flash\setups\setup_0.scp". The first folder is the volume. Separators may be
// "\" or "/", case doesn't matter. These routines work on the text alone; file_system.h finds the file.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace orvista {

inline constexpr std::string_view flashFolder = "\\Corvane Flash\\";
inline constexpr std::string_view setupsFolder = "\\Corvane Flash\\setups\\";
inline constexpr std::string_view configFolder = "\\Corvane Flash\\config\\";
inline constexpr std::string_view masksFolder = "\\Corvane Flash\\masks\\";
inline constexpr std::string_view arbFolder = "\\Corvane Flash\\arb\\";
inline constexpr std::string_view wfmMemFolder = "\\Corvane Flash\\wfmMem\\";
inline constexpr std::string_view secureFolder = "\\Secure\\";
inline constexpr std::string_view calFolder = "\\Secure\\cal\\";
inline constexpr std::string_view tempFolder = "\\Temp\\";

// The numbered user files: setups 0 to 9, masks and arbitrary waveforms 0 to 3, waveform memories.
std::string MakeSetupPath(unsigned n);
std::string MakeMaskPath(unsigned n);
std::string MakeArbPath(unsigned n);
std::string MakeWfmMemPath(unsigned n);
// Whether these name one of the first three kinds. Without a name the folder decides, without an extension the name.
bool IsUserFileName(std::string_view folder, std::optional<std::string_view> name = {},
                    std::optional<std::string_view> extension = {});

std::string_view GetFileName(std::string_view path);
// A name, or a whole path, as the screen can show it: control characters would change its fonts.
std::string ShownName(std::string_view name);
std::string_view GetBaseName(std::string_view path);
std::string_view GetExtension(std::string_view path, bool withoutDot = true);
bool HasExtension(std::string_view path, std::string_view extension);  // without dot

struct tPathParts {
    std::string_view folder;  // up to and with the last separator
    std::string_view name;
    std::string_view base;
    std::string_view extension;  // without dot
};
tPathParts SplitPath(std::string_view path);

std::string ShownPath(std::string_view path);                          // by the name that the panel gives the flash
std::string JoinPath(std::string_view folder, std::string_view name);  // with one separator between them

// The names along a path with "." and ".." worked out; nothing when it leads out of the root or holds a name that the
// instrument's volumes can't store.
std::optional<std::vector<std::string>> PathNames(std::string_view path);
bool IsSamePath(std::string_view a, std::string_view b);

}  // namespace orvista

#pragma once

// Which columns a protocol's list has. Columns count from 1; column 0 is the row's mark.

#include <algorithm>
#include <span>
#include <string_view>

#include "controls/menu_texts.h"

namespace orvista {

enum class eListerColumn { shown, fileOnly, hidden };
struct tListerColumn {
    const char* name;  // in files
    int width;         // in characters
    eListerColumn kind = eListerColumn::shown;
    tMenuText title{};

    constexpr tListerColumn(const char* name, int width, eListerColumn kind = eListerColumn::shown)
        : name(name), width(width), kind(kind), title(name) {}
};
// The first two of each protocol.
constexpr int listerTime = 1, listerBusName = 2;
constexpr tListerColumn timeColumn{"Time", 9}, busColumn{"Serial Bus", 1, eListerColumn::fileOnly};

struct tListerColumns {
    std::span<const tListerColumn> columns;  // column 1 is the first one
    int detail = 0;                          // the one whose text is long; 0: none
    int mostRows = 0;                        // so many that the list takes about a megabyte

    int Count() const { return static_cast<int>(columns.size()); }
    int Find(std::string_view name) const {  // 0: there is none
        const auto found = std::ranges::find(columns, name, &tListerColumn::name);
        return found == columns.end() ? 0 : static_cast<int>(found - columns.begin()) + 1;
    }
    const tListerColumn& Column(int number) const { return columns[static_cast<std::size_t>(number - 1)]; }
};

}  // namespace orvista

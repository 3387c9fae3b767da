#pragma once

// Finds the packets of a serial bus whose fields have the values that are searched for, as the list of packets shows
// them. They are marked there, and are the search's events.

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "analysis/decode/lister_store.h"

namespace orvista {

struct tCellTest {
    std::vector<const char*> columns;  // it holds for one of these, by their names in files
    std::function<bool(const std::string& cell)> fits;
};

struct tPacketSearch {
    int bus = -1;                  // from 0; -1: no packets are searched for
    std::vector<tCellTest> tests;  // all of them
};

// With the signal path halted. The record on the screen is searched when the path goes on.
void SetPacketSearch(tPacketSearch search);
// The chosen row becomes an event, or isn't one any more, until another record is searched.
void TogglePacketMark();

bool Matches(const tPacketSearch& search, const tListerRow& row);

// Whether digits, without the blanks between bytes, begin with a pattern. X and $ stand for any digit.
bool BeginsWith(std::string cell, std::string_view pattern);

}  // namespace orvista

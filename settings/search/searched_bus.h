#pragma once

namespace orvista::ctrl {

// The bus, from 0, that searches for packets look at, and whose format limits their values; the last one while no bus
// is searched.
int SearchedBus();
// In which words of its length are written.
int DigitsOfSpiWord();

}  // namespace orvista::ctrl

/*
 * Lists the run states as a scoped enum, stopped being 0.
 */
#pragma once

namespace orvista {

enum class eRunMode { stopped, running, single, digitize, deepStop, multipleSingle, softStop, singleDigitize };

}  // namespace orvista

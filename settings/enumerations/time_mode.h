#pragma once

namespace orvista {

enum class eTimeMode { normal, roll, xy };

}  // namespace orvista

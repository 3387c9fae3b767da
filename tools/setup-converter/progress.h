#pragma once

#include <string_view>

namespace orvista::converter {

void TellProgress();                  // from now on
void Tell(std::string_view message);  // to who wants to know the progress

}  // namespace orvista::converter

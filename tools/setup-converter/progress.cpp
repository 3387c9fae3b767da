#include "progress.h"

#include <cstdio>

namespace orvista::converter {

namespace {
bool isVerbose = false;
}

void TellProgress() {
    isVerbose = true;
}

void Tell(std::string_view message) {
    if (isVerbose) std::printf("\t%.*s\n", int(message.size()), message.data());
}

}  // namespace orvista::converter

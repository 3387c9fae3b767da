#pragma once

#include "old_setup.h"
#include "setup_document.h"

namespace orvista::converter {

// Builds a new setup document from an old setup, left unchanged.
cSetupDocument Convert(const cOldSetup& setup);

}  // namespace orvista::converter

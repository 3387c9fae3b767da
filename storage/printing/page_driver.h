/*
 * Makes the driver that prints screen and settings as pages.
 */
#pragma once

#include "storage/print_driver.h"

namespace orvista {

std::unique_ptr<cPrintDvr> MakePageDriver(const tPrintRequest& request);

}  // namespace orvista

/*
 * Factories for the drivers that write files, each of which gives its caller ownership of the
 * driver it returns.
 */
#pragma once

#include "storage/print_driver.h"

namespace orvista {

std::unique_ptr<cPrintDvr> createImageDriver(const tPrintRequest& request);
std::unique_ptr<cPrintDvr> createCsvDriver(const tPrintRequest& request, char separator);
std::unique_ptr<cPrintDvr> createAsciiXyDriver(const tPrintRequest& request);
std::unique_ptr<cPrintDvr> createBinaryDriver(const tPrintRequest& request);

}  // namespace orvista

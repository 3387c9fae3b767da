#include "remote/commands/command_tables.h"
#include "settings/acquisition/acquisition_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow voltmeterRows[] = {
    {":DVM:ARANge", control(dvmsAutoRange)}, {":DVM:CURRent", none, later},   {":DVM:ENABle", control(dvmsState)},
    {":DVM:FREQuency", none, later},         {":DVM:MODE", control(dvmMode)}, {":DVM:SOURce", control(dvmSrc)},
};

}  // namespace

constinit const cCommandTree::Table voltmeterCommands = voltmeterRows;

}  // namespace orvista

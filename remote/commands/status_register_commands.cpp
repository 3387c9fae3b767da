#include "remote/commands/command_tables.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow statusRegisterRows[] = {
    {":AER", none, later},
    {":HWEenable", later},
    {":HWERegister:CONDition", none, later},
    {":HWERegister[:EVENt]", none, later},
    {":MTEenable", later},
    {":MTEE", later},
    {":MTERegister:CONDition", none, later},
    {":MTERegister[:EVENt]", none, later},
    {":OPEE", later},
    {":OPERegister:CONDition", none, later},
    {":OPERegister[:EVENt]", none, later},
    {":OVLenable", later},
    {":OVLRegister", none, later},
    {":PWRenable", later},
    {":PWRRegister:CONDition", none, later},
    {":PWRRegister[:EVENt]", none, later},
    {":TER", none, later},
};

}  // namespace

constinit const cCommandTree::Table statusRegisterCommands = statusRegisterRows;

}  // namespace orvista

#include "remote/commands/command_tables.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow recallRows[] = {
    {":RECall|RECA:ARBitrary[:STARt]", later, none},
    {":RECall|RECA:FILename", later},
    {":RECall|RECA:MASK[:STARt]", later, none},
    {":RECall|RECA:PWD", later},
    {":RECall|RECA[:SETup]", none, queryList(":REC:FIL?;")},
    {":RECall|RECA[:SETup][:STARt]", later, none},
    {":RECall|RECA:WMEMory<n>[:STARt]", later, none},
};

}  // namespace

constinit const cCommandTree::Table recallCommands = recallRows;

}  // namespace orvista

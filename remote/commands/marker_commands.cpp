#include "remote/commands/command_tables.h"
#include "settings/areas/marker/marker_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow markerRows[] = {
    {":MARKer:MODE", later},
    {":MARKer[:SETup]", none, queryList(":MARK:X1Y1?;X2Y2?;MODE?;")},
    {":MARKer:X1Position", later},
    {":MARKer:X1Y1source", later, control(marker1Src)},
    {":MARKer:X2Position", later},
    {":MARKer:X2Y2source", later, control(marker2Src)},
    {":MARKer:XDELta", none, later},
    {":MARKer:XUNits", control(markerXUnits)},
    {":MARKer:XUNits:USE", control(markerXRatioCfg), none},
    {":MARKer:Y1Position", later},
    {":MARKer:Y2Position", later},
    {":MARKer:YDELta", none, later},
    {":MARKer:YUNits", control(markerYUnits)},
    {":MARKer:YUNits:USE", control(markerYRatioCfg), none},
};

}  // namespace

constinit const cCommandTree::Table markerCommands = markerRows;

}  // namespace orvista

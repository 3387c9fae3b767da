#include "remote/commands/command_tables.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/lan/lan_controls.h"
#include "settings/areas/preferences/preference_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow rootRows[] = {
    {":ACTivity", later},
    {":AUToscale", later, none},
    {":AUToscale:ACQUIREMODE|AMODE", control(autoscaleAcq)},
    {":AUToscale:CHANnels", control(autoscaleChan)},
    {":AUToscale:FDEBug", control(autoscaleFastDebugMode)},
    {":BLANk", later, none},
    {":CDISplay", control(dispClear), none},
    {":DIGitize", later, none},
    {":LXI:IDENtify[:STATe]", control(lanIdentify)},
    {":PEek", none, later},
    {":POke", later, none},
    {":PRINt", later},
    {":REBoot", later, none},
    {":RUN", later, none},
    {":SERial", later},
    {":SINGle", later, none},
    {":STATus", none, later},
    {":STOP", later, none},
    {":TEMPerature", none, later},
    {":VERSion", none, later},
    {":VIEW", later},
};

}  // namespace

constinit const cCommandTree::Table rootCommands = rootRows;

}  // namespace orvista

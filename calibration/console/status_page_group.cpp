// HOSKAR_STATUS: what the drivers tell of themselves and of their chips. REFRESH lists the pages; PRINT_STATUS answers
// that of NAME, with DETAIL=True where there is more to tell.

#include <algorithm>

#include "calibration/console/console.h"
#include "hardware/acquisition/segment_times.h"
#include "hardware/acquisition/status_pages.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/converter_chip.h"
#include "hardware/frontend/preamp.h"
#include "hardware/generator/output_stage.h"
#include "hardware/generator/wave_generator.h"
#include "hardware/records/mask_test.h"
#include "hardware/screen/display_driver.h"
#include "hardware/serial/fpga_serial_decoders.h"
#include "hardware/serial/serial_manager.h"
#include "hardware/serial/serial_routing.h"
#include "hardware/setup/acquisition_factors.h"
#include "hardware/trigger/trigger_interpolator.h"
#include "hardware/trigger/trigger_status_page.h"

namespace orvista {
namespace {

// Gives a page function without parameters the signature that tPage::text needs, dropping the
// detail flag. The function is a template argument, so each page gets a plain function of its own.
template <auto page>
std::string Simple(bool) {
    return page();
}

struct tPage {
    const char* name;
    // A bare function pointer, so only functions and lambdas without captures fit. That keeps the
    // table constexpr.
    std::string (*text)(bool detail);
};
// The order here is the order in which REFRESH lists the pages, and the name is the key for
// PRINT_STATUS, so names have to be unique: the search stops at the first match. Functions that
// take the detail flag themselves stand in the table directly. The lambdas fetch their driver when
// the page is printed, not when the table is built.
constexpr tPage pages[] = {
    {"Raw Hoskar Regs", Simple<AsicRegisterPage>},
    {"Hoskar Sys Cfg", Simple<AsicConfigPage>},
    {"Hoskar All", Simple<AsicStatusPage>},
    {"Dorvic Hoskar Status", Simple<DumpAsicRegisters>},
    {"Hoskar ADC IF", Simple<ConverterPortPage>},
    {"Hoskar LA IF", Simple<LogicPortPage>},
    {"Hoskar IO", Simple<HoskarIoPage>},
    {"Hoskar Trigger", Simple<TriggerStatusPage>},
    {"Trigger Interpolator", [](bool detail) { return TrigInterp().StatusText(detail); }},
    {"Hoskar Display", DisplayStatusPage},
    {"Acq Table", Simple<TimingTablePage>},
    {"Segments", [](bool) { return SegTimeTags().StatusText(); }},
    {"Front End Regs", FrontEndStatusPage},
    {"Zirra", Simple<ConverterStatusPage>},
    {"HoskarArb", WavegenStatusPage},
    {"Wave Gen Output", [](bool) { return WavegenOutputStage().StatusPage(); }},
    {"Mask Test", [](bool) { return MaskDriver().StatusPage(); }},
    {"Serial", [](bool) { return SerialMgr().StatusPage(); }},
    {"Serial Fpga", Simple<FpgaSerialPage>},
    {"Serial Routing", [](bool) { return SerialRouting().DumpRoutingTables(); }},
    {"Pellin Fpga Regs", [](bool) { return Fpga().StatusText(); }},
};

bool ListPages(cDebugCall& call) {
    for (const tPage& page : pages) call.AddName(page.name);
    return true;
}

bool PrintPage(cDebugCall& call) {
    // Searches by the projected name and compares the text exactly, so NAME must be spelt as
    // REFRESH lists it, with the same capitals and spaces.
    const auto page = std::ranges::find(pages, call.GetArg("NAME"), &tPage::name);
    if (page == std::end(pages)) return false;
    // The text is produced at this moment, so it shows the state at the time of the call. DETAIL
    // is handed to every page, but those wrapped by Simple, and the lambdas with an unnamed
    // parameter, ignore it.
    call.SetResponse("TEXT", page->text(call.GetArgBool("DETAIL")));
    return true;
}

constexpr tDebugWord words[] = {{"REFRESH", ListPages}, {"PRINT_STATUS", PrintPage}};

}  // namespace

constinit const cDebugGrp statusPageGroup{"HOSKAR_STATUS", words};

}  // namespace orvista

/*
 * Writes the state of the Hoskar ASICs and of the acquisition timing as text for diagnosis. The
 * register pages and the dump walk the register table through ForEachRegister(), which leaves out
 * what CanBeLookedAt() refuses, and read the hardware at the moment of the call. MakePage() puts
 * the pages together from the Add functions it is given. DumpAsicRegisters() also keeps its values
 * until the next dump, so that it can show what has changed, and holds a lock meanwhile.
 */
#include "hardware/acquisition/status_pages.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <map>
#include <mutex>
#include <string_view>
#include <vector>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/setup/acquisition_factors.h"
#include "hardware/setup/ticks.h"
#include "registers/chip_sync.h"
#include "runtime/clocks.h"
#include "runtime/file_system.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Memories, ports and free places have no value, and looking at some registers takes away what somebody waits for.
bool CanBeLookedAt(reg::Asic id) {
    // A register whose reading has an effect belongs in this list, since the pages and the dump
    // read whatever passes here.
    constexpr reg::Asic taken[] = {reg::tb_status,       reg::acq_counter,     reg::scope_c1_maxmin,
                                   reg::scope_c2_maxmin, reg::scope_c3_maxmin, reg::scope_c4_maxmin,
                                   reg::logic_activity,  reg::misc_activity};
    const reg::AsicRow& row = reg::Row(id);
    const bool isRegister = row.kind != reg::Kind::memory && row.kind != reg::Kind::port &&
                            !std::string_view(row.name).starts_with("reserved_");
    return isRegister && row.access != reg::Access::wo &&
           std::find(std::begin(taken), std::end(taken), id) == std::end(taken);
}

template <class Use>
void ForEachRegister(int first, int end, Use use) {
    // The end is exclusive: the registers below firstChannelRegister are read per ASIC, those from
    // there up to asicCount per channel.
    for (int id = first; id < end; ++id)
        if (CanBeLookedAt(static_cast<reg::Asic>(id))) use(static_cast<reg::Asic>(id));
}

std::string Line(const char* name, const std::string& value) {
    cStatusLines line;
    // The widths are minimums, so a longer name or value shifts the columns but is not cut.
    line.Add("%35s : %20s", name, value.c_str());
    return line.Text();
}

std::string Hex(std::uint64_t value) {
    // Enough for the longest value: 0x, 16 digits and the closing zero take 19 characters.
    char text[20];
    std::snprintf(text, sizeof text, "0x%llx", static_cast<unsigned long long>(value));
    return text;
}

std::uint64_t ValueOf(int asic, reg::Asic id) {
    // Registers of 40 bits need a read of their own; the others are widened, so that callers deal
    // with a single type.
    return reg::Row(id).size == reg::Size::w40 ? Hoskar().ReadRef40(asic, id) : Hoskar().ReadRef(asic, id);
}

// The names of the bits that are set, from bit 0 on.
std::string BitNames(std::uint64_t value, std::initializer_list<const char*> names) {
    std::string text;
    // Each name brings its own trailing blank as separator. The value 5 gives the first and the
    // third name, and bits beyond the list are ignored.
    for (const char* name : names) {
        if (value & 1) text += name;
        value >>= 1;
    }
    return text;
}

// Of the registers whose bits have names.
std::string NamesIn(reg::Asic id, std::uint64_t value) {
    // The position of a name in its list is its bit number, so a name left out or moved would
    // mislabel those after it. Other registers give an empty text, by which AddRegisters() knows
    // to leave out the separator.
    switch (id) {
        case reg::interrupt_status:
        case reg::interrupt_active:
        case reg::interrupt_enable:
            return BitNames(value, {"acq_start ", "acq_end ", "L-fcd ", "L-tpr ", "rtrr ", "los ", "S-fcd ", "S-tpa "});
        case reg::chip_sync_enab:
            return BitNames(value, {"vsync_mclk ", "rdy_run_akn ", "acq_end_akn ", "los_akn ", "screen_end ",
                                    "grat_end ", "at_int_line ", "ti_cal_status "});
        default:
            return {};
    }
}

void AddRegisters(cHoskarPrintStatus& page) {
    page.AddHeaderRow("Master Registers");
    ForEachRegister(0, reg::firstChannelRegister, [&](reg::Asic id) {
        // One cell for each ASIC, so that the values of the same register follow each other.
        for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) {
            const std::uint64_t value = ValueOf(asic, id);
            const std::string names = NamesIn(id, value);
            page.AddCell(Line(reg::Row(id).name, Hex(value) + (names.empty() ? "" : " :: " + names)));
        }
    });
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel) {
        page.AddHeaderRow("Channel " + std::to_string(channel + 1));
        // Channels count from 0 here and from 1 in the header. These cells show the bare value,
        // without bit names.
        ForEachRegister(reg::firstChannelRegister, reg::asicCount, [&](reg::Asic id) {
            page.AddCell(Line(reg::Row(id).name, Hex(Hoskar().ReadChan(eChanId::ch1 + channel, id))));
        });
    }
}

std::string ConfigText(int asic) {
    // Each use reads the register anew, so the lines of this text do not belong to one and the
    // same instant.
    const auto value = [asic](reg::Asic id) { return Hoskar().ReadRef(asic, id); };
    const auto names = [&](reg::Asic id) { return NamesIn(id, value(id)); };
    const auto pulses = [&](reg::Asic id) {
        // The lane's number becomes a letter: 0 is a, 2 is c.
        const std::string lane(1, char('a' + reg::syncLane.Of(value(id))));
        return "Rx: " + lane + " Tx: plen=" + std::to_string(reg::syncPulse.Of(value(id)));
    };
    // Both are read once and kept, as several fields are taken from them and should fit together.
    const std::uint32_t clock = value(reg::mclk_sync_config), link = value(reg::prog_config);
    cStatusLines text;
    text.Add(Hoskar().HasSlave() ? " Enable: Multi-Hoskar" : " Enable: Single Hoskar");
    text.Add(" Cycle Len: %u", reg::progCycle.Of(link));
    text.Add("Interrupt Status: %s", names(reg::interrupt_status).c_str());
    text.Add("Interrupt Active: %s", names(reg::interrupt_active).c_str());
    text.Add("Interrupt En: %s", names(reg::interrupt_enable).c_str());
    text.Add("Chip Sync: %s [%s]", pulses(reg::chip_sync_config).c_str(), names(reg::chip_sync_enab).c_str());
    text.Add("MClk Sync Config: Rx: %c [%s]", static_cast<int>('a' + reg::clockSyncLane.Of(clock)),
             BitNames(reg::clockSyncSignals.Of(clock), {"htrig_mclk ", "load_interp ", "trig_arm "}).c_str());
    // The closing bracket comes with the word for the speed, which is why the format lacks it.
    text.Add("Prog Sync: %s [%s", pulses(reg::prog_sync_config).c_str(),
             (link & reg::progIsFast) != 0 ? "fast]" : "slow]");
    text.Add("Prog CLk: 0x%x", link);
    text.Add("Scope Id: 0x%x", value(reg::sys_params));
    text.Add("Chip Id: %u", value(reg::chip_id));
    return text.Text();
}

void AddConfig(cHoskarPrintStatus& page) {
    for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) page.AddCell(ConfigText(asic));
}

template <class... Add>
std::string MakePage(const char* title, Add... add) {
    // The fold below calls the functions in the order of the arguments, all between the beginning
    // and the end of one table; AsicStatusPage() thus gets the configuration above the registers.
    cHoskarPrintStatus page(title);
    page.BeginTable(1);
    (add(page), ...);
    page.EndTable();
    return page.Text();
}

// What the dump before this one found, to tell what has changed since.
struct tDump {
    std::int64_t time = 0;
    // The key is the place and the register: -1 stands for the master, 0 and up for the channels.
    // The place keeps the channels apart, as they share the same register ids.
    std::map<std::pair<int, reg::Asic>, std::uint64_t> values;  // of the master and each channel
};

void DescribeInstrument(cStatusLines& text, std::int64_t now, std::int64_t before) {
    constexpr const char* types[] = {"Tarnik", "Brask Perf", "Brask Entry"};
    const tPlatformProfile& profile = PlatformProfile();
    text.Add("# Register Dump Version : %d", 1);
    // The order of types has to follow the platform's enumeration. The clamp keeps the index
    // within the array, so a value beyond it shows the last name.
    text.Add("# Scope Type : %s", types[std::clamp(static_cast<int>(profile.platform), 0, 2)]);
    text.Add("# Number Analog Channels : %d", profile.analogChannels);
    text.Add("# Number Hoskars : %d", Hoskar().AsicCount());
    text.Add("# Analog Bandwidth : %d", profile.bandwidthMHz);
    text.Add("# ADC Type : %s", profile.platform == ePlatform::braskEntry ? "Zirra4" : "Zirra");
    text.Add("# Hoskar Id : %u", Hoskar().ReadRef(masterAsic, reg::revision));
    text.Add("# SampleRate : %s", profile.sampleRate > 4.5e9 ? "5GSa/s" : "4GSa/s");
    text.Add("# MemDepth : %u", kAcqMemory);
    text.Add("# Current Time: %lld", static_cast<long long>(now));
    // Stays 0 in the first dump, which has none before it.
    text.Add("# Previous Time: %lld", static_cast<long long>(before));
    text.Add("# Time per clock tick: %e", kTick);
}

// Tables of bytes or words behind the window, by the names that tools know.
template <class Element>
void AddTable(cStatusLines& text, const std::string& name, reg::Asic memory, std::size_t count) {
    // Rounds up to whole words, as the block is read in words: 93 elements of 2 bytes are 186
    // bytes and need 47 words. The 2 bytes left over are not copied.
    std::vector<std::uint32_t> words((count * sizeof(Element) + 3) / 4);
    Hoskar().ReadBlock(masterAsic, memory, words);
    std::vector<Element> elements(count);
    // Takes the bytes as they lie in memory, so on a little-endian processor element 0 is the
    // lowest part of the first word.
    std::memcpy(elements.data(), words.data(), count * sizeof(Element));
    for (std::size_t i = 0; i < count; ++i)
        text.Add("%s[%zu] = 0x%x", name.c_str(), i, static_cast<std::uint32_t>(elements[i]));
}

void AddTables(cStatusLines& text) {
    constexpr std::size_t slopes = 256, lines = 768, colours = 512, coefficients = 93;
    AddTable<std::uint8_t>(text, "li_base", reg::li_base, lines);
    AddTable<std::uint8_t>(text, "slewPD", reg::slewPD, slopes);
    // Counts on the eight tables having consecutive ids from slewN_T0 on; the two compT tables
    // below need the same from coef0_cur on.
    for (int table = 0; table < 8; ++table)
        AddTable<std::uint8_t>(text, "slewN_T" + std::to_string(table), reg::slewN_T0 + table, slopes);
    AddTable<std::uint32_t>(text, "color_base", reg::color_base, colours);
    for (int table = 0; table < 2; ++table)
        AddTable<std::uint16_t>(text, "compT" + std::to_string(table), reg::coef0_cur + table, coefficients);
}

}  // namespace

std::string AsicRegisterPage() {
    return MakePage("Raw Hoskar Regs", AddRegisters);
}
std::string AsicConfigPage() {
    return MakePage("Hoskar Sys Cfg", AddConfig);
}
std::string AsicStatusPage() {
    return MakePage("Hoskar All", AddConfig, AddRegisters);
}

std::string TimingTablePage() {
    const cDvrAcqFactors &analog = AcqFactors().analog, &digital = AcqFactors().digital;
    // The modes are taken from the analog side's setup and printed once, while the results below
    // come separately for analog and digital.
    const tAcqSetup& setup = analog.Setup();
    cStatusLines text;
    text.Add("***** Acq Table lookup *****");
    text.Add("--- Inputs");
    text.Add("Time across screen : %e", ToSeconds(analog.mTimeRightEdge - analog.mTimeLeftEdge));
    text.Add("HWAvg Used         : %d", setup.AcqMode() == eAcqMode::averaging);
    text.Add("HRM Used           : %d", setup.AcqMode() == eAcqMode::highResolution);
    text.Add("Pk Detect Used     : %d", setup.AcqMode() == eAcqMode::peakDetect);
    text.Add("Max Analog Chans   : %d", PlatformProfile().analogChannels);
    text.Add("Max Logic Pods     : %d", PlatformProfile().LastPod() + 1);
    text.Add("---  Results");
    // The blank in the second name makes both equally long, so that the lines align. The first
    // pair is spelled out because the list's type is deduced from it.
    for (const auto& [name, factors] : {std::pair{"Analog", &analog}, {"Logic ", &digital}}) {
        text.Add("%s Data Type: %s", name, std::string(StoreModeName(factors->mAcqConfig)).c_str());
        text.Add("%s Store Dec: %u", name, factors->mDecimation);
        text.Add("%s Min Depth: %u", name, factors->mMinDepth);
        text.Add("%s Max Depth: %u", name, factors->mMaxDepth);
    }
    text.Add("---  Diagnostics");
    text.Add("****************************");
    for (const auto& [name, factors] : {std::pair{"Logic ", &digital}, {"Analog", &analog}}) {
        text.Add("%s Sample Rate: %e", name, static_cast<double>(factors->mSampleRate));
        text.Add("%s Acq Time   : %e", name, ToSeconds(factors->mTimeRightMem - factors->mTimeLeftMem));
    }
    return text.Text();
}

std::string DumpAsicRegisters() {
    // Held for the whole dump, so that two callers cannot mix their values or replace the former
    // dump while it is being compared.
    static std::mutex lock;
    static tDump before;
    const std::scoped_lock hold(lock);
    tDump now{ReadClockTicks(), {}};
    cStatusLines text;
    const auto compare = [&](const std::string& name, int place, reg::Asic id, std::uint64_t value) {
        now.values[{place, id}] = value;
        const auto former = before.values.find({place, id});
        // A register that went from 0x10 to 0x12 gets its usual line with 0x12 and after it one
        // ending in _b4 with 0x10. The first dump finds no former values and adds no such lines.
        if (former != before.values.end() && former->second != value)
            text.Add("%s_b4 = %s", name.c_str(), Hex(former->second).c_str());
    };
    DescribeInstrument(text, now.time, before.time);
    ForEachRegister(0, reg::firstChannelRegister, [&](reg::Asic id) {
        std::string values;
        for (int asic = 0; asic < Hoskar().AsicCount(); ++asic) values += " " + Hex(ValueOf(asic, id));
        text.Add("%s =%s", reg::Row(id).name, values.c_str());
        // The values of all ASICs are printed, but the master's alone is compared. It is read once
        // more for that, so a register that keeps running may differ from the line just written.
        compare(reg::Row(id).name, -1, id, ValueOf(masterAsic, id));
    });
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel)
        ForEachRegister(reg::firstChannelRegister, reg::asicCount, [&](reg::Asic id) {
            const std::string name = std::string(reg::Row(id).name) + "[" + std::to_string(channel) + "]";
            const std::uint32_t value = Hoskar().ReadChan(eChanId::ch1 + channel, id);
            text.Add("%s = 0x%x", name.c_str(), value);
            compare(name, channel, id, value);
        });
    AddTables(text);
    // Replaces the former dump after the last comparison; done earlier, each register would be
    // compared with itself.
    before = std::move(now);
    text.Add("# Done");
    return text.Text();
}

void WriteRegisterDump() {
    WriteWholeFile("\\temp\\hoskar.txt", DumpAsicRegisters());
}

}  // namespace orvista

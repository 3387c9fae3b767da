/*
 * Builds the text of a status page by reading the trigger registers field by field and putting
 * names or numbers to what they hold. TriggerStatusPage opens a table of three columns and hands
 * the page to one Add function after another. The ones that show registers go through ForEachAsic,
 * which gives their callback a cRegisters for each chip; the callback cuts out bits, looks up
 * names and adds cells. AddSources differs: it shows what TrigSources() knows about the users of
 * the comparators. The code here only reads, and it keeps no state from one page to the next.
 */
#include "hardware/trigger/trigger_status_page.h"

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/frontend/trigger_source_table.h"

namespace orvista {
namespace {

// One ASIC's registers, by bits.
class cRegisters {
public:
    explicit cRegisters(int asic) : mAsic(asic) {}
    // Asks ReadRef anew on each call and stores nothing, so a decoded field and the raw value
    // shown near it come from separate reads.
    std::uint32_t operator()(reg::Asic id) const { return Hoskar().ReadRef(mAsic, id); }
    // Gives width bits starting at bit low, moved down to bit 0: of 0x1b0, low 4 and width 3 give
    // 3. Both must stay below 32, because a shift by 32 is undefined. The result is below 2 to the
    // power of width, and the name tables below rely on that: they are indexed without a check.
    std::uint32_t operator()(reg::Asic id, int low, int width = 1) const {
        return (*this)(id) >> low & ((1u << width) - 1);
    }

private:
    int mAsic;
};

// Runs cell for ASIC 0, then for ASIC 1 if there is a slave, and finishes the row once after both.
// The callback therefore has to fill the table's width for its own chip: three cells, or one added
// with 3. The cRegisters it gets is a temporary, so it must not keep a reference to it.
template <class Cell>
void ForEachAsic(cHoskarPrintStatus& page, Cell cell) {
    for (int asic = 0; asic < (Hoskar().HasSlave() ? 2 : 1); ++asic) cell(cRegisters(asic));
    page.FinishRow();
}

// Sits above the output of BusText and has to match it character by character: 16 places for D0 to
// D15, a space, then 9 letters.
constexpr const char* busHead = "<-- D0 - D15 --> ABCDEFGHX";

// The trigger input bus, D0 first.
template <class Letter>
std::string BusText(Letter letter) {
    std::string text;
    // Bits 0 to 15 are the digital inputs. The space goes in before bit 16, so the text has 26
    // characters and lines up with busHead.
    for (int bit = 0; bit < 25; ++bit) text.append(bit == 16 ? " " : "").push_back(letter(bit));
    return text;
}

// Each resource register is taken apart the same way: bits 0 and 1 enable the two paths, bits 2
// and 3 invert them, bits 4-5 and 6-7 select their inputs, and bits 8-9 say how the paths are
// combined.
void AddResources(cHoskarPrintStatus& page) {
    constexpr const char* inputs[] = {"Patt1", "Patt2", "Edge1", "Edge2"};
    page.AddHeaderRow("Resource Blocks");
    page.AddTitles({"RESOURCE A", "RESOURCE B", "RESOURCE C"});
    ForEachAsic(page, [&](const cRegisters& regs) {
        for (int i = 0; i < 3; ++i) {
            // Counts on the registers of resources A, B and C having consecutive ids, in the order
            // of the titles.
            const reg::Asic id = reg::resourceA + i;
            cStatusLines lines;
            for (int path = 0; path < 2; ++path) {
                if (regs(id, path))
                    lines.Add("Path%d Enabled : Inv %u : Input Selection : %s", path + 1, regs(id, 2 + path),
                              inputs[regs(id, 4 + 2 * path, 2)]);
                else
                    lines.Add("Path%d Disabled : Inv %u", path + 1, regs(id, 2 + path));
            }
            constexpr const char* modes[] = {"P1&P2", "MONOSTABLE", "P1|P2", "P1 SYNC P2"};
            // A path that is off still takes part in the AND as a constant: true if its invert bit
            // is set, otherwise false.
            const bool on1 = regs(id, 0), on2 = regs(id, 1), true1 = on1 || regs(id, 2), true2 = on2 || regs(id, 3);
            // Adds what P1&P2 comes down to when a path is off; other modes, or both paths on,
            // need no remark. With 0x09, path 1 is on and path 2 is off but inverted, so the
            // output follows P1. With 0x01, path 2 is constantly false, and so is the output.
            const char* rest = regs(id, 8, 2) != 0 || (on1 && on2) ? ""
                               : !true1 || !true2                  ? "  ( FALSE )"
                               : on1                               ? "  ( P1 )"
                                                                   : "  ( P2 )";
            lines.Add("Output Select: %s%s", modes[regs(id, 8, 2)], rest);
            lines.Add("Register Value: 0x%x", regs(id));
            page.AddCell(lines.Text());
        }
    });
}

void AddPatterns(cHoskarPrintStatus& page) {
    // One row for each detector. The order within a row must be that of the names in the loop's
    // structured binding below.
    constexpr reg::Asic detectors[][4] = {{reg::pat1_control, reg::pat1_phase, reg::pat1_enable, reg::pat1TrmbnDelay},
                                          {reg::pat2_control, reg::pat2_phase, reg::pat2_enable, reg::pat2TrmbnDelay},
                                          {reg::pat3_control, reg::pat3_phase, reg::pat3_enable, reg::pat3TrmbnDelay}};
    page.AddHeaderRow("Pattern Detectors");
    page.AddTitles({"PAT DETECT 1", "PAT DETECT 2", "PAT DETECT 3"});
    ForEachAsic(page, [&](const cRegisters& regs) {
        for (const auto& [control, phase, enable, trombone] : detectors) {
            cStatusLines lines;
            lines.Add("Pol: %u\nEntExit: %u\nAltSlope: %u\nHFRej: %u", regs(control, 3), regs(control, 4),
                      regs(control, 5), regs(control, 2));
            lines.Add("DeltaT: %u\nTrmb Delay: 0x%x\n%s", regs(control, 0, 2), regs(trombone), busHead);
            // P or N is the polarity of an enabled input and a dot is a disabled one: enable 0x5
            // with phase 0x4 starts with "N.P". Polarity bits of disabled inputs show up only in
            // the raw value. The lambda takes enable and phase as copies because structured
            // bindings can't be captured directly before C++20.
            lines.Add("%s\n", BusText([&, enable = enable, phase = phase](int bit) {
                                  return !regs(enable, bit) ? '.' : regs(phase, bit) ? 'P' : 'N';
                              }).c_str());
            lines.Add("control   = 0x%x\npolarity  = 0x%x", regs(control), regs(phase));
            lines.Add("enable    = 0x%x\ntrmbDelay = 0x%x", regs(enable), regs(trombone));
            page.AddCell(lines.Text());
        }
    });
}

void AddEdges(cHoskarPrintStatus& page) {
    page.AddHeaderRow("Edge Detectors");
    page.AddTitles({"EDGE DETECT 1", "EDGE DETECT 2", " "});
    ForEachAsic(page, [&](const cRegisters& regs) {
        for (int i = 0; i < 2; ++i) {
            // Stepping by 2 works because the ids of the two detectors alternate: the pos and lneg
            // registers of detector 1, then those of detector 2.
            const reg::Asic positive = reg::edge1_pos + 2 * i, negative = reg::edge1_lneg + 2 * i;
            const auto bits = [&](reg::Asic id) { return BusText([&](int bit) { return regs(id, bit) ? '1' : '0'; }); };
            cStatusLines lines;
            lines.Add("      %s\n  pos %s\n lneg %s\n", busHead, bits(positive).c_str(), bits(negative).c_str());
            lines.Add("postive[%d] = 0x%x\nlneg[%d]    = 0x%x", i + 1, regs(positive), i + 1, regs(negative));
            page.AddCell(lines.Text());
        }
        // The delay register is shown once for each chip, not for each detector. Its cell takes
        // the third column, which has a blank title.
        cStatusLines delay;
        delay.Add("edgedetdelay = 0x%x", regs(reg::edgeDet_delay));
        page.AddCell(delay.Text());
    });
}

void AddControl(cHoskarPrintStatus& page) {
    // Indexed by a field of 4 bits, so there must be 16 entries; codes without a function of their
    // own need one as well. This table and the next agree only for codes 0 to 5, so one can't
    // stand in for the other: code 6 is "Misc Trig" here and "High" there.
    constexpr const char* triggers[] = {"Resource C",
                                        "Resource A",
                                        "Resource C and Timer",
                                        "Resource A or Resource B",
                                        "Resource B",
                                        "Timer",
                                        "Misc Trig",
                                        "Low",
                                        "Serial Trig 1",
                                        "Serial Trig 2",
                                        "Serial Trig 3",
                                        "Serial Trig 4",
                                        "Video",
                                        "Runt",
                                        "1588",
                                        "Long Delay"};
    constexpr const char* qualifiers[] = {"Resource C",
                                          "Resource A",
                                          "Resource C and Timer",
                                          "Resource A or Resource B",
                                          "Resource B",
                                          "Timer",
                                          "High",
                                          "Sequencer",
                                          "Video",
                                          "Sequencer & Timer",
                                          "Low",
                                          "Low",
                                          "IsoOnesOut1",
                                          "IsoOnesOut2",
                                          "Low",
                                          "Low"};
    // These two are indexed by fields of 3 bits and need 8 entries each.
    constexpr const char* inputs[] = {"Unused", "Line", "Low", "Serial", "Internal", "SDI", "RuntCal", "SeqFast"};
    constexpr const char* outputs[] = {"SysTrig", "Htrig", "Xtrig", "RSync", "GSync", "RorGSync", "MaskFail", "Low"};
    page.AddHeaderRow("Holdoff");
    ForEachAsic(page, [&](const cRegisters& regs) {
        cStatusLines lines;
        lines.Add("holdoffControl  = 0x%x", regs(reg::holdoff_control));
        lines.Add("holdoffBase     = 0x%x", regs(reg::holdoff));
        lines.Add("holdoffOffset   = 0x%x", regs(reg::holdoffOfs));
        page.AddCell(lines.Text(), 3);
    });
    page.AddHeaderRow("Misc. Trigger");
    ForEachAsic(page, [&](const cRegisters& regs) {
        // The register holds the trigger code in bits 0-3 and the qualifier code in bits 4-7, with
        // the delay and speed fields above them. So 0x61 reads as trigger "Resource A" with
        // qualifier "High".
        const auto select = [&](int low, int width) { return regs(reg::xtrig_qual_sel, low, width); };
        const auto misc = [&](int low, int width = 1) { return regs(reg::trigMisc, low, width); };
        const auto slope = [&](int bit) { return misc(bit) ? "-NegSlope" : "-PosSlope"; };
        cStatusLines lines;
        lines.Add("xTrig: %s\nqual : %s", triggers[select(0, 4)], qualifiers[select(4, 4)]);
        lines.Add("ANDqual %s\n", regs(reg::enableANDqual) ? "Enabled" : "Disabled");
        lines.Add("xtrigDel: %u\nqualDelSel: %u\nsyncSpeedSel: %u\n", select(8, 3), select(11, 3), select(14, 2));
        // Input and output each have a code and a slope bit, but in opposite order: the input has
        // its code in bits 0-2 and its slope in bit 3, the output its slope in bit 9 and its code
        // in bits 10-12. So 0x80b gives "Serial-NegSlope" and "Xtrig-PosSlope".
        lines.Add("miscInput = %s%s\nmiscOutput = %s%s", inputs[misc(0, 3)], slope(3), outputs[misc(10, 3)], slope(9));
        lines.Add("extHtrigEn: %u\nHtrigSel: %u\nSysTrigSel: %u\nSlowMode: %u", misc(4), misc(5), misc(6), misc(7));
        lines.Add("RingOscEn: %u\nMiscOutSel: %u\nLogicTirgSel: %u\n\nRAW REGISTERS", misc(8), misc(13), misc(14));
        std::string text = lines.Text();
        // The labels come from the register table through reg::Row, so another register needs
        // nothing but its id in this list.
        for (const reg::Asic id : {reg::trigMisc, reg::xtrig_qual_sel, reg::auto_trigger, reg::multiChip_cntrl,
                                   reg::enableANDqual, reg::runtEnable}) {
            cStatusLines raw;
            raw.Add("%s: 0x%x", reg::Row(id).name, regs(id));
            text += raw.Text();
        }
        page.AddCell(text, 3);
    });
}

void AddSequence(cHoskarPrintStatus& page) {
    constexpr const char* selects[] = {"Resource C",
                                       "Resource A",
                                       "Resource C and Timer",
                                       "Resource A or Resource B",
                                       "Resource B",
                                       "Timer",
                                       "High",
                                       "Low",
                                       "Ser1",
                                       "Ser2",
                                       "Ser3",
                                       "Ser4",
                                       "Pattern 3",
                                       "Iso1",
                                       "Low",
                                       "CorIso2"};
    // Names for reset codes 12 to 15 only; the lower codes share the names in selects.
    constexpr const char* resets[] = {"Htrig", "Pattern 3", "Iso2", "CorIso2"};
    page.AddHeaderRow("Sequence Trigger");
    ForEachAsic(page, [&](const cRegisters& regs) {
        const reg::Asic control = reg::sequenceTrig_cntrl1;
        // The reset code is read ahead because it chooses between two tables, and the count code
        // because its largest value means that the count is in another register.
        const std::uint32_t reset = regs(control, 12, 4), code = regs(reg::sequenceTrig_cntrl2, 1, 2);
        cStatusLines lines;
        lines.Add("findMode: %u\r\nresetMode: %u\r\nfindSigSel: %u\r\nfastRest: %u\r\nstart: %u", regs(control, 0),
                  regs(control, 1), regs(control, 2), regs(control, 3), regs(reg::sequenceTrig_cntrl2, 0));
        // Reset code 5 is "Timer", as for the other two selections, but 13 is entry 1 of resets,
        // "Pattern 3", where find and trigger would have "Iso1".
        lines.Add("findSel: %s\r\ntrigSel: %s\r\nresetSel: %s", selects[regs(control, 4, 4)],
                  selects[regs(control, 8, 4)], reset < 12 ? selects[reset] : resets[reset - 12]);
        // Codes 0 to 2 stand for counts 1 to 3. Code 3 takes the count from the data register,
        // which starts at 4: data 0 means 4, data 6 means 10.
        lines.Add("Sequence Count: %u", code < 3 ? code + 1 : regs(reg::sequenceTrig_data) + 4);
        lines.Add("RAW REGISTERS\nControl 1 : 0x%x\nControl 2 : 0x%x", regs(control), regs(reg::sequenceTrig_cntrl2));
        lines.Add("Counter   : 0x%x", regs(reg::sequenceTrig_data));
        page.AddCell(lines.Text(), 3);
    });
}

void AddTv(cHoskarPrintStatus& page) {
    constexpr const char* events[] = {
        "Field 1", "Field 2", "Vertical", "Line N Field 1", "Line N Field 2", "Line N Alt", "Interleave Frame Mark",
        "Logic 1"};
    constexpr const char* clocks[] = {"Composite Sync", "Raw HSync", "Pos Sync Hsync", "Qual",
                                      "Neg Sync HSync", "Vert Qual", "Logic 0",        "Logic 0"};
    constexpr const char* inputs[] = {"On-board sync IC Output", "Output of Patt Det 3", "Logic 0", "Logic 0"};
    // The names are padded to one length so that the equals signs line up; a new entry needs the
    // same width.
    constexpr std::pair<const char*, reg::Asic> registers[] = {
        {"hsyncDetMin     ", reg::hsyncDetMin},      {"hsyncDetMax     ", reg::hsyncDetMax},
        {"syncPulseDetMin ", reg::syncPulseDetMin},  {"syncPulseDetMax ", reg::syncPulseDetMax},
        {"eqPulseDetMin   ", reg::eqPulseDetMin},    {"eqPulseDetMax   ", reg::eqPulseDetMax},
        {"vertDet         ", reg::vertDet},          {"vertMask        ", reg::vertMask},
        {"iFrameDetMin    ", reg::iFrameDetMin},     {"iFrameDetMax    ", reg::iFrameDetMax},
        {"videoTrigFld1Cnt", reg::videoTrigFld1Cnt}, {"videoTrigFld2Cnt", reg::videoTrigFld2Cnt},
        {"videoTrigMisc1  ", reg::videoTrigMisc1},   {"videoTrigMisc2  ", reg::videoTrigMisc2}};
    page.AddHeaderRow("TV Trigger");
    ForEachAsic(page, [&](const cRegisters& regs) {
        const auto phase = [&](int bit) { return regs(reg::videoTrigMisc1, bit) ? "Invert" : "Normal"; };
        const auto mode = [&](int low, int width = 1) { return regs(reg::videoTrigMisc2, low, width); };
        cStatusLines lines;
        // From the bottom, the register has 3 bits of event, 3 of clock, a phase bit for the
        // clock, one for the input, and 2 bits of input selection. So 0x149 reads as "Field 2",
        // "Raw HSync", clock inverted, input normal, "Output of Patt Det 3".
        lines.Add("videoTrigMisc1:\n  Qual Select : %s", events[regs(reg::videoTrigMisc1, 0, 3)]);
        lines.Add("  Clk Select  : %s\n  Clk Phase   : %s", clocks[regs(reg::videoTrigMisc1, 3, 3)], phase(6));
        lines.Add("  Input Phase : %s\n  Input Select: %s", phase(7), inputs[regs(reg::videoTrigMisc1, 8, 2)]);
        lines.Add("videoTrigMisc2:\n  iFrameSel    : %u\n  armVertSel   : %u", mode(0), mode(1));
        lines.Add("  iFrameRstSel : %u\n  hLockEnSel   : %u\n  vertMaskEnSel: %u", mode(2, 2), mode(4), mode(5));
        lines.Add("  cntrRstSel   : %u\n  cntrEnSel    : %u\n  trigReset    : %u", mode(6, 2), mode(8, 2), mode(10));
        lines.Add("RAW REGISTERS");
        for (const auto& [name, id] : registers) lines.Add("%s= 0x%x", name, regs(id));
        page.AddCell(lines.Text(), 3);
    });
}

// Takes the code of 4 bits from triggerTimerMisc2 and has a name for each of its 16 values; a
// larger input would read past the table. Several codes give a constant level, hence the numbers
// that tell them apart.
std::string TimerInputText(std::uint32_t input) {
    constexpr const char* inputs[] = {"patt1",
                                      "patt2",
                                      "sequence find",
                                      "edge det 1 (inv)",
                                      "logic 0 (4)",
                                      "gated edge det 1 (inv)",
                                      "logic 1 (timer on)",
                                      "logic 0 (7)",
                                      "runt output",
                                      "patt det 1 trombone delay output div2",
                                      "pos runt arm",
                                      "neg runt arm",
                                      "logic 0 (12)",
                                      "logic 0 (13)",
                                      "logic 0 (14)",
                                      "patt 3 long delay"};
    return std::string("Input Sel: ") + inputs[input] + "\n";
}

void AddTimers(cHoskarPrintStatus& page) {
    page.AddHeaderRow("Trig Timer Block");
    page.AddTitles({"Internal Timer", "Sync Timer", "External Timer"});
    ForEachAsic(page, [&](const cRegisters& regs) {
        // Joins the names whose bit is set. Each name brings its own trailing space, and with
        // nothing set the line is just "Enables: ".
        const auto enabled = [&](std::initializer_list<std::pair<const char*, std::uint32_t>> names) {
            std::string text = "Enables: ";
            for (const auto& [name, on] : names)
                if (on) text += name;
            return text + "\n";
        };
        const auto path = [&](int bit) { return regs(reg::triggerTimerMisc1, bit); };
        const auto mode = [&](int low, int width = 1) { return regs(reg::triggerTimerMisc2, low, width); };
        // There is one input selection for all the timers, so the same text opens the three cells.
        const std::string input = TimerInputText(mode(3, 4));
        cStatusLines internal, sync;
        internal.Add("intStoscFreq_sel= %u", mode(0, 2));
        internal.Add("inttmrcnt1      = 0x%x\ninttmrcnt2      = 0x%x", regs(reg::intTmrCnt1), regs(reg::intTmrCnt2));
        internal.Add("inttmrfine1     = 0x%x\ninttmrfine2     = 0x%x", regs(reg::intTmrFine1), regs(reg::intTmrFine2));
        internal.Add("inttmrindelayval= 0x%x", regs(reg::intTmrInDelayVal));
        // The enables are spread over two registers: path reads triggerTimerMisc1, mode reads
        // triggerTimerMisc2. With 0x280 in the first, this cell lists PATH1 and the sync cell
        // Path1.
        page.AddCell(input +
                     enabled({{"FASTPATH ", path(6)},
                              {"PATH1 ", path(7)},
                              {"PATH2 ", path(8)},
                              {"STOSCCAL ", path(12)},
                              {"ALLOWINTSTOSC ", mode(2)}}) +
                     internal.Text());
        sync.Add("Tmr2Stage: Use %d FF for Sync stage\nPdSelect: %u", mode(13) ? 3 : 2, mode(7, 3));
        sync.Add("syncTmrCnt1  = 0x%x\nsyncTmrCnt2  = 0x%x", regs(reg::syncTmrCnt1), regs(reg::syncTmrCnt2));
        sync.Add("syncTimeVal1 = 0x%x\nsyncTimeVal2 = 0x%x", regs(reg::syncTimeVal1), regs(reg::syncTimeVal2));
        page.AddCell(input +
                     enabled({{"Path1 ", path(9)},
                              {"Path2 ", path(10)},
                              {"CalEnable ", mode(11)},
                              {"UseDelay ", mode(10)},
                              {"useMClkB ", mode(14)}}) +
                     sync.Text());
        // Nothing but the input is shown here; cHoskarTrigTimerBlock::Write sets the registers of
        // the external timer to 0.
        page.AddCell(input);
    });
}

// Works without ForEachAsic, since the table of sources isn't kept for each chip, and so it has to
// finish its row itself.
void AddSources(cHoskarPrintStatus& page) {
    // The order is that of the names on the page, not that of the enum. A user that is missing
    // here would leave its inputs listed as "Unused".
    constexpr std::pair<eTrigUser, const char*> users[] = {
        {eTrigUser::mainTrigger, "Main Trig "}, {eTrigUser::counter1, "Freq Cnt1 "},
        {eTrigUser::counter2, "Freq Cnt2 "},    {eTrigUser::counter3, "Freq Cnt3 "},
        {eTrigUser::counter4, "Freq Cnt4 "},    {eTrigUser::serialDecode, "Serial "}};
    page.AddHeaderRow("Ft End Trig Disable");
    cStatusLines lines;
    lines.Add("Scope Inputs on Hoskar:");
    // The 8 comparator inputs are lettered A to H.
    for (int input = 0; input < 8; ++input) {
        std::string text;
        for (const auto& [user, name] : users)
            if (TrigSources().IsUsedBy(user, input)) text += name;
        lines.Add(" Scope%c: %s", 'A' + input, text.empty() ? "Unused" : text.c_str());
    }
    lines.Add("Ft End Trig Status\n Channel Cmp1 Cmp2");
    for (int i = 0; i < 4; ++i) {
        // Comparator 0, with the high level, is shown under Cmp1, and comparator 1, with the low
        // one, under Cmp2.
        const auto state = [&](int comparator) {
            return TrigSources().IsUsed(eChanId::ch1 + i, comparator) ? "ON  " : "OFF ";
        };
        lines.Add(" Chan %d  %s%s", i + 1, state(0), state(1));
    }
    page.AddCell(lines.Text(), 3);
    page.FinishRow();
}

}  // namespace

std::string TriggerStatusPage() {
    cHoskarPrintStatus page("Hoskar Trigger");
    page.BeginTable(3);
    // The order here is the order on the page. The functions need the same signature, or the list
    // has no common type to deduce.
    for (const auto add : {AddResources, AddPatterns, AddEdges, AddControl, AddSequence, AddTv, AddTimers, AddSources})
        add(page);
    page.EndTable();
    return page.Text();
}

}  // namespace orvista

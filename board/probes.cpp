/*
 * Gives each channel a probe with two sides: what the instrument can tell about it, by its sense
 * resistor, memory and controller, and what signal it lets through. Set builds a probe out of a
 * command and Plug puts it in place, with an open connector for a while if one resistor gives way
 * to another. Write and Read reach the probe whose bit the multiplexer has set. Connector begins
 * with the signal at the tip and Behind applies gain, offset and limits, partly from registers
 * that the instrument has written, so the two sides meet there.
 */
#include "board/probes.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "registers/interrupts.h"
#include "registers/probe_devices.h"

namespace board {

using namespace reg::probe;

// Decides which options Set takes, what MakeMemory and MakeController fill in, and which way
// Behind goes.
enum class Kind { none, plain, passive, active, heads, smart, current, shorted };
struct ProbeKind {
    const char* word;
    Kind kind;
    double ohms;  // of the sense resistor; 0: none
    int layout;   // of the memory; 0: none
    const char *validity, *model;
    double ratio;       // how much it divides
    double offsetGain;  // of the probe offset converter, 1 / volts at the connector; 0: no offset of its own
    double resistance = 1e6;
};

namespace {

const Attach<Probes> attach;

constexpr double wideOffset = 0.8333, railOffset = 0.04167;
// The first row must stay the empty one: the constructor puts it on each channel. Set finds a row
// by the place of its word, so words and rows go in the same order.
constexpr ProbeKind kinds[] = {
    {"none", Kind::none, 0, 0, "", "", 1, 0},
    {"plain10", Kind::plain, 0, 0, "", "", 10, 0, 10e6},
    {"passive1", Kind::passive, unityOhms, 0, "", "", 1, 0},
    {"passive10", Kind::passive, tenOhms, 0, "", "", 10, 0, 10e6},
    {"passive100", Kind::passive, hundredOhms, 0, "", "", 100, 0, 100e6},
    {"active", Kind::active, memoryOhms, 1, smartText, "ACTIVE-10", 10, wideOffset},
    {"heads", Kind::heads, memoryOhms, 1, smartText, "HEADS-10", 10, wideOffset},
    {"amps", Kind::active, memoryOhms, 1, smartText, "AMPS-10", 10, wideOffset},
    {"rail", Kind::active, memoryOhms, 1, smartText, "RAIL-1", 1, railOffset, 50e3},
    {"smart", Kind::smart, controllerOhms, 2, lcapText, "K7736R", 10, wideOffset},
    {"current", Kind::current, controllerOhms, 2, tesselText, "K7714R", 1, 0},
    {"other", Kind::active, otherFirmOhms, 0, "", "", 10, wideOffset},
    {"unknown", Kind::plain, memoryOhms, 1, smartText, "NOBODY-1", 10, 0},
    {"short", Kind::shorted, memoryOhms, 1, smartText, "ACTIVE-10", 10, wideOffset},
};

// By head number less one: head 3 divides by 20.
constexpr double headRatios[] = {10, 10, 20, 20, 40, 40, 100, 100};
constexpr double smartRatios[] = {2, 10};
// The two outputs of a current probe: gains[0] is the low one, gains[1] the high one, and the
// clamp belongs to the high one.
constexpr double gains[] = {2, 100}, clampVolts = 0.8;
constexpr double amplifierVolts = 5;       // that one in a probe gives: what an input of 50 ohm bears
constexpr double loadedGenerator = 2.006;  // what a 50 ohm input takes of the wave generator, which has 50 ohm itself
constexpr std::chrono::milliseconds handTime{50}, buttonTime{20};

// Longer text is cut and no end mark is written; what a shorter text leaves free keeps the zeros
// of the new memory.
void PutText(std::span<std::uint8_t> memory, int place, int length, const std::string& text) {
    std::memcpy(&memory[place], text.data(), std::min<std::size_t>(text.size(), length));
}

// The memory keeps what the probe should be, not how far it is off.
std::vector<std::uint8_t> MakeMemory(const ProbeKind& kind, const std::string& model, const std::string& serial) {
    // The long memory holds the same image as the short one, just further in, and has room for a
    // table of gains besides. Only kinds with a layout may come here, as layouts are counted from
    // 1.
    const bool isLong = kind.layout == 2;
    std::vector<std::uint8_t> memory(isLong ? 0x4000 : memorySize);
    const std::span<std::uint8_t> image = std::span(memory).subspan(isLong ? longMemoryStart : 0, memorySize);
    const Layout& layout = layouts[kind.layout - 1];
    image[layoutVersion] = static_cast<std::uint8_t>(kind.layout);
    // The limit is told in volts at the tip: 10 / 0.8333 = 12 V, for the rail probe 1 / 0.04167 =
    // 24 V.
    PutFloat(image, layout.offsetLimit, kind.offsetGain > 0 ? kind.ratio / kind.offsetGain : 0);
    PutFloat(image, layout.b0, 0);
    PutFloat(image, layout.b1, kind.offsetGain);
    PutText(image, layout.model, modelLength, model);
    PutText(image, layout.serial, serialLength, serial);
    PutText(image, validity, validityLength, kind.validity);
    if (kind.kind == Kind::smart) {
        const std::span<std::uint8_t> table = std::span(memory).subspan(gainImage, smartImageSize);
        table[0] = 1;
        for (int entry = 0; entry < smartAttenuations * smartModes; ++entry) {
            const int place = smartEntries + entry * smartEntrySize;
            // Entries go mode by mode within one attenuation, in the same order in which Behind
            // takes a choice apart.
            PutFloat(table, place, 1 / smartRatios[entry / smartModes]);
            PutFloat(table, place + 8, kind.offsetGain);
        }
        // Must follow the entries: it is the byte that makes the table add up to zero. A sum of
        // 0x2C asks for 0xD4.
        table[smartEntries - 1] = static_cast<std::uint8_t>(-SumOf(table));
        // The same choice with which MakeController starts.
        memory[keptControlBits] = Choice(1, 0);
    }
    if (kind.kind == Kind::current) {
        const std::span<std::uint8_t> table = std::span(memory).subspan(gainImage, moduleImageSize);
        table[1] = moduleImageSize;
        PutFloat(table, lowGain, gains[0]);
        PutFloat(table, highGain, gains[1]);
        PutFloat(table, positiveClamp, clampVolts);
        PutFloat(table, negativeClamp, -clampVolts);
        table.back() = static_cast<std::uint8_t>(-SumOf(table));
    }
    return memory;
}

std::shared_ptr<ProbeController> MakeController(const ProbeKind& kind, double sense) {
    auto controller = std::make_shared<ProbeController>();
    controller->registers[versionMajor] = 1;
    controller->registers[bootVersion] = 1;
    controller->registers[bandwidth] = 1;
    // Both the register and the latched copy, since Behind goes by the latched one.
    if (kind.kind == Kind::smart) controller->registers[controlBits] = controller->control = Choice(1, 0);
    if (kind.kind == Kind::current) {
        // Each sense resistor has its module, and 0.1, 0.02 or another one is told as 100, 300 or
        // 400. The high byte comes first: 300 is 0x01, 0x2C.
        const int module = sense == 0.1 ? 0 : sense == 0.02 ? 2 : 3;
        const int measured = 100 * (module + 1);
        controller->registers[senseResistor] = static_cast<std::uint8_t>(measured >> 8);
        controller->registers[senseResistor + 1] = static_cast<std::uint8_t>(measured);
    }
    return controller;
}

// The first word of the firmware is its version, and all its bytes add up to zero.
void CheckFirmware(ProbeController& controller) {
    const auto& firmware = controller.firmware;
    // More than two bytes, because the first two are the version that leaving the boot state
    // copies. In the register 0 means good, 1 not.
    controller.complete = firmware.size() > 2 && SumOf(firmware) == 0;
    controller.registers[firmwareChecksum] = controller.complete ? 0 : 1;
}

bool WriteController(ProbeController& controller, int offset, std::span<const std::uint8_t> data) {
    if (offset < 0 || offset + data.size() > controller.registers.size()) return false;
    // Firmware bytes are appended and don't go into the registers, so that block after block can
    // be written to the same offset. Outside the boot state they are refused.
    if (offset == firmwareData) {
        if (!controller.inBoot) return false;
        controller.firmware.insert(controller.firmware.end(), data.begin(), data.end());
        return true;
    }
    // The bytes are stored first, and then the offset where the write began decides what else
    // happens. A longer write that merely runs over one of these registers sets nothing off.
    std::copy(data.begin(), data.end(), controller.registers.begin() + offset);
    // New control bits have no effect on the signal until this register is written.
    if (offset == latchControl) controller.control = controller.registers[controlBits];
    if (offset == enterBoot) controller.inBoot = true;
    // A load address begins a new download. The firmware counts as incomplete from then on, until
    // ReadController is asked for the checksum; a leave before that does nothing.
    if (offset == loadAddress) controller.firmware.clear(), controller.complete = false;
    if (offset == leaveBoot && controller.complete) {
        controller.inBoot = false;
        if (!controller.firmware.empty())
            std::copy_n(controller.firmware.begin(), 2, controller.registers.begin() + versionMajor);
    }
    // Set after the copy, so the register tells the true state whatever was written there.
    controller.registers[bootState] = controller.inBoot;
    return true;
}

bool ReadController(ProbeController& controller, int offset, std::span<std::uint8_t> data) {
    if (offset < 0 || offset + data.size() > controller.registers.size()) return false;
    // Reckoned at the moment of asking, over all bytes that have come so far.
    if (offset == firmwareChecksum) CheckFirmware(controller);
    std::copy_n(controller.registers.begin() + offset, data.size(), data.begin());
    if (offset == status) controller.registers[status] = 0;  // events are told once
    return true;
}

// A probe whose trimmer is turned wrong: steps come out too high or too low, and settle with this time constant.
constexpr double settling = 100e-6;
SignalPtr MakeTrimmed(const SignalPtr& signal, double trim) {
    // Periods below 10 us or above 1 s aren't drawn. The signal is stretched about its mean
    // instead: with a trim of 1.1 and a mean of 2 V, 3 V become 3.3 - 0.2 = 3.1 V. A period of 0
    // ends here too and never gets to the division below.
    const double period = Seconds(static_cast<Time>(signal->Period()));
    if (period < settling / 10 || period > 1e4 * settling)
        return MakeScaled(signal, {.gain = trim, .shift = (1 - trim) * signal->Mean()});
    const Time length = static_cast<Time>(signal->Period());
    const Range range = signal->Extremes(0, length);
    std::vector<std::pair<Time, double>> points;
    // Close points where the signal moves fast, far ones elsewhere.
    const std::function<void(Time, double, Time, double)> draw = [&](Time from, double first, Time to, double last) {
        // Halves a piece while its ends differ by more than a twentieth of the signal's range and
        // are more than 1 ns apart. Just the start of a piece is kept, as its end is the start of
        // the next one.
        if (to - from > nanosecond && std::abs(last - first) > 0.05 * (range.max - range.min)) {
            const Time middle = from + (to - from) / 2;
            const double level = signal->Level(middle);
            draw(from, first, middle, level);
            draw(middle, level, to, last);
        } else {
            points.emplace_back(from, first);
        }
    };
    constexpr int parts = 1000;
    for (int i = 0; i < parts; ++i) {
        // Multiplied before it is divided, so that each piece begins exactly where the last one
        // ended.
        const Time from = length * i / parts, to = length * (i + 1) / parts;
        draw(from, signal->Level(from), to, signal->Level(to));
    }
    // The end of the period, which the pieces leave out. It gives the last step its target and
    // isn't drawn itself.
    points.emplace_back(length, signal->Level(length));
    // What passes a high-pass is added; a few periods until it has settled.
    std::vector<Point> drawn;
    double high = 0;
    // The high-pass starts from 0, and its level is carried from turn to turn while the drawing is
    // thrown away but for the last one. A period of 70 us takes 8 + 2 = 10 turns, one of 1 ms
    // takes 2.
    for (int turn = static_cast<int>(6 * settling / period) + 2; turn > 0; --turn) {
        drawn.clear();
        for (std::size_t i = 0; i + 1 < points.size(); ++i) {
            drawn.push_back({Seconds(points[i].first), points[i].second + (trim - 1) * high});
            const double time = Seconds(points[i + 1].first - points[i].first) / settling;
            const double step = points[i + 1].second - points[i].second, left = std::exp(-time);
            // The exact answer of a high-pass to a straight line. For a jump without time it is
            // the step itself, which also avoids a division by zero. With a trim of 1.1 a jump of
            // 1 V comes out 0.1 V too high, and this dies away with the time constant.
            high = high * left + (time > 0 ? step * (1 - left) / time : step);
        }
    }
    return MakeDrawn(std::move(drawn), period);
}

}  // namespace

Probes::Probes(Board& board) : mBoard(board), mPanel(board.Get<PatchPanel>()), mDacs(board.Get<DacBank>()) {
    // Each channel has a kind from the beginning, so its pointer can be followed without a test.
    mProbes.fill({.kind = &kinds[0]});
    mSense.fill(openCode);
    std::string help = "probe 1 ";
    for (const ProbeKind& kind : kinds) help += std::string(&kind == kinds ? "" : " | ") + kind.word;
    help +=
        " (passive10 trim=1.1; active gain=1.03 offset=0.02 serial=US001; heads head=3; current sense=0.1 pair=2;"
        " smart: probe 1 button)";
    board.OnCommand("probe", help, [this](Command& command) { return Set(command); });
    board.OnStatus([this] { return Describe(); });
    // Shift looks at this register, so what probes pass on may be different after a write.
    board.OnWrite(reg::dac_probe_offset_enable, [this](Place, std::uint64_t) { ++mChanges; });
    board.OnWrite(reg::fpga::probe_power, [this](std::uint32_t) { CheckSupply(); });
    board.OnWrite(reg::fpga::ext_aux_mode, [this](std::uint32_t mode) {
        const reg::Lug lug{(mode & reg::lugMask) >> reg::lugShift};
        // The register has other bits too, and a write that leaves the lug as it is must not
        // switch it again.
        if (lug == mLug) return;
        mLug = lug;
        if (lug == reg::Lug::signal)
            mPanel.SwitchLug({});
        else
            mPanel.SwitchLug(reg::lugLevels[static_cast<int>(lug)].volts);
    });
}

// --- Changing them

std::string Probes::Set(Command& command) {
    // Channels are typed from 1 and kept from 0.
    const int channel = command.Whole("channel", 1, mBoard.Type().channels) - 1;
    // A press changes the probe that is there, so it is dealt with before a kind is read.
    if (command.Takes("button")) {
        command.Done();
        if (mProbes[channel].kind->kind != Kind::smart) throw CommandError("only a smart probe has a button");
        Press(channel);
        return "";
    }
    std::vector<const char*> words;
    for (const ProbeKind& kind : kinds) words.push_back(kind.word);
    const ProbeKind& kind = kinds[command.Choice("probe", words)];
    Probe probe{.kind = &kind};
    // -1 means no second channel: 0, which is the default, less one.
    int pair = -1;
    if (kind.kind == Kind::passive) probe.trim = command.Number("trim", 1, 0.1, 10);
    if (kind.kind == Kind::heads) probe.head = static_cast<int>(command.Number("head", 1, 1, 8));
    if (kind.offsetGain > 0) {
        probe.gain = command.Number("gain", 1, 0.5, 2);
        probe.offset = command.Number("offset", 0, -1, 1);
    }
    if (kind.layout > 0) probe.serial = command.Text("serial", probe.serial);
    if (kind.kind == Kind::current) {
        probe.sense = command.Number("sense", 0.1, 1e-5, 1e6);
        pair = static_cast<int>(command.Number("pair", 0, 0, mBoard.Type().channels)) - 1;
    }
    // From here to the first Plug a mistake still leaves both channels as they were.
    command.Done();
    if (pair == channel) throw CommandError("a pair needs two channels");
    if (probe.serial.size() > serialLength) throw CommandError("a serial number has up to 10 characters");

    probe.model = kind.model;
    if (pair >= 0) probe.model += "-A";
    if (kind.layout > 0) probe.memory = MakeMemory(kind, probe.model, probe.serial);
    if (kind.kind == Kind::smart || kind.kind == Kind::current) probe.controller = MakeController(kind, probe.sense);
    if (pair >= 0) {
        // The copy shares the controller with the first one, so a range written through either
        // channel counts for both outputs. The memory is made anew, because the model's name ends
        // differently.
        Probe second = probe;
        second.output = 1;
        // Both outputs show the current at the first channel's input.
        second.first = channel;
        second.model = kind.model + std::string("-B");
        second.memory = MakeMemory(kind, second.model, second.serial);
        Plug(pair, std::move(second), command.AtRest());
    }
    Plug(channel, std::move(probe), command.AtRest());
    return "";
}

// A hand takes one probe off before it plugs in another one. Turning the trimmer or changing the head needs neither.
void Probes::Plug(int channel, Probe probe, bool atOnce) {
    // Compared now, since finish puts the new probe into the same place.
    const Probe& before = mProbes[channel];
    const bool stays = before.kind == probe.kind && before.model == probe.model && before.serial == probe.serial &&
                       before.sense == probe.sense;
    // A probe without a resistor goes in or out at once. Two kinds may have the same resistor, and
    // then the open time between them is all that the sense line shows.
    const bool swaps = before.kind->ohms > 0 && probe.kind->ohms > 0 && !stays;
    // Each plugging gets a number. If another one follows within the 50 ms, the earlier finish
    // finds a different number and does nothing.
    const unsigned swap = ++mSwaps[channel];
    const auto finish = [this, channel, swap, probe] {
        if (mSwaps[channel] != swap) return;
        mOpen[channel] = false;
        // Probe and open flag must be in place before CheckSupply, which looks at both.
        mProbes[channel] = probe;
        ++mChanges;
        SetSense(channel, probe.kind->ohms > 0 ? CodeOf(probe.kind->ohms) : openCode);
        CheckSupply();
    };
    if (!swaps || atOnce) return finish();
    // In the meantime Connector gives 0 V and Selected finds nothing on this channel.
    mOpen[channel] = true;
    ++mChanges;
    SetSense(channel, openCode);
    mBoard.AfterByHand(handTime, finish);
}

void Probes::SetSense(int channel, int code) {
    // A listener hears of real changes alone.
    if (mSense[channel] == code) return;
    mSense[channel] = code;
    mChanged(channel);
}

void Probes::Press(int channel) {
    // Needs a controller; Set has made sure that the probe is a smart one. The event is noted
    // before the sense line tells of it, so that it can be read at once.
    mProbes[channel].controller->registers[status] |= statusEvent;
    const unsigned swap = mSwaps[channel];
    SetSense(channel, CodeOf(interruptOhms));
    const auto release = [this, channel, swap] {
        // If another probe has been plugged meanwhile, its own resistor must stay.
        if (mSwaps[channel] == swap) SetSense(channel, CodeOf(mProbes[channel].kind->ohms));
    };
    mBoard.AfterByHand(buttonTime, release);
}

void Probes::CheckSupply() {
    constexpr std::uint32_t supplyOn = 4;
    bool isShort = false;
    // A shorted probe that is just being taken off doesn't count. The bit is held while one is
    // plugged and the supply is on, and let go otherwise, so this must run after a change of
    // either.
    for (int channel = 0; channel < PatchPanel::analog; ++channel)
        isShort |= mProbes[channel].kind->kind == Kind::shorted && !mOpen[channel];
    mBoard.Hold(reg::probePowerBit, isShort && mBoard.Value(reg::fpga::probe_power) == supplyOn);
}

// --- What they pass on

// Volts at the connector that the offset converter adds in the probe.
double Probes::Shift(int channel) const {
    const Probe& probe = mProbes[channel];
    // Without an offset gain there is nothing to add, and the division below would fail.
    if (probe.kind->offsetGain == 0 || !(mBoard.Value(reg::dac_probe_offset_enable) >> channel & 1)) return 0;
    // Codes from 0 to 262143 become levels from -1 to +1.
    constexpr double middle = 131071.5, step = 7.629424e-6;
    const double level = (mDacs.Code(reg::dac_probe_offset1 + channel) - middle) * step;
    // The probe's own error is taken off first. With a gain of 0.8333 a level of 1 is 1.2 V at the
    // connector, and an error of 0.02 takes 0.024 V away.
    return (level - probe.offset) / probe.kind->offsetGain;
}

SignalPtr Probes::Behind(int channel, const SignalPtr& tip) {
    const Probe& probe = mProbes[channel];
    double gain = 1 / probe.kind->ratio * probe.gain;
    switch (probe.kind->kind) {
        case Kind::none:
            return tip;
        case Kind::shorted:
            return MakeConstant(0);
        case Kind::passive: {
            // With a true trimmer the common way at the end is enough.
            if (probe.trim == 1) break;
            Trimmed& trimmed = mTrimmed[channel];
            // Drawing is long work, so the last one is kept for each channel and made anew when
            // the tip's signal or the trim is another one.
            if (trimmed.tip != tip || trimmed.trim != probe.trim)
                trimmed = {tip, MakeTrimmed(tip, probe.trim), probe.trim};
            return MakeScaled(trimmed.behind, {.gain = gain});
        }
        case Kind::heads:
            gain = probe.gain / headRatios[probe.head - 1];
            break;
        case Kind::smart: {  // side A touches the signal, side B ground
            constexpr double parts[] = {1, 1, 0, 0.5};
            const int choice = probe.controller->control & choiceMask;
            // The choice holds two things: divided by the number of modes it gives the
            // attenuation, and the rest is the mode, which says how much of the signal counts.
            // Parts has four entries, so there must not be more modes.
            gain = probe.gain / smartRatios[choice / smartModes] * parts[choice % smartModes];
            break;
        }
        case Kind::current: {
            // The range register swaps the two outputs, so that one has the high gain and the
            // other the low one. Through 0.1 ohm, 1 A gives 0.2 V at a gain of 2, while at 100 it
            // would be 10 V and is cut to 0.8 V. This way has no offset.
            const bool high = (probe.controller->registers[range] != 0) == (probe.output == 0);
            const Range limits = high ? Range{-clampVolts, clampVolts} : Range{-10, 10};
            return MakeScaled(tip, {.gain = probe.sense * gains[high], .limits = limits});
        }
        default:
            break;
    }
    Scaling scaling{.gain = gain, .shift = Shift(channel)};
    // Kinds with an offset have an amplifier, which can't give more than this.
    if (probe.kind->offsetGain > 0) scaling.limits = {-amplifierVolts, amplifierVolts};
    // A mode that takes nothing of the signal leaves the offset alone.
    return gain > 0 ? MakeScaled(tip, scaling) : MakeConstant(scaling.shift);
}

SignalPtr Probes::Connector(int channel, bool fiftyOhm) {
    if (mOpen[channel]) return MakeConstant(0);
    // The second output of a pair has no tip of its own.
    const int touched = mProbes[channel].output == 0 ? channel : mProbes[channel].first;
    const auto input = static_cast<PatchPanel::Input>(PatchPanel::channel1 + touched);
    // It takes the place of a probe that the instrument can't tell.
    const SignalPtr* const lent = mPanel.LentTo(input);
    if (lent && mProbes[channel].kind->ohms == 0) return *lent;
    const SignalPtr& tip = mPanel.At(input);
    const bool isBare = mProbes[channel].kind->kind == Kind::none;
    double divided = 1;
    // A bare cable puts the 50 ohm input straight on the generator, which then gives about half.
    if (isBare && fiftyOhm && mPanel.IsWired(input, Output::wavegen)) divided = loadedGenerator;
    if (mPanel.IsWired(input, Output::compensation)) {
        // The lug's own resistance and the load divide the voltage: 1000 ohm before 50 would leave
        // 1/21, before 1 megohm almost all. A probe keeps the input's 50 ohm away from the tip, so
        // its own resistance counts.
        const double load = isBare && fiftyOhm ? 50 : mProbes[channel].kind->resistance;
        divided = (load + reg::lugLevels[static_cast<int>(mLug)].ohms) / load;
    }
    // The load pulls down the source itself, so it is reckoned before gain and limits of the
    // probe.
    return Behind(channel, divided == 1 ? tip : MakeScaled(tip, {.gain = 1 / divided}));
}

// --- I2C

Probes::Probe* Probes::Selected() {
    for (int channel = 0; channel < PatchPanel::analog; ++channel)
        if (mSelected >> channel & 1) return mOpen[channel] ? nullptr : &mProbes[channel];
    return nullptr;
}

bool Probes::Write(std::uint8_t device, int offset, std::span<const std::uint8_t> data) {
    if (device == multiplexer) {
        // The multiplexer has no registers: the byte in the place of the offset is the mask of
        // channels, and 0 selects none.
        mSelected = static_cast<std::uint8_t>(offset);
        return true;
    }
    Probe* probe = Selected();
    if (!probe || probe->kind->ohms == 0) return false;
    // The adaptor takes any write, and nothing comes of it.
    if (device == adaptor) return true;
    if (device != controller || !probe->controller) return false;
    // A write may change the range or the latched choice, and with them what Behind makes.
    ++mChanges;
    return WriteController(*probe->controller, offset, data);
}

bool Probes::Read(std::uint8_t device, int offset, std::span<std::uint8_t> data) {
    Probe* probe = Selected();
    if (!probe) return false;
    if (device == controller && probe->controller) return ReadController(*probe->controller, offset, data);
    // The two memories answer at different addresses, and which one is there hangs on the layout.
    if (probe->kind->layout == 0 || device != (probe->kind->layout == 2 ? longMemory : shortMemory)) return false;
    if (offset < 0 || offset + data.size() > probe->memory.size()) return false;
    std::copy_n(probe->memory.begin() + offset, data.size(), data.begin());
    return true;
}

std::string Probes::Describe() const {
    std::string text;
    // Gives, for example, "probe1=active probe2=none", with the words that the command takes.
    for (int channel = 0; channel < mBoard.Type().channels; ++channel)
        text += (text.empty() ? "probe" : " probe") + std::to_string(channel + 1) + "=" + mProbes[channel].kind->word;
    return text;
}

}  // namespace board

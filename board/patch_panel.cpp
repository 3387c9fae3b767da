#include "board/patch_panel.h"

#include <algorithm>

namespace board {

namespace {

const Attach<PatchPanel> attach;

constexpr const char* help =
    "input ch1 sine freq=1250 vpp=2 offset=0 phase=0 | square duty=50 edge=1e-9 | triangle | pulse width=1e-6 | "
    "noise vpp=1 seed=1 | video ntsc sync=negative | dc offset=0.3 | open | compensation | demo | wavegen | calibrator "
    "(inputs: ch1 to ch4, ext, "
    "d0 to d15)";

std::string NameOf(int input) {
    if (input < PatchPanel::analog) return "ch" + std::to_string(input + 1);
    if (input == PatchPanel::external) return "ext";
    return "d" + std::to_string(input - PatchPanel::digital0);
}

}  // namespace

PatchPanel::PatchPanel(Board& board)
    : mChannels(board.model().channels),
      mBits(board.model().digital),
      mLendsThroughProbe(board.model().platform == Platform::entry) {
    for (Plug& plug : mPlugs) plug.rest = {"open", MakeConstant(0)};
    mPlugs[1].rest = {"compensation", nullptr};  // the probe that hangs on the lug
    mOutputs.fill(MakeConstant(0));
    SetOutput(Output::compensation, MakeTrapezoid({.frequency = 1000, .low = 0, .high = 2.47, .edge = 20e-9}));
    board.OnCommand("input", help, [this](Command& command) { return Set(command); });
    board.OnCommand("probe", "probe 2 passive10, probe 2 none", [this](Command& command) { return SetProbe(command); });
    board.OnStatus([this] { return Describe(); });
}

const SignalPtr& PatchPanel::At(int input) const {
    if (input >= digital0 && mReplaced.at(input - digital0)) return mReplaced[input - digital0]->Get();
    Plug& plug = mPlugs.at(input);
    const SignalPtr& source = Source(plug);
    if (!plug.divided && !(mLendsThroughProbe && IsLent(plug))) return source;
    if (plug.tip != source) {
        plug.tip = source;
        plug.behind = MakeDivided(source, 10);
    }
    return plug.behind;
}

const SignalPtr& PatchPanel::Source(const Plug& plug) const {
    const Patch& patch = plug.patched ? *plug.patched : plug.rest;
    if (IsLent(plug)) return At(*plug.lent);
    return patch.signal ? patch.signal : At(patch.output);
}

void PatchPanel::SetOutput(Output output, LazySignal signal) {
    mOutputs[static_cast<int>(output)] = std::move(signal);
    ++mChanges;
}

void PatchPanel::ReplacePin(int bit, LazySignal signal) {
    mReplaced.at(bit) = std::move(signal);
    ++mChanges;
}

void PatchPanel::GiveBackPin(int bit) {
    if (!mReplaced.at(bit)) return;
    mReplaced[bit].reset();
    ++mChanges;
}

bool PatchPanel::IsWired(Input input, Output output) const {
    const Plug& plug = mPlugs.at(input);
    const Patch& patch = plug.patched ? *plug.patched : plug.rest;
    return !plug.divided && !IsLent(plug) && !patch.signal && patch.output == output;
}

std::string PatchPanel::Set(Command& command) {
    const std::string name = command.Word("input");
    int input = 0;
    const auto exists = [&] {
        return input < mChannels || input == external || (input >= digital0 && input < digital0 + mBits);
    };
    while (input < inputs && !(NameOf(input) == name && exists())) ++input;
    if (input == inputs)
        throw CommandError("this instrument has no input '" + name + "', but ch1 to ch" + std::to_string(mChannels) +
                           ", ext" + (mBits > 0 ? " and d0 to d" + std::to_string(mBits - 1) : ""));
    Patch patch = Read(command, input >= digital0);
    command.Done();
    if (command.AtRest())
        mPlugs[input].rest = std::move(patch);
    else
        mPlugs[input].patched = std::move(patch);
    ++mChanges;
    return "";
}

// A plain 10:1 probe: the instrument can't tell it, its user sets the attenuation.
std::string PatchPanel::SetProbe(Command& command) {
    const int channel = command.Whole("channel", 1, mChannels) - 1;
    const bool divided = command.Choice("probe", {"none", "passive10"}) == 1;
    command.Done();
    mPlugs[channel].divided = divided;
    ++mChanges;
    return "";
}

PatchPanel::Patch PatchPanel::Read(Command& command, bool logic) {
    enum { sine, square, triangle, pulse, noise, video, dc, open, compensation, demo, wavegen, calibrator };
    constexpr const char* names[] = {"sine", "square", "triangle",     "pulse", "noise",   "video",
                                     "dc",   "open",   "compensation", "demo",  "wavegen", "calibrator"};
    const int kind = command.Choice("signal", {"sine", "square", "triangle", "pulse", "noise", "video", "dc", "open",
                                               "compensation", "demo", "wavegen", "calibrator"});
    const auto frequency = [&] { return command.Number("freq", 1000, 1e-3, 2e9); };
    // Logic inputs get logic levels unless told otherwise.
    const auto vpp = [&] { return command.Number("vpp", logic ? 3.3 : 1, 1e-6, 1000); };
    const auto offset = [&] { return command.Number("offset", logic ? 1.65 : 0, -1000, 1000); };
    const auto phase = [&] { return command.Number("phase", 0, -360, 360); };
    const auto shape = [&](double duty, double edge) {
        const double half = vpp() / 2, middle = offset();
        return MakeTrapezoid({frequency(), middle - half, middle + half, duty, edge, phase()});
    };
    const auto edge = [&] { return command.Number("edge", 1e-9, 1e-12, 1000); };
    const auto make = [&]() -> SignalPtr {
        switch (kind) {
            case sine:
                return MakeSine({frequency(), vpp(), offset(), phase()});
            case square:
                return shape(command.Number("duty", 50, 0.001, 99.999) / 100, edge());
            case triangle:
                return shape(0.5, 1e9);
            case pulse: {
                const double part = command.Number("width", 1e-6, 1e-12, 1000) * frequency();
                if (part >= 1) throw CommandError("the width must be shorter than the period, 1/freq");
                return shape(part, edge());
            }
            case noise:
                return MakeNoise(vpp(), offset(), static_cast<std::uint64_t>(command.Number("seed", 1, 0, 1e9)));
            case video: {
                const auto& names = videoStandards;
                const std::string name = command.Word("standard", names[0]);
                const auto found = std::find(std::begin(names), std::end(names), name);
                if (found == std::end(names))
                    throw CommandError("there is no video standard '" + name + "', but ntsc, pal, 720p60 and others");
                const std::string sync = command.Text("sync", "negative");
                if (sync != "negative" && sync != "positive") throw CommandError("sync must be negative or positive");
                return MakeVideo({static_cast<int>(found - names), vpp(), offset(), sync == "positive"});
            }
            case dc:
                return MakeConstant(offset());
            case open:
                return MakeConstant(0);
            default:
                return nullptr;
        }
    };
    constexpr Output outputs[] = {Output::compensation, Output::demo, Output::wavegen, Output::calibrator};
    return {names[kind], make(), kind < compensation ? Output::compensation : outputs[kind - compensation]};
}

std::string PatchPanel::Describe() const {
    std::string text;
    for (int input = 0; input < inputs; ++input) {
        const Plug& plug = mPlugs[input];
        const std::string& name = plug.patched ? plug.patched->name : plug.rest.name;
        if (input >= mChannels && name == "open") continue;
        if (input >= analog || input < mChannels) text += (text.empty() ? "" : " ") + NameOf(input) + "=" + name;
    }
    return text;
}

}  // namespace board

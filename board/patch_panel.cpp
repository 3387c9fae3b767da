/*
 * Decides which signal stands at each input of the instrument. A socket has a patch at rest and
 * may have another one over it; a patch brings its own signal or names one of the board's outputs.
 * Looking up an input goes from a replaced pin to a lent probe, then to the patch, and from there
 * perhaps on to an output, which may itself be derived from another. The input command and the
 * other devices alter these parts, and an alteration ends in Change.
 */
#include "board/patch_panel.h"

#include <vector>

#include "board/input_signals.h"

namespace board {

namespace {

const Attach<PatchPanel> attach;

std::string Help() {
    std::string text;
    for (const InputSignal& signal : InputSignals::All())
        text += (text.empty() ? "input ch1 " : " | ") + std::string(signal.word) + (*signal.usage ? " " : "") +
                signal.usage;
    return text + " | start: what was there at the start (inputs: ch1 to ch4, ext, d0 to d15)";
}

// Inputs are numbered in one row: analog from 0, the external one, then digital from digital0, so
// 0 is ch1 and digital0 + 3 is d3.
std::string NameOf(int input) {
    if (input < PatchPanel::analog) return "ch" + std::to_string(input + 1);
    if (input == PatchPanel::external) return "ext";
    return "d" + std::to_string(input - PatchPanel::digital0);
}

}  // namespace

PatchPanel::PatchPanel(Board& board)
    : mChannels(board.Type().channels),
      mBits(board.Type().digital),
      mLendsThroughProbe(board.Type().platform == Platform::entry) {
    for (Socket& plug : mPlugs) plug.rest = {"open", MakeConstant(0)};
    // The null signal makes Source follow the patch's output instead.
    mPlugs[1].rest = {"compensation", nullptr};  // the probe that hangs on the lug
    // Filled first, since it would overwrite the compensation signal set next.
    mOutputs.fill(MakeConstant(0));
    SetOutput(Output::compensation, MakeTrapezoid({.frequency = 1000, .low = 0, .high = 2.47, .edge = 20e-9}));
    board.OnCommand("input", Help(), [this](Command& command) { return Set(command); });
    board.OnStatus([this] { return Describe(); });
}

const SignalPtr& PatchPanel::At(int input) const {
    // A replaced pin hides whatever is plugged in there, and a loan too.
    if (input >= digital0 && mReplaced.at(input - digital0)) return mReplaced[input - digital0]->Get();
    return Source(mPlugs.at(input));
}

// Null when the socket's probe isn't lent. The pointer leads into the socket or the source, so the
// signal isn't copied.
const SignalPtr* PatchPanel::LentTo(int input) const {
    Socket& plug = mPlugs.at(input);
    if (!IsLent(plug)) return nullptr;
    const SignalPtr& source = Source(plug);
    if (!mLendsThroughProbe) return &source;
    // The scaled signal is made anew just when the source is another object; 2 V at the tip are
    // 0.2 V behind the probe.
    if (plug.tip != source) {
        plug.tip = source;
        plug.behind = MakeScaled(source, {.gain = 0.1});
    }
    return &plug.behind;
}

// A loan outranks both patches and shows what the borrowed input carries.
const SignalPtr& PatchPanel::Source(const Socket& plug) const {
    const Patch& patch = plug.patched ? *plug.patched : plug.rest;
    if (IsLent(plug)) return At(*plug.lent);
    return patch.signal ? patch.signal : At(patch.output);
}

void PatchPanel::SetOutput(Output output, LazySignal signal) {
    mOutputs[static_cast<int>(output)] = std::move(signal);
    // At prefers a derivation to the plain signal, so it has to go for the new signal to be seen.
    mDerived[static_cast<int>(output)].reset();
    Change();
}

// Nothing is made until At is asked. The source must not lead back to this output, because At
// follows it by calling itself.
void PatchPanel::DeriveOutput(Output output, Output source, std::function<SignalPtr(const SignalPtr&)> make) {
    mDerived[static_cast<std::size_t>(output)] = Derived{source, std::move(make), nullptr, nullptr};
    Change();
}

const SignalPtr& PatchPanel::At(Output output) const {
    // A switched lug outranks the compensation signal, and outputs derived from that one follow it
    // as well.
    if (mLug && output == Output::compensation) return mLug;
    std::optional<Derived>& derived = mDerived[static_cast<std::size_t>(output)];
    if (!derived) return mOutputs[static_cast<std::size_t>(output)].Get();
    const SignalPtr& source = At(derived->source);
    // The made signal is kept as long as the source is the same object, so repeated lookups don't
    // build it again.
    if (derived->from != source) {
        derived->from = source;
        derived->made = derived->make(source);
    }
    return derived->made;
}

// Without a value the lug gives its place back to the compensation output.
void PatchPanel::SwitchLug(std::optional<double> volts) {
    mLug = volts ? MakeConstant(*volts) : nullptr;
    Change();
}

void PatchPanel::ReplacePin(int bit, LazySignal signal) {
    mReplaced.at(bit) = std::move(signal);
    Change();
}

void PatchPanel::GiveBackPin(int bit) {
    // Giving back a pin that wasn't replaced alters nothing, so no change is reported.
    if (!mReplaced.at(bit)) return;
    mReplaced[bit].reset();
    Change();
}

// True for a direct connection alone: a loan or a signal of its own makes it false, even if the
// patch names the output.
bool PatchPanel::IsWired(Input input, Output output) const {
    const Socket& plug = mPlugs.at(input);
    const Patch& patch = plug.patched ? *plug.patched : plug.rest;
    return !IsLent(plug) && !patch.signal && patch.output == output;
}

int PatchPanel::Find(const std::string& name) const {
    int input = 0;
    // Names are made for the largest instrument, so a match isn't enough: with two channels "ch3"
    // has a number but is refused.
    const auto exists = [&] {
        return input < mChannels || input == external || (input >= digital0 && input < digital0 + mBits);
    };
    while (input < inputs && !(NameOf(input) == name && exists())) ++input;
    if (input == inputs)
        throw CommandError("this instrument has no input '" + name + "', but ch1 to ch" + std::to_string(mChannels) +
                           ", ext" + (mBits > 0 ? " and d0 to d" + std::to_string(mBits - 1) : ""));
    return input;
}

// A new patch at rest stays hidden while another one lies over it.
void PatchPanel::Set(int input, Patch patch, bool atRest) {
    if (atRest)
        mPlugs[input].rest = std::move(patch);
    else
        mPlugs[input].patched = std::move(patch);
    Change();
}

void PatchPanel::Plug(int input, std::string name, SignalPtr signal, bool atRest) {
    Set(input, {std::move(name), std::move(signal)}, atRest);
}

std::string PatchPanel::Set(Command& command) {
    const int input = Find(command.Word("input"));
    // Takes the upper patch away, so that the one at rest shows again.
    if (!command.AtRest() && command.Takes("start")) {
        command.Done();
        mPlugs[input].patched.reset();
        Change();
        return "";
    }
    // The command is read to its end before the panel is touched; if reading throws, the old patch
    // stays.
    Patch patch = Read(command, input);
    command.Done();
    Set(input, std::move(patch), command.AtRest());
    return "";
}

PatchPanel::Patch PatchPanel::Read(Command& command, int input) {
    const std::vector<InputSignal>& signals = InputSignals::All();
    std::vector<const char*> words;
    for (const InputSignal& signal : signals) words.push_back(signal.word);
    // The choice is an index into words, which has the order of signals.
    const InputSignal& signal = signals[command.Choice("signal", words)];
    if (!signal.output) return {signal.word, signal.make(command, input >= digital0)};
    // There are two demo outputs, for channels side by side.
    const bool isSecond = *signal.output == Output::demo && input < analog && input % 2 == 1;
    // With the demo signal, ch1 and ch3 get the demo output, ch2 and ch4 the compensation output.
    // The external and the digital inputs get the demo output.
    return {signal.word, nullptr, isSecond ? Output::compensation : *signal.output};
}

std::string PatchPanel::Describe() const {
    std::string text;
    for (int input = 0; input < inputs; ++input) {
        const Socket& plug = mPlugs[input];
        const std::string& name = plug.patched ? plug.patched->name : plug.rest.name;
        // Existing channels are listed even when open, other inputs just when something is plugged
        // in. At rest with two channels the text is "ch1=open ch2=compensation".
        if (input >= mChannels && name == "open") continue;
        if (input >= analog || input < mChannels) text += (text.empty() ? "" : " ") + NameOf(input) + "=" + name;
    }
    return text;
}

}  // namespace board

#include "board/acquisition.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <utility>

#include "registers/measurement_copies.h"
#include "registers/repetitive_record.h"
#include "registers/store_path.h"

namespace board {

namespace {

const Attach<Acquisition> attach;

constexpr std::uint64_t endless = (std::uint64_t{1} << 40) - 1;
constexpr Time triggerStep = 5 * nanosecond;
constexpr Time frameTime = second / 30;
constexpr int firstRepeatedMode = 12;

// A search that can't keep up with its signals skips what is older than this.
constexpr Time longestLag = second / 10;

Ring ReadRing(const Board& board, int asic, reg::Asic firstRow, int port, std::uint32_t rowBytes) {
    const auto row = [&](int i) { return static_cast<std::uint32_t>(board.Value({asic}, firstRow + 2 * port + i)); };
    return {row(0) * rowBytes, row(1) >= row(0) ? (row(1) - row(0) + 1) * rowBytes : rowBytes};
}

}  // namespace

std::int64_t FinishedRecord::Sample(const AcquisitionRecord& side, const Ring& ring, std::int64_t address,
                                    int unit) const {
    const std::int64_t samples = std::max<std::int64_t>(1, ring.length / unit);
    std::int64_t offset = (address - ring.start) % ring.length;
    if (offset < 0) offset += ring.length;
    // The ring holds the last samples before the end; counted on from the trigger they come round to it.
    const std::int64_t fromEnd = (side.end - 1 - offset / unit) % samples;
    return side.end - 1 - (fromEnd < 0 ? fromEnd + samples : fromEnd);
}

Acquisition::Acquisition(Board& board)
    : mBoard(board),
      mPanel(board.Get<PatchPanel>()),
      mFrontEnd(board.Get<AnalogFrontEnd>()),
      mDecoders(board.Get<SerialDecoders>()),
      mFrames(board.Get<FrameManager>()),
      mSegments(board),
      mKnownSeries{&mSegments} {
    mFrames.OnStrobe([this](FrameManager::Strobe strobe) {
        Update();
        switch (strobe) {
            case FrameManager::Strobe::acquire:
                return Arm();
            case FrameManager::Strobe::draw:
                return Draw();
            case FrameManager::Strobe::stop:
                return Stop(false);
            case FrameManager::Strobe::finish:
                return Stop(true);
        }
    });
    board.OnWrite(reg::meas_config, [this](Place at, std::uint64_t) {
        if (at == Place{}) mDone = false;
    });
    board.OnRead(reg::meas_config, [this](Place at) { return MeasureStatus(mBoard.Value(at, reg::meas_config)); });
    board.OnRead(reg::tb_status, [this](Place) { return TriggerStatus(true); });
    board.OnRead(reg::tb_status_nd, [this](Place) { return TriggerStatus(false); });
    board.OnRead(reg::acq_counter, [this](Place at) {
        Update();
        return std::uint64_t{at.asic == 0 ? std::exchange(mCount, 0u) : 0u};
    });
    board.OnRead(reg::roll_first_bucket, [this](Place) { return FirstEmptyColumn(); });
    board.OnWrite(reg::seg_mem_ctl, [this](Place at, std::uint64_t) {
        if (at.asic != 0) return;
        Update();
        if (mSeries == &mSegments) Stop(false);
    });

    board.OnWrite(reg::num_rr_points_main, [this](Place, std::uint64_t points) {
        if (points == 0) mRepeated = nullptr;
    });
    board.OnWrite(reg::auto_trigger, [this](Place at, std::uint64_t on) {
        if (at.asic != 0) return;
        Update();
        if (on == 0) mAutoSince = never;
        if (on != 0 && mAutoSince == never) mAutoSince = mBoard.Now();
    });
    board.OnWrite(reg::forceTrigReg, [this](Place at, std::uint64_t force) {
        Update();
        if (at.asic == 0 && force == 2 && mState == State::waiting) Begin(mBoard.Now(), true);
    });
    // Triggering is switched off while the network is programmed anew.
    board.OnWrite(reg::holdoff_control, [this](Place at, std::uint64_t control) {
        if (at.asic != 0) return;
        if ((control & reg::triggerOn) != 0) mEnabledAt = mBoard.Now();
        mSearch.reset();
    });

    // The trigger's sample stands first in the ring, and lies exactly at the trigger.
    const auto readAddresses = [&](reg::Asic address, reg::Asic rows, std::uint32_t rowBytes, auto rings) {
        for (int port = 0; port < 2; ++port)
            board.OnRead(address + port, [=, this](Place at) -> std::uint64_t {
                const RecordPtr inHalf = mSegments.InHalf(port), last = inHalf ? inHalf : Last();
                return last ? ((*last).*rings)[at.asic][port].start
                            : ReadRing(mBoard, at.asic, rows, port, rowBytes).start;
            });
    };
    readAddresses(reg::xs_read_address_p0, reg::xs_write_row_min_p0, analogRowBytes, &FinishedRecord::analogRings);
    readAddresses(reg::xl_read_address_p0, reg::xl_write_row_min_p0, logicRowBytes, &FinishedRecord::logicRings);
}

void Acquisition::Reset() {
    mState = State::idle;
    mSeries = nullptr;
    mPassed = nullptr;
    mSearch.reset();
    mRepeated = nullptr;
    mAutoSince = never;
    mDone = mTriggered = mTriggeredSinceRead = false;
}

RecordPtr Acquisition::Last() {
    Update();
    const RecordPtr segment = mSegments.Shown();
    return segment ? segment : mLast;
}

RecordPtr Acquisition::Growing() {
    constexpr Time watchable = second / 5;
    Update();
    const bool isSegment = mSeries && mSeries->KeepsAll();
    const bool isWatched = mState == State::filling && !isSegment && mFrames.Running() && PostTrigger() > watchable;
    return isWatched ? mFilling : nullptr;
}

bool Acquisition::Enabled() const {
    using enum reg::eQualifier;
    const reg::eQualifier qualifier = reg::qualifierSelect.Of(mBoard.Value(reg::xtrig_qual_sel));
    const bool isSequenced = qualifier == sequencer || qualifier == sequencerAndTimer;
    if (isSequenced && (mBoard.Value(reg::sequenceTrig_cntrl2) & reg::sequenceRuns) == 0) return false;
    return (mBoard.Value(reg::holdoff_control) & reg::triggerOn) != 0;
}

bool Acquisition::Endless() const {
    return mBoard.Value(reg::scope_post_trig_delay) == endless || mBoard.Value(reg::scope_screen_delay) == endless;
}

Time Acquisition::PostTrigger() const {
    const Time step = (mBoard.Type().samplesPerNs == 5 ? 64 : 80) * nanosecond / 10;
    const auto sum = [&](reg::Asic post, reg::Asic screen) {
        const std::uint64_t steps = mBoard.Value(post) + mBoard.Value(screen);
        return steps >= endless ? Time{0} : static_cast<Time>(steps) * step;
    };
    return std::max(sum(reg::scope_post_trig_delay, reg::scope_screen_delay),
                    sum(reg::logic_post_trig_delay, reg::logic_screen_delay));
}

Time Acquisition::Ready() const {
    const std::uint64_t delay = mBoard.Value(reg::pre_trig_delay);
    if (delay >= endless) return never;
    const Time alive = mLastTrigger == never ? 0 : mLastTrigger + Holdoff();
    return std::max({mArmedAt + static_cast<Time>(delay) * triggerStep, mEnabledAt, alive});
}

// By the registers as they are now, so that a shorter holdoff needn't wait for the end of a long one.
Time Acquisition::Holdoff() const {
    const std::uint64_t random = Mix(mSeed, 1) % (mBoard.Value(reg::holdoffOfs) + 1);
    return 30 * nanosecond + triggerStep * static_cast<Time>(mBoard.Value(reg::holdoff) + random);
}

void Acquisition::Arm() {
    if (mBoard.Value(reg::acq_allow) == 0) return;
    mDone = false;
    mTriggered = false;
    mArmedAt = mBoard.Now();
    mLag = 0;
    mPassed = nullptr;
    mSeries = nullptr;
    if (Endless()) {
        const std::uint64_t rate = mBoard.Value(reg::scope_store_N);
        if (mState != State::rolling || rate != mRollRate) mRollStart = mArmedAt;
        mRollRate = rate;
        mState = State::rolling;
        return;
    }
    const auto begins = std::ranges::find_if(mKnownSeries, [](Series* series) { return series->Begins(); });
    if (begins != mKnownSeries.end()) mSeries = *begins;
    mState = State::waiting;
    mSearch.reset();
}

void Acquisition::Stop(bool finish) {
    if (mPassed && !mSeries->KeepsAll())
        Finish(mSeries->Chosen() ? mSeries->Chosen() : std::move(mPassed));
    else if (finish && Growing())
        Cut();
    mPassed = nullptr;
    mSeries = nullptr;
    mState = State::idle;
}

void Acquisition::Tell(const std::vector<Listener>& listeners, const RecordPtr& record, bool again) {
    for (const Listener& listener : listeners) listener(record, again);
}

void Acquisition::Draw() {
    const RecordPtr record = Last();
    if (!record) return;
    const bool again = std::exchange(mDrawn, true);
    if (again) Tell(mMeasures, record, true);
    Tell(mDraws, record, again);
    if (mState == State::waiting || mState == State::filling) return;  // these tell when their own record is done
    mDone = true;
    mAgain = again;
}

void Acquisition::Restart() {
    mSearch.emplace(ReadTriggerSetup(mBoard, mFrontEnd, mPanel, mDecoders), mAlternate);
    mSearchedChanges = mFrontEnd.Changes();
    mSearchedSettings = mDecoders.Changes();
}

void Acquisition::Search() {
    const Time now = mBoard.Now(), ready = Ready();
    if (!Enabled()) return mSearch.reset();
    if (now < ready) return;
    if (!mSearch) {
        Restart();
        mSearch->Start(ready);
    } else if (mSearchedChanges != mFrontEnd.Changes() || mSearchedSettings != mDecoders.Changes()) {
        Restart();
        mSearch->Start(std::max({ready, mFrontEnd.ChangedAt(), mDecoders.ChangedAt()}));
    }
    const Time automatic = mAutoSince == never ? never : std::max(ready, mAutoSince);
    const Time until = std::min(now, automatic), trigger = mSearch->Next(until);
    if (trigger != never) return Begin(trigger, true);
    if (automatic <= now) return Begin(automatic, false);

    const Time lag = until - mSearch->Reached();
    if (lag > longestLag && mLag != 0 && lag >= mLag) {
        mSearch->SkipTo(until - longestLag / 10);
        mLag = 0;
    } else {
        mLag = lag;
    }
}

void Acquisition::Begin(Time trigger, bool real) {
    mState = State::filling;
    mFilling = Describe(trigger);
    mDoneAt = trigger + PostTrigger();
    mSearch.reset();
    if (!real) return;
    mTriggered = mTriggeredSinceRead = true;
    mAlternate = !mAlternate;
    mLastTrigger = trigger;
    for (const auto& listener : mTriggerListeners) listener(trigger);
}

// Another record of a series is armed at this very instant, whenever it may be noticed.
void Acquisition::Complete() {
    ++mCount;
    if (!mSeries || !mSeries->GoesOn(mFilling)) {
        mState = State::idle;
        mPassed = nullptr;
        return Finish(std::move(mFilling));
    }
    mPassed = std::move(mFilling);
    mState = State::waiting;
    mArmedAt = mDoneAt;
    mAutoSince = never;  // an automatic trigger is good for one record
    if (mSeries->KeepsAll()) mTriggered = mTriggeredSinceRead = false;
}

void Acquisition::Finish(RecordPtr record) {
    if (mSeries != &mSegments) mSegments.Forget();
    mLast = std::move(record);
    mRepeated = mLast->analog.parts.empty() ? nullptr : mLast;
    mDone = true;
    mAgain = false;
    Tell(mMeasures, mLast, false);
    mDrawn = mFrames.Running();
    if (!mDrawn) return;
    const RecordPtr other = mSeries ? mSeries->AlsoDrawn() : nullptr;
    if (other && other != mLast) Tell(mDraws, other, false);
    Tell(mDraws, mLast, false);
}

// Finishes the one that comes in with what it has.
void Acquisition::Cut() {
    auto record = std::make_shared<FinishedRecord>(*mFilling);
    record->analog.until = record->logic.until = mBoard.Now();
    record->reduced.clear();
    mFilling = nullptr;
    ++mCount;
    Finish(std::move(record));
}

void Acquisition::Update() {
    using Clock = std::chrono::steady_clock;
    // Of those who wait for the board; the next look goes on. Behind a series that drops records there is always more.
    const std::chrono::microseconds patience(mSeries && !mSeries->KeepsAll() ? 500 : 2000);
    for (const Clock::time_point start = Clock::now();;) {
        if (mState == State::waiting) Search();
        if (mState != State::filling || mBoard.Now() < mDoneAt) break;
        Complete();
        if (mState == State::idle || Clock::now() - start > patience) break;
    }
    if (mPassed && mSeries->IsOver()) Stop(false);
    if (mState == State::rolling && !mDone && mBoard.Now() >= mArmedAt + frameTime) {
        mArmedAt = mBoard.Now();
        ++mCount;
        Finish(Describe(mArmedAt));
    }
}

RecordPtr Acquisition::Describe(Time trigger) {
    auto record = std::make_shared<FinishedRecord>();
    record->analog.trigger = record->logic.trigger = trigger;
    record->analog.seed = record->logic.seed = Mix(++mSeed, 0);
    if (mState == State::rolling) record->begin = mRollStart;
    DescribeAnalog(*record);
    DescribeLogic(*record);
    record->serial = mDecoders.Capture();
    if (mSeries == &mSegments) mSegments.Locate(*record);
    return record;
}

void Acquisition::DescribeAnalog(FinishedRecord& record) {
    AcquisitionRecord& analog = record.analog;
    const Time base = mBoard.Type().samplesPerNs == 5 ? 640 : 800;
    int most = 0;
    for (int asic = 0; asic < mBoard.Asics(); ++asic)
        most = std::max(most, std::popcount(reg::storedChannels.Of(mBoard.Value({asic}, reg::scope_store_config))));
    // The mode's first number tells how many channels share an ASIC's memory, the format how samples are stored.
    const std::uint64_t format = mBoard.Value(reg::scope_store_config);
    const bool peak = (format & reg::storesPeaks) != 0, mean = (format & reg::storesMeans) != 0;
    const bool isRepeated = (format & reg::storesAll) == 0 && mBoard.Value(reg::num_rr_points_main) != 0;
    const int shared = most > 2 ? 2 : most == 2 ? 1 : 0;
    analog.mode = isRepeated ? firstRepeatedMode + shared : 4 * shared + (peak ? 2 : mean ? 3 : 0);
    analog.converterPeriod = base * std::max(1, most);
    const Time decimation = static_cast<Time>(mBoard.Value(reg::scope_store_N) + 1) * (peak ? 2 : 1);
    analog.period = std::max(analog.converterPeriod, base * decimation);
    analog.dithered = (format & reg::storesAnySample) != 0 && analog.period > analog.converterPeriod;
    analog.end = PostTrigger() / analog.period + 1;
    for (int channel = 0; channel < mBoard.Type().channels; ++channel) {
        const Place place = mBoard.PlaceOf(channel);
        if ((mBoard.Value({place.asic}, reg::scope_store_config) >> place.unit & 1) == 0) continue;
        analog.channels[channel] = mFrontEnd.Recipe(channel);
        analog.channels[channel].late = Late(channel, analog);
    }
    if (isRepeated) AddRepeated(analog);
    for (int asic = 0; asic < mBoard.Asics(); ++asic)
        for (int port = 0; port < 2; ++port)
            record.analogRings[asic][port] = ReadRing(mBoard, asic, reg::xs_write_row_min_p0, port, analogRowBytes);
}

// Where the trigger lies between two samples decides their places. No signal keeps step with the converter's clock, so
// that is as good as chance. Another signal or setting of the inputs begins an empty record.
void Acquisition::AddRepeated(AcquisitionRecord& analog) {
    const auto places = static_cast<std::size_t>(std::max<std::uint64_t>(mBoard.Value(reg::rr_addr_incr_main), 1));
    const Time step = nanosecond * reg::finestStepPs / 1000 * reg::StepsOfScale(mBoard.Value(reg::rr_scale_main)) >>
                      mBoard.Value(reg::rr_resolution);
    const unsigned changes = mFrontEnd.Changes();
    const bool goesOn = std::exchange(mRepeatedChanges, changes) == changes && mRepeated &&
                        mRepeated->analog.parts.size() == places && mRepeated->analog.period == step;
    const std::size_t place = Mix(static_cast<std::uint64_t>(analog.trigger), 0) % places;
    auto own = std::make_shared<AcquisitionRecord>(analog);
    own->trigger += static_cast<Time>(place) * step;
    if (goesOn)
        analog.parts = mRepeated->analog.parts;
    else
        analog.parts.resize(places);
    analog.parts[place] = std::move(own);
    analog.period = step;
    analog.end = PostTrigger() / step + 1;
}

// Channels that share a converter are sampled in turn; the driver shifts their plots accordingly. In equivalent time
// each sample stands in its place.
Time Acquisition::Late(int channel, const AcquisitionRecord& analog) const {
    if (analog.mode >= firstRepeatedMode) return 0;
    const Time turn = mBoard.Type().samplesPerNs == 5 ? 640 : 800;
    const bool oneAsic = mBoard.Asics() == 1 && mBoard.Type().channels == 4;
    const auto stored = [&](int c) { return (mBoard.Value(reg::scope_store_config) >> c & 1) != 0; };
    const bool inTurn = analog.mode == 8 || (analog.mode == 4 && oneAsic && stored(channel) && stored(channel ^ 1));
    if (inTurn) return turn * (3 - channel);
    if ((analog.mode == 4 || (analog.mode == 0 && oneAsic)) && channel % 2 == 0) return turn;
    return 0;
}

void Acquisition::DescribeLogic(FinishedRecord& record) {
    AcquisitionRecord& logic = record.logic;
    const std::uint64_t config = mBoard.Value(reg::logic_store_config);
    const bool glitch = (config & reg::storesGlitches) != 0, first = (config & reg::storesFirstPod) != 0,
               second = (config & reg::storesSecondPod) != 0;
    logic.mode = !first && !second ? -1 : (first && second ? 17 : 15) + (glitch ? 1 : 0);
    logic.converterPeriod = mBoard.Type().samplesPerNs == 5 ? 1280 : 1600;
    logic.period = logic.converterPeriod * static_cast<Time>(mBoard.Value(reg::logic_store_N) + 1);
    logic.end = PostTrigger() / logic.period + 1;
    for (int bit = 0; bit < mBoard.Type().digital; ++bit)
        if ((config >> (bit / 8) & 1) != 0) {
            const Comparator& pin = mFrontEnd.DigitalInput(bit);
            logic.bits[bit] = {pin.signal, (pin.rises + pin.falls) / 2};
        }
    for (int asic = 0; asic < mBoard.Asics(); ++asic)
        for (int port = 0; port < 2; ++port)
            record.logicRings[asic][port] = ReadRing(mBoard, asic, reg::xl_write_row_min_p0, port, logicRowBytes);
}

std::uint64_t Acquisition::TriggerStatus(bool latched) {
    Update();
    std::uint64_t status = 0;
    if (mState == State::waiting) {
        const bool isReady = mBoard.Now() >= Ready();
        status = reg::statusArmed | reg::triggerState(isReady ? reg::waitsForTrigger : reg::recordsPreTrigger);
    }
    if (mTriggered || (latched && mTriggeredSinceRead)) status |= reg::statusTriggered;
    if (latched) mTriggeredSinceRead = false;
    if (!Pattern1Holds(mBoard, mFrontEnd)) status |= reg::statusPattern1False;
    return status;
}

std::uint64_t Acquisition::MeasureStatus(std::uint64_t written) {
    Update();
    return (written & 0xFF) | (mDone ? reg::recordDone | reg::copiesDone : 0) | (mAgain ? reg::lastPlotsCopied : 0);
}

// While a roll fills the screen from the right, the columns before this one have nothing to show.
std::uint64_t Acquisition::FirstEmptyColumn() {
    constexpr double columns = 640;
    Update();
    if (!mLast || mState != State::rolling) return 0;
    const double perColumn = static_cast<double>(mBoard.Value(reg::xs_roll_samples_per_pixel)) +
                             static_cast<double>(mBoard.Value(reg::xs_roll_spp_fraction)) * 0x1p-32;
    const double samples = static_cast<double>(mBoard.Now() - mRollStart) / static_cast<double>(mLast->analog.period);
    return static_cast<std::uint64_t>(std::max(0.0, columns - samples / std::max(perColumn, 1e-9)));
}

}  // namespace board

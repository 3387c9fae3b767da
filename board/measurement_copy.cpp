/*
 * Keeps a list of the reduced copies that the measurement registers ask for and finds the bytes
 * behind a memory address. A finished measurement makes Take replace the copies of two plots,
 * which notes place, format and geometry but reduces nothing yet. Find later matches an address
 * with a copy and has Make fill its bytes at the first read. Buffers go round between the copies
 * and mUsed: Drop hands them in, NewBytes gives them out again.
 */
#include "board/measurement_copy.h"

#include <algorithm>

#include "registers/measurement_copies.h"

namespace board {

namespace {

const Attach<MeasurementCopies> attach;

constexpr int logicPath = 4;
constexpr std::size_t blockBytes = reg::copyBlockBytes;

template <class Value>
std::span<Value> As(std::vector<std::uint8_t>& bytes) {
    return {reinterpret_cast<Value*>(bytes.data()), bytes.size() / sizeof(Value)};
}

}  // namespace

MeasurementCopies::MeasurementCopies(Board& board) : mBoard(board) {
    // The flag picks the pair of plots: the last ones when it is set, the current ones otherwise.
    // Copies of the other pair stay readable.
    board.Get<Acquisition>().OnMeasure([this](const std::shared_ptr<const FinishedRecord>& record, bool again) {
        Take(record, again ? mainLast : mainCurrent);
        Take(record, again ? delayedLast : delayedCurrent);
    });
}

// Copies that nobody has read have no buffer, so just the filled ones leave theirs in mUsed.
void MeasurementCopies::Drop(int plot) {
    std::erase_if(mCopies, [&](const Copy& copy) {
        if (copy.plot == plot && copy.bytes) mUsed.push_back(copy.bytes);
        return copy.plot == plot;
    });
}

// A transfer may still read from some.
std::shared_ptr<std::vector<std::uint8_t>> MeasurementCopies::NewBytes() {
    // A count of 1 means that mUsed alone holds the buffer. Data from Find shares ownership, so a
    // buffer that is still being read has a higher count and is passed over.
    const auto free =
        std::find_if(mUsed.begin(), mUsed.end(), [](const auto& bytes) { return bytes.use_count() == 1; });
    if (free == mUsed.end()) return std::make_shared<std::vector<std::uint8_t>>();
    // The buffer keeps its old size and contents; Make resizes it.
    auto bytes = std::move(*free);
    mUsed.erase(free);
    return bytes;
}

void MeasurementCopies::Take(const std::shared_ptr<const FinishedRecord>& record, int plot) {
    // Must come before the early return below, or a plot without logic data would keep its former
    // copies.
    Drop(plot);
    for (int channel = 0; channel < mBoard.Type().channels; ++channel) {
        if (!record->analog.channels[channel].signal) continue;
        const Place place = mBoard.PlaceOf(channel);
        // The registers of the four plots follow one another, so the plot's number is added to
        // that of the current main plot.
        const auto value = [&](reg::Asic id) { return mBoard.Value(place, id + plot); };
        Add({place.asic, channel, plot, false, 0, static_cast<int>(value(reg::cx_meas_ddr2_shifts_main_cur)),
             static_cast<int>(value(reg::cx_meas_data_format_main_cur)),
             ReadGeometry(mBoard, *record, channel, Reducer::measurement, plot), record, nullptr},
            value(reg::cx_meas_loc_main_cur));
    }
    if (FormatOf(record->logic.mode).element == Element::none) return;
    Add({0, logicPath, plot, false, 0, static_cast<int>(mBoard.Value(reg::xl_meas_ddr2_shifts_main_cur + plot)),
         static_cast<int>(mBoard.Value(reg::xl_meas_data_format_main_cur + plot)),
         ReadLogicGeometry(mBoard, *record, Reducer::measurement, plot), record, nullptr},
        mBoard.Value(reg::xl_meas_loc_main_cur + plot));
}

void MeasurementCopies::Add(Copy copy, std::uint64_t location) {
    constexpr std::uint64_t notMeasured = 0xFFFFFF;
    if (location == 0 || location == notMeasured || location == reg::notCopied) return;
    // With the DDR flag the lower bits count blocks: 3 stands for byte 3 * 64 = 192. Without it
    // the location is half the byte address: 0x100 stands for 0x200.
    copy.ddr = (location & reg::copyInDdr) != 0;
    copy.address =
        static_cast<std::uint32_t>(copy.ddr ? (location & (reg::copyInDdr - 1)) * blockBytes : location << 1);
    mCopies.push_back(std::move(copy));
}

std::size_t MeasurementCopies::Copy::Size() const {
    // Bytes for one bucket. 1000 buckets take 4000 bytes with both pods and 2000 with one.
    const std::size_t element = channel == logicPath       ? (format == reg::copyBothPods ? 4 : 2)
                                : format == reg::copyMeans ? 2
                                                           : 4;
    return static_cast<std::size_t>(geometry.buckets.Count()) * element;
}

void MeasurementCopies::Copy::Make(std::vector<std::uint8_t>& bytes) const {
    bytes.resize(Size());
    if (channel != logicPath) {
        if (format == reg::copyMeans) return Reduce(*record, channel, geometry, As<std::uint16_t>(bytes));
        return Reduce(*record, channel, geometry, As<Column>(bytes));
    }
    // One pod alone fills the words in a row. Two share them, with a step of 2 and the pod's
    // number as the first place. A format that names neither both pods nor the second means the
    // first.
    for (int pod = 0; pod < 2; ++pod)
        if (format == reg::copyBothPods || (format == reg::copySecondPod) == (pod == 1))
            ReducePod(record->logic, pod, geometry.first, geometry.buckets, format == reg::copyBothPods ? 2 : 1,
                      As<std::uint16_t>(bytes), format == reg::copyBothPods ? pod : 0);
}

MeasurementCopies::Data MeasurementCopies::Find(int asic, bool ddr, std::uint32_t address) {
    for (Copy& copy : mCopies) {
        // An address below the copy must go here, since the unsigned distance would wrap round.
        if (copy.ddr != ddr || copy.asic != asic || address < copy.address) continue;
        // Undoes the spreading. With shift 1 the spread is 2: distance 130 lies in block 2, which
        // is the copy's block 1, so the offset is 64 + 2 = 66. Distance 70 lies in block 1, which
        // isn't this copy's.
        const std::size_t distance = address - copy.address, spread = copy.ddr ? std::size_t{1} << copy.shift : 1;
        const std::size_t block = distance / blockBytes;
        if (block % spread != 0) continue;  // another source's place between this one's blocks
        const std::size_t offset = block / spread * blockBytes + distance % blockBytes;
        if (offset >= copy.Size()) continue;
        // The buffer stays with the copy, so later reads of the same copy don't reduce the record
        // again.
        if (!copy.bytes) copy.Make(*(copy.bytes = NewBytes()));
        return {copy.bytes, offset};
    }
    return {};
}

}  // namespace board

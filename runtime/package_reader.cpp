/*
 * Unpacks a compressed package from a stream into a sink, and reads single files out of CAB
 * archives with libmspack. For a package, tPacking takes lengths and bit widths from the header
 * and checks them before the sink is asked for room. cUnpacker then turns tokens from cBitReader
 * into bytes, keeps the latest ones in a window for repeats, and passes them on in chunks of
 * rising offset. For an archive, cCabinet holds the open library objects for as long as a found
 * entry is in use.
 */
#include "runtime/package_reader.h"

#include <mspack.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <optional>
#include <vector>

#include "runtime/file_system.h"
#include "runtime/program_files.h"
#include "runtime/storage_table.h"
#include "runtime/text_utilities.h"

namespace orvista {
namespace {

// --- Header: 156 bytes, numbers with the highest byte first

constexpr int headerSize = 156, titleSize = 128;
constexpr int fileLengthAt = 128, contentLengthAt = 136, magicAt = 144, widthsAt = 152;
constexpr char magic[8] = "RUMBZIP";

using tBytes = std::array<std::uint8_t, headerSize>;

std::uint32_t NumberAt(const tBytes& bytes, int place) {
    std::uint32_t number = 0;
    for (int i = 0; i < 4; ++i) number = number << 8 | bytes[place + i];
    return number;
}

// A flag bit begins each token of the packed data. After a 1 comes a byte; after a 0 the place of earlier content,
// counted from the start of the window, and how much of it is repeated.
struct tPacking {
    // The packed length is the file length without the header: 4252 gives 4096. A file length
    // below 156 counts as 156, so the unsigned subtraction gives 0 and doesn't wrap.
    std::uint32_t packedLength, length;
    int offsetBits, lengthBits, shortest;

    explicit tPacking(const tBytes& header)
        : packedLength(std::max(NumberAt(header, fileLengthAt), std::uint32_t{headerSize}) - headerSize),
          length(NumberAt(header, contentLengthAt)),
          offsetBits(header[widthsAt]),
          lengthBits(header[widthsAt + 1] >> 4),
          shortest(header[widthsAt + 1] & 15) {}

    // Also that so much content can stand in so little data: whoever takes it makes room first.
    bool IsPossible() const {
        // Keeps the window at 65,536 bytes or less, and the shifts by this width in range.
        if (offsetBits > 16) return false;
        const std::uint64_t bits = std::uint64_t{packedLength} * 8, longest = (1u << lengthBits) - 1 + shortest;
        // A single byte costs 9 bits, a repeat a flag and both widths. With 100 packed bytes,
        // widths 12 and 4 and a shortest repeat of 2, the longest is 17 bytes for 17 bits: 800 / 9
        // + 800 * 17 / 17 allows 888 bytes. Counting all bits for both kinds makes the bound
        // generous, so it refuses no length that the data could reach.
        return length <= bits / 9 + bits * longest / (1 + offsetBits + lengthBits);
    }
};

// --- Packed data, from the highest bit of each byte on

class cBitReader {
public:
    cBitReader(std::FILE* stream, std::uint32_t bytes) : mStream(stream), mBytesLeft(bytes) {}

    // Nothing when the data ends before.
    std::optional<std::uint32_t> Read(int count) {
        while (mCount < count) {
            // Ends at the stated packed length even when the stream goes on.
            const int byte = mBytesLeft > 0 ? std::getc(mStream) : EOF;
            if (byte == EOF) return {};
            --mBytesLeft;
            mBits = mBits << 8 | static_cast<std::uint8_t>(byte);
            mCount += 8;
        }
        mCount -= count;
        // Bits already given out stay above mCount until they are shifted out at the top; the mask
        // hides them. A count of 0 reads nothing and gives 0.
        return static_cast<std::uint32_t>(mBits >> mCount & ((std::uint64_t{1} << count) - 1));
    }

private:
    std::FILE* mStream;
    std::uint32_t mBytesLeft;
    std::uint64_t mBits = 0;
    int mCount = 0;
};

// Keeps references to the sink and the progress function, so both must outlive it. mPosition
// counts the bytes made so far and is also the place of the next one.
class cUnpacker {
public:
    cUnpacker(const tPacking& packing, std::FILE* stream, cPackageSink& sink, const tPackageProgress& progress)
        : mPacking(packing),
          mBits(stream, packing.packedLength),
          mSink(sink),
          mProgress(progress),
          mWindow(std::size_t{1} << packing.offsetBits) {}

    ePackageEnd Run() {
        while (mPosition < mPacking.length) {
            if (!TakeToken()) return ePackageEnd::damaged;
            // A repeat is put in as a whole, so a chunk can be longer than chunkSize.
            if (mChunk.size() >= chunkSize && !PassOn()) return ePackageEnd::refused;
        }
        return PassOn() ? ePackageEnd::unpacked : ePackageEnd::refused;
    }

private:
    static constexpr std::size_t chunkSize = 4096;

    bool TakeToken() {
        const auto isByte = mBits.Read(1);
        if (!isByte) return false;
        if (!*isByte) return Repeat();
        const auto byte = mBits.Read(8);
        if (byte) Put(static_cast<std::uint8_t>(*byte));
        return byte.has_value();
    }

    // What is repeated may reach into what it makes.
    bool Repeat() {
        const auto offset = mBits.Read(mPacking.offsetBits), more = mBits.Read(mPacking.lengthBits);
        if (!offset || !more) return false;
        // Until the window has filled, offsets count from the start of the content. After 5000
        // bytes with a window of 4096 it starts at 904, and offset 10 means position 914.
        const std::uint64_t windowStart = mPosition > mWindow.size() ? mPosition - mWindow.size() : 0;
        const std::uint32_t length = *more + mPacking.shortest;
        std::uint64_t from = windowStart + *offset;
        // Refuses a source that isn't written yet and a repeat beyond the stated length. A repeat
        // of length 0 passes; it still uses up its flag bit, so the loop in Run() ends with the
        // data at the latest.
        if (from >= mPosition || length > mPacking.length - mPosition) return false;
        // Goes byte by byte, as a block copy would miss bytes made on the way: after "ab", a
        // repeat of 5 from position 0 gives "ababa".
        for (std::uint32_t i = 0; i < length; ++i) Put(mWindow[from++ % mWindow.size()]);
        return true;
    }

    void Put(std::uint8_t byte) {
        mWindow[mPosition++ % mWindow.size()] = byte;
        mChunk.push_back(byte);
    }

    bool PassOn() {
        // Content of length 0 ends here too, before the division by the length.
        if (mChunk.empty()) return true;
        if (!mSink.Write(static_cast<std::uint32_t>(mPosition - mChunk.size()), mChunk)) return false;
        mChunk.clear();
        const int percent = static_cast<int>(mPosition * 100 / mPacking.length);
        // A percentage is reported once, and 0 not at all: with 1,000,000 bytes, the chunk that
        // reaches 12,288 is the first to report, with 1.
        if (mProgress && percent > mReported) mProgress(mReported = percent);
        return true;
    }

    const tPacking mPacking;
    cBitReader mBits;
    cPackageSink& mSink;
    const tPackageProgress& mProgress;
    std::vector<std::uint8_t> mWindow;  // the last bytes, each at its position modulo the size
    std::vector<std::uint8_t> mChunk;
    std::uint64_t mPosition = 0;
    int mReported = 0;
};

}  // namespace

std::string ReadPackageTitle(std::string_view path) {
    char start[magicAt];
    const tFile file = path.empty() ? nullptr : OpenForReading(path);
    if (!file || std::fread(start, 1, sizeof start, file.get()) < sizeof start) return {};
    // A title that fills its 128 bytes has no zero at its end, so the search stops there.
    return {start, strnlen(start, titleSize)};
}

ePackageEnd UnpackPackageStream(std::FILE* stream, cPackageSink& sink, const tPackageProgress& progress) {
    tBytes header;
    if (std::fread(header.data(), 1, headerSize, stream) < headerSize) return ePackageEnd::foreign;
    if (std::memcmp(&header[magicAt], magic, sizeof magic) != 0) return ePackageEnd::foreign;
    const tPacking packing(header);
    if (!packing.IsPossible()) return ePackageEnd::damaged;
    if (!sink.Begin(packing.length)) return ePackageEnd::refused;
    return cUnpacker(packing, stream, sink, progress).Run();
}

// --- CAB archives

namespace {

class cCabinet {
public:
    explicit cCabinet(std::string_view path) : mFile(OpenForReading(path)) {
        if (!mFile || !mReader) return;
        mName = NameForPrograms(mFile);
        mCabinet = mReader->open(mReader.get(), mName.c_str());
    }
    // Runs before the members are destroyed, so the reader still exists when the cabinet is
    // closed.
    ~cCabinet() {
        if (mCabinet) mReader->close(mReader.get(), mCabinet);
    }
    cCabinet(const cCabinet&) = delete;
    cCabinet& operator=(const cCabinet&) = delete;

    // The entry belongs to the open cabinet and is valid only as long as this object. Without a
    // cabinet there is none, so Extract() with an entry from here has a reader.
    mscabd_file* Find(std::string_view name) const {
        mscabd_file* file = mCabinet ? mCabinet->files : nullptr;
        while (file && StrCaseCmp(file->filename, name) != 0) file = file->next;
        return file;
    }
    bool Extract(mscabd_file* file, const cMemoryFile& target) const {
        return target && mReader->extract(mReader.get(), file, target.Name().c_str()) == MSPACK_ERR_OK;
    }

private:
    const tFile mFile;
    const std::unique_ptr<mscab_decompressor, decltype(&mspack_destroy_cab_decompressor)> mReader{
        mspack_create_cab_decompressor(nullptr), mspack_destroy_cab_decompressor};
    std::string mName;  // the library keeps no copy
    mscabd_cabinet* mCabinet = nullptr;
};

}  // namespace

bool CabContainsFile(std::string_view cabPath, std::string_view fileName) {
    return cCabinet(cabPath).Find(fileName) != nullptr;
}

std::string ReadCabFile(std::string_view cabPath, std::string_view fileName) {
    constexpr std::uint64_t longestText = 1 << 20, mostUnpacked = 256 << 20;  // with what stands before it
    const cCabinet cabinet(cabPath);
    mscabd_file* const file = cabinet.Find(fileName);
    // The library has to unpack what stands before the file as well, so a small text that begins
    // at 300 MiB is refused. The sum is made in 64 bits, as it could wrap in 32.
    if (!file || file->length > longestText || std::uint64_t{file->offset} + file->length > mostUnpacked) return {};
    const cMemoryFile target;
    return cabinet.Extract(file, target) ? target.Content() : std::string();
}

}  // namespace orvista

#include "analysis/decode/decode_pass.h"

#include <algorithm>
#include <optional>
#include <span>

#include "analysis/core/analysis_pass.h"
#include "analysis/decode/decoded_buses.h"
#include "analysis/decode/field_text.h"
#include "analysis/decode/lister_rows.h"
#include "analysis/decode/packet_reader.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/rect.h"
#include "hardware/serial/bus_captures.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/debug_output.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr std::size_t mostOnScreen = 4800;  // packets of a line

const cAnalysisStep step({.place = eAnalysisPlace::serialDecode,
                          .run = RunSoftwareDecode,
                          .inQuickPass = true,
                          .clear = ResetDecodeResults});

// Words that were stored for other settings can't be read with these.
bool Matches(const tBusDecodeSetup& acquired, const tBusDecodeSetup& wanted) {
    if (acquired.protocol != wanted.protocol) return false;
    switch (wanted.protocol) {
        case eSerialDecodeMode::spi:
            return acquired.spiWordSize == wanted.spiWordSize && acquired.spiBitOrder == wanted.spiBitOrder;
        case eSerialDecodeMode::uart:
            return acquired.uartDataBits == wanted.uartDataBits && acquired.uartBitOrder == wanted.uartBitOrder;
        case eSerialDecodeMode::i2s:
            return acquired.i2sTxWordSize == wanted.i2sTxWordSize && acquired.i2sRxWordSize == wanted.i2sRxWordSize;
        default:
            return true;
    }
}

// What a window shows of a line: its packets, between one that tells how the line is at the left edge or where the
// record begins, and one for the other end.
class cShownLine {
public:
    cShownLine(const tBusCapture& capture, const cDvrXAxis& axis, eSerialDecodeMode protocol, tPacketList& packets)
        : mCapture(capture), mLeft(axis.ScrLeft()), mSpan(axis.ScrFullScale()), mProtocol(protocol), mPackets(packets) {
        packets.clear();
    }

    // The packets that a word has brought, and whether the line was within a frame before it.
    void Take(const tBusWord& word, std::span<const tPacket> packets, bool wasInFrame) {
        const tTicks time = mCapture.TimeOf(word.sample);
        if (time < mLeft || mIsClosed) return;
        Open(wasInFrame);
        if (time > mLeft + mSpan) return Close(wasInFrame);
        for (const tPacket& packet : packets) {
            const tTicks end = mCapture.TimeOf(packet.sample);
            if (end < mLeft || end > mLeft + mSpan) continue;
            if (mPackets.size() < mostOnScreen)
                Add(packet, end);
            else
                mIsCut = true;
        }
    }
    void Close(bool isInFrame) {
        using enum ePacketType;
        if (mIsClosed) return;
        Open(isInFrame);
        Mark(isInFrame ? closesInside : closesOutside, std::min(mCapture.end, mLeft + mSpan));
        mIsClosed = true;
    }
    bool IsCut() const { return mIsCut; }

private:
    void Open(bool isInFrame) {
        using enum ePacketType;
        if (mPackets.empty()) Mark(isInFrame ? opensInside : opensOutside, std::max(mCapture.start, mLeft));
    }
    void Mark(ePacketType type, tTicks time) {
        Add({.type = type,
             .value = static_cast<std::uint32_t>(mProtocol),
             .sample = static_cast<std::int32_t>(time / mCapture.period),
             .time = ToSeconds(time)},
            time);
    }
    void Add(const tPacket& packet, tTicks time) {
        mPackets.push_back(packet);
        mPackets.back().column = ColumnAt(time);
        if (packet.length > 0) mPackets.back().firstColumn = ColumnAt(time - mCapture.TimeOf(packet.length));
    }
    std::uint16_t ColumnAt(tTicks time) const {
        constexpr double columns = cDvrXAxis::kPixels;
        const double place = mSpan > 0 ? static_cast<double>(time - mLeft) / static_cast<double>(mSpan) * columns : 0;
        return static_cast<std::uint16_t>(std::clamp(kGraticule.left + place + 0.5, 0.0, kGraticule.right + 0.0));
    }

    const tBusCapture& mCapture;
    tTicks mLeft, mSpan;
    eSerialDecodeMode mProtocol;
    tPacketList& mPackets;
    bool mIsClosed = false, mIsCut = false;
};

const cDvrXAxis& ShownAxis() {
    return TimeDriver().Window(AcqSetup().IsZoomOn() ? eWindow::zoom : eWindow::main);
}

// False when the path was halted.
bool DecodeLine(const tBusDecodeSetup& setup, const tBusCapture& capture, int line, tPacketList& shown,
                cListerRows* rows) {
    const tProtocolReader* protocol = cProtocolReaders::Find(setup.protocol);
    if (!protocol || !capture.IsValid()) return true;
    const auto reader = protocol->make(setup, {line, ToSeconds(capture.period)});
    if (!capture.words.empty()) reader->Begin(capture.words.front().word);
    cShownLine window(capture, ShownAxis(), setup.protocol, shown);
    tPacketList packets;
    for (std::size_t i = 0; i < capture.words.size(); ++i) {
        if (i % 1024 == 0 && IsSigPathHalted()) return false;
        const tBusWord& word = capture.words[i];
        const bool wasInFrame = reader->IsInFrame();
        packets.clear();
        reader->Read(word, packets);
        for (tPacket& packet : packets) {
            packet.time = ToSeconds(capture.TimeOf(packet.sample));
            if (rows) rows->Add(packet, line);
        }
        window.Take(word, packets, wasInFrame);
    }
    window.Close(reader->IsInFrame());
    if (window.IsCut())
        debugPrintfMasked(debugSerialDecode, "%s decoder limiting # of packets\n",
                          getProtocolShortName(setup.protocol));
    return true;
}

bool IsListed(int bus) {
    const int shown = DecodeSetup().listerBus;
    return DecodeSetup().ListerOn() && (shown == bus || shown == tSerialDecodeSetup::allBuses);
}

// From 1; 0: the record has none.
int ShownSegment() {
    return LastAcqSetup().IsSegmented() ? LastAcqSetup().IndexSegment() + 1 : 0;
}

// When all segments are analysed, one after the other, each adds its rows. These stay when one of them is looked at.
void UpdateList(int bus, tListerList list) {
    const int segment = ShownSegment();
    if (segment > 0) {
        const tListerListPtr before = ListerResults().List(bus);
        const bool hasAll = !before->rows.empty() && before->rows.back().segment != before->rows.front().segment;
        if (hasAll && !IsSegmentAnalysisPending()) return;
        tListerList all;
        for (const tListerRow& row : before->rows)
            if (IsSegmentAnalysisPending() && row.segment < segment) all.rows.push_back(row);
        const auto most = static_cast<std::size_t>(
            ListerColumns(DecodeSetup().buses[static_cast<std::size_t>(bus)].protocol).mostRows);
        all.isFull = list.isFull || all.rows.size() + list.rows.size() > most;
        std::ranges::move(list.rows, std::back_inserter(all.rows));
        if (all.rows.size() > most) all.rows.resize(most);
        list = std::move(all);
    }
    ListerResults().SetList(bus, std::move(list));
}

}  // namespace

void RunSoftwareDecode() {
    bool isListed = false;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) {
        const tBusDecodeSetup& setup = DecodeSetup().buses[static_cast<std::size_t>(bus)];
        const bool isReadable =
            DecodeSetup().DecodeOn(bus) && Matches(LastDecodeSetup().buses[static_cast<std::size_t>(bus)], setup);
        tDecodedBus decoded;
        std::optional<cListerRows> rows;
        if (isReadable) {
            decoded.protocol = setup.protocol;
            if (IsListed(bus)) rows.emplace(bus, setup.protocol, ShownSegment());
            for (int line = 0; line < LinesOf(setup.protocol); ++line) {
                const bool hasOwnWords = setup.protocol == eSerialDecodeMode::spi;
                if (!DecodeLine(setup, BusCapture(bus, hasOwnWords ? line : 0), line,
                                decoded.lines[static_cast<std::size_t>(line)], rows ? &*rows : nullptr))
                    return;
            }
        }
        SetDecodedBus(bus, std::move(decoded));
        if (rows)
            UpdateList(bus, rows->Take());
        else if (ListerResults().GetNumRows(bus) > 0)
            ListerResults().ClearResults(bus);
        isListed |= rows.has_value();
    }
    if (isListed) ListerResults().ReportListerResultsComplete();
}

void ResetDecodeResults() {
    ListerResults().ClearResults();
    for (int bus = 0; bus < serialBusSlots; ++bus) SetDecodedBus(bus, {});
}

}  // namespace orvista

/*
 * Decodes the stored words of the serial buses into packets for the screen and rows for the
 * lister. For a bus that is on, RunSoftwareDecode finds a protocol reader that suits the acquired
 * settings, and DecodeLine feeds it the words in order. Its packets go to the lister rows, if the
 * bus is listed, and to cShownLine, which keeps those within the window. Results are published bus
 * by bus, after all lines of the bus are done, so a halt leaves the earlier results of an
 * unfinished bus in place.
 */
#include "analysis/decode/decode_pass.h"

#include <algorithm>
#include <optional>
#include <span>

#include "analysis/core/analysis_pass.h"
#include "analysis/decode/decoded_buses.h"
#include "analysis/decode/lister_rows.h"
#include "analysis/decode/packet_reader.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/records/bus_words.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/rect.h"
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

// The protocol of a bus whose words can be read with these settings; null when they were stored for others.
const tProtocolReader* ReaderFor(const tBusDecodeSetup& acquired, const tBusDecodeSetup& wanted) {
    // The words were stored under the acquired settings, so a different protocol can't be read
    // from them. A protocol without canRead accepts any other change of settings.
    const tProtocolReader* protocol = cProtocolReaders::Find(wanted.protocol);
    if (!protocol || acquired.protocol != wanted.protocol) return nullptr;
    return protocol->canRead && !protocol->canRead(acquired, wanted) ? nullptr : protocol;
}

// What a window shows of a line: its packets, between one that tells how the line is at the left edge or where the
// record begins, and one for the other end.
class cShownLine {
public:
    // The list must start empty: Open takes an empty list as the sign that the opening mark is
    // still due.
    cShownLine(const tBusWords& record, const cDvrXAxis& axis, eSerialDecodeMode protocol, tPacketList& packets)
        : mRecord(record), mLeft(axis.LeftEdge()), mRight(axis.RightEdge()), mProtocol(protocol), mPackets(packets) {
        packets.clear();
    }

    // The packets that a word has brought, and whether the line was within a frame before it.
    void Take(const tBusWord& word, std::span<const tPacket> packets, bool wasInFrame) {
        const double time = word.sample * mRecord.interval;
        // Words left of the window are passed over without opening the line, so that the first one
        // inside tells the state at the left edge.
        if (time < mLeft || mIsClosed) return;
        Open(wasInFrame);
        // The first word beyond the right edge ends the line with the state before it; later words
        // are ignored.
        if (time > mRight) return Close(wasInFrame);
        for (const tPacket& packet : packets) {
            // A packet has a time of its own, which need not be that of the word that completed
            // it.
            if (packet.time < mLeft || packet.time > mRight) continue;
            // The opening mark counts towards the limit and the closing one is added past it, so a
            // line that was cut has 4801 entries.
            if (mPackets.size() < mostOnScreen)
                Add(packet);
            else
                mIsCut = true;
        }
    }
    // Can be called again without effect. If no word fell into the window, it adds the opening
    // mark as well, so a quiet line still shows its state from end to end.
    void Close(bool isInFrame) {
        using enum ePacketType;
        if (mIsClosed) return;
        Open(isInFrame);
        Mark(isInFrame ? closesInside : closesOutside, mRecord.end);
        mIsClosed = true;
    }
    bool IsCut() const { return mIsCut; }

private:
    void Open(bool isInFrame) {
        using enum ePacketType;
        if (mPackets.empty()) Mark(isInFrame ? opensInside : opensOutside, mRecord.first);
    }
    void Mark(ePacketType type, std::int32_t end) {
        // A record that reaches beyond the window has its marks at the window's edges; a shorter
        // one has them at its own ends.
        const double time = std::clamp(end * mRecord.interval, mLeft, mRight);
        Add({.type = type, .value = static_cast<std::uint32_t>(mProtocol), .time = time});
    }
    void Add(const tPacket& packet) {
        mPackets.push_back(packet);
        mPackets.back().column = ColumnAt(packet.time);
        // `time` is where a packet ends, so its start is found by going back by its duration.
        // Without a length firstColumn is left as it was.
        if (packet.length > 0) mPackets.back().firstColumn = ColumnAt(packet.time - packet.duration);
    }
    std::uint16_t ColumnAt(double time) const {
        const double place = mRight > mLeft ? (time - mLeft) / (mRight - mLeft) * cDvrXAxis::kPixels : 0;
        // 0.5 rounds to the nearest column. The limits come before the cast, since a packet may
        // start far left of the window and a negative number has no place in 16 unsigned bits.
        return static_cast<std::uint16_t>(std::clamp(kGraticule.left + place + 0.5, 0.0, kGraticule.right + 0.0));
    }

    const tBusWords& mRecord;
    double mLeft, mRight;
    eSerialDecodeMode mProtocol;
    tPacketList& mPackets;
    bool mIsClosed = false, mIsCut = false;
};

const cDvrXAxis& ShownAxis() {
    return TimeDriver().Window(AcqSetup().IsZoomOn() ? eWindow::zoom : eWindow::main);
}

// False when the path was halted.
bool DecodeLine(const tProtocolReader& protocol, const tBusDecodeSetup& setup, const tBusWords& record, int line,
                tPacketList& shown, cListerRows* rows) {
    // Nothing stored isn't a halt: the line stays empty and the pass goes on.
    if (!record.IsAcquired()) return true;
    const auto reader = protocol.make(setup, {line, record.interval, record.first});
    // Tells the reader how the line begins. The loop then reads the same word as its first.
    if (!record.words.empty()) reader->Begin(record.words.front().word);
    cShownLine window(record, ShownAxis(), setup.protocol, shown);
    tPacketList packets;
    for (std::size_t i = 0; i < record.words.size(); ++i) {
        // Looks for a halt at the first word and then at each 1024th, which keeps the loop quick
        // and the answer prompt.
        if (i % 1024 == 0 && IsSigPathHaltRequested()) return false;
        const tBusWord& word = record.words[i];
        // Asked before Read, which may begin or end a frame with this very word.
        const bool wasInFrame = reader->IsInFrameAt(word.sample);
        packets.clear();
        reader->Read(word, packets);
        for (tPacket& packet : packets) {
            // Readers count in samples. The times must be there before the rows and the window use
            // the packet.
            packet.time = packet.sample * record.interval;
            packet.duration = packet.length * record.interval;
            // The list takes packets from the whole record, also those outside the window.
            if (rows) rows->Add(packet, line);
        }
        window.Take(word, packets, wasInFrame);
    }
    // Has no effect if a word beyond the right edge has closed the line already.
    window.Close(reader->IsInFrameAt(record.end));
    if (window.IsCut()) DebugPrintfMasked(debugSerialDecode, "%s decoder limiting # of packets\n", protocol.name);
    return true;
}

bool IsListed(int bus) {
    const int shown = DecodeSetup().listerBus;
    return DecodeSetup().ListerOn() && (shown == bus || shown == tSerialDecodeSetup::allBuses);
}

// From 1; 0: the record has none, or the user no longer wants them.
int ShownSegment() {
    return LastAcqSetup().IsSegmented() && AcqSetup().IsSegmented() ? LastAcqSetup().IndexSegment() + 1 : 0;
}

// When all segments are analysed, one after the other, each adds its rows. These stay when one of them is looked at.
void UpdateList(int bus, tListerList list) {
    // Segments are numbered from 1. While they are being analysed, the list keeps the rows of
    // earlier segments: at segment 3 those of 1 and 2 stay, and what it had of 3 or later is
    // replaced. Segment 1 thus starts a new list.
    const int segment = ShownSegment();
    if (segment > 0) {
        const tListerListPtr before = ListerResults().List(bus);
        if (before->ofAllSegments && !IsSegmentAnalysisPending()) return;
        tListerList all;
        all.ofAllSegments = IsSegmentAnalysisPending();
        for (const tListerRow& row : before->rows)
            if (IsSegmentAnalysisPending() && row.segment < segment) all.rows.push_back(row);
        // Without rows carried over, the old list's flags don't count either, or a new list would
        // inherit that it was coarse or full.
        const bool goesOn = !all.rows.empty();
        all.isCoarse = list.isCoarse || (before->isCoarse && goesOn);
        std::ranges::move(list.rows, std::back_inserter(all.rows));
        // The limit is for the joined list. It is also told whether rows were already dropped from
        // either part.
        all.Limit(ListerColumns(DecodeSetup().buses[static_cast<std::size_t>(bus)].protocol).mostRows,
                  list.fullFrom > 0 || (before->fullFrom > 0 && goesOn));
        list = std::move(all);
    }
    ListerResults().SetList(bus, std::move(list));
}

}  // namespace

// A bus that is off, or whose words don't suit the settings, still gets an empty result, which
// replaces what was there before.
void RunSoftwareDecode() {
    bool isListed = false;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) {
        const tBusDecodeSetup& setup = DecodeSetup().buses[static_cast<std::size_t>(bus)];
        const tProtocolReader* protocol = DecodeSetup().DecodeOn(bus)
                                              ? ReaderFor(LastDecodeSetup().buses[static_cast<std::size_t>(bus)], setup)
                                              : nullptr;
        tDecodedBus decoded;
        std::optional<cListerRows> rows;
        if (protocol) {
            decoded.protocol = setup.protocol;
            if (IsListed(bus)) rows.emplace(bus, setup.protocol, ShownSegment());
            for (int line = 0; line < protocol->lines; ++line) {
                // A protocol with a single decoder has the words of all its lines in record 0; the
                // line number tells the reader which one to pick out.
                if (!DecodeLine(*protocol, setup, *GetBusWords(bus, protocol->hasTwoDecoders ? line : 0), line,
                                decoded.lines[static_cast<std::size_t>(line)], rows ? &*rows : nullptr))
                    return;
            }
        }
        // A bus that is off counts as in the record. One that is on needs a reader for its
        // settings and stored words.
        decoded.isInRecord = !DecodeSetup().DecodeOn(bus) || (protocol && GetBusWords(bus)->IsAcquired());
        SetDecodedBus(bus, std::move(decoded));
        // A bus that is no longer listed loses its rows, and is cleared just when it has some.
        if (rows)
            UpdateList(bus, rows->Take());
        else if (ListerResults().GetNumRows(bus) > 0)
            ListerResults().ClearResults(bus);
        isListed |= rows.has_value();
    }
    // Once, after the last bus, so that the list isn't reported while other buses are still
    // missing.
    if (isListed) ListerResults().ReportListerResultsComplete();
}

void ResetDecodeResults() {
    ListerResults().ClearResults();
    // Goes through all slots, not just the buses this platform has.
    for (int bus = 0; bus < serialBusSlots; ++bus) SetDecodedBus(bus, {});
}

}  // namespace orvista

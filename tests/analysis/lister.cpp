/*
 * Checks that decoded serial words become the rows a user reads, and that lists of rows keep their
 * selection, marks and limits. RowsOf drives one protocol's readers over given words and collects
 * their packets as rows; Rows makes plain timed rows where decoding doesn't matter. Several tests
 * hand such lists to the shared store behind ListerResults, which outlives a test, so cListed
 * turns decoding on for the buses in use and empties the store before and after. The harmonics
 * table at the end has a store of its own.
 */
#include <doctest/doctest.h>

#include "analysis/decode/lister_rows.h"
#include "analysis/decode/packet_reader.h"
#include "analysis/power/harmonics_table.h"

using namespace orvista;

namespace {

using tWords = std::vector<std::uint32_t>;

// Words come every 10 microseconds.
tListerList RowsOf(int bus, eSerialDecodeMode protocol, const std::vector<tWords>& lines) {
    // This is the shared setup of the bus, taken by reference. It is reset first so that nothing
    // an earlier case left in it reaches the reader.
    tBusDecodeSetup& setup = DecodeSetup().buses[static_cast<std::size_t>(bus)];
    setup = {};
    setup.protocol = protocol;
    setup.uartBase = eBusBase::ascii;
    cListerRows rows(bus, protocol, 0);
    for (int line = 0; line < LinesOf(protocol); ++line) {
        // A case may give fewer word lists than the protocol has lines; the last list then serves
        // the remaining ones. SPI with a single list therefore shows the same bytes as MOSI and as
        // MISO.
        const tWords& words = lines[std::min<std::size_t>(static_cast<std::size_t>(line), lines.size() - 1)];
        const auto reader = cProtocolReaders::Find(protocol)->make(setup, {line, 1e-6});
        // Begin sees the first word before anything is read, and the loop still reads that word
        // too, at sample 10.
        reader->Begin(words.front());
        tPacketList packets;
        std::int32_t sample = 0;
        for (const std::uint32_t word : words) reader->Read({sample += 10, word}, packets);
        // Packets count in samples, rows in seconds. A sample is 1 microsecond here, so the third
        // word, at sample 30, stands at 30 us.
        for (tPacket& packet : packets) {
            packet.time = packet.sample * 1e-6;
            packet.duration = packet.length * 1e-6;
            rows.Add(packet, line);
        }
    }
    return rows.Take();
}

// Turns decoding on for the buses a test uses, and off for every slot at its end. The lists are
// emptied both times, since rows left by one test could otherwise show up in the next.
struct cListed {
    explicit cListed(std::initializer_list<int> buses) {
        for (const int bus : buses) DecodeSetup().SetDecodeOn(bus, true);
        ListerResults().ClearResults();
    }
    ~cListed() {
        ListerResults().ClearResults();
        for (int bus = 0; bus < serialBusSlots; ++bus) DecodeSetup().SetDecodeOn(bus, false);
    }
};

// Rows start `every` seconds apart and last half of that, which leaves a gap behind each. With
// every = 1, row 31 (counted from 1) runs from 30 to 30.5.
tListerList Rows(int bus, int count, double every, double from = 0) {
    tListerList list;
    for (int i = 0; i < count; ++i) {
        tListerRow& row = list.rows.emplace_back();
        row.start = from + i * every;
        row.end = row.start + every / 2;
        row.bus = bus;
    }
    return list;
}

}  // namespace

// Times in the expected text follow from a word's place in its list: the I2C restart is the sixth
// word, hence 60 us. ARINC rows start 75 us before their first word, so the words at 10 and 70 us
// give -65 and -5 us.
TEST_CASE("Each protocol's frames are rows with their fields") {
    using enum eSerialDecodeMode;
    // `lines` holds the words of each line, `text` the whole exported list. A cell with a comma in
    // it is put in quotes. UART characters come in two halves, low digit first: 0x4C and 0x82 make
    // 0x2C, a comma.
    struct {
        eSerialDecodeMode protocol;
        std::vector<tWords> lines;
        const char* text;
    } const cases[] = {
        {i2c,
         {{0x400, 0x100, 0x2850, 0x801, 0x802, 0x100, 0x1A50, 0x0FF, 0x400}},
         "Marked,Time,Serial Bus,Restart,Address,Data,Missing Ack,Errors\n"
         ",20.000000us,Serial1,,50W,01 02,,\n,60.000000us,Serial1,X,50R,FF,Data,\n"},
        {spi,
         {{0x2000, 0x38A5, 0x3801, 0x1000, 0x2000, 0x3805, 0x1000}, {0x2000, 0x38FF, 0x387E, 0x1000}},
         "Marked,Time,Serial Bus,MOSI,MISO,Errors\n,10.000000us,Serial1,A5 01,FF 7E,\n,50.000000us,Serial1,05,,\n"},
        {can,
         {{0x0800, 0x2922, 0x4002, 0x50DE, 0x50AD, 0x705B, 0x7855, 0x0000, 0x8000, 0x8800, 0x0800, 0x2923, 0x4044,
           0x1800}},
         "Marked,Time,Serial Bus,ID,Type,DLC,Data,CRC,Errors\n"
         ",10.000000us,Serial1,122,Data,2,DE AD,2DAA,\"C,Fo,Fr\"\n,110.000000us,Serial1,123,RMT,4,,,\n"},
        {lin,
         {{0xB00, 0x861, 0x901, 0x612, 0xB00, 0x561, 0x2000}},
         "Marked,Time,Serial "
         "Bus,ID,Data,Checksum,Errors\n,10.000000us,Serial1,61,01,12,Checksum\n,50.000000us,Serial1,61,,,Parity\n"},
        {lin,
         {{0x400, 0x400, 0xB00, 0x861, 0x2000}},
         "Marked,Time,Serial Bus,ID,Data,Checksum,Errors\n"
         ",10.000000us,Serial1,,,,WUP\n,20.000000us,Serial1,,,,WUP\n,30.000000us,Serial1,61,,,\n"},
        {flexRay,
         {{0x1800, 0x2804, 0x3011, 0x3801, 0x4123, 0x4803, 0x55DE, 0x580D, 0x78AB, 0x78CD, 0x78EF, 0x0800}},
         "Marked,Time,Serial Bus,IND,FID,Len,HCRC,CYC,Data,FCRC,Errors\n"
         ",10.000000us,Serial1,4,17,1,123,03,DE AD,ABCDEF,CRC\n"},
        {uart,
         {{0xA00020, 0xA00048, 0xA00084, 0x2000A0, 0x4C00A0, 0x8200A0, 0xA00020, 0xA0004C, 0xA00060}},
         "Marked,Time,Serial Bus,Rx,Tx,Errors\n"
         ",10.000000us,Serial1,H,,\n,40.000000us,Serial1,,\",\",\n,70.000000us,Serial1,,,Unknown Rx Error\n"},
        {i2s,
         {{0x60FB, 0xC000, 0x2011, 0xA000, 0xE000}},
         "Marked,Time,Serial Bus,Left Channel,Right Channel,Errors\n"
         ",0.0s,Serial1,-5,,\n,20.000000us,Serial1,,+17,\n,40.000000us,Serial1,,,Word\n"},
        {m1553,
         {{0x900, 0x708, 0x543, 0xA00, 0x812, 0x434}},
         "Marked,Time,Serial Bus,RTA,Word Type,Data,Errors\n"
         ",10.000000us,Serial1,01,Cmd/Status,043,\n,40.000000us,Serial1,,Data,1234,Parity\n"},
        {m1553,
         {{0x100, 0x100}},
         "Marked,Time,Serial Bus,RTA,Word Type,Data,Errors\n"
         ",10.000000us,Serial1,,,,SYNC\n,20.000000us,Serial1,,,,SYNC\n"},
        {a429,
         {{0x4D, 0x802, 0x10CD, 0x1EAB, 0x2003, 0x3800, 0x4D, 0x3000}},
         "Marked,Time,Serial Bus,Label,SDI,Data,SSM,Errors\n"
         ",-65.000000us,Serial1,115,10,6ABCD,11,\n,-5.000000us,Serial1,115,,,,\"Word,Gap\"\n"},
    };
    const cListed listed{0};
    for (const auto& [protocol, lines, text] : cases) {
        // SetList replaces the list of bus 0, so each case is read without rows of the case
        // before.
        ListerResults().SetList(0, RowsOf(0, protocol, lines));
        CHECK(ListerResults().Text(0) == std::string(text));
    }
}

// Of several words in one sample the last one is left, with a mark; UART has a word of its own for them.
TEST_CASE("Where a record is too coarse no frame is lost without a word") {
    using enum eSerialDecodeMode;
    // Set on a word when others before it in the same sample were dropped. The first SPI frame
    // keeps its bytes and gets the error; the second has lost its end, and the next start closes
    // it, so the byte 04 falls into a row without an error.
    constexpr std::uint32_t lost = reg::serialWordsLost;
    const struct {
        eSerialDecodeMode protocol;
        std::vector<tWords> lines;
        std::vector<const char*> rows;
    } cases[] = {
        {spi,
         {{0x2000, 0x3801, 0x3802, lost | 0x1000, 0x2000, 0x3803, lost | 0x2000, 0x3804, 0x1000}},
         {"01 02,01 02,Too few samples", "03,03,Too few samples", "04,04,"}},
        {i2c,
         {{0x100, 0x2850, lost | 0x802, lost | 0x400, 0x100, 0x2851, 0x400}},
         {",50W,,,Too few samples", ",51W,,,"}},
        {can, {{0x0800, 0x2923, 0x4001, lost | 0x6016, 0x6817, 0x1800}}, {"123,Data,1,,,Too few samples"}},
        {uart,
         {{0xA00020, 0xA00048, 0xA000C0, 0xA00048, 0xA00084,    // an end and a start
           0xA000C0, 0xA00084,                                  // a start and the first bits
           0xA00020, 0xA000C0, 0xA00020, 0xA00048, 0xA00084}},  // all bits
         {",,Too few samples", "H,,", ",,Too few samples", ",,Too few samples", "H,,"}},
        {i2s, {{0x60FB, lost | 0x2011, 0xA000, 0x60FB, 0xC000}}, {",,Too few samples", ",+17,", "-5,,"}},
    };
    for (const auto& [protocol, lines, rows] : cases) {
        const tListerList list = RowsOf(0, protocol, lines);
        CHECK(list.isCoarse);
        std::string text, wanted;
        for (const tListerRow& row : list.rows) {
            // Just the protocol's own cells are compared, from behind the bus name. The last comma
            // then becomes the line's end, which relies on each row having at least one such cell.
            for (std::size_t i = listerBusName + 1; i < row.cells.size(); ++i) text += row.cells[i] + ",";
            text.back() = '\n';
        }
        for (const char* row : rows) wanted += std::string(row) + "\n";
        CHECK(text == wanted);
    }
}

TEST_CASE("A list that is full says so") {
    tWords words;
    // One frame more than the 2000 rows the list takes. fullFrom is the number, counted from 1, of
    // the first row that found no place.
    for (int i = 0; i < 2001; ++i) words.insert(words.end(), {0x0800, 0x2923, 0x1800});
    const tListerList list = RowsOf(0, eSerialDecodeMode::can, {words});
    CHECK(list.Count() == 2000);
    CHECK(list.fullFrom == 2001);

    const cListed listed{0, 1};  // some rows of another bus come before that
    ListerResults().SetList(0, list);
    ListerResults().SetList(1, Rows(1, 10, 0.01));
    // The last CAN frame listed starts at 59.98 ms. Bus 1 has a row each 10 ms, so six of them,
    // from 0 to 50 ms, come before it: 2006 rows are complete and the common list is full from
    // 2007.
    CHECK(ListerResults().List(cListerResults::allBuses)->fullFrom == 2007);

    words.clear();  // each tenth character has one on the other line
    for (int i = 0; i < 3600; ++i)
        for (const std::uint32_t part : {0x20, 0x48, 0x84}) words.push_back(part | (i % 10 == 0 ? part : 0xA0) << 16);
    const tListerList characters = RowsOf(0, eSerialDecodeMode::uart, {words});
    CHECK(characters.fullFrom == 3501);
    // There are 1.1 characters in each 30 us, so the 3500th comes after about 3182 such steps,
    // near 95.5 ms. The limit counts the characters of both lines together.
    CHECK(characters.rows.back().start == doctest::Approx(3500 / 1.1 * 30e-6).epsilon(0.01));
}

TEST_CASE("The list's choice follows the keys, and the trace") {
    const cListed listed{0};
    cListerResults& lister = ListerResults();
    // Gives the selected row and the top row in view, both counted from 1. Nine rows fit in the
    // view.
    const auto rows = [&] { return std::pair(lister.GetSelectedRow(0), lister.GetTopRow(0)); };
    lister.SetList(0, Rows(0, 9, 1));
    lister.SelectRowNearTime(5, 0, 0);
    CHECK(rows() == std::pair(1, 1));  // all rows are in view
    lister.SetList(0, Rows(0, 100, 1));
    lister.SelectRowNearTime(49.2, 0, 0);
    // A row chosen by time goes to the middle of the view: 50 in rows 46 to 54.
    CHECK(rows() == std::pair(50, 46));
    lister.SelectRowNearTime(97.4, 0, 0);
    // The middle would need 94 as the top row, but the last nine rows begin at 92.
    CHECK(rows() == std::pair(98, 92));
    lister.SelectRowNearTime(30.6, 0, 0);  // behind row 31's end, nearer to it than to the next
    CHECK(rows() == std::pair(31, 27));
    lister.MoveSelection(-100, 0);
    CHECK(rows() == std::pair(1, 1));
    lister.MoveSelection(11, 0);
    // The keys scroll no further than needed, so row 12 becomes the last in view, under row 4 as
    // the top.
    CHECK(rows() == std::pair(12, 4));
    lister.MoveSelection(100, 0);
    CHECK(rows() == std::pair(100, 92));
    lister.SetList(0, Rows(0, 100, 1));  // read anew
    CHECK(rows() == std::pair(100, 92));
    lister.SetList(0, Rows(0, 100, 2));  // another record
    // As many rows as before, but at other times, so the old choice has no meaning and the first
    // row is selected.
    CHECK(rows() == std::pair(1, 1));
}

TEST_CASE("Two buses make one list, with marks in its order") {
    const cListed listed{0, 1};
    cListerResults& lister = ListerResults();
    const int all = cListerResults::allBuses;
    lister.SetList(0, Rows(0, 4, 2));
    // Bus 1 starts a second later, so the rows alternate: bus 0 has the odd numbers of the common
    // list and bus 1 the even ones.
    lister.SetList(1, Rows(1, 4, 2, 1));
    REQUIRE(lister.GetNumRows(all) == 8);
    lister.SetRowMark(3, true, 0);  // the fifth of both
    lister.SetRowMark(2, true, all);
    CHECK(lister.GetMarkedCount(1) == 1);
    CHECK(lister.List(all)->MarkNumber(2) == 1);
    // Marks are numbered by their place in the list, not by when they were set. Row 2 was marked
    // last but is number 1, and without it row 5 moves up to 1.
    CHECK(lister.List(all)->MarkNumber(5) == 2);
    lister.SetRowMark(2, false, all);
    CHECK(lister.List(all)->MarkNumber(5) == 1);
    CHECK(lister.GetMarkedCount(1) == 0);
    lister.ClearResults(0);
    CHECK(lister.GetNumRows(all) == 4);
}

TEST_CASE("Harmonics are a table of their own") {
    tHarmonicsTable table;
    // Index 2 is the third harmonic. The margin is the part of the limit left over: (2.3 -
    // 0.517609) / 2.3 is 77.495 %.
    table.rows[2] = {.value = 0.517609, .limit = 2.3, .margin = 77.495, .status = eHarmonicStatus::pass};
    ListerPwrResults().SetTable(table);
    const std::string text = ListerPwrResults().Table()->Text();
    CHECK(text.starts_with("Harmonics,Value(RMS),Limits(RMS),Margin(%),Status\n1,0.00000,0.00000,0.00,Untested\n"));
    CHECK(text.find("\n3,0.517609,2.30000,77.50,Pass\n") != text.npos);
    // The heading and 40 harmonics, those without a value included.
    CHECK(std::ranges::count(text, '\n') == 41);
    ListerPwrResults().MoveSelection(100);
    CHECK(ListerPwrResults().Selection().selected == 40);
    CHECK(ListerPwrResults().Selection().top == 32);
}

// What is decoded of the serial buses, at the bottom of the grid: a box for each frame with its fields, a line between
// them. A field's text ends where the field does; one that there is no room for leaves a point.

#include <algorithm>

#include "analysis/decode/packet_kinds.h"
#include "analysis/decode/packet_reader.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/debug_output.h"
#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

constexpr std::uint8_t line = 120, error = 77, hidden = 90, tooMany = 18;
constexpr std::size_t mostDrawn = 2400;  // packets of a line

// The role is the index into the table, so its eight entries must keep the order of ePacketRole,
// and a ninth role would need a ninth colour.
std::uint8_t GetFieldColour(ePacketType type) {
    constexpr std::uint8_t colours[] = {20, 20, 14, 28, 24, 16, line, error};  // of ePacketRole
    return colours[static_cast<std::size_t>(KindOf(type).role)];
}

// Draw asks this for an item whose text was not whole: an error then still leaves a mark, while
// other fields leave only the point.
bool IsError(ePacketType type) {
    return KindOf(type).role == ePacketRole::unread || KindOf(type).role == ePacketRole::error;
}

// Its last item has an error or a text, but there is no stop behind it.
bool ClosesFrame(ePacketType type) {
    using enum ePacketType;
    // The two a429 errors do both jobs in Draw: their text is written first, then the frame is
    // closed at their column. Stop and idle close it without a text.
    return type == stop || type == idle || type == a429ParityError || type == a429WordError;
}

class cRowDrawing {
public:
    cRowDrawing(const Rect& row, int clocksBottom) : mRow(row), mClocksBottom(clocksBottom) {}

    void Draw(const tPacketList& packets);

private:
    static constexpr int slant = 5, gap = 2;
    static constexpr int most = 3;  // that a text may reach beyond its field

    int Middle() const { return (mRow.top + mRow.bottom) / 2; }
    void OpenFrame(int column);
    void DrawGround();
    void CloseFrame(int column, bool isCut);
    void DrawIdle(int column);
    bool DrawItem(const tPacket& packet);
    bool PutText(const std::string& text, ePacketType type, int wanted, int last);
    void DrawMark(int column);
    void DrawClocks(std::uint32_t clocks, bool isPair, int column);
    void DrawHidden();

    Rect mRow;
    int mClocksBottom;  // 0: no counts
    int mDrawn = 0;     // up to here lines are drawn
    // Right end of the last text; PutText starts behind it, so texts don't overlap however narrow
    // their fields are.
    int mTextEnd = 0;
    // Found ahead by Draw, because ground and texts need the frame's end before the packet that
    // closes it is reached.
    int mFrameEnd = 0;
    bool mIsInFrame = false;
    bool mIsCut = false;  // the frame has begun left of the grid
    // Sum of the clocks of the frame's packets, shown when the closing packet brings no count of
    // its own.
    std::uint32_t mBits = 0;
};

void cRowDrawing::OpenFrame(int column) {
    // The line comes first, as it runs from the old mDrawn, which the next step moves.
    DrawIdle(column);
    mDrawn = mTextEnd = column;
    mIsInFrame = true;
    mIsCut = false;
    mBits = 0;
    DrawGround();
}

// Its texts are read before the waveforms.
void cRowDrawing::DrawGround() {
    // Begins and ends half a slant, 2 columns, inside the frame, so that it stays off the
    // narrowing tips. A cut frame has no tip on the left and is filled from its first column. It
    // must come before the texts, which it would cover.
    FillRect({mDrawn + (mIsCut ? 0 : slant / 2), mFrameEnd - slant / 2, mRow.bottom, mRow.top}, colour::background,
             kDrawingPlane);
}

void cRowDrawing::DrawIdle(int column) {
    if (column > mDrawn) FillRect({mDrawn, column, Middle(), Middle()}, line, kDrawingPlane);
}

// A box whose sides narrow to the middle, but for one that is cut.
void cRowDrawing::CloseFrame(int column, bool isCut) {
    const int width = column - mDrawn, half = (mRow.bottom - mRow.top) / 2;
    // The slants share a narrow box: at a width of 6 each takes 3 and they meet, at 20 each takes
    // its full 5.
    const int left = mIsCut ? 0 : std::min(slant, width / 2), right = isCut ? 0 : std::min(slant, width / 2);
    for (const int side : {-1, 1}) {
        const int edge = Middle() + side * half;
        FillRect({mDrawn + left, column - right, edge, edge}, line, kDrawingPlane);
        if (left > 0) DrawLine(mDrawn, Middle(), mDrawn + left, edge, line, kDrawingPlane);
        if (right > 0) DrawLine(column, Middle(), column - right, edge, line, kDrawingPlane);
        // With a width of 0 or 1 no slant is left, and an upright line closes the box instead.
        if (!isCut && right == 0) FillRect({column, column, mRow.bottom, mRow.top}, line, kDrawingPlane);
    }
    mDrawn = column;
    // A text that already reaches beyond the frame keeps its place; the next one starts behind
    // whichever ends further right.
    mTextEnd = std::max(mTextEnd, column + 1);
    mIsInFrame = mIsCut = false;
}

void cRowDrawing::DrawMark(int column) {
    FillRect({column, column, mRow.bottom, mRow.top}, error, kDrawingPlane);
}

void cRowDrawing::DrawHidden() {
    // Moving mTextEnd on lets several hidden fields set their points side by side, until the frame
    // or the row has no room for another.
    const int width = GetTextWidth(plainFont, "."), start = std::max(mTextEnd, mDrawn + slant);
    if (start + width > std::min(mFrameEnd, mRow.right)) return;
    DrawText(".", hidden, 0, start, mRow.bottom - 3, plainFont, kDrawingPlane);
    mTextEnd = start + width;
}

// From a column on, or behind the text before it. False when it doesn't fit.
bool cRowDrawing::PutText(const std::string& text, ePacketType type, int wanted, int last) {
    // The wanted place gives way to the text before it. With mTextEnd at 100 and 95 wanted, the
    // text starts at 102; 20 wide, it ends at 122 and fits if last is 122 or more. When it doesn't
    // fit nothing is drawn and mTextEnd stays, so the caller can try a shorter text.
    const int start = std::max({mTextEnd + gap, mRow.left + gap, wanted}), width = GetTextWidth(plainFont, text);
    if (start + width > std::min(last, mRow.right)) return false;
    DrawText(text, GetFieldColour(type), 0, start, mRow.bottom - 3, plainFont, kDrawingPlane);
    mTextEnd = start + width;
    return true;
}

// It ends with its field, or further to the right when the fields before it have taken its place; then it is short, and
// stays within the frame. Of one that has several parts the first one may stand alone. False when it isn't whole.
bool cRowDrawing::DrawItem(const tPacket& packet) {
    const auto placeOf = [&](const std::string& text) {
        // A point's text stands behind its column, a field's ends a slant before it: at column 200
        // a text 30 wide starts at 165 and ends at 195.
        return packet.isPoint ? packet.column + gap : packet.column - slant - GetTextWidth(plainFont, text);
    };
    const std::string text = GetPacketText(packet), brief = GetPacketText(packet, eFieldText::compact);
    const int end = mFrameEnd - slant;  // where the frame begins to narrow
    // A packet without text counts as whole, so it leaves no point.
    if (text.empty()) return true;
    // Earlier texts may push a field's text right, but only until it ends 3 columns past its
    // field, or where the frame narrows. The brief text below may go on to the frame's end.
    if (PutText(text, packet.type, placeOf(text), packet.isPoint ? end : std::min(packet.column + most, end)))
        return true;
    if (PutText(brief, packet.type, placeOf(brief), mFrameEnd)) return true;
    if (const auto part = brief.find(' '); part != brief.npos)
        PutText(brief.substr(0, part), packet.type, mDrawn + slant, end);
    // Reached also when the first part was written; the point behind it tells that something is
    // left out.
    DrawHidden();
    return false;
}

// A pair is packed, the first count in the low 8 bits and the second above them: 0x0804 gives "4/8
// CLKS". The unit is dropped when the frame is too narrow for it, and nothing is written when the
// number alone is too wide.
void cRowDrawing::DrawClocks(std::uint32_t clocks, bool isPair, int column) {
    if (clocks == 0 || mClocksBottom == 0) return;
    std::string number = std::to_string(isPair ? clocks & 0xFF : clocks);
    if (isPair) number += "/" + std::to_string(clocks >> 8);
    for (const std::string& text : {number + " CLKS", number}) {
        const int width = GetTextWidth(plainFont, text), room = column - mDrawn;
        if (width > room) continue;
        DrawText(text, colour::channel[3], 0, mDrawn + (room - width) / 2, mClocksBottom - 3, plainFont, kDrawingPlane);
        return;
    }
}

void cRowDrawing::Draw(const tPacketList& packets) {
    using enum ePacketType;
    // The lines drawn at the end of this method show where the packets left out would lie.
    const std::size_t count = std::min(packets.size(), mostDrawn);
    if (packets.size() > count)
        DebugPrintfMasked(debugSerialDecode, "parsePacketList limiting # of packets drawn to 2400\n");
    mDrawn = mTextEnd = mRow.left;
    std::vector<int> marks;  // lie on top
    const auto endsFrame = [](const tPacket& packet) {
        return ClosesFrame(packet.type) || packet.type == start || packet.type == closesInside ||
               packet.type == closesOutside;
    };
    auto end = packets.begin();
    for (std::size_t i = 0; i < count; ++i) {
        const tPacket& packet = packets[i];
        const int column = packet.column;
        // A start also ends the frame before it, so the search for its own end must begin one
        // packet later. Other packets may be the end themselves.
        const auto next = packets.begin() + static_cast<std::ptrdiff_t>(i) + (packet.type == start ? 1 : 0);
        // Searches again only once the last end found is passed, which spares a search for each
        // packet. With starts at 0 and 5 and a stop at 4, it searches at 0 and at 5. The first
        // packet needs its own test, since end still points at it.
        if (end < next || i == 0) {
            end = std::find_if(next, packets.end(), endsFrame);
            mFrameEnd = end == packets.end() ? mRow.right : end->column;
        }
        // A stop's bits are left out, because DrawClocks takes them as a packed pair and not as a
        // number to add.
        mBits += packet.type == stop ? 0 : packet.bits;
        switch (packet.type) {
            case opensInside:
            case opensOutside:
                mDrawn = mTextEnd = column;
                // Inside, the list begins within a frame, whose left side then stays open;
                // outside, the bus is idle there.
                mIsInFrame = mIsCut = packet.type == opensInside;
                if (mIsInFrame) DrawGround();
                break;
            case closesInside:
            case closesOutside:
                // A frame whose beginning was not seen is opened where the drawing has got to, so
                // that there is a box to cut off at the right.
                if (packet.type == closesInside && !mIsInFrame) OpenFrame(mDrawn);
                mIsInFrame ? CloseFrame(column, packet.type == closesInside) : DrawIdle(column);
                mDrawn = column;
                break;
            case start:
                // A start without a stop before it closes the open frame at its own column; the
                // new one joins on with no idle line between.
                if (mIsInFrame) CloseFrame(column, false);
                OpenFrame(column);
                break;
            case aliased:
                marks.push_back(column);
                break;
            default:
                // A field outside a frame opens one itself, at its first column if that is known,
                // but not left of what is already drawn. Points and closing packets don't.
                if (!mIsInFrame && !packet.isPoint && !ClosesFrame(packet.type))
                    OpenFrame(packet.firstColumn > 0 ? std::max<int>(packet.firstColumn, mDrawn) : mDrawn);
                if (packet.isPoint) marks.push_back(column);
                // The order of the tests matters: DrawItem does the drawing here, so with IsError
                // before it the fields without errors would not be written.
                if (packet.type != stop && packet.type != idle && !DrawItem(packet) && IsError(packet.type))
                    marks.push_back(column);
                if (ClosesFrame(packet.type) && mIsInFrame) {
                    const bool isPair = packet.bits > 0;
                    // Must come before CloseFrame, which moves mDrawn, the left side by which the
                    // counts are centred.
                    DrawClocks(isPair ? packet.bits : mBits, isPair, column);
                    CloseFrame(column, false);
                }
        }
    }
    if (packets.size() > count) {
        // Only the upper and lower edges are drawn, from the last drawn column to the last packet
        // or the row's right end.
        const int end = std::min<int>(packets.back().column, mRow.right);
        for (const int y : {mRow.top, mRow.bottom}) FillRect({mDrawn, end, y, y}, tooMany, kDrawingPlane);
    }
    for (const int column : marks) DrawMark(column);
}

std::array<std::shared_ptr<const tDecodedBus>, serialBusSlots> drawnBuses;  // under the lock of all drawing

// Compares pointers and not packets. As drawnBuses keeps the drawn objects alive, a newer one
// can't turn up at the same address.
bool HasOtherPackets() {
    for (int i = 0; i < serialBusSlots; ++i)
        if (GetDecodedBus(i) != drawnBuses[static_cast<std::size_t>(i)]) return true;
    return false;
}

// The first line stands on top, below the counts of its clocks.
void DrawBus(eChanId bus) {
    const std::shared_ptr<const tDecodedBus>& decoded = drawnBuses[static_cast<std::size_t>(IndexInKind(bus))];
    const Rect area = AreaOfBus(bus);
    if (const std::string reason = ReasonForNoPackets(IndexInKind(bus)); !reason.empty())
        return DrawLeft(reason, {area.left + 4, area.right, area.bottom, area.top}, colour::text, plainFont,
                        colour::background);
    const int lines = LinesOf(decoded->protocol);
    const bool hasClocks = ProtocolOf(decoded->protocol).rows > lines;
    int bottom = area.bottom;
    // Goes from the lowest line up, so that a missing row at the top doesn't move the others. Each
    // row leaves 3 screen rows free to the one above, and a line that would rise above the area is
    // left out.
    for (int line = lines - 1; line >= 0; --line) {
        const Rect row{area.left, area.right, bottom - 1, bottom - decodeRowHeight + 3};
        cRowDrawing drawing(row, line == 0 && hasClocks ? bottom - decodeRowHeight : 0);
        if (row.top >= area.top) drawing.Draw(decoded->lines[static_cast<std::size_t>(line)]);
        bottom -= decodeRowHeight;
    }
}

// Those of several rows are named from the lowest one up.
void DrawNames(eChanId bus) {
    // The label's parts are divided by '|': "A|B" puts A at the lowest row and B above it. Without
    // another '|' the rest is one name, and erasing it ends the loop.
    std::string names = GetSourceLabel(bus);
    const Rect area = AreaOfBus(bus);
    for (int bottom = area.bottom; !names.empty() && bottom > area.top; bottom -= decodeRowHeight) {
        const std::size_t end = std::min(names.find('|'), names.size());
        DrawLabel(names.substr(0, end), bottom - decodeRowHeight / 2, area, GetChanLabelStyle(bus));
        names.erase(0, end + 1);
    }
}

void DrawRows(View& view) {
    // Takes all slots, also those not shown, since HasOtherPackets compares all of them; one left
    // out could keep the view stale. The drawing below uses these pointers, so it keeps to one
    // state of each bus.
    for (int i = 0; i < serialBusSlots; ++i) drawnBuses[static_cast<std::size_t>(i)] = GetDecodedBus(i);
    const cClip clip(view.area);
    for (int i = 0; i < PlatformProfile().serialBuses; ++i) {
        const eChanId bus = eChanId::ser1 + i;
        if (DecodeRowCount(i) == 0) continue;
        DrawBus(bus);
        if (labels) DrawNames(bus);
    }
}

// Starts without height at the bottom of the grid and grows up to the highest bus that has rows.
Rect PlaceRows(const View&) {
    Rect area{kGraticule.left, kGraticule.right, kGraticule.bottom, kGraticule.bottom};
    for (int i = 0; i < PlatformProfile().serialBuses; ++i)
        if (DecodeRowCount(i) > 0) area.top = std::min(area.top, AreaOfBus(eChanId::ser1 + i).top);
    return area;
}

const cRule showsRows = rules::Is(serialDecodeMasterState, eState::on);
View rowsView{.place = PlaceRows,
              .layer = eLayer::grid,
              .floor = eFloor::buses,
              .rule = &showsRows,
              .draw = DrawRows,
              .reads = {&serialDecodeState, &serialDecodeMode, &serialRowPosition, &labels, &zoomMode, &runMode},
              .manage = {.mode = eViewMode::periodic, .period = 200ms, .isStale = HasOtherPackets}};
const cViewList views{&rowsView};

}  // namespace
}  // namespace orvista

/*
 * Hands a viewer's socket to the seat's own thread, which speaks VNC with it through libvncserver.
 * Take() stores the socket; Serve() then loops: it sends the lamps, has Feed() send changed tiles
 * if they are asked for, and sleeps in poll until the viewer or mWake stirs. PictureTaken() and
 * ShowLamps() share just atomics and mWake with that loop, so other threads may call them. Keys
 * and the pointer come back through the library's callbacks, on the seat's thread, and go to the
 * core as events.
 */
#include "viewer_seat.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

extern "C" {  // the library forgets it here
#include <rfb/rfbregion.h>
}

namespace {

using namespace orvista::vnc;
using namespace std::chrono_literals;

constexpr auto freshFor = 100ms;
constexpr auto longestGreeting = 10s;

// The pointer belongs to whoever holds a button down.
std::atomic<cViewerSeat*> pointerHolder = nullptr;

rfbCursorPtr MakeArrow() {
    constexpr int width = 12, height = 18;
    static char shape[] =
        "            "
        " x          "
        " xx         "
        " xxx        "
        " xxxx       "
        " xxxxx      "
        " xxxxxx     "
        " xxxxxxx    "
        " xxxxxxxx   "
        " xxxxxxxxx  "
        " xxxxxx     "
        " xx xxx     "
        " x   xxx    "
        "     xxx    "
        "      xxx   "
        "      xxx   "
        "            "
        "            ";
    // A blank here is see-through. Where the mask is set but the shape is not, the back colour
    // shows, which gives the white arrow its black edge.
    static char mask[] =
        "xx          "
        "xxx         "
        "xxxx        "
        "xxxxx       "
        "xxxxxx      "
        "xxxxxxx     "
        "xxxxxxxx    "
        "xxxxxxxxx   "
        "xxxxxxxxxx  "
        "xxxxxxxxxxx "
        "xxxxxxxxxxx "
        "xxxxxxxx    "
        "xxx xxxxx   "
        "xx  xxxxx   "
        "     xxxxx  "
        "     xxxxx  "
        "      xxx   "
        "            ";
    rfbCursorPtr arrow = rfbMakeXCursor(width, height, shape, mask);
    arrow->foreRed = arrow->foreGreen = arrow->foreBlue = 0xFFFF;
    arrow->backRed = arrow->backGreen = arrow->backBlue = 0;
    return arrow;
}

// One that vanished without a word gives its seat back after two minutes.
void KeepAlive(int socket) {
    // The first probe goes out after 60 s of silence, then six unanswered ones 10 s apart end the
    // connection: 60 + 6 * 10 = 120 s.
    const auto set = [socket](int level, int option, int value) {
        setsockopt(socket, level, option, &value, sizeof value);
    };
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, 60);
    set(IPPROTO_TCP, TCP_KEEPINTVL, 10);
    set(IPPROTO_TCP, TCP_KEEPCNT, 6);
}

}  // namespace

cViewerSeat::cViewerSeat(const cScreenImage& image, cCoreLink& core)
    : mImage(image),
      mCore(core),
      mScreen(rfbGetScreen(nullptr, nullptr, image.width, image.height, 8, 3, 4)),
      mArrow(MakeArrow()),
      mWake(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
    mScreen->port = mScreen->ipv6port = 0;  // viewers are handed over by Take()
    mScreen->desktopName = core.Data().description.data();
    // The library takes plain functions, which can't capture anything, so the callbacks below find
    // their seat through this pointer.
    mScreen->screenData = this;
    mScreen->kbdAddEvent = [](rfbBool down, rfbKeySym symbol, rfbClientPtr client) {
        static_cast<cViewerSeat*>(client->screen->screenData)->Type(down, symbol);
    };
    mScreen->ptrAddEvent = [](int buttons, int x, int y, rfbClientPtr client) {
        static_cast<cViewerSeat*>(client->screen->screenData)->Point(static_cast<std::uint32_t>(buttons), x, y);
    };
    rfbInitServer(mScreen);
}

bool cViewerSeat::Take(int socket) {
    if (mIsTaken.exchange(true)) return false;
    mNextSocket = socket;
    mNextSocket.notify_one();
    // The thread outlives its viewers, so only the first call goes on from here. Winning mIsTaken
    // above also keeps two callers from starting it twice.
    if (mThread.joinable()) return true;
    mPixels.resize(mImage.width * mImage.height);
    // The library keeps this bare pointer, so mPixels must not change its size from now on.
    mScreen->frameBuffer = reinterpret_cast<char*>(mPixels.data());
    mThread = std::thread([this] {
        for (;;) {
            // Returns at once if the socket was stored before the thread got here, so the first
            // viewer isn't missed.
            mNextSocket.wait(-1);
            Serve(mNextSocket.exchange(-1));
            mIsTaken = false;
        }
    });
    return true;
}

void cViewerSeat::PictureTaken(bool differs) {
    // Read once: the seat's thread may change it between the two comparisons.
    const eWait waitsFor = mWaitsFor;
    if (waitsFor == eWait::anyPicture || (waitsFor == eWait::change && differs)) eventfd_write(mWake, 1);
}

void cViewerSeat::ShowLamps(std::uint32_t bits) {
    // Stored before the flag is read, while the other side sets the flag before it reads the
    // lamps. A viewer that asks at this very moment either finds the new bits or is woken for
    // them.
    mLamps = bits;
    if (mWantsLamps) eventfd_write(mWake, 1);
}

void cViewerSeat::Serve(int socket) {
    KeepAlive(socket);
    const auto greetedUntil = std::chrono::steady_clock::now() + longestGreeting;
    mClient = rfbNewClient(mScreen, socket);
    if (!mClient) return;
    // Any web page could open a WebSocket to this port. Browsers come by the bridge, which knows its own page.
    if (mClient->wsctx) rfbCloseClient(mClient);
    while (mClient->sock >= 0) {
        if (mWantsLamps) SendLamps();
        mWaitsFor = Feed();
        if (mClient->sock < 0) break;
        // A picture that came after Feed() looked but before mWaitsFor was set woke nobody.
        // Without this second look the viewer would sleep until the next change.
        if (mWaitsFor == eWait::change && mImage.Change() != mSeen) continue;  // it came in between
        if (WantsPicture()) mCore.WakeReceiver();
        pollfd handles[] = {{mClient->sock, POLLIN, 0}, {mWake, POLLIN, 0}};
        // Poll gives 0 only when the time is up, which can't happen once the viewer has greeted.
        // Closing makes the socket negative, and that ends the loop.
        if (poll(handles, std::size(handles), MillisecondsLeft(greetedUntil)) == 0) rfbCloseClient(mClient);
        eventfd_t count;
        // Takes the whole count, so several wakes cost one round. The handle doesn't block, so it
        // does no harm if there was none.
        eventfd_read(mWake, &count);
        if (mClient->sock >= 0 && handles[0].revents != 0) rfbProcessClientMessage(mClient);
    }
    mWaitsFor = eWait::request;
    mWantsLamps = false;
    mModifiers = 0;
    // Must come before the seat is free again: a button still held would keep pointerHolder on
    // this seat and shut out the others. The position is one past the last column and row.
    if (mButtons != 0) Point(0, mImage.width, mImage.height);  // lets go, of nothing
    rfbClientConnectionGone(mClient);
}

// -1 for those who have greeted: viewers may be silent for ever.
int cViewerSeat::MillisecondsLeft(std::chrono::steady_clock::time_point greetedUntil) const {
    if (mClient->state == rfbClientRec::RFB_NORMAL) return -1;
    // Rounded up, so that 0.4 ms left make 1 and not 0, which would end the wait too early. A time
    // already past becomes 0, since poll takes a negative one as for ever.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(greetedUntil - std::chrono::steady_clock::now());
    return static_cast<int>(std::max(left, 0ms).count());
}

// Sends what the viewer asked for, if it is there.
cViewerSeat::eWait cViewerSeat::Feed() {
    if (sraRgnEmpty(mClient->requestedRegion)) return eWait::request;
    // Nothing is sent from a picture older than 100 ms; the next one wakes the loop even if it is
    // the same.
    if (std::chrono::steady_clock::now() - mImage.TakenAt() > freshFor) return eWait::anyPicture;
    // Brings the seat's copy up to date and tells the library tile by tile what to send. Copy and
    // mSeen outlast the viewer, as they still belong together for the next.
    mImage.Update(mPixels, mSeen, [&](int x, int y) {
        rfbMarkRectAsModified(mScreen, x, y, x + mImage.tileWidth, y + mImage.tileHeight);
    });
    if (!FB_UPDATE_PENDING(mClient)) return eWait::change;
    // Text and traces are crisp: never as JPEG. The pointer is no part of the picture: viewers draw it themselves.
    mClient->tightQualityLevel = mClient->turboQualityLevel = -1;
    mScreen->cursor = mClient->enableCursorShapeUpdates ? mArrow : nullptr;
    rfbSendFramebufferUpdate(mClient, mClient->modifiedRegion);
    return sraRgnEmpty(mClient->requestedRegion) ? eWait::request : eWait::change;
}

void cViewerSeat::SendLamps() {
    const std::uint32_t lamps = mLamps;
    if (lamps == mLampsSent) return;
    mLampsSent = lamps;
    char text[9];
    // 0x2A goes out as "0000002a". The count from snprintf is 8, without the final zero for which
    // the array has its ninth place. The clipboard text reaches this viewer alone, since each seat
    // has its own screen.
    rfbSendServerCutText(mScreen, text, std::snprintf(text, sizeof text, "%08x", lamps));
}

void cViewerSeat::Type(bool pressed, std::uint32_t symbol) {
    if (symbol == lampsWantedSymbol) {
        // A viewer before this one may have got the very same bits, which SendLamps() would then
        // hold back.
        mLampsSent.reset();
        mWantsLamps = true;
        mCore.Send({.type = tEvent::indicatorsWanted, .key = {}});
    } else if ((symbol & 0xFF000000) != panelKeySymbols) {
        if (!IsViewersOwn(pressed, symbol)) mCore.Send({.type = tEvent::keyChanged, .key = {symbol, pressed}});
    } else if (pressed) {
        // The highest byte marks a panel command and the other three are its arguments: 0x010203
        // there gives 1, 2 and 3. Letting go sends nothing.
        const auto argument = [&](int byte) { return static_cast<std::uint8_t>(symbol >> 8 * byte); };
        mCore.Send({.type = tEvent::panelCommand, .panel = {argument(2), argument(1), argument(0), {}}});
    }
}

// What is typed with Ctrl, Alt or the like is a command to somebody else: the instrument has none. Both together are
// how some keyboards reach their third characters.
bool cViewerSeat::IsViewersOwn(bool pressed, std::uint32_t symbol) {
    constexpr std::uint32_t first = 0xFFE1, last = 0xFFEE;  // X11's modifiers, in this order:
    constexpr std::uint32_t control = 3 << 2, meta = 3 << 6, alt = 3 << 8, super = 3 << 10, hyper = 3 << 12;
    if (symbol >= first && symbol <= last) {
        // The left Ctrl, 0xFFE3, is 2 past the first and gets bit 2; the right one gets bit 3, so
        // 3 << 2 covers both. Shift and the locks have bits too, but the test below leaves them
        // out.
        const std::uint32_t bit = 1u << (symbol - first);
        mModifiers = pressed ? mModifiers | bit : mModifiers & ~bit;
        return false;
    }
    const bool hasControl = mModifiers & control, hasAlt = mModifiers & alt;
    // Ctrl alone or Alt alone keeps the key from the instrument; both together let it through,
    // unless Meta, Super or Hyper is held as well.
    return hasControl != hasAlt || mModifiers & (meta | super | hyper);
}

void cViewerSeat::Point(std::uint32_t buttons, int x, int y) {
    if (buttons == mButtons) return;  // the instrument doesn't mind where the pointer is meanwhile
    cViewerSeat* holder = nullptr;
    // On failure holder becomes the seat that has the pointer, which may be this one with a second
    // button. Another's leaves mButtons as it was, so each further event with a button down tries
    // again.
    if (!pointerHolder.compare_exchange_strong(holder, this) && holder != this) return;
    mButtons = buttons;
    mCore.Send({.type = tEvent::pointerChanged,
                .pointer = {{static_cast<std::uint32_t>(x), static_cast<std::uint32_t>(y)}, buttons}});
    // Given up only after the release is sent, so that another seat's press can't get ahead of it.
    if (buttons == 0) pointerHolder = nullptr;
}

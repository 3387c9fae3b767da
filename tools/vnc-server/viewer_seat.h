#pragma once

#include <rfb/rfb.h>

#include <atomic>
#include <thread>

#include "core_link.h"
#include "screen_image.h"

// Serves one viewer at a time, with a thread and a copy of the picture of its own: one that hangs holds up nobody.
class cViewerSeat {
public:
    // All seats must exist before the first is taken: the library sets up a lock anew with each.
    cViewerSeat(const cScreenImage& image, cCoreLink& core);

    bool Take(int socket);  // false while somebody sits there
    bool WantsPicture() const { return mWaitsFor != eWait::request; }
    void PictureTaken(bool differs);
    void ShowLamps(std::uint32_t bits);

private:
    enum class eWait { request, anyPicture, change };

    void Serve(int socket);
    int MillisecondsLeft(std::chrono::steady_clock::time_point greetedUntil) const;
    eWait Feed();
    void SendLamps();
    void Type(bool pressed, std::uint32_t symbol);
    bool IsViewersOwn(bool pressed, std::uint32_t symbol);
    void Point(std::uint32_t buttons, int x, int y);

    const cScreenImage& mImage;
    cCoreLink& mCore;
    rfbScreenInfoPtr mScreen;
    rfbCursorPtr mArrow;
    rfbClientPtr mClient = nullptr;
    cScreenImage::tPixels mPixels;
    std::uint64_t mSeen = 0;
    std::uint32_t mButtons = 0;
    std::uint32_t mModifiers = 0;  // that are held, a bit each
    std::optional<std::uint32_t> mLampsSent;

    const int mWake;                        // readable when the picture that this viewer waits for is there
    std::atomic<std::uint32_t> mLamps = 0;  // of the instrument
    std::atomic<bool> mWantsLamps = false;
    std::atomic<eWait> mWaitsFor = eWait::request;
    std::atomic<int> mNextSocket = -1;
    std::atomic<bool> mIsTaken = false;
    std::thread mThread;
};

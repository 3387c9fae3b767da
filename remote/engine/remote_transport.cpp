#include "remote/engine/remote_transport.h"

namespace orvista {

void cStatusByte::setBit(int bit) {
    change([bit](cStatusByte& byte) { byte.mBits |= 1 << bit; });
}

void cStatusByte::clearBit(int bit) {
    change([bit](cStatusByte& byte) { byte.mBits &= ~(1 << bit); });
}

void cStatusByte::setEnable(int mask) {
    change([mask](cStatusByte& byte) { byte.mEnable = mask & 0xFF & ~(1 << serviceBit); });
}

template <typename Act>
void cStatusByte::change(Act apply) {
    bool requestsNow = false;
    {
        const std::lock_guard lock(mLock);
        const bool hadReason = mBits & mEnable;
        apply(*this);
        const bool hasReason = mBits & mEnable;
        requestsNow = hasReason && !hadReason;
        mRequested = hasReason && (mRequested || requestsNow);
    }
    if (requestsNow && mNotify) mNotify();
}

int cStatusByte::read() const {
    const std::lock_guard lock(mLock);
    return mBits | (mBits & mEnable ? 1 << serviceBit : 0);
}

int cStatusByte::enable() const {
    const std::lock_guard lock(mLock);
    return mEnable;
}

int cStatusByte::poll() {
    const std::lock_guard lock(mLock);
    return mBits | (std::exchange(mRequested, false) ? 1 << serviceBit : 0);
}

}  // namespace orvista

#include "remote/engine/remote_transport.h"

namespace orvista {

void cStatusByte::SetBit(int bit) {
    Change([bit](cStatusByte& byte) { byte.mBits |= 1 << bit; });
}

void cStatusByte::ClearBit(int bit) {
    Change([bit](cStatusByte& byte) { byte.mBits &= ~(1 << bit); });
}

void cStatusByte::SetEnable(int mask) {
    Change([mask](cStatusByte& byte) { byte.mEnable = mask & 0xFF & ~(1 << serviceBit); });
}

template <typename Act>
void cStatusByte::Change(Act apply) {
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

int cStatusByte::Read() const {
    const std::lock_guard lock(mLock);
    return mBits | (mBits & mEnable ? 1 << serviceBit : 0);
}

int cStatusByte::Enable() const {
    const std::lock_guard lock(mLock);
    return mEnable;
}

int cStatusByte::Poll() {
    const std::lock_guard lock(mLock);
    return mBits | (std::exchange(mRequested, false) ? 1 << serviceBit : 0);
}

}  // namespace orvista

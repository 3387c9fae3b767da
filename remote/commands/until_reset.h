#pragma once

#include <utility>

namespace orvista {

// What programs set and no setting holds. *RST brings the first value back. With the action lock.
class cUntilReset {
public:
    static void ResetAll() {
        for (cUntilReset* each = sFirst; each; each = each->mNext) each->Reset();
    }
    cUntilReset(const cUntilReset&) = delete;
    cUntilReset& operator=(const cUntilReset&) = delete;

protected:
    cUntilReset() : mNext(std::exchange(sFirst, this)) {}
    ~cUntilReset() = default;
    virtual void Reset() = 0;

private:
    static inline constinit cUntilReset* sFirst = nullptr;
    cUntilReset* const mNext;
};

template <class T>
class tUntilReset : cUntilReset {
public:
    explicit tUntilReset(T first) : mFirst(first), mValue(first) {}
    tUntilReset& operator=(T value) {
        mValue = value;
        return *this;
    }
    operator T() const { return mValue; }

private:
    void Reset() override { mValue = mFirst; }

    const T mFirst;
    T mValue;
};

}  // namespace orvista

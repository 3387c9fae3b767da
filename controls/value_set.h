// A set of values of one enumeration: sources, trigger modes, what a setting allows.
#pragma once

#include <bit>
#include <cstdint>
#include <initializer_list>

#include "controls/enumeration.h"

namespace orvista {

// The largest value that the table of an enumeration names; 127 when it has no table.
template <class E>
constexpr int HighestValue() {
    const int highest = HighestValue(TableOf<E>());
    return highest < 0 ? 127 : highest;
}

// Any enumeration's values 0 to 127 in two words. cSet below adds the type.
class cValueSet {
public:
    constexpr explicit cValueSet(int highest = 127) : mHighest(highest) {}

    constexpr int Highest() const { return mHighest; }
    constexpr bool IsMember(int value) const {
        return value >= 0 && value <= mHighest && (mWords[value >> 6] >> (value & 63) & 1);
    }
    constexpr bool IsEmpty() const { return !(mWords[0] | mWords[1]); }
    constexpr int Count() const { return std::popcount(mWords[0]) + std::popcount(mWords[1]); }
    constexpr void Add(int value) {
        if (value >= 0 && value <= mHighest) mWords[value >> 6] |= std::uint64_t{1} << (value & 63);
    }
    constexpr void Remove(int value) {
        if (value >= 0 && value <= mHighest) mWords[value >> 6] &= ~(std::uint64_t{1} << (value & 63));
    }
    constexpr void Clear() { mWords[0] = mWords[1] = 0; }
    constexpr void Invert() {
        mWords[0] = ~mWords[0] & Below(mHighest + 1);
        mWords[1] = ~mWords[1] & Below(mHighest + 1 - 64);
    }
    constexpr void UnionWith(const cValueSet& other) {
        mWords[0] |= other.mWords[0] & Below(mHighest + 1);
        mWords[1] |= other.mWords[1] & Below(mHighest + 1 - 64);
    }
    constexpr void IntersectWith(const cValueSet& other) {
        mWords[0] &= other.mWords[0];
        mWords[1] &= other.mWords[1];
    }
    constexpr bool Intersects(const cValueSet& other) const {
        return (mWords[0] & other.mWords[0]) || (mWords[1] & other.mWords[1]);
    }
    // The next member at or after `from`; -1 when there is none.
    constexpr int Next(int from) const {
        if (from < 0) from = 0;
        for (int word = from >> 6; word < 2; ++word, from = word << 6)
            if (const auto rest = mWords[word] >> (from & 63)) return from + std::countr_zero(rest);
        return -1;
    }
    // Members 0 to 63.
    constexpr std::uint64_t Bits() const { return mWords[0]; }
    constexpr std::uint64_t HighBits() const { return mWords[1]; }
    // Two sets are equal when they hold the same members.
    constexpr bool operator==(const cValueSet& other) const {
        return mWords[0] == other.mWords[0] && mWords[1] == other.mWords[1];
    }

private:
    static constexpr std::uint64_t Below(int bits) {
        return bits <= 0 ? 0 : bits >= 64 ? ~std::uint64_t{0} : (std::uint64_t{1} << bits) - 1;
    }

    std::uint64_t mWords[2] = {};
    int mHighest;
};

// `cSet<eChanId> sources{eChanId::ch1, eChanId::ch2};` It holds no value that the enumeration's table doesn't reach.
template <class E>
class cSet : public cValueSet {
public:
    constexpr cSet() : cValueSet(HighestValue<E>()) {}
    constexpr cSet(std::initializer_list<E> values) : cSet() {
        for (const E value : values) Add(value);
    }
    constexpr explicit cSet(const cValueSet& values) : cSet() { UnionWith(values); }
    // From any set that gives its members as bits, such as the drivers' cSourceSet.
    template <class Bits>
    requires requires(const Bits& set) { Bits::FromBits(set.Bits()); }
    constexpr cSet(const Bits& set) : cSet() {
        for (std::uint64_t rest = set.Bits(); rest; rest &= rest - 1) cValueSet::Add(std::countr_zero(rest));
    }
    static constexpr cSet Range(E first, E last) {
        cSet set;
        for (int value = int(first); value <= int(last); ++value) set.cValueSet::Add(value);
        return set;
    }
    static constexpr cSet All() {
        cSet set;
        set.Invert();
        return set;
    }

    constexpr bool IsMember(E value) const { return cValueSet::IsMember(int(value)); }
    constexpr void Add(E value) { cValueSet::Add(int(value)); }
    constexpr void Remove(E value) { cValueSet::Remove(int(value)); }
    constexpr cSet& operator|=(const cSet& other) {
        UnionWith(other);
        return *this;
    }
    constexpr cSet& operator&=(const cSet& other) {
        IntersectWith(other);
        return *this;
    }

    class cIterator {
    public:
        constexpr cIterator(const cSet& set, int at) : mSet(set), mAt(at) {}
        constexpr E operator*() const { return E(mAt); }
        constexpr cIterator& operator++() {
            mAt = mSet.Next(mAt + 1);
            return *this;
        }
        constexpr bool operator!=(const cIterator& other) const { return mAt != other.mAt; }

    private:
        const cSet& mSet;
        int mAt;
    };
    // Members in ascending order: `for (eChanId source : sources)`.
    constexpr cIterator begin() const { return {*this, Next(0)}; }
    constexpr cIterator end() const { return {*this, -1}; }
};

template <class E>
constexpr cSet<E> operator|(cSet<E> a, const cSet<E>& b) {
    return a |= b;
}
template <class E>
constexpr cSet<E> operator&(cSet<E> a, const cSet<E>& b) {
    return a &= b;
}
template <class E>
constexpr cSet<E> operator-(cSet<E> a, cSet<E> b) {
    b.Invert();
    return a &= b;
}

}  // namespace orvista

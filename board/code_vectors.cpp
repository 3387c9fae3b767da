/*
 * Computes signal samples a row at a time: the shape functions fill a row with float levels, the
 * digitising functions turn levels and noise into codes of 1 to 255, and the extremes functions
 * reduce codes to minima and maxima. The cosine and trapezoid loops are templates over the number
 * of lanes, forced inline into one function per kind of processor, so that each copy is compiled
 * with that processor's instructions. At run time isNewest chooses between the sixteen-lane copies
 * and the narrower ones. The block loops have no remainder step, so rowLength must be a multiple
 * of 16.
 */
#include "board/code_vectors.h"

#include <algorithm>
#include <cstring>

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

// Eight numbers at a time: one register on newer processors, two on the others; the loader chooses. Sanitizers aren't
// ready yet when it does.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__) && !defined(__SANITIZE_ADDRESS__)
#define WIDE __attribute__((target_clones("arch=x86-64-v3", "default")))
#else
#define WIDE
#endif

namespace board {

namespace {

// Only 8 and 16 lanes are defined below; another number fails to compile.
template <int lanes>
struct Vectors;
template <>
struct Vectors<8> {
    using Floats = float __attribute__((vector_size(32)));
    using Ints = std::int32_t __attribute__((vector_size(32)));
    using PhaseLanes = std::uint32_t __attribute__((vector_size(32)));
};
template <>
struct Vectors<16> {
    using Floats = float __attribute__((vector_size(64)));
    using Ints = std::int32_t __attribute__((vector_size(64)));
    using PhaseLanes = std::uint32_t __attribute__((vector_size(64)));
};
using Floats = Vectors<8>::Floats;
using Ints = Vectors<8>::Ints;
using Bytes = std::uint8_t __attribute__((vector_size(32)));

// For the functions that work with eight lanes throughout. Inside the loop templates the parameter
// of the same name hides this constant, which is how FOR_DISTANCES can step by 16 there.
constexpr int lanes = 8;

// The range starts inverted, 255 to 0, so the first code replaces both ends. With a count of zero
// that inverted range is what comes back.
CodeRange FewExtremes(const std::uint8_t* codes, std::size_t count) {
    CodeRange range;
    for (std::size_t i = 0; i < count; ++i) range = {std::min(range.min, codes[i]), std::max(range.max, codes[i])};
    return range;
}

// The size of the vector variable decides how many bytes are copied. Going through memcpy, the
// float and byte arrays need no special alignment.
#define LOAD(vector, from) std::memcpy(&vector, from, sizeof vector)
#define STORE(vector, to) std::memcpy(to, &vector, sizeof vector)

#if defined(__SSE2__)
// Truncates towards zero, which rounds to the nearest code because the callers have added 0.5. The
// two packing steps saturate, first to 16 signed bits and then to 8 unsigned ones, and the maximum
// lifts 0 to 1: 300.7 becomes 300 and then 255, while -3.2 becomes -3, 0 and at last 1.
void StoreSixteen(const __m128 (&levels)[4], std::uint8_t* codes) {
    const __m128i words = _mm_packs_epi32(_mm_cvttps_epi32(levels[0]), _mm_cvttps_epi32(levels[1]));
    const __m128i more = _mm_packs_epi32(_mm_cvttps_epi32(levels[2]), _mm_cvttps_epi32(levels[3]));
    const __m128i packed = _mm_max_epu8(_mm_packus_epi16(words, more), _mm_set1_epi8(1));
    _mm_storeu_si128(reinterpret_cast<__m128i*>(codes), packed);
}
#endif

// The newest processors have sixteen numbers in a register, and make bytes of them by one instruction.
#if defined(__x86_64__)
#define NEWEST __attribute__((target("arch=x86-64-v4")))
const bool isNewest = __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512vl");
#else
#define NEWEST
// The sixteen-lane functions are still compiled on such platforms, but the constant keeps them
// from being chosen.
constexpr bool isNewest = false;
#endif

using WideFloats = Vectors<16>::Floats;
using WideInts = Vectors<16>::Ints;
using SixteenBytes = std::uint8_t __attribute__((vector_size(16)));

// The limits must be applied while the numbers are still 32 bits wide: the last conversion keeps
// just the low byte, so an unlimited 256 would end as 0.
#define STORE_SIXTEEN(levels, to)                                           \
    {                                                                       \
        const WideInts lowest = WideInts{} + 1, highest = WideInts{} + 255; \
        WideInts whole = __builtin_convertvector(levels, WideInts);         \
        whole = whole > lowest ? whole : lowest;                            \
        whole = whole > highest ? highest : whole;                          \
        const auto codes16 = __builtin_convertvector(whole, SixteenBytes);  \
        STORE(codes16, to);                                                 \
    }
// The 0.5 for rounding is already in `start`. With a zero of 128, a gain of 50, a level of 1 and
// noise of 0.2, the sum is 128.5 + 50 + 0.2 = 178.7, which is cut to 178.
NEWEST void DigitiseWideRow(const float* levels, const float* noise, float start, float gain, std::uint8_t* codes) {
    for (int k = 0; k < rowLength; k += 16) {
        WideFloats level, random;
        LOAD(level, levels + k);
        LOAD(random, noise + k);
        level = start + gain * level + random;
        STORE_SIXTEEN(level, codes + k);
    }
}
NEWEST void DigitiseWideLevel(float start, const float* noise, std::uint8_t* codes) {
    for (int k = 0; k < rowLength; k += 16) {
        WideFloats level;
        LOAD(level, noise + k);
        level += start;
        STORE_SIXTEEN(level, codes + k);
    }
}

// The number of each lane, which times the step gives the phases of the first block. With eight
// lanes only the first half is loaded.
constexpr std::uint32_t places16[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};

// Vectors can't be arguments of functions that exist for several processors, so the loops spell everything out. First
// how much later than evenly the samples from number k on are.
#define LATER(places, k)                                                                               \
    ({                                                                                                 \
        Floats random;                                                                                 \
        LOAD(random, places.late->row + k);                                                            \
        (PhaseLanes) __builtin_convertvector((random + 1.0f) * places.late->half, Ints) * places.unit; \
    })
// Phases wrap at 2^32 as the period does. Read as a signed number, a phase is the way to the
// nearest peak, and clearing the float's sign bit makes it a distance from 0 to 2^31: three
// quarters of a period, 0xC0000000, reads as -2^30 and gives 2^30, a quarter. The chained ifs are
// always true and serve to declare names for the one block that follows the macro. LATER follows
// places.late, so `dithered` may be true only when that isn't null.
#define FOR_DISTANCES(places, distance)                                                          \
    using Floats = typename Vectors<lanes>::Floats;                                              \
    using Ints = typename Vectors<lanes>::Ints;                                                  \
    using PhaseLanes = typename Vectors<lanes>::PhaseLanes;                                      \
    PhaseLanes phase;                                                                            \
    LOAD(phase, places16);                                                                       \
    phase = places.first + phase * places.step;                                                  \
    for (int k = 0; k < rowLength; k += lanes, phase += places.step * lanes)                     \
        if (const PhaseLanes place = phase + (dithered ? LATER(places, k) : PhaseLanes{}); true) \
            if (const Floats signedWay = __builtin_convertvector((Ints)place, Floats); true)     \
                if (const Floats distance = (Floats)((Ints)signedWay & 0x7FFFFFFF); true)

template <int lanes, bool dithered>
[[gnu::always_inline]] inline void CosineLoop(const Phases& places, float offset, float amplitude, float* levels) {
    FOR_DISTANCES(places, distance) {
        // The distance becomes x from 0.5 at the peak to -0.5 half a period away, where the cosine
        // equals the sine of pi times x. That is odd in x, hence the polynomial in y times x. It
        // gives about 1.0001 at the peak and exactly 0 at a quarter period.
        const Floats x = 0.5f - distance * 0x1p-31f, y = x * x;
        const Floats cosine = x * (3.1412536f + y * (-5.1458336f + y * 2.3267264f));
        const Floats level = offset + amplitude * cosine;
        STORE(level, levels + k);
    }
}

template <int lanes, bool dithered>
[[gnu::always_inline]] inline void TrapezoidLoop(const Phases& places, float top, float slope, float low, float swing,
                                                 float* levels) {
    FOR_DISTANCES(places, distance) {
        const Floats none{}, all = none + 1.0f;
        // The slope is per phase unit, 2^32 of them to a period. With top 1.5 and slope 2^-30 the
        // peak gives 1.5, limited to 1, a quarter period away gives 0.5, and half a period away
        // gives -0.5, limited to 0: flat, ramp, flat.
        Floats part = top - slope * distance;
        part = part > none ? part : none;
        part = part < all ? part : all;
        const Floats level = low + swing * part;
        STORE(level, levels + k);
    }
}

// Whether samples come late is decided once for the row, so the loop without it never touches
// places.late.
WIDE void CosineNarrowRow(const Phases& places, float offset, float amplitude, float* levels) {
    places.late ? CosineLoop<lanes, true>(places, offset, amplitude, levels)
                : CosineLoop<lanes, false>(places, offset, amplitude, levels);
}
WIDE void TrapezoidNarrowRow(const Phases& places, float top, float slope, float low, float swing, float* levels) {
    places.late ? TrapezoidLoop<lanes, true>(places, top, slope, low, swing, levels)
                : TrapezoidLoop<lanes, false>(places, top, slope, low, swing, levels);
}
// Call this only when isNewest is true: other processors lack the instructions it is compiled to.
NEWEST void CosineWideRow(const Phases& places, float offset, float amplitude, float* levels) {
    places.late ? CosineLoop<16, true>(places, offset, amplitude, levels)
                : CosineLoop<16, false>(places, offset, amplitude, levels);
}
NEWEST void TrapezoidWideRow(const Phases& places, float top, float slope, float low, float swing, float* levels) {
    places.late ? TrapezoidLoop<16, true>(places, top, slope, low, swing, levels)
                : TrapezoidLoop<16, false>(places, top, slope, low, swing, levels);
}

}  // namespace

void CosineRow(const Phases& places, float offset, float amplitude, float* levels) {
    (isNewest ? CosineWideRow : CosineNarrowRow)(places, offset, amplitude, levels);
}

void TrapezoidRow(const Phases& places, float top, float slope, float low, float swing, float* levels) {
    (isNewest ? TrapezoidWideRow : TrapezoidNarrowRow)(places, top, slope, low, swing, levels);
}

// Each level is computed from k and not from its neighbour, so rounding errors don't add up along
// the row. The lateness is cut to whole units before it is scaled, and it goes through an int, so
// its count must fit one.
WIDE void LineRow(float start, float rise, float riseOfUnit, const Chances* late, float* levels) {
    for (int k = 0; k < rowLength; ++k) levels[k] = start + rise * static_cast<float>(k);
    if (!late) return;
    for (int k = 0; k < rowLength; ++k)
        levels[k] += riseOfUnit * static_cast<float>(static_cast<int>((late->row[k] + 1) * late->half));
}

WIDE void TableRow(const Phases& places, const float* table, int bits, float offset, float gain, float* levels) {
    // The top `bits` bits of the phase are the index: with 10 bits the shift is 22, and a quarter
    // period, 0x40000000, gives entry 256 of 1024. As the phase wraps at 2^32, the index can't
    // leave the table. A `bits` of 0 isn't allowed, since it would shift by the full 32.
    const int below = 32 - bits;
    std::uint32_t phase = places.first;
    if (!places.late)
        for (int k = 0; k < rowLength; ++k, phase += places.step) levels[k] = table[phase >> below];
    else
        for (int k = 0; k < rowLength; ++k, phase += places.step)
            levels[k] = table[(phase + static_cast<std::uint32_t>(places.late->Of(k)) * places.unit) >> below];
    // The look-ups go one by one; scaling is a pass of its own so that it can run on eight levels
    // at once.
    for (int k = 0; k < rowLength; k += lanes) {
        Floats level;
        LOAD(level, levels + k);
        level = offset + gain * level;
        STORE(level, levels + k);
    }
}

WIDE void ApproximateRow(const float* levels, const float* noises, float zero, float gain, float noise,
                         const float* weights, std::uint32_t* bits) {
    for (int k = 0; k < rowLength; k += lanes) {
        Floats rest, random;
        LOAD(rest, levels + k);
        LOAD(random, noises + k);
        rest = zero + gain * rest + noise * random;
        Ints code{};
        for (int bit = 11; bit >= 0; --bit) {
            const Floats weight = Floats{} + weights[bit];
            const Ints reached = rest >= weight;
            // A comparison yields all ones or all zeros in each lane, so it works as a mask: here
            // for the bit, below for the float pattern of the weight, which becomes either the
            // weight or 0. With weights of 4, 2 and 1 for the lowest bits, a rest of 5.3 sets bit
            // 2, leaves 1.3, skips bit 1, sets bit 0 and ends as code 5.
            code |= reached & 1 << bit;
            rest -= (Floats)((Ints)weight & reached);
        }
        STORE(code, bits + k);
    }
}

#if defined(__SSE2__)

void DigitiseRow(const float* levels, const float* noise, float zero, float gain, std::uint8_t* codes) {
    const float start = zero + 0.5f;
    if (isNewest) return DigitiseWideRow(levels, noise, start, gain, codes);
    // Four registers of four floats make the sixteen codes of one store.
    for (int k = 0; k < rowLength; k += 16) {
        __m128 four[4];
        for (int i = 0; i < 4; ++i)
            four[i] = _mm_set1_ps(start) + _mm_set1_ps(gain) * _mm_loadu_ps(levels + k + 4 * i) +
                      _mm_loadu_ps(noise + k + 4 * i);
        StoreSixteen(four, codes + k);
    }
}

void DigitiseLevel(float level, const float* noise, std::uint8_t* codes) {
    const float start = level + 0.5f;
    if (isNewest) return DigitiseWideLevel(start, noise, codes);
    for (int k = 0; k < rowLength; k += 16) {
        __m128 four[4];
        for (int i = 0; i < 4; ++i) four[i] = _mm_set1_ps(start) + _mm_loadu_ps(noise + k + 4 * i);
        StoreSixteen(four, codes + k);
    }
}

CodeRange ExtremeCodes(const std::uint8_t* codes, std::size_t count) {
    if (count < 16) return FewExtremes(codes, count);
    const auto load = [&](std::size_t i) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(codes + i)); };
    // The last load overlaps the one before; extremes don't mind.
    __m128i min = load(count - 16), max = min;
    // The last sixteen codes are already in min and max, so the loop stops short of them: for 40
    // codes it loads from 0 and 16, and the first load covered 24 to 39.
    for (std::size_t i = 0; i + 16 < count; i += 16) {
        const __m128i v = load(i);
        min = _mm_min_epu8(min, v);
        max = _mm_max_epu8(max, v);
    }
    // Minimum in the lower half, complement of the maximum in the upper one: both fold at once.
    const __m128i inverted = _mm_xor_si128(max, _mm_set1_epi8(-1));
    // Each half now holds eight candidates. The three shifts fold them to four, two and one within
    // their own half, the result landing in its lowest byte; what stands above that byte no longer
    // matters.
    __m128i both = _mm_min_epu8(_mm_unpacklo_epi64(min, inverted), _mm_unpackhi_epi64(min, inverted));
    both = _mm_min_epu8(both, _mm_srli_epi64(both, 32));
    both = _mm_min_epu8(both, _mm_srli_epi64(both, 16));
    both = _mm_min_epu8(both, _mm_srli_epi64(both, 8));
    // Word 4 begins the upper half, and complementing it again restores the maximum: 200 was kept
    // as 55 and comes back as 200.
    return {static_cast<std::uint8_t>(_mm_cvtsi128_si32(both)), static_cast<std::uint8_t>(~_mm_extract_epi16(both, 4))};
}

#else

// The limits are applied to the float, because converting one outside a byte's range is undefined.
void DigitiseRow(const float* levels, const float* noise, float zero, float gain, std::uint8_t* codes) {
    for (int k = 0; k < rowLength; ++k)
        codes[k] = static_cast<std::uint8_t>(std::clamp(zero + gain * levels[k] + noise[k] + 0.5f, 1.0f, 255.0f));
}

void DigitiseLevel(float level, const float* noise, std::uint8_t* codes) {
    for (int k = 0; k < rowLength; ++k)
        codes[k] = static_cast<std::uint8_t>(std::clamp(level + noise[k] + 0.5f, 1.0f, 255.0f));
}

CodeRange ExtremeCodes(const std::uint8_t* codes, std::size_t count) {
    return FewExtremes(codes, count);
}

#endif

// Doubles the reach with each step: after step s an entry covers 2s codes. For 5 3 9 1 and a run
// of 4, the lows are 3 3 1 1 after step 1 and 1 1 1 1 after step 2. The codes must not share
// memory with lows or highs, because the highs are still read from them after lows have been
// written.
WIDE void ExtremesOfRuns(const std::uint8_t* codes, std::size_t count, std::size_t run, std::uint8_t* lows,
                         std::uint8_t* highs) {
    // From the codes first, later in place: what lies ahead is still that of the step before.
    const std::uint8_t *low = codes, *high = codes;
    for (std::size_t step = 1; step < run; step *= 2, low = lows, high = highs) {
        // The number of entries with a partner `step` further on. Taking the smaller of step and
        // count keeps the unsigned difference from wrapping when the run is longer than the codes.
        const std::size_t pairs = count - std::min(step, count);
        std::size_t i = 0;
        for (; i + sizeof(Bytes) <= pairs; i += sizeof(Bytes)) {
            Bytes a, b, c, d;
            LOAD(a, low + i);
            LOAD(b, low + i + step);
            LOAD(c, high + i);
            LOAD(d, high + i + step);
            a = a < b ? a : b;
            c = c > d ? c : d;
            STORE(a, lows + i);
            STORE(c, highs + i);
        }
        for (; i < pairs; ++i) {
            lows[i] = std::min(low[i], low[i + step]);
            highs[i] = std::max(high[i], high[i + step]);
        }
        // Entries without a partner keep their own code. This is needed in the first step alone;
        // later ones work in place and find them already there.
        if (low != lows) std::memcpy(lows + pairs, codes + pairs, count - pairs);
        if (high != highs) std::memcpy(highs + pairs, codes + pairs, count - pairs);
    }
    // With a run of 1 the loop above did nothing, and each code is its own minimum and maximum.
    if (run > 1) return;
    std::memcpy(lows, codes, count);
    std::memcpy(highs, codes, count);
}

}  // namespace board

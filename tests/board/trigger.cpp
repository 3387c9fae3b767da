/*
 * Compares the trigger search with a brute-force search through the same inputs. Each Case
 * programs the trigger registers of a Rig and has a second function that looks for the event in
 * Sampled, which holds the comparator states every 10 ps. The main test feeds noise to two
 * channels and two pins, programs the registers, reads the trigger setup from them and then lets
 * both searches start from the same places; their answers may differ by one sample. Two further
 * tests use inputs whose trigger times can be worked out on paper: a rare narrow pulse, and line,
 * alternating and random triggers.
 */
#include "board/trigger_logic.h"

#include <doctest/doctest.h>

#include <cmath>
#include <functional>
#include <map>
#include <string>
#include <vector>

using namespace board;

namespace {

// A board whose channels have gain 1 and offset 0, so that comparator levels are volts at the connector.
struct Rig {
    Board board{Model{}};
    AnalogFrontEnd& frontEnd = board.Get<AnalogFrontEnd>();

    // The levels of 0.1 V and -0.1 V are what the cases start from; some move comparator 0 of
    // channel 1 in their own setup.
    Rig() {
        board.SetClockSpeed(0);
        for (int channel = 0; channel < 4; ++channel) {
            frontEnd.Write(channel, 0x41100);
            frontEnd.Write(channel, 0x41007 | 20 << 6);  // some hysteresis
            Level(channel, 0, 0.1);
            Level(channel, 1, -0.1);
        }
    }
    // For 0.1 V, fine comes to 455, which is one coarse step of 243 and a rest of 212, so coarse 6
    // and fine 212 are written. A higher voltage gives a smaller number.
    void Level(int channel, int comparator, double volts) {
        const int fine = static_cast<int>((0.28328 - 0.019 - volts) * 2770 + 0.5);  // below the coarse level 5
        const int coarse = 5 + fine / 243;                                          // 87.6 mV a step
        // Both comparators of a channel share one coarse register, so each write has to repeat the
        // other's value. That is why the values are remembered here.
        mCoarse[channel][comparator] = coarse;
        frontEnd.Write(channel, 0x41001 | mCoarse[channel][0] << 4 | mCoarse[channel][1] << 8);
        frontEnd.Write(channel, 0x41000 | (5 + comparator) | 8 | (fine % 243) << 4);
    }
    void Set(reg::Asic id, std::uint64_t value) { board.SetValue(Place{}, id, value); }

private:
    std::map<int, std::map<int, int>> mCoarse;
};

// The inputs as a sampling instrument would see them, every 10 ps.
struct Sampled {
    static constexpr Time step = 32;
    Time start;
    std::vector<std::vector<bool>> bits;  // by input bit

    Sampled(const TriggerSetup& setup, Time from, int count) : start(from), bits(triggerBits) {
        for (int bit = 0; bit < triggerBits; ++bit) {
            const Comparator& input = setup.inputs[bit];
            // An input skipped here keeps an empty vector, so a search must not ask for its bit.
            if (!input.signal || input.signal->Period() == 1) continue;
            // The samples say nothing about what came before them, so the state at the start has
            // to come from the comparator itself.
            bool state = input.StateAt(from);
            for (int i = 0; i < count; ++i) {
                const double level = input.signal->Level(from + i * step);
                // Between the two thresholds neither line applies and the state stays as it was,
                // which is the hysteresis.
                if (level >= input.rises) state = true;
                if (level <= input.falls) state = false;
                bits[bit].push_back(state);
            }
        }
    }
    bool operator()(int bit, int i) const { return bits[bit][i]; }
    // Looks at the sample before, so i must be at least 1. The change itself lies somewhere after
    // sample i - 1 and no later than sample i.
    bool Rises(int bit, int i) const { return !bits[bit][i - 1] && bits[bit][i]; }
    bool Falls(int bit, int i) const { return bits[bit][i - 1] && !bits[bit][i]; }
};

constexpr int high1 = ComparatorBit(0, 0), low1 = ComparatorBit(0, 1), high2 = ComparatorBit(1, 0);
constexpr std::uint32_t Mask(int bit) {
    return 1u << bit;
}
// Seconds to samples of 10 ps, rounded: 12 ns are 1200.
constexpr int Samples(double seconds) {
    return static_cast<int>(seconds * 1e11 + 0.5);
}

struct Case {
    std::string name;
    std::function<void(Rig&)> setUp;
    // The sample at which the first trigger from sample i on is seen, or -1; `zero` is told if it isn't the same one.
    std::function<int(const Sampled&, int i, int& zero)> search;
};

// These leave the low four bits of xtrig_qual_sel free, and cases that need a number there combine
// it with one of them.
constexpr int xC = 0x60, xTimed = 0x50, xSequence = 0x70, xSequenceTimed = 0x90;

// Programs one of the three patterns, numbered from 1. Bits in enable take part, and phase tells
// the state wanted of each. For channel comparators a set phase bit asks for high, but for the
// digital pins it asks for low, as the case with D3 and D4 shows.
void Pattern(Rig& rig, int number, std::uint32_t enable, std::uint32_t phase) {
    constexpr reg::Asic enables[] = {reg::pat1_enable, reg::pat2_enable, reg::pat3_enable};
    constexpr reg::Asic phases[] = {reg::pat1_phase, reg::pat2_phase, reg::pat3_phase};
    rig.Set(enables[number - 1], enable);
    rig.Set(phases[number - 1], phase);
}

// Timers as the driver programs them: the internal one below 25 ns, the other in steps of 5 ns above. What the way to
// them takes comes on top.
void Timer(Rig& rig, int number, double seconds, int input, bool outside) {
    // Reads the register back to keep the path bit of the other timer, since a case may program
    // both. Bit 11 is cleared and set anew each time, so the last call decides it.
    std::uint64_t paths = rig.board.Value(reg::triggerTimerMisc1) & ~(1u << 11);
    if (seconds < 25e-9) {
        // Whole periods of 300 MHz first, then the rest in steps of 40 ps. For 12 ns, 11.2 ns
        // remain after the fixed 0.8 ns: a count of 3 makes 10 ns and 30 fine steps make the other
        // 1.2 ns.
        const int count = static_cast<int>((seconds - 0.8e-9) * 300e6);
        rig.Set(reg::intTmrCnt1 + (number - 1), count);
        rig.Set(reg::intTmrFine1 + (number - 1), static_cast<int>((seconds - 0.8e-9 - count / 300e6) / 40e-12 + 0.5));
        paths |= number == 1 ? 1 << 7 : 1 << 8;
    } else {
        // For 30 ns this is one step of 5 ns above 25 ns, plus 2, so 3.
        rig.Set(reg::syncTmrCnt1 + (number - 1), static_cast<int>((seconds - 25e-9) / 5e-9 + 0.5) + 2);
        rig.Set(reg::syncTimeVal1 + (number - 1), 100);
        paths |= number == 1 ? 1 << 9 : 1 << 10;
    }
    rig.Set(reg::triggerTimerMisc1, paths | (outside ? 1 << 11 : 0));
    // Both timers share this register and each call overwrites it, so two calls in one case have
    // to name the same input.
    rig.Set(reg::triggerTimerMisc2, 0x6001 | input << 3);
}

// Calls the condition for one sample after another without a gap, and stops at the first hit.
// Several conditions below carry state from sample to sample and depend on that order.
template <class Condition>
int First(int i, int count, Condition condition) {
    for (; i < count; ++i)
        if (condition(i)) return i;
    return -1;
}

constexpr int count = 2'000'000;  // 20 us

// A pulse of an input that ends at i: its length in samples, 0 when none does.
int PulseEnding(const Sampled& s, int bit, bool positive, int i) {
    if (!(positive ? s.Falls(bit, i) : s.Rises(bit, i))) return 0;
    int length = 1;
    while (i - length > 0 && s(bit, i - length - 1) == positive) ++length;
    return i - length > 0 ? length : 0;
}

std::vector<Case> Cases() {
    // Pattern 1 asks for high1 to be low, so a rising edge is the moment at which it stops
    // holding.
    const auto edge = [](std::uint64_t c) {
        return [c](Rig& rig) {
            rig.Set(reg::resourceC, c);
            rig.Set(reg::xtrig_qual_sel, xC);
            Pattern(rig, 1, Mask(high1), 0);
            rig.Set(reg::edge2_pos, Mask(high1) | Mask(high2));
            // The lneg registers work the other way round: a cleared bit picks the falling edge of
            // that input, and all 25 bits set pick none.
            rig.Set(reg::edge2_lneg, 0x1FFFFFF & ~Mask(high1));
        };
    };
    // A limit of 0 means that there is none. Timer 1 measures the lower limit and timer 2 the
    // upper one. The upper one is programmed last because it carries the flag for pulses outside
    // the limits, which the earlier call would have cleared.
    const auto pulse = [](bool positive, double above, double below, bool outside) {
        return [=](Rig& rig) {
            Pattern(rig, 1, Mask(high1), positive ? Mask(high1) : 0);
            rig.Set(reg::resourceC, 0x0D);
            rig.Set(reg::xtrig_qual_sel, xTimed);
            if (above > 0) Timer(rig, 1, above, 0, false);
            if (below > 0) Timer(rig, 2, below, 0, above == 0 || outside);
        };
    };
    // Pattern 1 watches the lower comparator and pattern 2 the upper one, because a runt passes
    // one of them and not the other.
    const auto runts = [](int kinds, double longer) {
        return [=](Rig& rig) {
            Pattern(rig, 1, Mask(low1), Mask(low1));
            Pattern(rig, 2, Mask(high1), Mask(high1));
            rig.Set(reg::runtEnable, kinds);
            rig.Set(reg::xtrig_qual_sel, 13 | (longer > 0 ? xTimed : xC));
            if (longer > 0) Timer(rig, 1, longer - 0.1e-9, 8, false);
        };
    };
    // Left one level and came back without reaching the other.
    const auto findRunt = [](bool positive, double longer) {
        return [=](const Sampled& s, int i, int&) {
            return First(i, count, [&](int k) {
                const int length = PulseEnding(s, positive ? low1 : high1, positive, k);
                if (length == 0 || length < Samples(longer)) return false;
                // Runs from the sample after the pulse back to its first one, k - length, so that
                // touching the other level at either end counts too.
                for (int n = 0; n <= length; ++n)
                    if (s(positive ? high1 : low1, k - n) == positive) return false;
                return true;
            });
        };
    };

    return {
        {"rising edge", edge(0x0D),
         [](const Sampled& s, int i, int&) { return First(i, count, [&](int k) { return s.Rises(high1, k); }); }},
        {"any edge of one, rising edge of another", edge(0x3D),
         [](const Sampled& s, int i, int&) {
             return First(i, count, [&](int k) { return s.Rises(high1, k) || s.Falls(high1, k) || s.Rises(high2, k); });
         }},
        {"pattern of channels and pins entered",
         [](Rig& rig) {
             // Bits 3 and 4 are the pins themselves. The pattern holds when patterns 1 and 2 both
             // do, and the search looks for the sample at which that begins.
             Pattern(rig, 1, Mask(3) | Mask(4), Mask(4));  // D3 high, D4 low
             Pattern(rig, 2, Mask(high1) | Mask(high2), Mask(high1));
             rig.Set(reg::resourceC, 0x43);
             rig.Set(reg::xtrig_qual_sel, xC);
         },
         [](const Sampled& s, int i, int&) {
             const auto holds = [&](int k) { return s(high1, k) && !s(high2, k) && s(3, k) && !s(4, k); };
             return First(i, count, [&](int k) { return holds(k) && !holds(k - 1); });
         }},
        {"edge while a pattern holds",
         [](Rig& rig) {
             Pattern(rig, 1, Mask(high1), Mask(high1));
             // Pattern 2 wants high2 low, so entering it is the falling edge that the search looks
             // for.
             Pattern(rig, 2, Mask(high2), 0);
             rig.Set(reg::resourceC, 0x09);
             rig.Set(reg::resourceB, 0x19);
             rig.Set(reg::xtrig_qual_sel, 4);
         },
         [](const Sampled& s, int i, int&) {
             return First(i, count, [&](int k) { return s.Falls(high2, k) && s(high1, k); });
         }},
        {"positive pulse longer than 12 ns", pulse(true, 12e-9, 0, false),
         [](const Sampled& s, int i, int&) {
             return First(i, count, [&](int k) { return PulseEnding(s, high1, true, k) >= Samples(12e-9); });
         }},
        {"negative pulse shorter than 3 ns", pulse(false, 0, 3e-9, false),
         [](const Sampled& s, int i, int&) {
             return First(i, count, [&](int k) {
                 const int length = PulseEnding(s, high1, false, k);
                 return length > 0 && length <= Samples(3e-9);
             });
         }},
        {"pulse of 15 to 16 ns", pulse(true, 15e-9, 16e-9, false),
         [](const Sampled& s, int i, int&) {
             return First(i, count, [&](int k) {
                 const int length = PulseEnding(s, high1, true, k);
                 return length >= Samples(15e-9) && length <= Samples(16e-9);
             });
         }},
        {"pulse not of 2 to 40 ns", pulse(true, 2e-9, 40e-9, true),
         [](const Sampled& s, int i, int&) {
             return First(i, count, [&](int k) {
                 const int length = PulseEnding(s, high1, true, k);
                 return length > 0 && (length < Samples(2e-9) || length > Samples(40e-9));
             });
         }},
        {"high for 30 ns",
         [](Rig& rig) {
             // A lower threshold keeps the noise above it for longer, so that stretches of 30 ns
             // turn up.
             rig.Level(0, 0, -0.3);
             Pattern(rig, 1, Mask(high1), Mask(high1));
             rig.Set(reg::xtrig_qual_sel, 5 | xC);
             Timer(rig, 1, 30e-9, 0, false);
         },
         [](const Sampled& s, int i, int&) {
             int since = 0;
             return First(1, count, [&](int k) {
                 // Counts samples since the last rise. An input that is high from the start stays
                 // at 0 until it has risen once. Comparing with == fires once a stretch, at the
                 // moment the time is up and not at its end.
                 since = s.Rises(high1, k) ? 1 : s(high1, k) && since > 0 ? since + 1 : 0;
                 return k >= i && since == Samples(30e-9);
             });
         }},
        {"positive runt", runts(1, 0), findRunt(true, 0)},
        {"negative runt longer than 8 ns", runts(2, 8e-9), findRunt(false, 8e-9)},
        {"rise from low to high in more than 1.5 ns",
         [](Rig& rig) {
             Pattern(rig, 1, Mask(high1), Mask(high1));
             Pattern(rig, 2, Mask(low1), Mask(low1));
             rig.Set(reg::resourceA, 0x19);
             rig.Set(reg::resourceC, 0x09);
             rig.Set(reg::sequenceTrig_cntrl1, 0x00C0);
             rig.Set(reg::sequenceTrig_cntrl2, 1);
             rig.Set(reg::xtrig_qual_sel, xSequenceTimed);
             Timer(rig, 1, 1.5e-9, 1, false);
         },
         [](const Sampled& s, int i, int&) {
             int left = -1;
             // Starts at sample 1 instead of i, because the lower level may have been passed
             // before the search begins. Just the upper crossing has to lie at i or later.
             return First(1, count, [&](int k) {
                 if (s.Rises(low1, k)) left = k;
                 if (!s.Rises(high1, k)) return false;
                 const int since = left < 0 ? -1 : k - left;
                 // One crossing of the lower level serves for one of the upper. Without this, a
                 // signal that dips below the upper level and returns would be measured from the
                 // old start.
                 left = -1;
                 return k >= i && since >= Samples(1.5e-9);
             });
         }},
        {"data moves within 3 ns before and 2 ns after the clock",
         [](Rig& rig) {
             Pattern(rig, 1, Mask(high2), Mask(high2));  // rising clock
             rig.Set(reg::edge1_pos, Mask(high1));
             rig.Set(reg::edge1_lneg, 0x1FFFFFF & ~Mask(high1));
             rig.Set(reg::xtrig_qual_sel, 15 | xTimed);
             rig.Set(reg::longDelay, 20);  // 6 ns less 4
             Timer(rig, 2, 5e-9 - 2e-9, 3, true);
         },
         [](const Sampled& s, int i, int& zero) {
             return First(i, count, [&](int k) {
                 // The decision falls when the 2 ns after the clock are over, so k runs that far
                 // behind the clock. With a clock at sample 1000, k is 1200, data is looked for
                 // from 700 to 1200, and the trigger is reported at 1600.
                 const int clock = k - Samples(2e-9);
                 if (clock < 1 || !s.Rises(high2, clock)) return false;
                 zero = clock + Samples(6e-9);  // what is told
                 for (int n = k - Samples(5e-9); n <= k; ++n)
                     if (n > 0 && (s.Rises(high1, n) || s.Falls(high1, n))) return true;
                 return false;
             });
         }},
        {"third edge after 60 ns of silence",
         [](Rig& rig) {
             rig.Level(0, 0, 0.55);  // seldom reached
             Pattern(rig, 1, Mask(high1), 0);
             rig.Set(reg::edge1_pos, Mask(high1));
             rig.Set(reg::edge1_lneg, 0x1FFFFFF & ~Mask(high1));
             rig.Set(reg::resourceC, 0x0D);
             rig.Set(reg::sequenceTrig_cntrl1, 0xC05B);
             rig.Set(reg::sequenceTrig_cntrl2, 1 | 2 << 1);
             rig.Set(reg::xtrig_qual_sel, xSequence);
             Timer(rig, 1, 60e-9, 3, false);
         },
         [](const Sampled& s, int i, int&) {
             // edges is -1 until a long enough silence has ended, and counts rising edges from
             // then on. If the edge that ends the silence rises, it is the first of the three; if
             // it falls, the count starts with the next rise.
             int last = -1, edges = -1;
             return First(1, count, [&](int k) {
                 const bool rises = s.Rises(high1, k);
                 if (!rises && !s.Falls(high1, k)) return false;
                 if (k >= i && last >= 0 && k - last >= Samples(62.5e-9)) edges = 0;  // it may have begun before
                 last = k;
                 return rises && edges >= 0 && ++edges == 3;
             });
         }},
        {"edge, 50 ns, then the sixth edge of another",
         [](Rig& rig) {
             Pattern(rig, 1, Mask(high1), 0);
             rig.Set(reg::resourceA, 0x0D);
             rig.Set(reg::edge2_lneg, 0x1FFFFFF & ~Mask(high2));
             rig.Set(reg::resourceC, 0x39);
             rig.Set(reg::sequenceTrig_cntrl1, 0xC210);
             rig.Set(reg::sequenceTrig_cntrl2, 1 | 3 << 1);
             rig.Set(reg::sequenceTrig_data, 2);
             rig.Set(reg::xtrig_qual_sel, xSequenceTimed);
             Timer(rig, 1, 50e-9, 2, false);
         },
         [](const Sampled& s, int i, int&) {
             // The first rise of high1 is kept and later ones don't restart the time. Falls of
             // high2 count once 50.9 ns have passed, a little more than the timer is set to.
             int found = -1, edges = 0;
             return First(i, count, [&](int k) {
                 if (found >= 0 && s.Falls(high2, k) && k - found >= Samples(50.9e-9) && ++edges == 6) return true;
                 if (found < 0 && s.Rises(high1, k)) found = k;
                 return false;
             });
         }},
        {"pattern, then an edge, but not after another edge",
         [](Rig& rig) {
             Pattern(rig, 1, Mask(high1) | Mask(high2), Mask(high1) | Mask(high2));
             rig.Set(reg::edge2_pos, Mask(low1));
             // For a pin the polarity is reversed here as well, so the register for rising edges
             // picks D3's falling one.
             rig.Set(reg::edge1_pos, Mask(3));  // D3 falls
             rig.Set(reg::resourceA, 0x09);
             rig.Set(reg::resourceC, 0x39);
             rig.Set(reg::resourceB, 0x29);
             rig.Set(reg::sequenceTrig_cntrl1, 0x4710);
             rig.Set(reg::sequenceTrig_cntrl2, 1);
             rig.Set(reg::xtrig_qual_sel, xSequence);
         },
         [](const Sampled& s, int i, int&) {
             bool found = false;
             const auto both = [&](int k) { return s(high1, k) && s(high2, k); };
             return First(i, count, [&](int k) {
                 // The order decides ties within one sample: an edge counts just for a pattern
                 // entered earlier, and a fall of D3 cancels even a pattern entered in that same
                 // sample.
                 if (found && s.Rises(low1, k)) return true;
                 if (both(k) && !both(k - 1)) found = true;
                 if (s.Falls(3, k)) found = false;
                 return false;
             });
         }},
    };
}

}  // namespace

TEST_CASE("the trigger fires where a search in the sampled inputs says") {
    for (const Case& c : Cases()) {
        CAPTURE(c.name);
        Rig rig;
        REQUIRE(rig.board.Run("input ch1 noise vpp=2 seed=3") == "ok");
        REQUIRE(rig.board.Run("input ch2 noise vpp=2 seed=4") == "ok");
        REQUIRE(rig.board.Run("input d3 noise vpp=2 offset=0 seed=5") == "ok");
        REQUIRE(rig.board.Run("input d4 noise vpp=2 offset=0 seed=6") == "ok");
        // All bits set switch off the falling edges of every input. This has to come before setUp,
        // which clears the bits its case needs.
        for (const reg::Asic idle : {reg::edge1_lneg, reg::edge2_lneg}) rig.Set(idle, 0x1FFFFFF);
        c.setUp(rig);
        // Read after setUp, as the setup is taken from the registers.
        const TriggerSetup setup =
            ReadTriggerSetup(rig.board, rig.frontEnd, rig.board.Get<PatchPanel>(), rig.board.Get<SerialDecoders>());
        const Time start = 7 * second;
        const Sampled sampled(setup, start, count);
        TriggerSearch search(setup);
        int found = 0;
        for (int i = 300'000; i < 1'500'000; i += 170'000) {  // sample 0 lies in the past of all searches
            int zero = -1;
            const int seen = c.search(sampled, i, zero);
            // Begins just after sample i - 1, the earliest time at which a change can first show
            // at sample i. Starting at sample i itself would miss the edge that the sampled search
            // finds there.
            search.Start(start + i * Sampled::step - Sampled::step + 1);
            Time trigger = never;
            // Next may return never before it has got to the end, so it is asked again until
            // Reached() says that the whole stretch is done.
            while ((trigger = search.Next(start + (count - 1) * Sampled::step)) == never &&
                   search.Reached() < start + (count - 1) * Sampled::step) {
            }
            if (seen < 0) {
                CHECK(trigger == never);
                continue;
            }
            ++found;
            REQUIRE(trigger != never);
            const double samples = static_cast<double>(trigger - start) / Sampled::step;
            // zero is set by cases that report another time than the one at which the event is
            // recognised; for the rest the sample found is the trigger.
            CHECK(std::abs(samples - (zero < 0 ? seen : zero)) <= 1);
        }
        // At least three of the eight starts must find something, or the case would prove little
        // by agreeing on nothing.
        CHECK(found >= 3);
    }
}

TEST_CASE("a pulse far shorter than any sample interval is found within seconds of signal") {
    Rig rig;
    // A frequency of 0.4 Hz is a period of 2.5 s, and a phase of -36 degrees delays the pulse by a
    // tenth of it, which gives the 0.25 s expected below.
    REQUIRE(rig.board.Run("input ch1 pulse freq=0.4 width=2e-9 vpp=1 phase=-36") == "ok");
    Pattern(rig, 1, Mask(high1), 0);
    rig.Set(reg::resourceC, 0x0D);
    rig.Set(reg::xtrig_qual_sel, xC);
    TriggerSearch search(
        ReadTriggerSetup(rig.board, rig.frontEnd, rig.board.Get<PatchPanel>(), rig.board.Get<SerialDecoders>()));
    search.Start(0);
    CHECK(Seconds(search.Next(3 * second)) == doctest::Approx(0.25).epsilon(1e-8));
}

TEST_CASE("line, alternating and random triggers") {
    Rig rig;
    REQUIRE(rig.board.Run("input ch1 sine freq=1e6 vpp=1") == "ok");
    // Builds a new search each time, so that it sees the registers as they are now. The result
    // counts from the start of the search and not from time 0.
    const auto search = [&](Time from, bool alternate) {
        TriggerSearch search(
            ReadTriggerSetup(rig.board, rig.frontEnd, rig.board.Get<PatchPanel>(), rig.board.Get<SerialDecoders>()),
            alternate);
        search.Start(from);
        return Seconds(search.Next(from + second) - from);
    };
    rig.board.SetValue(reg::fpga::line_trigger_mode, 2);
    rig.Set(reg::xtrig_qual_sel, 6 | xC);
    rig.Set(reg::trigMisc, 1);
    // The expected times fit a line period of 20 ms: from 5 ms on, the next rising slope is at 20
    // ms and the next falling one at 10 ms.
    CHECK(search(5 * millisecond, false) == doctest::Approx(0.015));
    rig.Set(reg::trigMisc, 1 | 8);  // the falling slope
    CHECK(search(5 * millisecond, false) == doctest::Approx(0.005));

    rig.Set(reg::xtrig_qual_sel, xC);
    rig.Set(reg::resourceC, 0x0D);
    // With the phase bit set the pattern ends when the input falls, so a plain search gives the
    // falling edge and an alternating one the rising edge.
    Pattern(rig, 1, Mask(high1), Mask(high1));
    rig.Set(reg::pat1_control, 1 << 5);
    const double falls = search(0, false), rises = search(0, true);
    // The sine has an amplitude of 0.5 V and the level is 0.1 V, so it gets there at asin(0.2),
    // about 32 ns into the period. It falls through the same level as long before the half period,
    // which makes the two times add up to 0.5 us.
    CHECK(rises == doctest::Approx(std::asin(0.2) / (2 * 3.14159265) * 1e-6).epsilon(0.05));
    CHECK(falls + rises == doctest::Approx(0.5e-6).epsilon(0.01));

    // A random trigger takes the first edge after each beat.
    rig.Set(reg::xtrig_qual_sel, 0xE0);
    rig.Set(reg::trigMisc, 1);
    rig.board.SetValue(reg::fpga::line_trigger_mode, 5);
    rig.board.SetValue(reg::fpga::varFreq_trig, 125);
    // The sine has an edge every microsecond, so a wait of over 100 us shows that the search holds
    // out for the beat. The pattern and resourceC are still those set above.
    CHECK(search(10 * microsecond, false) > 100e-6);
}

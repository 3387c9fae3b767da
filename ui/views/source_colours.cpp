/*
 * Gives a signal source its palette index by its kind; analog channels, functions and references
 * also differ by their number within the kind, while the other kinds have one colour each.
 */
#include "ui/views/source_colours.h"

#include "hardware/screen/palettes.h"

namespace orvista {

std::uint8_t GetChanLabelStyle(eChanId source) {
    constexpr std::uint8_t external = 22, bus = 24, digital = 26, secondFunction = 34, serialBus = 120;
    // Answered first, so that `none` isn't taken for a source of some kind.
    if (source == eChanId::none) return colour::none;
    const int index = IndexInKind(source);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return colour::channel[index];
        case eSourceKind::function:
            return index == 0 ? colour::math : secondFunction;
        case eSourceKind::reference:
            return static_cast<std::uint8_t>(colour::reference + index);
        case eSourceKind::digitalBit:
            return digital;
        case eSourceKind::serialBus:
            return serialBus;
        case eSourceKind::digitalBus:
            return bus;
        case eSourceKind::triggerInput:
            return external;
    }
    return colour::none;
}

}  // namespace orvista

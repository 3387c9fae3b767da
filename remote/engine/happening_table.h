#pragma once

#include <cstdint>

#include "runtime/hooks/happenings.h"

namespace orvista {

// The status registers. All but the first report to a bit of another one, in the end to the status byte.
enum class eRegister : std::uint8_t {
    statusByte,
    trigger,  // :TER?
    user,
    message,
    available,
    standardEvent,  // *ESR?
    operation,      // :OPERegister
    armed,          // :AER?
    power,          // :PWRRegister
    operationBit8,
    maskTest,  // :MTERegister
    operationBit10,
    overload,  // :OVLRegister
    hardware,  // :HWERegister
    count
};

// Where a register reports to, and the masks that it starts with.
struct tShrRegisterDesc {
    eRegister parent;
    int bitInParent;
    std::uint16_t positiveFilter;  // condition bits that raise their event bit when they come
    std::uint16_t negativeFilter;  // ... when they go
    std::uint16_t enable;
};

// What the client reads of an error: its SCPI number and text.
struct tHappeningError {
    Happening code;
    std::int16_t number;
    const char* text;
    bool takesNote;  // the offending input may follow the text
};

// What a happening does to the status registers.
struct tHappeningBit {
    enum class eEffect : std::uint8_t { event, setCondition, clearCondition };

    Happening code;
    eEffect effect;
    int bit;
    eRegister target;
};

const tShrRegisterDesc& DescriptionOf(eRegister which);
// Null for happenings that aren't errors.
const tHappeningError* ErrorOf(Happening code);
// Null for happenings that change no register.
const tHappeningBit* BitOf(Happening code);
// True when the whole rest of a message is dropped after this error.
bool IsCommandError(Happening code);

}  // namespace orvista

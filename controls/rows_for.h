// What one room knows of each value of an enumeration: how it decodes a protocol, what it says of a trigger. The files
// that know it register their rows, and nothing lists them:
//
//     struct tBusQueries { const char* queries; };                                  // a type of its own
//     const cRowsFor<eSerialDecodeMode, tBusQueries> can({{eSerialDecodeMode::can, {":SBUS1:CAN:SOUR?;"}}});
//
//     if (const tBusQueries* found = cRowsFor<eSerialDecodeMode, tBusQueries>::Find(mode)) ...
#pragma once

#include <initializer_list>
#include <map>
#include <stdexcept>
#include <string>
#include <utility>

namespace orvista {

template <class E, class Row>
class cRowsFor {
public:
    /// Two rows for one value end the start of the instrument.
    cRowsFor(std::initializer_list<std::pair<E, Row>> rows) {
        for (const auto& row : rows)
            if (!Rows().insert(row).second)
                throw std::logic_error("two rows for value " + std::to_string(int(row.first)) + " of an enumeration");
    }

    /// The row of a value; nullptr when nobody has registered one.
    static const Row* Find(E value) {
        const auto found = Rows().find(value);
        return found == Rows().end() ? nullptr : &found->second;
    }

private:
    static std::map<E, Row>& Rows() {
        static std::map<E, Row> rows;
        return rows;
    }
};

}  // namespace orvista

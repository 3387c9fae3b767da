// What one room knows of each value of an enumeration: how it decodes a protocol, what it says of a trigger. The files
// that know it register their rows, and nothing lists them:
//
//     struct tTriggerQueries { const char* queries; };                       // a type of its own
//     const cRowsFor<eTrigMode, tTriggerQueries> edge({{eTrigMode::edge, {":TRIG:EDGE:SOUR?;"}}});
//
//     if (const tTriggerQueries* found = cRowsFor<eTrigMode, tTriggerQueries>::Find(mode)) ...
#pragma once

#include <initializer_list>
#include <map>
#include <stdexcept>
#include <string>

namespace orvista {

template <class E, class Row>
class cRowsFor {
public:
    struct tEntry {
        E value;
        Row row;
    };
    // Two rows for one value end the start of the instrument.
    cRowsFor(std::initializer_list<tEntry> entries) {
        for (const tEntry& entry : entries)
            if (!Rows().emplace(entry.value, entry.row).second)
                throw std::logic_error("two rows for value " + std::to_string(int(entry.value)) + " of an enumeration");
    }

    // The row of a value; nullptr when nobody has registered one.
    static const Row* Find(E value) {
        const auto found = Rows().find(value);
        return found == Rows().end() ? nullptr : &found->second;
    }
    static const std::map<E, Row>& All() { return Rows(); }

private:
    static std::map<E, Row>& Rows() {
        static std::map<E, Row> rows;
        return rows;
    }
};

}  // namespace orvista

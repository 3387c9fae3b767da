// A connection's registers and errors as bytes. Each record has its type, the length of its content, and the content;
// numbers have their least significant byte first.

#include <cstdint>
#include <string>

#include "remote/engine/remote_transport.h"
#include "remote/engine/status_module.h"

namespace orvista {
namespace {

// The values go into the state as two-byte numbers, so a new type has to go at the end: one put in
// between would change what the types behind it mean.
enum class eRecord { start = 1, aRegister, end, errorCount, error, statusByte };

// isOurs() wants exactly this number.
constexpr std::uint32_t configurationVersion = 312;
// Written is 1000, and read is whatever lies from 1000 to 1999.
constexpr std::uint32_t format = 1000, nextFormat = 2000;
constexpr int registerCount = static_cast<int>(eRegister::count);
// The lengths count the closing zero of the literal: "ShrStart" has 8 letters and goes out as 9
// bytes.
constexpr std::string_view terminator("", 1), startName("ShrStart", 9), endName("ShrEnd", 7);

class cRecordWriter {
public:
    cRecordWriter& word(int value) { return bytes(value, 2); }
    cRecordWriter& number(std::int64_t value) { return bytes(value, 4); }
    cRecordWriter& text(std::string_view value) {
        mContent += value;
        return *this;
    }
    const std::string& content() const { return mContent; }
    // The type takes two bytes and the length four, and the length doesn't count these six. A
    // register's six words are 12 bytes of content and 18 in the state.
    void appendTo(std::string& state, eRecord type) const {
        cRecordWriter head;
        head.word(static_cast<int>(type)).number(std::ssize(mContent));
        state += head.mContent + mContent;
    }

private:
    cRecordWriter& bytes(std::int64_t value, int count) {
        // The lowest byte goes first: 312 is 0x138 and becomes 38 01 00 00 as a number. What
        // doesn't fit into count bytes is cut off, and a negative value keeps its two's
        // complement, so -1 as a word is FF FF.
        for (; count > 0; --count, value >>= 8) mContent += static_cast<char>(value);
        return *this;
    }

    std::string mContent;
};

// Whoever reads more than there is gets 0 or nothing, and the reader is no longer whole.
class cRecordReader {
public:
    explicit cRecordReader(std::string_view bytes) : mLeft(bytes) {}

    int word() { return static_cast<int>(bytes(2)); }
    std::uint32_t number() { return bytes(4); }
    std::string_view text(std::size_t size) {
        // Once a read has failed, all later ones fail too, even small ones that would fit. So a
        // caller may read several fields and ask isWhole() once at the end.
        mIsWhole = mIsWhole && size <= mLeft.size();
        if (!mIsWhole) return {};
        const std::string_view taken = mLeft.substr(0, size);
        mLeft.remove_prefix(size);
        return taken;
    }
    bool isWhole() const { return mIsWhole; }

private:
    std::uint32_t bytes(std::size_t count) {
        std::uint32_t value = 0;
        int shift = 0;
        for (const char c : text(count)) {
            // Without the cast to unsigned char a byte from 0x80 on could be negative and would
            // set all the higher bits as well.
            value |= std::uint32_t{static_cast<unsigned char>(c)} << shift;
            shift += 8;
        }
        return value;
    }

    std::string_view mLeft;
    bool mIsWhole = true;
};

std::string describeModule() {
    // content() refers into the temporary writer; returning by value copies it before the writer
    // is gone. SaveState() and isOurs() both use this text, so a change of a size or a register
    // number here makes states written before it unreadable.
    return cRecordWriter()
        .word(registerCount)
        .word(cStatusModule::queueDepth)
        .number(cStatusModule::maxNoteLength)
        .number(cStatusModule::noteRoom + 1)
        .word(static_cast<int>(eRegister::statusByte))
        .word(static_cast<int>(eRegister::standardEvent))
        .text(startName)
        .content();
}

// Whether a module like this one has written it, with these parts.
bool isOurs(cRecordReader& start, unsigned parts) {
    // Each number() moves the reader on, and || keeps the order: first the saved parts, then the
    // configuration version. A state may hold more than is wanted, but not less: saved with 7 it
    // serves a wish for 2, saved with 1 it doesn't serve 3.
    if ((start.number() & parts) != parts || start.number() != configurationVersion) return false;
    const std::uint32_t version = start.number();
    const std::string description = describeModule();
    return version >= format && version < nextFormat && start.text(description.size()) == description;
}

}  // namespace

std::optional<std::string> cStatusModule::SaveState(unsigned parts) const {
    // Held to the end, so that registers and errors belong to the same moment.
    const std::lock_guard lock(mLock);
    // Nothing comes back only when the status byte is wanted and no connection's status byte is
    // set.
    if (parts & statusBytePart && !mStatusByte) return {};
    std::string state;
    cRecordWriter()
        .number(parts)
        .number(configurationVersion)
        .number(format)
        .text(describeModule())
        .appendTo(state, eRecord::start);
    for (int i = 0; parts & registersPart && i < registerCount; ++i) {
        const tRegister& saved = mRegisters[i];
        cRecordWriter()
            .word(i)
            .word(saved.positiveFilter)
            .word(saved.negativeFilter)
            .word(saved.condition)
            .word(saved.event)
            .word(saved.enable)
            .appendTo(state, eRecord::aRegister);
    }
    // The count has to stand before the errors: readState() starts with a count of 0 and refuses
    // an error beyond it.
    if (parts & errorsPart) {
        cRecordWriter().word(mCount).appendTo(state, eRecord::errorCount);
        for (int i = 0; i < mCount; ++i) {
            // The queue is a ring, and the errors go out from the oldest on. With a depth of 10,
            // say, and the oldest in place 8, four errors come from places 8, 9, 0 and 1.
            const tErrorQueueEntry& entry = mQueue[(mOldest + i) % queueDepth];
            cRecordWriter error;
            error.number(i).number(entry.error->number).word(static_cast<int>(entry.code));
            error.word(static_cast<int>(entry.noteState));
            // Only a kept note has a length and a text, and the length counts the closing zero.
            // For the other states the record ends here, and the reader decides by the same state.
            if (entry.noteState == eNote::kept)
                error.number(entry.noteLength + 1).text(entry.noteText()).text(terminator);
            error.appendTo(state, eRecord::error);
        }
    }
    if (parts & statusBytePart) {
        // The filters and the condition come from the module's register, but the value and the
        // enable mask from the connection's status byte.
        const tRegister& saved = at(eRegister::statusByte);
        cRecordWriter()
            .word(static_cast<int>(eRegister::statusByte))
            .word(saved.positiveFilter)
            .word(saved.negativeFilter)
            .word(saved.condition)
            .word(mStatusByte->read())
            .word(mStatusByte->enable())
            .appendTo(state, eRecord::statusByte);
    }
    cRecordWriter().text(endName).appendTo(state, eRecord::end);
    return state;
}

bool cStatusModule::RestoreState(std::string_view state, unsigned parts) {
    bool isRestored = false, isNowEmpty = false;
    {
        const std::lock_guard lock(mLock);
        const bool hadErrors = mCount > 0;
        // readState() fills the registers and the queue directly and counts the errors from 0, so
        // both have to be cleared first. What was there before is lost even if the state turns out
        // to be unusable.
        emptyQueue();
        resetRegisters();
        isRestored = readState(state, parts);
        // A state can fail in the middle, when some of it is already taken over. The second
        // clearing leaves nothing of it.
        if (!isRestored) {
            emptyQueue();
            resetRegisters();
        }
        for (int i = registerCount - 1; i > 0; --i) updateSummary(eRegister(i));
        // The error bit follows from the queue as it is now, not from the condition that was
        // saved. This is also done after a failure.
        setCondition(eRegister::statusByte, errorAvailableBit, mCount > 0);
        // Only the change from some errors to none is reported: not if the queue was empty before,
        // and not if the state brought errors of its own.
        isNowEmpty = hadErrors && mCount == 0;
    }
    // Called when the lock has been released, so that the receiver doesn't run under it.
    if (isNowEmpty && mNotify) mNotify(0, "");
    return isRestored;
}

// The caller holds the lock and has cleared the module. The only way to true is an end record, so
// a state that was cut off between two records fails too.
bool cStatusModule::readState(std::string_view state, unsigned parts) {
    cRecordReader records(state);
    int errorCount = 0;
    for (bool isFirst = true;; isFirst = false) {
        const auto type = static_cast<eRecord>(records.word());
        // Each record gets its own reader. Its fields can't reach into the next record, and
        // content that nobody reads is passed over, as with types or parts that aren't wanted
        // here.
        cRecordReader record(records.text(records.number()));
        // A start record has to be the first one and may not come again.
        if (!records.isWhole() || isFirst != (type == eRecord::start)) return false;
        if (type == eRecord::start) {
            if (!isOurs(record, parts)) return false;
        } else if (type == eRecord::end) {
            // As many errors must have come as were announced. When errors aren't wanted, both
            // counts are 0.
            return record.text(endName.size()) == endName && mCount == errorCount;
        } else if (type == eRecord::aRegister && parts & registersPart) {
            const int index = record.word();
            // word() gives 0 to 65535 and never a negative number, so the upper bound is enough.
            if (index >= registerCount) return false;
            const auto mask = [&record] { return static_cast<std::uint16_t>(record.word()); };
            tRegister& restored = mRegisters[index];
            // The order is that of SaveState(). If the record is too short the rest become 0, and
            // the check after the branches then refuses the state.
            restored.positiveFilter = mask();
            restored.negativeFilter = mask();
            restored.condition = mask();
            restored.event = mask();
            restored.enable = mask();
        } else if (type == eRecord::errorCount && parts & errorsPart) {
            errorCount = record.word();
            if (errorCount > queueDepth) return false;
        } else if (type == eRecord::error && parts & errorsPart) {
            const std::uint32_t position = record.number();
            // number() is unsigned, and the cast brings back the sign: FFFFFEA2 becomes -350. The
            // code needs the same from 16 bits.
            const int number = static_cast<std::int32_t>(record.number());
            const auto code = static_cast<Happening>(static_cast<std::int16_t>(record.word()));
            const auto noteState = static_cast<eNote>(record.word());
            std::string_view note;
            if (noteState == eNote::kept) {
                note = record.text(record.number());
                // The only zero must be the last byte: "abc" has size 4 and its zero at 3. An
                // empty note has to be refused first, because for it find() gives npos, which
                // equals size() - 1, and remove_suffix() would then go wrong.
                if (note.empty() || note.size() > maxNoteLength + 1 || note.find('\0') != note.size() - 1) return false;
                note.remove_suffix(1);
            }
            // The overflow entry is known by its number, all others are looked up by code. Number
            // and code must then fit together, and the positions must run 0, 1, 2 without a gap.
            const tHappeningError* const error = number == queueOverflow.number ? &queueOverflow : errorOf(code);
            if (!error || error->number != number || mCount == errorCount || position != std::uint32_t(mCount))
                return false;
            tErrorQueueEntry& entry = mQueue[(mOldest + mCount++) % queueDepth];
            entry.error = error;
            entry.code = code;
            keepNote(entry, note);
            // The note is empty here for a note without room too, so keepNote() can't know this
            // state from the text.
            if (noteState == eNote::noRoom) entry.noteState = eNote::noRoom;
        }
        if (!record.isWhole()) return false;
    }
}

}  // namespace orvista

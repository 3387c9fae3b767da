#pragma once

// What one arming brings when it is more than one record: segments, or waveforms that are only compared or drawn before
// the software gets one of them. The next one is armed at the very instant at which the last one has ended, so none is
// missed between two looks at the board.

#include <memory>

namespace board {

struct FinishedRecord;
using RecordPtr = std::shared_ptr<const FinishedRecord>;

class Series {
public:
    virtual ~Series() = default;

    virtual bool Begins() = 0;                         // asked when the software arms: it is this one's turn
    virtual bool GoesOn(const RecordPtr& record) = 0;  // takes a complete record; true: another one follows

    // Either all records stay: each is waited for by its own trigger's status, and a stop drops the one in progress. Or
    // the software gets only the last complete one: at a stop, when nothing goes on, or when enough time has passed.
    virtual bool KeepsAll() const = 0;
    virtual bool IsOver() const { return false; }  // asked at each look, once there is a complete record

    // In place of the last one.
    virtual RecordPtr Chosen() const { return nullptr; }

    // One that the picture shows together with the last one.
    virtual RecordPtr AlsoDrawn() const { return nullptr; }
};

}  // namespace board

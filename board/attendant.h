#pragma once

// The thread that serves the board's socket and carries out what devices have booked for later.

#include <map>
#include <mutex>
#include <string>
#include <thread>

#include "board/board.h"

namespace board {

class Attendant {
public:
    // The lock guards the board. Throws CommandError when the socket can't be opened.
    Attendant(Board& board, std::mutex& lock, const std::string& root);
    ~Attendant();
    void Wake();  // something was booked, or the clock runs otherwise

private:
    void Serve();
    int MillisecondsToNext();
    void Accept();
    bool Answer(int client);  // false when the client has gone

    Board& mBoard;
    std::mutex& mLock;
    std::string mPath;
    int mListener = -1;
    int mWake = -1;
    bool mStop = false;
    std::map<int, std::string> mClients;  // with the line that each has begun
    std::thread mThread;
};

}  // namespace board

#pragma once

// What a calibration did and found, line by line: in the debug output, and in \Secure\cal\callog.txt while the log is
// open.

namespace orvista {

class cCalLog {
public:
    void Open();  // begins the file anew
    void Close();
    [[gnu::format(printf, 2, 3)]] void Line(const char* format, ...);
    [[gnu::format(printf, 2, 3)]] void Text(const char* format, ...);  // without an end of line
};

cCalLog& CalLog();

}  // namespace orvista

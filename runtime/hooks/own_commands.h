#pragma once

// Commands that the instrument sends to itself, in the words of its remote programs.

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace orvista {

class cStrDrv {
public:
    virtual ~cStrDrv() = default;

    // Runs the commands. False with the last of their errors.
    virtual bool ParseStr(std::string_view command, std::string* answer = nullptr) = 0;
    // Runs queries and makes the commands of their answers that would set the same again: ":TIM:RANG 1.0E-03".
    virtual bool Query(std::string_view queries, std::string& commands) = 0;
    // Of the last call; 0 and "No Error" when all went well.
    virtual int GetErrorNumber() const = 0;
    virtual const std::string& GetErrorText() const = 0;
};

namespace hooks {

// There are four of them; who comes too late gets one that answers "Device specific error" to everything. Who holds the
// action lock already opens it with takesLock = false. Null when remote control isn't built in.
extern std::function<std::unique_ptr<cStrDrv>(bool takesLock)> openStringDriver;

}  // namespace hooks

}  // namespace orvista

#pragma once

#include <memory>

#include "remote/transport/connection_parser.h"
#include "remote/transport/places.h"
#include "runtime/hooks/own_commands.h"

namespace orvista {

// The places for commands of the instrument's own. They are there as long as somebody uses one, also when the remote
// side has stopped already.
class cStringDriverPlaces {
public:
    static constexpr std::size_t count = 4;

    // The first places in the reporter are theirs.
    cStringDriverPlaces(const cCommandTree& language, std::shared_ptr<cTeeReporter> everybody);

    cJpStrdrvParser* Claim();  // null when all are taken
    void Release(cJpStrdrvParser& parser);
    void SetTrace(bool on);

private:
    const std::shared_ptr<cTeeReporter> mEverybody;
    cPlaces<std::unique_ptr<cJpStrdrvParser>, count> mParsers;
};

// Holds one of the places. Without places it answers an error to everything.
class cStrDrvRem : public cStrDrv {
public:
    cStrDrvRem(std::shared_ptr<cStringDriverPlaces> places, bool takesLock);
    ~cStrDrvRem() override;

    bool ParseStr(std::string_view command, std::string* answer = nullptr) override;
    bool Query(std::string_view queries, std::string& commands) override;
    int GetErrorNumber() const override { return mError.number; }
    const std::string& GetErrorText() const override { return mError.text; }

private:
    bool Fail(Happening code);

    const std::shared_ptr<cStringDriverPlaces> mPlaces;
    const bool mTakesLock;
    cJpStrdrvParser* const mParser;
    cJpStrdrvParser::tError mError;
};

}  // namespace orvista

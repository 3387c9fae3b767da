#include "storage/file_error_messages.h"

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"

namespace orvista {
namespace {

int MessageOf(eFileError error) {
    constexpr int otherError = 342;
    switch (error) {
        case eFileError::notFound:
            return 314;
        case eFileError::badFile:
            return 304;
        case eFileError::readOnly:
            return 331;
        case eFileError::outOfMemory:
            return 353;
        case eFileError::endOfFile:
            return 312;
        case eFileError::storage:
            return 315;
        case eFileError::noMedium:
            return 327;
        case eFileError::readFailed:
            return 309;
        case eFileError::writeFailed:
            return 310;
        case eFileError::illegalOperation:
            return 302;
        case eFileError::aborted:
            return 360;
        case eFileError::noImage:
            return 361;
        case eFileError::noData:
            return 356;
        case eFileError::recordTooShort:
            return 305;
        case eFileError::none:
            break;
    }
    return otherError;
}

}  // namespace

bool ReportFileError() {
    const eFileError error = LastFileError();
    if (error != eFileError::none) hooks::showMessage({.number = MessageOf(error)});
    return error != eFileError::none;
}

}  // namespace orvista

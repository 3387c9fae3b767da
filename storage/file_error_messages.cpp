/*
 * Translates the thread's last file error into a message for the user, and keeps one substitute
 * message for each thread. An operation leaves the substitute with TellInstead, and
 * TakeOtherMessage fetches it. ReportFileError looks only at the error and leaves the substitute
 * alone, so a caller that wants it has to ask for it.
 */
#include "storage/file_error_messages.h"

#include <utility>

#include "runtime/file_system.h"

namespace orvista {
namespace {

eMessage MessageOf(eFileError error) {
    // Without a default case a compiler can warn when a new error has no message here.
    switch (error) {
        case eFileError::notFound:
            return eMessage::fileNotFound;
        case eFileError::badFile:
            return eMessage::fileDamaged;
        case eFileError::readOnly:
            return eMessage::storageProtected;
        case eFileError::outOfMemory:
            return eMessage::outOfMemory2;
        case eFileError::endOfFile:
            return eMessage::unexpectedEndOfFile;
        case eFileError::storage:
            return eMessage::storageFails;
        case eFileError::noMedium:
            return eMessage::noStorageDevice;
        case eFileError::readFailed:
            return eMessage::readError;
        case eFileError::writeFailed:
            return eMessage::writeError;
        case eFileError::illegalOperation:
            return eMessage::notAllowed;
        case eFileError::aborted:
            return eMessage::canceled;
        case eFileError::noImage:
            return eMessage::printerNotReady;
        case eFileError::noData:
            return eMessage::noData;
        case eFileError::recordTooShort:
            return eMessage::recordTooShort;
        case eFileError::tooLarge:
            return eMessage::fileTooLarge;
        case eFileError::columnMissing:
            return eMessage::columnMissing;
        case eFileError::columnEmpty:
            return eMessage::columnEmpty;
        case eFileError::none:
            break;
    }
    return eMessage::fileError;
}

thread_local std::optional<tMessage> otherMessage;

}  // namespace

void TellInstead(const tMessage& message) {
    otherMessage = message;
}
std::optional<tMessage> TakeOtherMessage() {
    // Taking it also empties it, so a message can't turn up again with a later operation.
    return std::exchange(otherMessage, std::nullopt);
}

bool ReportFileError() {
    // Read once, before the message is shown, so the result still fits if showing it changes the
    // thread's error.
    const eFileError error = LastFileError();
    if (error != eFileError::none) hooks::showMessage({MessageOf(error)});
    return error != eFileError::none;
}

}  // namespace orvista

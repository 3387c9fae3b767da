/*
 * Chooses the driver that turns a print request into a file, by the request's driver id, and
 * implements the one for pictures. createPrintDvr hands back null for an id that isn't in its
 * list, so its callers must check the result. The three text ids share the CSV driver and differ
 * only in the separator. The picture driver copies the screen in Prepare and encodes that copy in
 * Write, so Prepare must have succeeded first.
 */
#include "storage/file_drivers.h"

#include <algorithm>

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "storage/screen_image.h"

namespace orvista {
namespace {

class cPrintDvrImage : public cPrintDvr {
public:
    explicit cPrintDvrImage(const tPrintRequest& request)
        : mChoice{.format = request.driver == ePrintDriverId::png       ? eImageFormat::png
                            : request.driver == ePrintDriverId::bitmap8 ? eImageFormat::bitmap8
                                                                        : eImageFormat::bitmap24,
                  .palette = request.palette,
                  .onWhite = request.invertGrat} {}

    bool Prepare() override {
        // The old message goes before the capture, or it could end up in the new picture.
        hooks::clearMessage(MessageType::line, eMessage::fileSaved);  // which the picture before this one has left
        if (CaptureScreen(mBitmap, mChoice)) return true;
        SetLastFileError(eFileError::noImage);
        return false;
    }
    bool Write(cPrintIo& port) override {
        // The chain stops at the first failure, so nothing is encoded for a port that doesn't
        // open.
        return port.Open() && port.Write(EncodeImage(mBitmap, mChoice.format)) && ContinueJob(1);
    }

private:
    const tImageChoice mChoice;
    cBitmap mBitmap;
};

}  // namespace

std::unique_ptr<cPrintDvr> createImageDriver(const tPrintRequest& request) {
    return std::make_unique<cPrintDvrImage>(request);
}

std::unique_ptr<cPrintDvr> createPrintDvr(const tPrintRequest& request) {
    switch (request.driver) {
        case ePrintDriverId::bitmap8:
        case ePrintDriverId::bitmap24:
        case ePrintDriverId::png:
            return createImageDriver(request);
        case ePrintDriverId::csv:
            return createCsvDriver(request, ',');
        case ePrintDriverId::txt:
            return createCsvDriver(request, '\t');
        case ePrintDriverId::prn:
            return createCsvDriver(request, ' ');
        case ePrintDriverId::asciiXy:
            return createAsciiXyDriver(request);
        case ePrintDriverId::binary:
            return createBinaryDriver(request);
        default:
            return nullptr;
    }
}

}  // namespace orvista

// The screen as a picture file.

#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "storage/file_format.h"
#include "storage/screen_image.h"

namespace orvista {
namespace {

// Takes its format from the row that made it, through MakeWriter, and not from the request's
// driver id. Prepare must come before Write, which encodes the bitmap captured there.
class cPrintDvrImage : public cPrintDvr {
public:
    cPrintDvrImage(const tPrintRequest& request, eImageFormat format)
        : mChoice{.format = format,
                  .palette = request.palette,
                  .onWhite = request.invertGrat,
                  .mayWait = request.mayWait} {}

    bool Prepare() override {
        // Must precede the capture, or the old message could be in the picture.
        hooks::clearMessage(MessageType::line, eMessage::fileSaved);  // which the picture before this one has left
        if (CaptureScreen(mBitmap, mChoice)) return true;
        SetLastFileError(eFileError::noImage);
        return false;
    }
    bool Write(cPrintIo& port) override {
        // The job goes on only after the port has opened and taken the whole picture.
        return port.Open() && port.Write(EncodeImage(mBitmap, mChoice.format)) && ContinueJob(1);
    }

private:
    const tImageChoice mChoice;
    cBitmap mBitmap;
};

constexpr tFileFormat Image(eSaveFormatId id, std::string_view extension, tWriterFactory createWriter) {
    return {.id = id, .kind = eFileKind::image, .extension = extension, .createWriter = createWriter};
}

// Both bitmap formats have the extension bmp, so it doesn't tell them apart. The rows for tif and
// gif have no writer: FormatsOfKind still lists them by their extension, but SavedFormats leaves
// them out.
const cFileFormat formats[]{
    cFileFormat(Image(eSaveFormatId::bitmap8, "bmp", MakeWriter<cPrintDvrImage, eImageFormat::bitmap8>)),
    cFileFormat(Image(eSaveFormatId::bitmap24, "bmp", MakeWriter<cPrintDvrImage, eImageFormat::bitmap24>)),
    cFileFormat(Image(eSaveFormatId::png, "png", MakeWriter<cPrintDvrImage, eImageFormat::png>)),
    // Older programs ask for them.
    cFileFormat(Image(eSaveFormatId::tif, "tif", nullptr)),
    cFileFormat(Image(eSaveFormatId::gif, "gif", nullptr)),
};

}  // namespace
}  // namespace orvista

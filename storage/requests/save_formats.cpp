#include "storage/requests/save_formats.h"

#include <algorithm>
#include <iterator>

namespace orvista {
namespace {

struct tRow {
    eSaveFormatId format;
    std::string_view extension;
    ePrintDriverId driver = ePrintDriverId::none;
};

constexpr tRow rows[] = {
    {eSaveFormatId::setup, "scp"},
    {eSaveFormatId::mask, "msk"},
    {eSaveFormatId::arbitrary, "csv", ePrintDriverId::arbitrary},
    {eSaveFormatId::tif, "tif", ePrintDriverId::tif},
    {eSaveFormatId::gif, "gif", ePrintDriverId::gif},
    {eSaveFormatId::bitmap8, "bmp", ePrintDriverId::bitmap8},
    {eSaveFormatId::bitmap24, "bmp", ePrintDriverId::bitmap24},
    {eSaveFormatId::png, "png", ePrintDriverId::png},
    {eSaveFormatId::csv, "csv", ePrintDriverId::csv},
    {eSaveFormatId::lister, "csv", ePrintDriverId::lister},
    {eSaveFormatId::txt, "txt", ePrintDriverId::txt},
    {eSaveFormatId::prn, "", ePrintDriverId::prn},
    {eSaveFormatId::asciiXy, "csv", ePrintDriverId::asciiXy},
    {eSaveFormatId::reference, "h5"},
    {eSaveFormatId::multiChannel, "h5"},
    {eSaveFormatId::kiv, "kiv", ePrintDriverId::kiv},
    {eSaveFormatId::binary, "bin", ePrintDriverId::binary},
    {eSaveFormatId::powerHarmonics, "csv", ePrintDriverId::powerHarmonics},
};

const tRow& RowOf(eSaveFormatId format) {
    constexpr static tRow unknown{eSaveFormatId::setup, ""};
    const auto* const row = std::ranges::find(rows, format, &tRow::format);
    return row == std::end(rows) ? unknown : *row;
}

}  // namespace

std::string_view saveFormatExtension(eSaveFormatId format) {
    return RowOf(format).extension;
}

ePrintDriverId saveFormatToDriverId(eSaveFormatId format) {
    return RowOf(format).driver;
}

}  // namespace orvista

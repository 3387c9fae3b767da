// What the instrument writes to files and printers. Who writes a format has a row for it: storage/file_format.h.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/files.h"

namespace orvista {

// clang-format off
enum class eSaveFormatId { setup, mask, arbitrary, tif, gif, bitmap8, bitmap24, png, csv, lister, txt, prn, asciiXy,
    // Counted from setup as 0, reference is 13 and powerHarmonics 17. A format put in earlier
    // shifts the numbers of those after it.
    reference, multiChannel, kiv, binary, powerHarmonics };
// The rows have an order of their own: tif stands second but has the value 3, so a value is no
// index into this table. Nor does the file ending tell the format, as arbitrary and powerHarmonics
// both show *.csv.
inline constexpr tEnumEntry saveFormatValues[] = {
    {eSaveFormatId::setup, text::setupFile, "setup"},
    {eSaveFormatId::tif, text::tifImage, "tif", "TIFF", nullptr, "TIF"},
    {eSaveFormatId::gif, text::gifImage, "gif", nullptr, nullptr, "GIF"},
    {eSaveFormatId::bitmap8, text::bitmap8Image, "bmp8", "BMP8bit", nullptr, "BMP 8"},
    {eSaveFormatId::bitmap24, text::bitmap24Image, "bmp24", "BMP24bit", nullptr, "BMP 24"},
    {eSaveFormatId::png, text::pngImage, "png", nullptr, nullptr, "PNG"},
    {eSaveFormatId::prn, text::prnData, "prn", nullptr, nullptr, "PRN"},
    {eSaveFormatId::txt, text::textData, "txt", nullptr, nullptr, "TXT"},
    {eSaveFormatId::csv, text::csvData, "csv", nullptr, nullptr, "CSV"},
    {eSaveFormatId::asciiXy, text::asciiXyData, "asciiXy", "ASCiixy", nullptr, "ASCII XY"},
    {eSaveFormatId::reference, text::referenceFile, "ref"},
    {eSaveFormatId::multiChannel, "Multi Channel Waveform data (*.h5)", "multi"},
    {eSaveFormatId::kiv, text::kivData, "kiv", nullptr, nullptr, "Kiv"},
    {eSaveFormatId::binary, text::binaryData, "bin", "BINary", nullptr, "BIN"},
    {eSaveFormatId::lister, text::listerData, "lister"},
    {eSaveFormatId::mask, text::maskFile, "mask"},
    {eSaveFormatId::arbitrary, "Arbitrary Waveform data (*.csv)", "arb"},
    {eSaveFormatId::powerHarmonics, "Power Harmonics data (*.csv)", "pwrHarm"},
};
constexpr tEnumTable Values(eSaveFormatId) {
    return saveFormatValues;
}

// What is recalled.
enum class eRecallType { setup, arbitrary, mask, reference };
// The words are those of the same four formats in saveFormatValues, but the numbers differ: mask
// is 2 here and 1 in eSaveFormatId, where 2 is arbitrary. A cast between the two enums would mix
// them up.
inline constexpr tEnumEntry recallTypeValues[] = {
    {eRecallType::setup, text::setupFile, "setup"},
    {eRecallType::mask, text::maskFile, "mask"},
    {eRecallType::reference, text::referenceFile, "ref"},
    {eRecallType::arbitrary, "ARB (*.csv)", "arb"},
};
constexpr tEnumTable Values(eRecallType) {
    return recallTypeValues;
}

// The numbers run from 13 to 16, so a zero-initialized value is no printer and has no row in the
// table. The index of a row is its number less 13.
enum class ePrintDriverId { usbPrinter0 = 13, usbPrinter1, networkPrinter0, networkPrinter1 };
inline constexpr tEnumEntry printDriverValues[] = {
    {ePrintDriverId::usbPrinter0, "USB Printer 0", "usbPrt0", "PRINter0"},
    {ePrintDriverId::usbPrinter1, "USB Printer 1", "usbPrt1", "PRINter1"},
    {ePrintDriverId::networkPrinter0, "Network Printer 0", "netPrt0"},
    {ePrintDriverId::networkPrinter1, "Network Printer 1", "netPrt1"},
};
constexpr tEnumTable Values(ePrintDriverId) {
    return printDriverValues;
}

// Which buses a kiv file is made for.
enum class eKivFormatId { standard, can, i2c, lin, uart, spi2, spi3, spi4 };
// Neither numbers nor words agree with eSerialDecodeMode: can is 1 here and 3 there, and uart goes
// by the word rs232 here but by uart there.
inline constexpr tEnumEntry kivFormatValues[] = {
    {eKivFormatId::standard, "Default", "default"},
    {eKivFormatId::can, "CAN", "can"},
    {eKivFormatId::i2c, "I2C", "i2c"},
    {eKivFormatId::lin, "LIN", "lin"},
    {eKivFormatId::uart, "UART/RS232", "rs232"},
    {eKivFormatId::spi2, "SPI2 (2 Wire Serial)", "spi2"},
    {eKivFormatId::spi3, "SPI3 (3 Wire Serial)", "spi3"},
    {eKivFormatId::spi4, "SPI4 (4 Wire Serial)", "spi4"},
};
constexpr tEnumTable Values(eKivFormatId) {
    return kivFormatValues;
}

// Which segments of a segmented acquisition are saved.
enum class eSaveSegment { current, all };
// The inner braces make one menu text of two strings. Without them "segment" would be taken for
// the next field of the row.
inline constexpr tEnumEntry saveSegmentValues[] = {
    {eSaveSegment::current, {"Current", "segment"}, "current"},
    {eSaveSegment::all, "All", "all"},
};
constexpr tEnumTable Values(eSaveSegment) {
    return saveSegmentValues;
}
// clang-format on

}  // namespace orvista

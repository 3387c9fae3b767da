/*
 * Examines the catalogue in the current language in four ways: a full check, a check of fields
 * only, one message on the screen, or all on paper. RunMessageTest picks the way. Both checks go
 * through FindMessageFault, which stops at the first bad message; the user hears only pass or
 * fail, while the number and text go to the debug output.
 */
#include "ui/messages/message_test.h"

#include <algorithm>
#include <charconv>

#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "settings/system/message_controls.h"
#include "settings/system/system_controls.h"
#include "storage/printing/page.h"
#include "storage/printing/printers.h"
#include "storage/spooler.h"
#include "ui/messages/message_catalogue.h"
#include "ui/messages/text_layout.h"
#include "ui/views/layout.h"

namespace orvista {
namespace {

// A binary search, so the rows must ascend by id.
bool Exists(eMessage message) {
    return std::ranges::binary_search(AllMessages(), message, {}, &tMessageRow::id);
}

// "{1}" is filled when the message comes, "{M380}" names another one.
bool HasSoundFields(std::string_view text) {
    for (std::size_t open = text.find('{'); open != text.npos; open = text.find('{', open + 1)) {
        const std::size_t close = text.find('}', open);
        if (close == text.npos) return false;
        std::string_view field = text.substr(open + 1, close - open - 1);
        const bool isMessage = field.starts_with('M');
        if (isMessage) field.remove_prefix(1);
        int number = 0;
        const auto [end, error] = std::from_chars(field.data(), field.data() + field.size(), number);
        // The whole field must be a number: "{1a}" leaves `end` short, "{}" gives an error, "{0}"
        // is below 1.
        if (error != std::errc() || end != field.data() + field.size() || number < 1) return false;
        if (isMessage && !Exists(eMessage{number})) return false;
    }
    return true;
}

// Whether the largest place for messages shows it whole.
bool FitsScreen(const std::string& text) {
    // Both sides together: twice the 12 and 6 of message_box.cpp. If those change, these must
    // follow, or the test measures another place than the box offers.
    constexpr int marginX = 24, marginY = 12;
    const auto lines = LayOutText(text, layout::messagePanel.Width() - marginX);
    return !lines.empty() && WidthOfLines(lines) <= layout::messagePanel.Width() - marginX &&
           static_cast<int>(lines.size()) * textLineHeight <= layout::messagePanel.Height() - marginY;
}

std::string NumberAndText(eMessage message, const std::string& text) {
    return std::to_string(static_cast<int>(message)) + ": " + text;
}

// All messages with their numbers, to be read on paper.
class cCatalogueDriver final : public cPrintDvr {
public:
    explicit cCatalogueDriver(const tPrintRequest&) {}
    bool Prepare() override {
        // Not expanded, so the paper shows fields such as {1} and {M380} as they stand. Write
        // depends on this text, so Prepare has to run first.
        for (const tMessageRow& row : AllMessages()) mText += NumberAndText(row.id, GetLocalText(row.id)) + "\n";
        return true;
    }
    bool Write(cPrintIo& port) override {
        if (!port.Open()) return false;
        cPage page(port.PageKind(), false);
        const bool isPrinted = page.PrintText(mText);
        const std::string document = page.Finish();
        // The page is finished even after a failed PrintText, but then nothing is sent.
        return isPrinted && !document.empty() && port.Write(document);
    }

private:
    std::string mText;
};

void Tell(const char* outcome) {
    hooks::showMessage({.texts = {outcome}});
}

void PrintCatalogue() {
    const ePrintDriverId printer = ctrl::printDriver;
    if (!IsPrinterConnected(printer)) return Tell("Invalid print configuration.");
    const eJobResult result = StartPrintJob(
        {.request = {.createWriter = MakeWriter<cCatalogueDriver>},
         .port = MakePrinterPort(printer),
         .messages = {.working = eMessage::printing, .done = eMessage::printed, .failed = eMessage::printFailed}});
    if (result == eJobResult::busy) Tell("Print resources are busy.");
    if (result == eJobResult::failed) Tell("Print error.");
}

void ShowChosenMessage() {
    const eMessage message{ctrl::selectMsgMeaning.Get()};
    // GetLocalText would answer a number without a row with the text of noHelp, so gaps have to be
    // caught before.
    if (!Exists(message)) return Tell("Invalid test selection.");
    hooks::showMessage({.id = message, .type = MessageType::panel});
}

void TestCatalogue(bool numbersOnly) {
    const std::string fault = FindMessageFault(numbersOnly);
    if (!fault.empty()) DebugPrintf("Message test: %s\n", fault.c_str());
    Tell(fault.empty() ? "Message test passed." : "Message test failed.");
}

}  // namespace

std::string FindMessageFault(bool numbersOnly) {
    for (const tMessageRow& row : AllMessages()) {
        const std::string text = GetLocalText(row.id);
        // Fields are tested before expansion, which silently drops those it can't fill. The fit is
        // tested after it, without any texts, so {1} takes no room here.
        if (!HasSoundFields(text) || (!numbersOnly && !FitsScreen(ExpandMessage({.id = row.id}))))
            return NumberAndText(row.id, text);
    }
    return {};
}

void RunMessageTest(eTestMsgType kind) {
    switch (kind) {
        case eTestMsgType::automatic:
            return TestCatalogue(false);
        case eTestMsgType::numbersOnly:
            return TestCatalogue(true);
        case eTestMsgType::manual:
            return ShowChosenMessage();
        case eTestMsgType::print:
            return PrintCatalogue();
    }
    // Reached only by a value outside the four kinds.
    Tell("Invalid test selection.");
}

}  // namespace orvista

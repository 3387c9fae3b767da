// What somebody at the panel reads most often. All else appears in English.

#include "ui/text/messages/message_catalogue.h"

namespace orvista {
namespace {

// The numbers rise without a repeat, which shows at once where a new entry belongs. A mark such as
// {1} is where a text gets put in, so a translation has to keep it but may move it: 388 begins
// with it, 291 has it inside. A number stands for an occasion, not for a wording: 314 and 334 read
// the same and are still two entries.
constexpr tMessageText messages[] = {
    {6, "Diese Taste ist ohne Funktion."},
    {7, "Bereit."},
    {9, "Für Hilfe eine Taste gedrückt halten."},
    {283, "Kein Signal gefunden."},
    {291, "Überlast an Kanal {1}.\nDer Eingang steht jetzt auf 1 MOhm."},
    {293, "Wert begrenzt."},
    {294, "Wert außerhalb des Bereichs."},
    {295, "Mit diesen Einstellungen nicht möglich."},
    {302, "Nicht erlaubt."},
    {309, "Lesefehler."},
    {310, "Schreibfehler."},
    {313, "Die Datei gibt es schon."},
    {314, "Datei nicht gefunden."},
    {319, "Ungültiger Dateiname."},
    {327, "Kein Speichermedium."},
    {331, "Das Medium ist schreibgeschützt."},
    {334, "Datei nicht gefunden."},
    {335, "Taste hier ohne Funktion."},
    {348, "Taste hier ohne Funktion."},
    {352, "Die Bedienung ist gesperrt."},
    {355, "Dazu gibt es keine Hilfe."},
    {360, "Abgebrochen."},
    {367, "Gespeichert."},
    {373, "Gespeichert."},
    {375, "Grundeinstellungen geladen."},
    {378, "Taste ohne Funktion."},
    {379, "Bitte warten."},
    {381, "Bitte warten."},
    {384, "Der Drehknopf ändert den Wert."},
    {388, "{1} wird geladen."},
    {389, "{1} wird gespeichert."},
    {392, "{1} löschen?"},
    {433, "Der Tastkopf an Kanal {1} wird nicht unterstützt."},
    {434, "Der Tastkopf wird nicht unterstützt."},
    {455, "Warten auf den Referenztakt."},
    {511, "{1} überschreiben?"},
    {895, "Werkseinstellungen laden?"},
    {896, "Alle Daten endgültig löschen?"},
    {1396, "Fertig."},
    {1498, "Protokolldatei überschreiben?"},
};

// Numbered apart from the messages: 313 is a file message above, but the label Year in the clock
// menu. An entry put into the wrong table would therefore take the place of an unrelated text.
constexpr tMessageText menuTexts[] = {
    {345, "Abbruch"},  {488, "Aus"},       {2602, "Ein"},           {2603, "Nein"},        {2604, "Ja"},
    {2605, "<Keine>"}, {3212, "Flanke"},   {3600, "Steigend"},      {3601, "Fallend"},     {3602, "Abwechselnd"},
    {3603, "Beide"},   {3604, "Positiv"},  {3605, "Negativ"},       {3612, "Flanke"},      {3614, "Pulsbreite"},
    {3615, "Muster"},  {3640, "Beliebig"}, {7104, "Keine Flanken"}, {7107, "Kein Signal"}, {7602, "Mittelwert"},
    {7817, "Endlos"},  {7818, "Variabel"},
};

// Both tables have static storage, so they stay valid however long the entry refers to them.
const cLanguageEntry language({.language = Lang::german, .messages = messages, .menuTexts = menuTexts});

}  // namespace
}  // namespace orvista

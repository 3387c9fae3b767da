// What a held key or softkey tells in German.

#include "controls/enumerations/aux_out_sel.h"
#include "controls/enumerations/dvm_modes.h"
#include "controls/enumerations/navigate_mode.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_choices.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/search/search_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/messages/help_texts.h"

namespace orvista {
namespace {

using namespace ctrl;

// Supplies the German help shown for a held key or softkey, as a constant table that the object at
// the end registers under Lang::german. The first member of each row converts implicitly to a
// tHelpKey: a key becomes its number, a control's address the setting pointer, and an enumerator
// its value together with the address of its enum's table. That address keeps eCoupling::dc and
// eDvmModes::dc apart even if their numbers agree. A choice's key does not record which control
// offers it, so its text must suit each place that uses the enum. A control or choice without a
// row here falls back to English.
constexpr tHelpText texts[] = {
    // Keys and knobs
    {HK_CH1MODE, "Kanal 1\nZeigt den Kanal und sein Menü. Noch einmal drücken schaltet ihn aus."},
    {HK_CH2MODE, "Kanal 2\nZeigt den Kanal und sein Menü. Noch einmal drücken schaltet ihn aus."},
    {HK_CH3MODE, "Kanal 3\nZeigt den Kanal und sein Menü. Noch einmal drücken schaltet ihn aus."},
    {HK_CH4MODE, "Kanal 4\nZeigt den Kanal und sein Menü. Noch einmal drücken schaltet ihn aus."},
    {HK_DIGMODE, "Digital\nZeigt die Digitalkanäle: ihre Schwellen, ihre Ordnung und die Busse."},
    {HK_LABEL, "Label\nSchaltet die Namen neben den Kurven ein oder aus."},
    {HK_AUTOSCALE,
     "Auto Scale\nFindet die Kanäle, die ein Signal haben, und stellt Skalen und Trigger so ein, dass es zu sehen ist. "
     "Rückgängig bringt die vorigen Einstellungen zurück."},
    {HK_SAVE_RECALL, "Save/Recall\nSpeichert Einstellungen, Bilder und Kurven in Dateien und lädt sie wieder."},
    {HK_MATH, "Math\nBerechnet eine Kurve aus anderen: Summen, Produkte, Spektren, Filter."},
    {HK_PRINT, "Print\nDruckt den Bildschirm."},
    {HK_UTILITY, "Utility\nBedienung, Uhr, Sprache, Selbsttest und was die Taste Quick Action tut."},
    {HK_CURSORS,
     "Cursors\nLinien, um Zeiten und Pegel von Hand zu messen. Den Cursorknopf drehen bewegt eine, ihn drücken geht "
     "zur nächsten."},
    {HK_MEASURE, "Meas\nMisst Frequenz, Amplitude und mehr. Quelle und Art wählen, dann Neue Messung drücken."},
    {HK_TRIGGER,
     "Trigger\nWählt das Ereignis, bei dem eine Kurve erfasst wird: eine Flanke, ein Puls, ein Muster, eine "
     "Videozeile."},
    {HK_FORCE_TRIG, "Force Trigger\nErfasst sofort, ohne auf das Ereignis des Triggers zu warten."},
    {HK_ACQUIRE, "Acquire\nWie abgetastet wird: normal, Spitzenwert, Mittelung, hochauflösend."},
    {HK_DISPLAY, "Display\nNachleuchten, Raster und Helligkeit."},
    {HK_RUN_STOP,
     "Run/Stop\nStartet die Erfassung und hält sie an. Auch eine angehaltene Kurve lässt sich vergrößern, verschieben "
     "und messen."},
    {HK_MODE_CPLG,
     "Mode/Coupling\nAuto erfasst auch ohne Trigger, Normal nur mit ihm. Kopplung, Rauschunterdrückung und Sperrzeit "
     "beruhigen einen Trigger, der nicht stabil ist."},
    {HK_SINGLE, "Single\nWartet auf einen Trigger, erfasst ihn und hält an."},
    {HK_HORIZONTAL, "Horiz\nZeitmodus, XY und Rollen, Zoom, und wo auf dem Schirm der Trigger liegt."},
    {HK_SEARCH, "Search\nMarkiert Ereignisse in der erfassten Kurve."},
    {HK_ZOOM,
     "Zoom\nZeigt einen Ausschnitt der Kurve vergrößert unter dem Ganzen. Skalen- und Positionsknopf wirken dann auf "
     "ihn."},
    {HK_NAVIGATE, "Navigate\nGeht mit den Tasten darunter durch die Zeit, gefundene Ereignisse oder Segmente."},
    {HK_NAV_LEFT, "Zurück durch die Zeit, gefundene Ereignisse oder Segmente."},
    {HK_NAV_STOP, "Hält die Bewegung durch die Kurve an."},
    {HK_NAV_RIGHT, "Vorwärts durch die Zeit, gefundene Ereignisse oder Segmente."},
    {HK_DFLT_SETUP, "Default Setup\nBringt eine bekannte Einstellung zurück. Rückgängig nimmt das zurück."},
    {HK_WFM_INTENSITY, "Intensity\nDen Knopf drücken und dann drehen macht die Kurven heller oder dunkler."},
    {HK_QUICK_ACTION, "Quick Action\nTut sofort, was im Menü System gewählt ist."},
    {HK_WAVEGEN, "Wave Gen\nStellt das Signal ein, das das Gerät selbst ausgibt."},
    {HK_ANALYZE, "Analyze\nTriggerpegel, Schwellen der Messungen und Videosignale."},
    {HK_SERIAL_DECODE, "Serial\nLiest, was auf einem seriellen Bus gesendet wird, und zeigt es unter den Kurven."},
    {HK_REF_WFM, "Ref\nBehält eine Kurve auf dem Schirm, um andere mit ihr zu vergleichen."},
    {HK_HELP, "Help\nEine Taste gedrückt halten zeigt, was sie tut."},
    {HK_CLEAR_DISP, "Clear Display\nVergisst, was bisher erfasst und gemessen wurde."},
    {HK_MENU_OFF, "Back\nZurück zum vorigen Menü und dann zu keinem."},
    {PK_ENTRY, "Entry\nDrehen ändert den Wert neben dem leuchtenden Pfeil. Drücken wählt aus."},
    {PK_CH1POS, "Position\nDrehen schiebt die Kurve nach oben oder unten. Drücken stellt sie auf null."},
    {PK_CH2POS, "Position\nDrehen schiebt die Kurve nach oben oder unten. Drücken stellt sie auf null."},
    {PK_CH3POS, "Position\nDrehen schiebt die Kurve nach oben oder unten. Drücken stellt sie auf null."},
    {PK_CH4POS, "Position\nDrehen schiebt die Kurve nach oben oder unten. Drücken stellt sie auf null."},
    {PK_CH1VOLT, "Skala\nDrehen zeigt das Signal größer oder kleiner. Drücken gibt feine Schritte."},
    {PK_CH2VOLT, "Skala\nDrehen zeigt das Signal größer oder kleiner. Drücken gibt feine Schritte."},
    {PK_CH3VOLT, "Skala\nDrehen zeigt das Signal größer oder kleiner. Drücken gibt feine Schritte."},
    {PK_CH4VOLT, "Skala\nDrehen zeigt das Signal größer oder kleiner. Drücken gibt feine Schritte."},
    {PK_TRIG_LEVEL, "Triggerpegel\nDrehen bewegt den Pegel. Drücken stellt ihn auf die Mitte des Signals."},
    {PK_CURSORS_SEL, "Cursors\nDrehen bewegt den Cursor. Drücken geht zum nächsten."},
    {PK_TIMEPOS, "Position\nDrehen zeigt, was vor oder nach dem Trigger war. Drücken kehrt zu ihm zurück."},
    {PK_TIMESDIV, "Skala\nDrehen zeigt mehr oder weniger Zeit. Drücken gibt feine Schritte."},
    {PK_MUX_SCALE,
     "Skala\nFür die Digital-, Mathematik- oder Referenzkurve, die zuletzt gewählt wurde. Drücken gibt feine "
     "Schritte."},
    {PK_MUX_POS,
     "Position\nFür die Digital-, Mathematik- oder Referenzkurve, die zuletzt gewählt wurde. Drücken stellt sie auf "
     "null."},

    // Acquiring
    {eAcqMode::normal, "Jeder Punkt ist ein Abtastwert. Für die meisten Signale die richtige Wahl."},
    {eAcqMode::peakDetect,
     "Jeder Punkt behält den kleinsten und den größten Abtastwert. So bleiben schmale Spitzen auch bei langsamer "
     "Zeitbasis sichtbar."},
    {eAcqMode::averaging,
     "Mittelt mehrere Erfassungen: Rauschen verschwindet aus einem Signal, das sich wiederholt. Dazu muss der Trigger "
     "stabil sein."},
    {eAcqMode::highResolution,
     "Mittelt benachbarte Abtastwerte: weniger Rauschen und feinere Stufen auch bei einmaligen Vorgängen, doch "
     "schnelle Einzelheiten werden geglättet."},
    {&avgCount,
     "Über so viele Erfassungen wird gemittelt. Mehr davon beruhigen die Kurve, die Änderungen dann langsamer folgt."},
    {eSegmentedMode::off, "Eine Aufnahme füllt den ganzen Speicher."},
    {eSegmentedMode::on,
     "Jeder Trigger füllt ein Segment des Speichers. So werden seltene Ereignisse ohne die Pausen dazwischen erfasst."},
    {eSegmentedMode::circular, "Wie Ein, doch die neuesten Segmente ersetzen die ältesten, bis Sie anhalten."},

    // Channels
    {eCoupling::dc, "Zeigt das ganze Signal mit seinem Gleichanteil."},
    {eCoupling::ac,
     "Entfernt den Gleichanteil, damit eine kleine Welligkeit auf einer großen Spannung sichtbar wird. Langsame "
     "Signale werden verfälscht."},
    {eCoupling::ground, "Trennt das Signal ab und zeigt null Volt."},
    {eCoupling::lfReject, "Der Trigger übergeht langsame Anteile des Signals, zum Beispiel Netzbrummen."},
    {eCoupling::tv, "Der Trigger sucht die Synchronisation eines Videosignals."},
    {eImpedance::oneMegohm, "Belastet die Schaltung am wenigsten. Für passive Tastköpfe und die meisten Signale."},
    {eImpedance::fiftyOhm,
     "Schließt ein 50-Ohm-Kabel ohne Reflexionen ab. Höchstens 5 V effektiv: mehr beschädigt den Eingang."},
    {&chanBwLimit,
     "Hält schnelles Rauschen von diesem Kanal fern. Für den wahren Verlauf schneller Flanken ausschalten."},
    {&chanVernier, "Der Skalenknopf geht dann in feinen Schritten."},
    {&chanInvert, "Zeigt das Signal auf dem Kopf. Der Trigger sieht es weiterhin so, wie es ist."},
    {&chanSkew,
     "Verschiebt diesen Kanal in der Zeit, um ein längeres Kabel oder einen langsameren Tastkopf auszugleichen."},
    {&chanUnits, "Volt, oder Ampere mit einer Stromzange."},

    // Horizontal
    {eTimeMode::normal, "Zeigt die Spannung über der Zeit rund um den Trigger."},
    {eTimeMode::xy, "Zeichnet Kanal 1 gegen Kanal 2 statt gegen die Zeit: Phasenlagen und Kennlinien werden sichtbar."},
    {eTimeMode::roll,
     "Die Kurve läuft ohne Trigger über den Schirm wie Papier unter einem Schreiber. Für langsame Signale."},
    {eTimeRef::left, "Der Trigger steht links: Sie sehen vor allem, was nach ihm kommt."},
    {eTimeRef::center, "Der Trigger steht in der Mitte: davor ist so viel zu sehen wie danach."},
    {eTimeRef::right, "Der Trigger steht rechts: Sie sehen vor allem, was zu ihm geführt hat."},
    {&zoomMode, "Zeigt einen Ausschnitt der Kurve vergrößert unter dem Ganzen."},
    {&timeVernier, "Der Skalenknopf geht dann in feinen Schritten."},

    // Trigger
    {eTrigMode::edge, "Erfasst, wenn das Signal den Triggerpegel kreuzt. Für den Anfang die richtige Wahl."},
    {eTrigMode::edgeThenEdge,
     "Wartet auf eine Flanke A, dann eine Zeit oder eine Anzahl Flanken lang, und erfasst bei einer Flanke B."},
    {eTrigMode::pulseWidth, "Erfasst Pulse, die kürzer oder länger sind als angegeben, zum Beispiel Störspitzen."},
    {eTrigMode::pattern, "Erfasst, wenn mehrere Kanäle zugleich bestimmte Pegel haben."},
    {eTrigMode::anyEdge, "Erfasst bei der ersten Flanke auf irgendeinem der gewählten Kanäle."},
    {eTrigMode::edgeTransition, "Erfasst Flanken, die schneller oder langsamer steigen oder fallen als angegeben."},
    {eTrigMode::nthEdge, "Erfasst eine bestimmte Flanke eines Bursts, der auf eine Ruhezeit folgt."},
    {eTrigMode::runt, "Erfasst Pulse, die den einen Pegel durchlaufen, den anderen aber nicht erreichen."},
    {eTrigMode::setupHold, "Erfasst, wenn sich Daten zu nahe an ihrer Taktflanke ändern."},
    {eTrigMode::sequence, "Wartet auf ein Ereignis und erfasst dann bei einem anderen."},
    {eTrigMode::tv, "Erfasst bei einer Zeile oder einem Halbbild eines Videosignals."},
    {eTrigMode::usb, "Erfasst Anfang, Ende oder Fehler eines Pakets auf einer USB-Leitung."},
    {eTrigMode::serial1, "Erfasst ein Telegramm auf dem seriellen Bus, der im Menü Seriell eingerichtet ist."},
    {eTrigMode::serial2, "Erfasst ein Telegramm auf dem zweiten seriellen Bus, der im Menü Seriell eingerichtet ist."},
    {eTrigSweepMode::automatic, "Erfasst auch dann, wenn kein Trigger kommt. So ist immer eine Kurve zu sehen."},
    {eTrigSweepMode::normal, "Erfasst nur, wenn der Trigger kommt. Für seltene Ereignisse."},
    {eSlope::positive, "Das Signal geht von niedrig nach hoch."},
    {eSlope::negative, "Das Signal geht von hoch nach niedrig."},
    {eSlope::alternating, "Steigende und fallende Flanken wechseln sich ab."},
    {eSlope::either, "Jede Flanke zählt, steigend oder fallend."},
    {eTimeQual::none, "Die Dauer spielt keine Rolle."},
    {eTimeQual::lessThan, "Nur, was kürzer ist als die eingestellte Zeit."},
    {eTimeQual::greaterThan, "Nur, was länger ist als die eingestellte Zeit."},
    {eTimeQual::inRange, "Nur, was zwischen den beiden eingestellten Zeiten liegt."},
    {ePatternQual::entered, "Erfasst, sobald das Muster da ist."},
    {ePatternQual::lessThan, "Erfasst, wenn das Muster eher endet als nach der eingestellten Zeit."},
    {ePatternQual::greaterThan, "Erfasst, wenn das Muster später endet als nach der eingestellten Zeit."},
    {ePatternQual::timeout, "Erfasst, wenn das Muster die eingestellte Zeit lang gedauert hat."},
    {ePatternQual::inRange, "Erfasst, wenn die Dauer des Musters zwischen den beiden Zeiten liegt."},
    {ePatternQual::outOfRange, "Erfasst, wenn die Dauer des Musters außerhalb der beiden Zeiten liegt."},
    {ePattern::low, "Dieser Kanal muss unter seinem Triggerpegel liegen."},
    {ePattern::high, "Dieser Kanal muss über seinem Triggerpegel liegen."},
    {ePattern::rising, "Eine steigende Flanke dieses Kanals vollendet das Muster."},
    {ePattern::falling, "Eine fallende Flanke dieses Kanals vollendet das Muster."},
    {ePattern::eitherEdge, "Jede Flanke dieses Kanals vollendet das Muster."},
    {ePattern::any, "Dieser Kanal spielt keine Rolle."},
    {eTrigLevelSel::normal, "Der Drehknopf bewegt den einzigen Triggerpegel."},
    {eTrigLevelSel::upper, "Der Knopf Trigger Level bewegt den oberen der beiden Pegel."},
    {eTrigLevelSel::lower, "Der Knopf Trigger Level bewegt den unteren der beiden Pegel."},
    {&trigNRej,
     "Das Signal muss den Pegel deutlicher kreuzen. Hilft, wenn Rauschen die Kurve springen lässt; kleine Signale "
     "lösen dann vielleicht nicht mehr aus."},
    {&trigHfRej, "Der Trigger übergeht schnelles Rauschen auf dem Signal. Die Kurve selbst wird nicht gefiltert."},
    {&trigHoldoff,
     "Nach einem Trigger zählt so lange kein weiterer. Etwas kürzer als die Wiederholzeit eines Bursts gewählt, steht "
     "der Burst still."},
    {&nthEdgeIdleTime, "So lange darf keine Flanke kommen, bevor gezählt wird."},

    // Display
    {ePersistMode::off, "Jede Erfassung ersetzt die vorige."},
    {ePersistMode::infinite, "Alle Erfassungen bleiben stehen, bis Sie löschen: seltene Abweichungen werden sichtbar."},
    {ePersistMode::variable, "Frühere Erfassungen verblassen in der eingestellten Zeit."},
    {eGratType::full, "Linien an jedem Skalenteil."},
    {eGratType::millivolts, "Ein Raster mit Millivolt am Rand, für Videosignale."},
    {eGratType::ire, "Ein Raster mit IRE-Einheiten am Rand, für Videosignale."},
    {&gratInten, "So hell ist das Raster."},
    {&traceInten, "So hell sind die Kurven. Heller ist auch Seltenes zu sehen."},
    {&vectors, "Verbindet die Abtastwerte durch Linien. Ohne sie sehen Sie nur die Werte selbst."},
    {&labels, "Namen neben den Kurven."},

    // Measurements and cursors
    {eMeasType::snapshotAll, "Alle üblichen Messungen eines Signals auf einmal."},
    {eMeasType::peakToPeak, "Vom tiefsten bis zum höchsten Punkt."},
    {eMeasType::maximum, "Der höchste Punkt."},
    {eMeasType::minimum, "Der tiefste Punkt."},
    {eMeasType::amplitude, "Von der Basis zum Dach, ohne Überschwingen und Spitzen."},
    {eMeasType::top, "Der Pegel, auf dem das hohe Signal meist liegt."},
    {eMeasType::base, "Der Pegel, auf dem das niedrige Signal meist liegt."},
    {eMeasType::overshoot,
     "So weit schießt das Signal nach einer Flanke über seinen Pegel hinaus, in Prozent der Amplitude."},
    {eMeasType::preshoot,
     "So weit weicht das Signal vor einer Flanke in die falsche Richtung aus, in Prozent der Amplitude."},
    {eMeasType::average, "Der Mittelwert über ganze Perioden."},
    {eMeasType::averageCycles, "Der Mittelwert über ganze Perioden."},
    {eMeasType::averageScreen, "Der Mittelwert von allem, was auf dem Schirm ist."},
    {eMeasType::rmsDc,
     "Der Effektivwert mit Gleichanteil: eine Gleichspannung dieser Größe erwärmt einen Widerstand ebenso."},
    {eMeasType::rmsDcCycles, "Der Effektivwert über ganze Perioden, mit Gleichanteil."},
    {eMeasType::rmsDcScreen, "Der Effektivwert von allem, was auf dem Schirm ist, mit Gleichanteil."},
    {eMeasType::rmsAc, "Der Effektivwert ohne Gleichanteil."},
    {eMeasType::rmsAcCycles, "Der Effektivwert über ganze Perioden, ohne Gleichanteil."},
    {eMeasType::rmsAcScreen,
     "So weit weicht alles, was auf dem Schirm ist, von seinem Mittelwert ab: bei einer Gleichspannung das Rauschen."},
    {eMeasType::ratioCycles, "Der Effektivwert von Quelle 1 durch den von Quelle 2, in Dezibel."},
    {eMeasType::ratioScreen, "Der Effektivwert von Quelle 1 durch den von Quelle 2, in Dezibel."},
    {eMeasType::period, "Die Zeit von einer Flanke bis zur nächsten gleichen."},
    {eMeasType::frequency, "So oft wiederholt sich das Signal in einer Sekunde."},
    {eMeasType::counter, "Die Frequenz, über längere Zeit gezählt und daher mit mehr Stellen."},
    {eMeasType::positiveWidth, "So lange bleibt das Signal hoch, auf halber Amplitude gemessen."},
    {eMeasType::negativeWidth, "So lange bleibt das Signal niedrig, auf halber Amplitude gemessen."},
    {eMeasType::bitRate, "Eins durch den schmalsten Puls: die Geschwindigkeit einer Datenleitung."},
    {eMeasType::burstWidth, "Von der ersten bis zur letzten Flanke auf dem Schirm."},
    {eMeasType::dutyCycle, "Dieser Anteil jeder Periode ist hoch, in Prozent."},
    {eMeasType::riseTime,
     "So lange braucht eine steigende Flanke von der unteren zur oberen Schwelle, meist von 10 bis 90 Prozent."},
    {eMeasType::fallTime,
     "So lange braucht eine fallende Flanke von der oberen zur unteren Schwelle, meist von 90 bis 10 Prozent."},
    {eMeasType::delay, "Die Zeit von einer Flanke von Quelle 1 bis zu einer von Quelle 2."},
    {eMeasType::phase, "So weit läuft Quelle 2 hinter Quelle 1 her, in Grad einer Periode."},
    {eMeasType::timeOfMinimum, "Dort liegt der tiefste Punkt, vom Trigger an gerechnet."},
    {eMeasType::timeOfMaximum, "Dort liegt der höchste Punkt, vom Trigger an gerechnet."},
    {eMeasType::positivePulses, "So viele hohe Pulse sind auf dem Schirm."},
    {eMeasType::negativePulses, "So viele niedrige Pulse sind auf dem Schirm."},
    {eMeasType::risingEdges, "So viele steigende Flanken sind auf dem Schirm."},
    {eMeasType::fallingEdges, "So viele fallende Flanken sind auf dem Schirm."},
    {eMeasType::areaCycles, "Die Fläche zwischen dem Signal und null über ganze Perioden."},
    {eMeasType::areaScreen, "Die Fläche zwischen dem Signal und null von allem, was auf dem Schirm ist."},
    {eMeasWindow::automatic, "Misst im vergrößerten Ausschnitt, wenn er genug vom Signal zeigt, sonst im Ganzen."},
    {eMeasWindow::main, "Misst in der ganzen Kurve, auch wenn ein Ausschnitt vergrößert ist."},
    {eMeasWindow::zoom, "Misst nur im vergrößerten Ausschnitt."},
    {eThresholdDef::percent, "Flanken werden bei Prozentwerten der Amplitude des Signals gesucht."},
    {eThresholdDef::absolute, "Flanken werden bei Spannungen gesucht, die Sie einstellen."},
    {eMarkerMode::off, "Keine Cursor."},
    {eMarkerMode::manual, "Sie bewegen die Linien mit dem Cursorknopf und lesen Zeiten und Pegel zwischen ihnen ab."},
    {eMarkerMode::trackWaveform, "Sie bewegen einen Cursor in der Zeit, und er zeigt dort den Pegel des Signals."},
    {eMarkerMode::measurement, "Die Cursor zeigen, wo zuletzt gemessen wurde."},
    {eMarkerMode::patternBinary, "Zeigt die Pegel der Digitalkanäle am Cursor als Nullen und Einsen."},
    {eMarkerMode::patternHex, "Zeigt die Pegel der Digitalkanäle am Cursor als Hexadezimalzahl."},
    {eMarkerXUnits::seconds, "Der Abstand der Cursor als Zeit."},
    {eMarkerXUnits::hertz, "Der Abstand der Cursor als Frequenz: eins durch die Zeit."},
    {eMarkerXUnits::phase, "Der Abstand der Cursor in Grad einer Periode, die Sie festgelegt haben."},
    {eMarkerXUnits::ratio, "Der Abstand der Cursor in Prozent einer Zeit, die Sie festgelegt haben."},
    {eMarkerYUnits::base, "Der Abstand der Cursor in der Einheit ihrer Quelle."},
    {eMarkerYUnits::ratio, "Der Abstand der Cursor in Prozent eines Pegels, den Sie festgelegt haben."},

    // Math
    {eFiltType::add, "Quelle 1 plus Quelle 2."},
    {eFiltType::subtract, "Quelle 1 minus Quelle 2: die Spannung zwischen zwei Punkten, von denen keiner Masse ist."},
    {eFiltType::multiply, "Quelle 1 mal Quelle 2. Spannung mal Strom ergibt Leistung."},
    {eFiltType::divide, "Quelle 1 durch Quelle 2."},
    {eFiltType::differentiate, "So steil ist das Signal an jedem Punkt."},
    {eFiltType::integrate, "Die Fläche unter dem Signal bis zu jedem Punkt, zum Beispiel Ladung aus Strom."},
    {eFiltType::fft, "Zeigt, aus welchen Frequenzen das Signal besteht."},
    {eFiltType::linear,
     "Multipliziert das Signal mit A und verschiebt es um B, um zum Beispiel die Größe eines Sensors zu zeigen."},
    {eFiltType::square, "Das Signal mal sich selbst."},
    {eFiltType::squareRoot, "Die Quadratwurzel jedes Punktes."},
    {eFiltType::absolute, "Macht negative Werte positiv."},
    {eFiltType::lowPass, "Lässt langsame Anteile des Signals durch und entfernt schnelle."},
    {eFiltType::highPass, "Lässt schnelle Anteile des Signals durch und entfernt langsame."},
    {eFiltType::magnify, "Zeigt die Quelle noch einmal in einem anderen Maßstab."},
    {eFiltType::measTrend, "Zeigt, wie sich eine Messung von Periode zu Periode ändert."},
    {eFftWinType::rectangular,
     "Trennt Frequenzen, die nahe beieinander liegen. Für Signale, die ganz zu sehen sind, zum Beispiel einen "
     "einzelnen Puls."},
    {eFftWinType::flatTop, "Zeigt die wahre Höhe jeder Frequenz, aber nicht, ob zwei nahe beieinander liegen."},
    {eFftWinType::hanning,
     "Trennt Frequenzen gut und zeigt ihre Höhe recht genau. Für die meisten Signale die richtige Wahl."},
    {eFftWinType::blackmanHarris, "Zeigt kleine Frequenzen neben großen."},
    {eFftVertType::decibels, "Höhen in Dezibel: so sind große und kleine zugleich zu sehen."},
    {eFftVertType::voltsRms, "Höhen als effektive Spannungen."},

    // Digital channels
    {eLogicFamily::ttl, "Hoch ist über 1,4 V."},
    {eLogicFamily::cmos, "Hoch ist über 2,5 V."},
    {eLogicFamily::ecl, "Hoch ist über -1,3 V."},
    {eLogicFamily::user, "Hoch ist über dem Pegel, den Sie einstellen."},

    // Search and navigation
    {eSearchMode::off, "Es wird nichts gesucht."},
    {eSearchMode::edge, "Markiert Flanken der gewählten Art."},
    {eSearchMode::pulseWidth, "Markiert Pulse, die kürzer oder länger sind als angegeben."},
    {eSearchMode::edgeTransition, "Markiert Flanken, die schneller oder langsamer sind als angegeben."},
    {eSearchMode::runt, "Markiert Pulse, die die eine Schwelle durchlaufen, die andere aber nicht erreichen."},
    {eNavigateMode::time, "Die Tasten gehen durch die erfasste Zeit."},
    {eNavigateMode::search, "Die Tasten gehen von einem gefundenen Ereignis zum nächsten."},
    {eNavigateMode::segments, "Die Tasten gehen von einem Segment zum nächsten."},

    // Files
    {ePalette::colour, "Wie auf dem Schirm."},
    {ePalette::grey, "In Graustufen."},
    {eSaveSegment::current, "Nur das Segment, das zu sehen ist."},
    {eSaveSegment::all, "Alle Segmente nacheinander."},
    {&autoIncrement, "Jede Datei bekommt die nächste Nummer. Sonst wird die Datei dieses Namens ersetzt."},
    {&saveFactors, "Schreibt die Einstellungen in eine Textdatei daneben."},
    {&saveInvertGrat, "Ein weißer Hintergrund, der Tinte spart."},
    {&dataLengthMax, "Speichert so viele Punkte, wie es gibt."},

    // Voltmeter, mask test, generator, references
    {eDvmModes::dc, "Der Gleichanteil des Signals."},
    {eDvmModes::dcRms, "Der Effektivwert mit Gleichanteil."},
    {eDvmModes::acRms, "Der Effektivwert ohne Gleichanteil."},
    {eDvmModes::frequency, "So oft wiederholt sich das Signal in einer Sekunde."},
    {eMaskRunUntil::forever, "Der Test läuft, bis Sie ihn anhalten."},
    {eMaskRunUntil::minTests, "Der Test endet nach einer Anzahl Kurven."},
    {eMaskRunUntil::minTime, "Der Test endet nach einer Zeit."},
    {eMaskRunUntil::minSigma,
     "Der Test endet, wenn so viele Kurven bestanden haben, dass Fehler so selten sind wie angegeben."},
    {eFgenSig::arbitrary, "Eine Kurve, die Sie gezeichnet, gespeichert oder geladen haben."},
    {eFgenSig::sine, "Eine einzige Frequenz: für Filter und Verstärker."},
    {eFgenSig::square, "Zwei Pegel im Wechsel. Der Tastgrad sagt, wie lange das Signal hoch ist."},
    {eFgenSig::ramp, "Steigt und fällt gleichmäßig. Die Symmetrie sagt, welcher Teil steigt."},
    {eFgenSig::pulse, "In jeder Periode ein Puls der eingestellten Breite."},
    {eFgenSig::dc, "Eine konstante Spannung: der Versatz."},
    {eFgenSig::noise, "Weißes Rauschen: alle Frequenzen sind gleich stark."},
    {eFgenImp::highImpedance,
     "Die Schaltung belastet den Ausgang kaum, wie ein Eingang mit 1 MOhm: So stimmen die angezeigten Pegel."},
    {eFgenImp::fiftyOhm,
     "Die Schaltung schließt das Kabel mit 50 Ohm ab, was die Spannung halbiert: So stimmen die angezeigten Pegel."},
    {eWgenMod::am, "Die Stärke des Signals folgt einem zweiten Signal."},
    {eWgenMod::fm, "Die Frequenz des Signals folgt einem zweiten Signal."},
    {eWgenMod::fsk, "Das Signal springt zwischen zwei Frequenzen."},
    {&fgenAddNoise, "Rauschen auf dem Signal, in Prozent der Amplitude: zeigt, wie eine Schaltung damit zurechtkommt."},
    {&wfmMemXSkew, "Verschiebt die Referenz in der Zeit, um sie über eine andere Kurve zu legen."},

    // Instrument
    {eAcqRefSignalMode::off, "Das Gerät benutzt seinen eigenen Takt und gibt keinen aus."},
    {eAcqRefSignalMode::output, "Gibt seinen Takt von 10 MHz für andere Geräte aus."},
    {eAcqRefSignalMode::input, "Folgt dem Takt von 10 MHz eines anderen Gerätes, damit beide dieselbe Zeit haben."},
    {eAuxOutSel::triggerOutput, "Ein Puls bei jedem Trigger."},
    {eAuxOutSel::triggerSource,
     "Das Signal des Triggers, wie der Komparator es sieht, auch solange kein Trigger zählt."},
    {eAuxOutSel::mask, "Ein Puls bei jeder Kurve, die den Maskentest nicht besteht."},
    {eAuxOutSel::generatorSync, "Ein Puls bei jeder Periode des Signalgenerators."},
    {eExpandMode::ground, "Beim Drehen des Skalenknopfs wächst das Signal von seiner Nulllinie aus."},
    {eExpandMode::center, "Beim Drehen des Skalenknopfs wächst das Signal von der Mitte des Schirms aus."},
};

// Nothing refers to this object by name: constructing it is what announces the table, and that
// happens during the program's static initialisation. The table is constexpr, so it is complete
// before this constructor runs, whereas the order relative to global objects in other source files
// is not fixed by the language. The span takes its length from the array, so a new row needs no
// count changed here. It only points at the rows and owns nothing, which is fine because the array
// and its string literals last as long as the program.
const cHelpEntry help(Lang::german, texts);

}  // namespace
}  // namespace orvista

// Search for events in what was acquired, and travel through it.

#include "analysis/search/search_events.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/search/search_controls.h"
#include "settings/search/trigger_copies.h"
#include "settings/system/undo_setup.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/readouts/navigation_status.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

const cRule isEdge = Is(searchMode, eSearchMode::edge), isPulse = Is(searchMode, eSearchMode::pulseWidth),
            isTransition = Is(searchMode, eSearchMode::edgeTransition), isRunt = Is(searchMode, eSearchMode::runt);
const cRule pulseAbove = All(&isPulse, Is(searchWfmGlitchMode, eTimeQual::greaterThan));
const cRule pulseBelow = All(&isPulse, Is(searchWfmGlitchMode, eTimeQual::lessThan));
const cRule pulseWithin = All(&isPulse, Is(searchWfmGlitchMode, eTimeQual::inRange));
constexpr tMenuText eventsFound{"Search events found"};

// How many there are; "(?)": only the points of the screen could be searched.
std::string EventsFound() {
    const auto result = SearchResult();
    return MenuText(eventsFound) + ": " + (result->hasMore ? ">=" : "") + std::to_string(result->events.size()) +
           (result->isReduced ? "(?)" : "");
}

const cMenu search({.id = eMenuId::search,
                    .title = "Search Menu",
                    .summary = EventsFound,
                    .summaryReads = {&searchMode, &navigateSearchWfmEvents}},
                   {{0, choice, &searchMode, "Search"},
                    {1, choice, &searchWfmEdgeSrc, label::source, &isEdge},
                    {2, choice, &searchWfmEdgeSlope, label::slope, &isEdge},
                    {1, choice, &searchWfmGlitchSrc, label::source, &isPulse},
                    {2, choice, &searchWfmGlitchPolarity, label::polarity, &isPulse},
                    {3, choice, &searchWfmGlitchMode, label::qualifier, &isPulse},
                    {4, number, &searchWfmGlitchMinWidth, label::longerThan, &pulseAbove},
                    {4, number, &searchWfmGlitchMaxWidth, label::shorterThan, &pulseBelow},
                    {4, submenu, menus::searchWidths, "Width", &pulseWithin},
                    {1, choice, &searchWfmEdgeTransSrc, label::source, &isTransition},
                    {2, choice, &searchWfmEdgeTransSlope, label::slope, &isTransition},
                    {3, choice, &searchWfmEdgeTransQual, label::qualifier, &isTransition},
                    {4, number, &searchWfmEdgeTransQualTime, label::time, &isTransition},
                    {1, choice, &searchWfmRuntSrc, label::source, &isRunt},
                    {2, choice, &searchWfmRuntPolarity, label::polarity, &isRunt},
                    {3, choice, &searchWfmRuntQual, label::qualifier, &isRunt},
                    {4, number, &searchWfmRuntQualTime, label::time, &isRunt},
                    {5, submenu, menus::searchCopies, "Copy"}});

const cMenu widths(
    {.id = menus::searchWidths, .title = "Search Width Menu", .rule = &pulseWithin, .fallback = eMenuId::search},
    {{0, number, &searchWfmGlitchRangeMinWidth, label::longerThan},
     {1, number, &searchWfmGlitchRangeMaxWidth, label::shorterThan}});

const cRule canCopyTo = When(CanSearchCopyToTrigger, {&searchMode, &trigMode});
const cRule canCopyFrom = When(CanSearchCopyFromTrigger, {&searchMode, &trigMode});
const cRule canUndo = When([] { return IsUndoAvailable(searchCopyUndo); }, {&searchCopyUndo});

const cMenu copies({.id = menus::searchCopies, .title = "Search Copy Menu"},
                   {{0, action, &searchCopyToTrigger, "Copy to", nullptr, "Trigger", &canCopyTo},
                    {1, action, &searchCopyFromTrigger, "Copy from", nullptr, "Trigger", &canCopyFrom},
                    {2, action, &searchCopyUndo, "Undo", nullptr, "Copy", &canUndo}});

const cRule bySegments = Is(navigateMode, eNavigateMode::segments);

const cRule byPackets =
    All(Is(navigateMode, eNavigateMode::search),
        IsOneOf(searchMode, {eSearchMode::serial1, eSearchMode::serial2, eSearchMode::serial3, eSearchMode::serial4}));

const cMenu navigate({.id = eMenuId::navigate,
                      .title = "Navigate Menu",
                      .summary = NavigationStatus,
                      .summaryReads = {&navigateMode, &navigateTimeDir, &navigateSegsDir, &navigatePlayMode,
                                       &searchActive, &navigateSearchWfmEvents, &indexSegment, &acqSegments,
                                       &indexedTimeTag}},
                     {{0, choice, &navigateMode, "Navigate"},
                      {1, choice, &navigatePlayMode, "Play Mode", &bySegments},
                      {1, onOff, &navigateAutoZoom, "Auto Zoom", &byPackets}});

}  // namespace
}  // namespace orvista

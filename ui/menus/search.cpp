// Search for events in what was acquired, and travel through it.

#include "settings/search/search_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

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
const cRule canCopy = Any(&isEdge, &isTransition, &isRunt);

const cMenu search({.id = eMenuId::search, .title = "Search Menu"},
                   {{0, choice, &searchMode, "Search"},
                    {1, choice, &searchWfmEdgeSrc, label::source, &isEdge},
                    {2, choice, &searchWfmEdgeSlope, label::slope, &isEdge},
                    {1, choice, &searchWfmGlitchSrc, label::source, &isPulse},
                    {2, choice, &searchWfmGlitchPolarity, label::polarity, &isPulse},
                    {3, choice, &searchWfmGlitchMode, label::qualifier, &isPulse},
                    {4, number, &searchWfmGlitchMinWidth, label::longerThan, &pulseAbove},
                    {4, number, &searchWfmGlitchMaxWidth, label::shorterThan, &pulseBelow},
                    {4, number, &searchWfmGlitchRangeMinWidth, label::longerThan, &pulseWithin},
                    {5, number, &searchWfmGlitchRangeMaxWidth, label::shorterThan, &pulseWithin},
                    {1, choice, &searchWfmEdgeTransSrc, label::source, &isTransition},
                    {2, choice, &searchWfmEdgeTransSlope, label::slope, &isTransition},
                    {3, choice, &searchWfmEdgeTransQual, label::qualifier, &isTransition},
                    {4, number, &searchWfmEdgeTransQualTime, label::time, &isTransition},
                    {1, choice, &searchWfmRuntSrc, label::source, &isRunt},
                    {2, choice, &searchWfmRuntPolarity, label::polarity, &isRunt},
                    {3, choice, &searchWfmRuntQual, label::qualifier, &isRunt},
                    {4, number, &searchWfmRuntQualTime, label::time, &isRunt},
                    {5, action, &searchCopyToTrigger, "Copy to", &canCopy, "Trigger"}});

const cRule bySegments = Is(navigateMode, eNavigateMode::segments);

const cMenu navigate({.id = eMenuId::navigate, .title = "Navigate Menu"},
                     {{0, choice, &navigateMode, "Navigate"},
                      {1, choice, &navigatePlayMode, "Play Mode", &bySegments},
                      {2, onOff, &navigateAutoZoom, "Auto Zoom"}});

}  // namespace
}  // namespace orvista

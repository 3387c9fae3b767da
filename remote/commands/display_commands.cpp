#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "settings/areas/display/display_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow displayRows[] = {
    {":DISPlay:ANNotation", control(annotationDisp)},
    {":DISPlay:ANNotation:BACKground", control(annotationBgMode)},
    {":DISPlay:ANNotation:COLor", control(annotationTextColor)},
    {":DISPlay:ANNotation:TEXT", later},
    {":DISPlay:CLEar", control(dispClear), none},
    {":DISPlay:CONNect|VECTors", control(vectors)},
    {":DISPlay:DATA", none, get(screenImage).takes(words(printWords).upTo(6))},
    {":DISPlay:HEADer", none, later},
    {":DISPlay:INTensity|INTENSIT:WAVeform|WAVE", control(traceInten)},
    {":DISPlay:LABel", control(labels)},
    {":DISPlay:LABList|LLISt", later},
    {":DISPlay:PERSistence", later},
    {":DISPlay[:SETup]", get(displaySetup)},
    {":LISTer:DATA", none, later},
    {":LISTer:DISPlay", later},
    {":LISTer:REFerence", control(listerTimeFormat)},
};

}  // namespace

constinit const cCommandTree::Table displayCommands = displayRows;

}  // namespace orvista

/*
 * Keeps the one tViewFeedback that callers of Views() share, built at the first call.
 */
#include "ui/input/view_feedback.h"

namespace orvista {

tViewFeedback& Views() {
    static tViewFeedback feedback;
    return feedback;
}

}  // namespace orvista

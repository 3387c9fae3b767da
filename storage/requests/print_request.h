#pragma once

#include <functional>

#include "storage/requests/save_and_recall.h"

namespace orvista {

// Prints the screen as it is now, on the printer and in the way that the settings choose. By who holds the action lock;
// end with ResolveChanges. False: no job; the user, or the program whose command it was, has been told why.
// `pictureTaken` is called before the panel offers to cancel the job.
bool SendPrintRequest(eWaitForFile wait, const std::function<void()>& pictureTaken = {});

namespace ctrl {
// A printer on USB in place of one in the network that nobody has set up: when it comes, and after a recall.
void ChooseUsablePrinter();
}  // namespace ctrl

}  // namespace orvista

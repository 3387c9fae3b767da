#include "ui/input/dispatcher.h"

#include "runtime/hooks/hooks.h"
#include "settings/engine.h"

namespace orvista {

bool dispatchFpMsg(const FpInputMsg& message) {
    if (FpKeyAttr(message.type).isUserActivity) hooks::remoteEvent(eRemoteEvent::userActivity);
    if (message.control) SetControl(*message.control, message.ctrlValue);
    if (message.callFn) message.callFn();
    if (message.type != eFpMsg::callAlone) ctrl::ResolveChanges(false);
    return false;
}

}  // namespace orvista

#pragma once

// Follows the network of this computer and tells the settings what has happened there.

#include "runtime/message_queue.h"

namespace orvista {

enum class eNetworkEvent {
    configured,
    disconnected,
    connected,
    configError,
    configuring,
    hostNameFound,
    leaseRenewalFailed,  // the computer had to give itself an address
};

// For tLocal, which is woken by Os::eEvent::lanChanged.
cMessageQueue<eNetworkEvent>& QNetworkEvent();
void PostNetworkEvent(eNetworkEvent event);

// Reports the present state at once, then every change, until the instrument stops.
void StartLan();
// Reports it anew, although nothing has changed on the computer.
void ReportLanState();

}  // namespace orvista

// Instrument addresses and the network.
#pragma once

#include "controls/controls.h"
#include "settings/lan/lan_choices.h"

namespace orvista::ctrl {

extern cEnumCtrl<eState> autoNetworkConfig;
extern cI32Ctrl instGpibAddr;
extern cEnumCtrl<eIpSelect> ipSelect;
extern cI32Ctrl ipFieldSelect;
extern cI32Ctrl ipFieldValue;
extern cUi32Ctrl ip;
extern cUi32Ctrl subnetMask;
extern cUi32Ctrl gatewayIp;
extern cUi32Ctrl dns1Ip;
// Applies the entries for addresses and names; until then they are only edits.
extern cMntCtrl configLan;
extern cStringCtrl hostName;
extern cStringCtrl domainName;
// Keeps the addresses in force, but as fixed ones, and then sets configLan.
extern cMntCtrl defaultLan;
extern cEnumCtrl<eLanStatus> lanStatus;
extern cEnumCtrl<eState> lanIdentify;
extern cStringCtrl lanUserName;
extern cStringCtrl lanPassword;
extern cEnumCtrl<eState> mdnsState;
extern cStringCtrl mdnsDescription;
// Set to the address in force when network events are handled, while `ip` may still hold an edit.
extern cUi32Ctrl ip_publish;
extern cEnumCtrl<eState> tcpKeepAlive;
extern cI32Ctrl tcpKeepAliveTime;
extern cI32Ctrl lanDevSettingsId;
extern cStringCtrl mdnsHostname;

void IniIoGroup(Group group);  // starts the LAN part

}  // namespace orvista::ctrl

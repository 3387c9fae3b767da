// Whose value was limited or refused.
#pragma once

namespace orvista::ctrl {

class cCtrl;

// While hooks::showMessage tells the user of it, on the same thread; nullptr in messages about anything else,
// and in those that say why themselves.
const cCtrl* RefusedSetting();

}  // namespace orvista::ctrl

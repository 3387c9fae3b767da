/*
 * Builds an action as a control without a value type and keeps onlyWhenSet for Acts.
 */
#include "controls/action_control.h"

namespace orvista::ctrl {

cMntCtrl::cMntCtrl(const Definition& definition, int unit)
    : cCtrl(Head(definition, eKind::action, eValueType::none), unit), mOnlyWhenSet(definition.onlyWhenSet) {}

}  // namespace orvista::ctrl

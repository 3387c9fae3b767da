#include "runtime/hooks/hooks.h"
#include "runtime/self_test.h"
#include "settings/system/system_controls.h"

namespace orvista::ctrl {

namespace {

void EffUserSelftest(cCtrl&) {
    const cLockFrontPanel lock;
    RunSelfTest();
}

// It waits for somebody's fingers, so not in the middle of a change of settings.
void EffUserFpSelftest(cCtrl&) {
    hooks::postCall([] { RunSelfTest(eSelfTestGroup::frontPanel); }, {});
}

}  // namespace

// clang-format off
cMntCtrl userSelftest({
    .group = Group::test, .index = 0, .name = "userSelftest", .label = "User Selftest",
    .onChange = EffUserSelftest,
});
cMntCtrl userFpSelftest({
    .group = Group::test, .index = 1, .name = "userFpSelftest", .label = "User Front Panel Selftest",
    .onChange = EffUserFpSelftest,
});
// clang-format on

}  // namespace orvista::ctrl

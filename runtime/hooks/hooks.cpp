#include "runtime/hooks/hooks.h"

#include "runtime/hooks/own_commands.h"

namespace orvista::hooks {

std::function<void(const tMessage&)> showMessage = [](const tMessage&) {};
std::function<std::function<void(const tMessage&)>()> messageLater = [] { return showMessage; };
std::function<void(MessageType, eMessage)> clearMessage = [](MessageType, eMessage) {};
std::function<void(const tMessage&)> startProgress = [](const tMessage&) {};
std::function<void(int)> setProgress = [](int) {};
std::function<void(const tMessage&)> endProgress = [](const tMessage&) {};
std::function<void(bool)> showCancelMenu = [](bool) {};
std::function<void(bool, eLockAction)> lockPanel = [](bool, eLockAction) {};
std::function<int()> unlockPanel = [] { return 0; };
std::function<void(eDialog)> openDialog = [](eDialog) {};
std::function<void(eDialog)> closeDialog = [](eDialog) {};
std::function<int(eDialog, const tMessage&)> askUser = [](eDialog, const tMessage&) { return 0; };
std::function<void()> serveDialog = [] {};
std::function<void(cCtrl&, std::optional<double>)> postControl = [](cCtrl&, std::optional<double>) {};
std::function<void(std::function<void()>, tCallOptions)> postCall = [](std::function<void()>, tCallOptions) {};
std::function<void(eToken)> postKey = [](eToken) {};
std::function<void(eToken, eTurn)> postKnob = [](eToken, eTurn) {};
std::function<void(cCtrl&)> controlChanged = [](cCtrl&) {};
std::function<void(Happening)> remoteEvent = [](Happening) {};
std::function<void()> remoteSettingsChanged = [] {};
std::function<void()> ApplyResolvedSettings = [] {};
std::function<void(std::function<void()>)> actAfterChanges = [](const std::function<void()>& action) { action(); };
std::function<void()> resolveViews = [] {};
std::function<std::string()> describeSettings = [] { return std::string(); };
std::function<bool(int)> loadReference = [](int) { return false; };
std::function<bool(int, const tReferenceRecord&, double, double)> saveReference =
    [](int, const tReferenceRecord&, double, double) { return true; };
std::function<void()> beforePicture = [] {};
std::function<void()> beforeAcquisition = [] {};
std::function<void(bool)> tellTriggers = [](bool) {};
std::function<void()> afterAnalysis = [] {};
std::function<std::unique_ptr<cStrDrv>(bool)> openStringDriver = [](bool) { return nullptr; };

}  // namespace orvista::hooks

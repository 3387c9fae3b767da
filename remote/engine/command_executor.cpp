#include "remote/engine/command_executor.h"

#include <exception>
#include <new>

#include "controls/engine.h"
#include "remote/commands/control_bridge.h"

namespace orvista {
namespace {

Happening Run(const CommandForm& form, bool isQuery, RemoteCall& call) {
    // Handlers and queries find all settings settled. What only sets one needn't wait for that.
    if (!form.worksAnyTime && (isQuery || form.kind == CommandForm::eKind::handler)) ctrl::ResolveCtrlSys();
    switch (form.kind) {
        case CommandForm::eKind::handler:
            return form.handler(call);
        case CommandForm::eKind::control:
            return isQuery ? RemGetCtrlParam(form, call) : RemSetCtrlFromParam(form, call);
        case CommandForm::eKind::queryList:
            return call.AnswerSettings(form.queries);
        default:
            return Happening::success;
    }
}

}  // namespace

Happening ExecuteCommand(const CommandForm& form, bool isQuery, RemoteCall& call) {
    if (form.available && !form.available()) return Happening::hardwareMissing;
    try {
        return Run(form, isQuery, call);
    } catch (const std::bad_alloc&) {
        return Happening::outOfMemory;
    } catch (const std::exception&) {
        return Happening::badState;  // a fault of ours must not end the client's connection, let alone the instrument
    }
}

}  // namespace orvista

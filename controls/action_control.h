#pragma once

#include "controls/control.h"

namespace orvista::ctrl {

// An action, or a step that passes several settings on together: its on-change routine runs once in the resolve after
// it was set or something that it depends on changed. It holds no value and stands in no setup.
class cMntCtrl : public cCtrl {
public:
    struct Definition {
        Group group = Group::none;
        int index = 0;
        int indexStep = 0;  // see Family
        const char* name = "";
        const char* label = "";
        bool onlyWhenSet = false;  // what it depends on runs its limits routine alone
        cCtrl* muxedBy = nullptr;
        int muxCount = 0;
        unsigned attributes = 0;
        std::initializer_list<Parent> dependsOn{};
        tRoutine initialise = nullptr, recall = nullptr, adjustLimits = nullptr;
        tCheck check = nullptr;
        tRoutine onChange = nullptr;
    };

    explicit cMntCtrl(const Definition& definition, int unit = -1);

    // Presses it.
    bool Set(int mux = currentMux, const char* by = __builtin_FUNCTION()) {
        return BeginSet(mux, by) && EndSet(mux, by);
    }
    bool Set(eSetFlag flag, int mux = currentMux, const char* by = __builtin_FUNCTION()) {
        Expect(flag, mux);
        return Set(mux, by);
    }

protected:
    bool Acts(bool set) const override { return set || !mOnlyWhenSet; }

private:
    bool mOnlyWhenSet;
};

}  // namespace orvista::ctrl

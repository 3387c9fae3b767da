// Groups of settings: one row each, in settings/catalogue.cpp.
#pragma once

#include <initializer_list>

namespace orvista::ctrl {

// Groups resolve and save in ascending order.
enum class Group {
    none,
    pref,
    time,
    trig,
    chanSystem,
    chan1,
    chan2,
    chan3,
    chan4,
    chanExt,
    digital,
    func1,
    func2,
    func3,
    func4,
    wfmMemSystem,
    wfmMem1,
    wfmMem2,
    wfmMem3,
    wfmMem4,
    meas,
    marker,
    cal,
    acq,
    disp,
    io,
    test,
    maskTest,
    sys,
    msg,
    waveGen,
    search,
    ui,
    serial,
    power,
    demo,
    bench1,  // of tests, so that they need no real setting
    bench2,
    bench3,
    bench4,
};
constexpr int groupCount = int(Group::bench4) + 1;

constexpr Group operator+(Group group, int unit) {
    return Group(int(group) + unit);
}
constexpr int operator-(Group group, Group first) {
    return int(group) - int(first);
}

struct Parent;

// Which recalls of a setup or of the defaults reach a group.
enum class eGroupRecall {
    always,
    atPowerOn,  // that alone
    onRequest,  // only when SetGroupOverride asks for it
};

struct tGroupRow {
    Group id = Group::none;
    const char* name = "";

    // Which of the group's controls resolve and are saved first. A family stands for its member in this group.
    // What isn't listed follows by index.
    std::initializer_list<Parent> order{};

    bool (*present)(Group) = nullptr;     // whether this instrument has the group; asked once, at start
    void (*initialise)(Group) = nullptr;  // at power-on, before the group's controls
    void (*recall)(Group) = nullptr;      // after a setup was read, before it is resolved

    eGroupRecall recalled = eGroupRecall::always;
};

}  // namespace orvista::ctrl

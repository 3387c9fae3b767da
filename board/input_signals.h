#pragma once

// The words that name a signal after "input ch1", one row each. A device adds those of its own outputs and signals
// beside its model:
//
//     const InputSignals signals{{.word = "wavegen", .output = Output::wavegen}};

#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "board/command.h"
#include "board/patch_panel.h"

namespace board {

struct InputSignal {
    const char* word;
    const char* usage = "";  // its values, as an example has them: "freq=1250 vpp=2"
    // A synthetic signal; logic inputs get logic levels unless told otherwise.
    SignalPtr (*make)(Command&, bool logic) = nullptr;
    std::optional<Output> output{};  // one of the instrument's own outputs instead
};

class InputSignals {
public:
    InputSignals(std::initializer_list<InputSignal> signals);

    static const std::vector<InputSignal>& All();
};

}  // namespace board

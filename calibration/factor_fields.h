#pragma once

// Every factor of the frame block has a name, and belongs to the step that finds it. Service people read them as text,
// and a run of some steps begins with the defaults of just theirs.

#include <cstddef>
#include <string>
#include <vector>

#include "calibration/calibration_steps.h"

namespace orvista {

enum class eFactorType { integer, real32, real64, text };

struct tFactorField {
    std::string name;
    eFactorType type;
    std::size_t offset, size;  // in the block
};

// The whole block, in the order of the text.
std::vector<tFactorField> FactorFields();
// What this step finds on this channel (0 to 3).
std::vector<tFactorField> FactorsOf(const tCalStep& step, int channel);

// Tells the debug output of bytes that have no name.
bool CheckFactorFields(const std::vector<tFactorField>& fields = FactorFields());

// \Secure\cal\framecal.txt
bool WriteFactorsAsText();

}  // namespace orvista

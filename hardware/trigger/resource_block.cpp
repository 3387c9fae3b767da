/*
 * Keeps one word for each of three resources, joining up to two detector outputs, and sends them
 * in Write.
 */
#include "hardware/trigger/resource_block.h"

namespace orvista {

void cHoskarTrigResourceBlock::Write() {
    // The registers follow each other in the order of eResource.
    for (int i = 0; i < 3; ++i) WriteReg(reg::resourceA + i, mWords[i]);
}

void cHoskarTrigResourceBlock::SelectInput(eResource resource, eDetector input, bool inverted) {
    // The second term is switched off.
    mWords[static_cast<int>(resource)] = reg::ResourceWord({true, inverted, input}, {false, true}, both);
}

void cHoskarTrigResourceBlock::Combine(eResource resource, reg::eResourceOutput output, eDetector first,
                                       eDetector second, bool inverted) {
    mWords[static_cast<int>(resource)] = reg::ResourceWord({true, inverted, first}, {true, inverted, second}, output);
}

}  // namespace orvista

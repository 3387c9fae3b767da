#pragma once

namespace orvista {

// Of a stopped record that is much shorter than its window the hardware makes only few points. What is measured is read
// from memory then, as finely as a record that fills the window. After all buffers were filled.
void RefineShortRecords();
void ForgetShortRecords();  // when there is a new one

}  // namespace orvista

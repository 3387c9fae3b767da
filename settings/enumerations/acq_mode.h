/*
 * Lists the acquisition modes as a scoped enum, normal being 0.
 */
#pragma once

namespace orvista {

enum class eAcqMode { normal, peakDetect, averaging, highResolution };

}  // namespace orvista

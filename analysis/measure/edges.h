#pragma once

// What the measurements of time share: edges at the middle threshold, and limits.

#include "analysis/core/measurement_dispatch.h"

namespace orvista {

// Finds the first source's edges and lets a marker show the middle threshold. noEdges when there are fewer than wanted.
enum class eBothClipped { measure, giveUp };  // when top and base are
eMeasStatus FindEdges(const tMeasContext& context, int wanted, eBothClipped whenClipped);

// Of one direction, the nearest to the source's reference; null when there is none.
const tSourceEdge* NearestEdge(const tMeasSource& source, bool rising);

// When the signal crossed the middle threshold. Records of more than 8 bits tell it within the sample.
bool HasFineTimes(const tMeasSource& source);
double TimeOnEdge(const tMeasSource& source, const tSourceEdge& edge, bool rising);

// When it passed the first and the last of its thresholds.
struct tEdgeEnds {
    double first, last;
};
tEdgeEnds EndsOfEdge(const tMeasSource& source, const tSourceEdge& edge, bool rising);

// Measures the time between the first and the third edge.
eMeasStatus MeasPeriod(tMeasContext& context);

// How fast an edge the front end lets through, in seconds from 10 % to 90 %.
double FrontEndRiseTime();

// A time too short for the front end or for the samples is reported as the shortest one that isn't.
eMeasStatus LimitFromBelow(tMeasResult& result, double limit);
double ShortestPulse(const tMeasSource& source);

}  // namespace orvista

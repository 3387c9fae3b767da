#include "calibration/calibration_progress.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>

#include "calibration/calibration_steps.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

std::atomic<bool> isCanceled = false;
bool isShown = false;
double expected = 1;  // seconds
std::int64_t start = 0;

// To the half minute where that says something.
std::string Minutes(unsigned seconds) {
    constexpr double fewMinutes = 5;
    const double minutes = seconds / 60.0;
    char text[32];
    if (minutes < fewMinutes) {
        std::snprintf(text, sizeof text, "%.1f", std::floor(minutes * 2 + 0.5) / 2);
    } else {
        std::snprintf(text, sizeof text, "%.0f", minutes);
    }
    return text;
}

}  // namespace

cCancelableCal::cCancelableCal() : cAbortable(isCanceled) {}

void CancelCalibration() {
    isCanceled = true;
    doAbort();  // an acquisition may be waiting
}

bool IsCalCanceled() {
    return isCanceled || Os::StopRequested();
}

void StartCalProgress(unsigned expectedSeconds) {
    isShown = true;
    expected = std::max(expectedSeconds, 1u);
    start = getTimeMs();
    hooks::openDialog(eDialog::userCalibration);
    hooks::startProgress({.id = eMessage::calibrating, .texts = {Minutes(expectedSeconds)}});
}

void EndCalProgress() {
    isShown = false;
    hooks::closeDialog(eDialog::userCalibration);
}

bool CalProgressTick() {
    if (isShown && !IsCalCanceled()) {
        constexpr double nearlyDone = 99;
        hooks::setProgress(int(std::min(double(getTimeMs() - start) / 10 / expected, nearlyDone)));
        hooks::serveDialog();
    }
    return !IsCalCanceled();
}

}  // namespace orvista

#include "calibration/calibration_progress.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <optional>

#include "calibration/calibration_steps.h"
#include "hardware/chips/settling_manager.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

std::atomic<bool> isCanceled = false;
bool isShown = false;
double expected = 1;  // seconds
std::optional<cBoardWatch> watch;

// To the half minute where that says something, and never none.
std::string Minutes(unsigned seconds) {
    constexpr double fewMinutes = 5;
    const double minutes = std::max(seconds / 60.0, 0.5);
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
    DoAbort();  // an acquisition may be waiting
}

bool IsCalCanceled() {
    return isCanceled || Os::StopRequested();
}

void StartCalProgress(unsigned expectedSeconds) {
    isShown = true;
    expected = std::max(expectedSeconds, 1u);
    watch.emplace();
    hooks::openDialog(eDialog::userCalibration);
    hooks::startProgress({.id = eMessage::calibrating, .texts = {Minutes(expectedSeconds)}});
}

void EndCalProgress() {
    isShown = false;
    hooks::serveDialog();  // the key that cancelled it does no more than that
    hooks::closeDialog(eDialog::userCalibration);
}

bool CalProgressTick() {
    if (isShown && !IsCalCanceled()) {
        constexpr double nearlyDone = 99;
        hooks::setProgress(int(std::min(100 * watch->Seconds() / expected, nearlyDone)));
        hooks::serveDialog();
    }
    return !IsCalCanceled();
}

}  // namespace orvista

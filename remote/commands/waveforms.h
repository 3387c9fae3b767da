#pragma once

#include "remote/engine/remote_call.h"
#include "storage/sample_writers/waveform_record.h"

namespace orvista {

// What programs download, and how: one choice for all of them.

// A pod, or any channel of it, is the pod. "Hardware missing" for what this instrument hasn't.
Happening ChooseWaveform(eChanId source);

// The chosen source's record, as FetchWaveform has it.
Happening FetchRecord(tDataReadout& record);

Happening WaveformData(RemoteCall& call);
Happening WaveformPoints(RemoteCall& call);  // 0 without a record

// One value of the preamble.
template <auto member>
Happening WaveformScale(RemoteCall& call) {
    tDataReadout record;
    const Happening result = FetchRecord(record);
    if (result == Happening::success) call.Answer(MakePreamble(record, TransferSettings()).*member);
    return result;
}

// The settings that are keywords.
template <auto member>
Happening Choose(RemoteCall& call) {
    auto& setting = TransferSettings().*member;
    setting = static_cast<std::remove_reference_t<decltype(setting)>>(call.Value(0));
    return Happening::success;
}
template <auto member>
Happening Chosen(RemoteCall& call) {
    call.Answer(static_cast<int>(TransferSettings().*member));
    return Happening::success;
}

}  // namespace orvista

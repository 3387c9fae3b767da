#pragma once

// HDF5 files are written and read by a program of their own: docs/waveform_files.md tells what is in them.

#include <optional>
#include <string>
#include <vector>

#include "hardware/records/reference_records.h"
#include "settings/wfmmem/reference_routines.h"
#include "tools/waveform-files/plain_waveform.h"

namespace orvista {

struct tStoredWaveform {
    tPlainWaveform head;
    std::vector<std::byte> samples;
};

// A signal of the screen, with the signal path halted; nothing when it has no samples. Pods are named by their first
// channel.
std::optional<tStoredWaveform> StoredWaveformOf(eChanId source);
// What a memory is to hold, without its skew.
tStoredWaveform StoredReference(eChanId reference, const tReferenceRecord& record, const ctrl::tReferenceView& view);
// The other way; nothing when the numbers make no sense.
std::optional<tReferenceRecord> RecordOf(const tStoredWaveform& waveform);

// Both leave the reason as the thread's last file error.
std::optional<std::string> MakeHdf5(const std::vector<tStoredWaveform>& waveforms);  // the file's content
std::optional<tStoredWaveform> ReadHdf5(const std::string& path);                    // its first analog signal

}  // namespace orvista

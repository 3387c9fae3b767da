/*
 * Collects the marks that settings leave and hands them to whatever depends on them. Before a mark
 * is stored, a hook set in the constructor can report that the running acquisition is affected.
 * Propagate() copies the relevant marks into the acquisition's record, while UpdateSourceSets()
 * empties the records that settings mark and spreads what it took over plots and sample buffers.
 * Digital channels and buses share one record, so lookups go through RecordOwner().
 */
#include "hardware/setup/change_records.h"

namespace orvista {

namespace {

eChanId RecordOwner(eChanId source) {
    switch (KindOf(source)) {
        case eSourceKind::digitalBit:
        case eSourceKind::digitalBus:
            return eChanId::d0;
        case eSourceKind::triggerInput:
            return eChanId::ext;
        default:
            return source;
    }
}

}  // namespace

tDvrChanges::tDvrChanges() {
    const auto always = [](const cChange&) { DvrChanges().beforeRecordChanges(); };
    for (cChange* change : {&acquisition, &trigger, &timebase[0], &timebase[1]}) change->SetOfRecords(always);
    const auto whenStored = [](const cChange& change) {
        // A record's place in mSources is its source's number, so the address difference gives
        // back the owner without a capture, which a plain function pointer could not hold.
        const auto owner = eChanId(&change - DvrChanges().mSources.data());
        if (DvrChanges().IsInRecords(owner)) DvrChanges().beforeRecordChanges();
    };
    for (cChange& source : mSources) source.SetOfRecords(whenStored);
}

// Stored, or what it triggers on.
bool tDvrChanges::IsInRecords(eChanId owner) const {
    const cSourceSet used =
        SignalSources().needed.Get() | SignalSources().displayed.Get() | SignalSources().trigger.Get();
    // Owners are compared, not sources: with a trigger on one digital channel, a mark for another
    // counts too, as both use d0's record.
    for (const eChanId source : used - kFunctions - kReferences)
        if (RecordOwner(source) == owner) return true;
    return false;
}

cChange& tDvrChanges::Of(eChanId source) {
    return mSources[Number(RecordOwner(source))];
}

void tDvrChanges::ClearLastPlots() {
    for (auto* records : {&lastScopePlots, &lastLogicPlots})
        for (cChange& record : *records) record.Clear();
}

// Get() leaves the marks in place for UpdateSourceSets(); once that has taken them, nothing is
// left here to pass on.
void tDvrChanges::Propagate(cSourceSet active) {
    for (const cChange& record : timebase)
        acquisition.Mark(record.Get() & (eChange::timeRange | eChange::timePosition));
    for (const cChange* record : {&trigger, &Of(eChanId::d0)}) acquisition.Mark(record->Get() & eChange::trigger);
    for (eChanId channel : active& kAnalogSources) acquisition.Mark(Of(channel).Get() & eChange::sources);
}

bool tDvrChanges::UpdateSourceSets() {
    // Taken, not read and cleared later: a mark that arrives meanwhile waits for the next time.
    std::array<eChange, kSources> own{};
    // Emptied once up front, because several displayed digital channels read the same entry, that
    // of d0; taking inside the loop below would give the marks to the first one alone.
    for (int i = 0; i < kSources; ++i) own[i] = mSources[i].Take();
    const std::array<eChange, 2> window{timebase[0].Take(), timebase[1].Take()};
    const eChange acquired = acquisition.Take() | trigger.Take(), common = acquired | display.Take();

    const cSourceSet displayed = SignalSources().displayed.Get();
    eChange changed = common | window[0] | window[1];
    if (displayed != mDisplayedBefore) changed = changed | eChange::sources;
    mDisplayedBefore = displayed;
    if (SignalSources().trigger.IsMember(eChanId::ext)) changed = changed | own[Number(eChanId::ext)];
    eChange told = acquired | window[0] | window[1];
    for (eChanId source : displayed) {
        if (!(kFunctions | kReferences).IsMember(source)) told = told | own[Number(RecordOwner(source))];
        const eChange marks = own[Number(RecordOwner(source))] - eChange::label;
        auto& plots = (kDigitalSources | kSerialSources).IsMember(source) ? lastLogicPlots : lastScopePlots;
        for (cChange& record : plots) record.Mark(marks);
        changed = changed | marks;
    }
    // A new timeRange raises the counter by one, however many sources are displayed; a lone
    // runState or restart leaves it as it is.
    if ((told - kAroundRecords - eChange::restart) != eChange::none) ++settings;
    if ((changed - eChange::runState) != eChange::none)  // the run state alone changes no sample
        for (eChanId source : displayed)
            for (std::size_t i = 0; i < window.size(); ++i)
                MarkBuffer(source, eWindow(i), own[Number(RecordOwner(source))] | common | window[i]);
    return changed != eChange::none;
}

// What was acquired must be read again before it is used. Computed waveforms stay, unless they are to be computed anew.
void tDvrChanges::MarkBuffer(eChanId source, eWindow window, eChange kinds) {
    OfBuffer(source, window).Mark(kinds - eChange::label);
    const eSourceKind kind = KindOf(source);
    if (kind == eSourceKind::reference) return;
    const bool recompute = (kinds & (eChange::sources | eChange::computation)) != eChange::none;
    // A function whose time base moved thus has its buffer marked, but samplesOutdated is not
    // called for it.
    if (kind == eSourceKind::function && !recompute) return;
    samplesOutdated(source, window);
}

tDvrChanges& DvrChanges() {
    static tDvrChanges changes;
    return changes;
}

}  // namespace orvista

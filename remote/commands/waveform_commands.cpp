#include "remote/commands/command_tables.h"
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/preferences/preference_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow waveformRows[] = {
    {":WAVeform:BYTeorder", later},
    {":WAVeform:COUNt", none, later},
    {":WAVeform:DATA", none, later},
    {":WAVeform:FORMat", later},
    {":WAVeform:POINts", later},
    {":WAVeform:POINts:DECimation", later},
    {":WAVeform:POINts:MODE", later},
    {":WAVeform:PREamble", none, later},
    {":WAVeform:SEGMented:COUNt", none, later},
    {":WAVeform:SEGMented:TTAG", none, control(indexedTimeTag)},
    {":WAVeform[:SETup]", none, queryList(":WAV:UNS?;VIEW?;BYT?;FORM?;POIN?;SOUR?;SOUR:SUBS?;")},
    {":WAVeform:SOURce", later},
    {":WAVeform:SOURce:SUBSource", later},
    {":WAVeform:TYPE", none, later},
    {":WAVeform:UNSigned", later},
    {":WAVeform:VEXPand", control(expandMode)},
    {":WAVeform:VIEW", later},
    {":WAVeform:XINCrement", none, later},
    {":WAVeform:XORigin", none, later},
    {":WAVeform:XREFerence", none, later},
    {":WAVeform:YINCrement", none, later},
    {":WAVeform:YORigin", none, later},
    {":WAVeform:YREFerence", none, later},
};

}  // namespace

constinit const cCommandTree::Table waveformCommands = waveformRows;

}  // namespace orvista

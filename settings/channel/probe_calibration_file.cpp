/*
 * Keeps the calibration of the probe at each channel in an XML file of its own, and brings it
 * back. Reading accepts a file only if its version, probe id and serial number fit, and then
 * checks each number before it replaces a known one. Calibration values are stored as the bits of
 * a double, written as an integer. Text files of eleven lines are turned into the same XML form
 * and then deleted, after which the ordinary reading can take them up.
 */
#include "settings/channel/probe_calibration_file.h"

#include <array>
#include <bit>
#include <charconv>
#include <cmath>
#include <sstream>

#include <pugixml.hpp>

#include "hardware/frontend/probe_manager.h"
#include "runtime/clocks.h"
#include "runtime/file_system.h"
#include "runtime/text_utilities.h"
#include "runtime/version_info.h"
#include "settings/channel/channel_controls.h"

namespace orvista::ctrl {

namespace {

// Written into new files and demanded when reading, so raising it makes the existing files
// unreadable.
constexpr int fileVersion = 1000;
constexpr char smartProbe[] = "K773XR";

// Units count from 0 but file names from 1: unit 0 has probeCalChan1.
std::string PathOf(int unit, const char* extension) {
    return "\\Corvane Flash\\config\\probeCalChan" + std::to_string(unit + 1) + "." + extension;
}

// A number stands there by its bits, so that it comes back as it was.
std::string BitsOf(double value) {
    // 1.0, for instance, is written as 4607182418800017408.
    return std::to_string(std::bit_cast<std::int64_t>(value));
}
// Gives nothing for an empty text, for anything left over after the integer, and for bits that are
// infinite or not a number. A plain "1.0" is refused as well, since reading stops at the point.
std::optional<double> NumberOf(const pugi::xml_node& node) {
    const std::string_view text = node.text().get();
    std::int64_t bits = 0;
    const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), bits);
    const auto value = std::bit_cast<double>(bits);
    if (fault != std::errc() || end != text.data() + text.size() || !std::isfinite(value)) return {};
    return value;
}

// Returns the new node, so that the caller can attach attributes to it.
template <class T>
pugi::xml_node Add(pugi::xml_node parent, const char* name, const T& value) {
    pugi::xml_node node = parent.append_child(name);
    if constexpr (std::is_arithmetic_v<T>)
        node.text().set(value);
    else
        node.text().set(std::string(value).c_str());
    return node;
}

// The version is a text because the conversion passes on the first line of its old file. The
// returned node belongs to the document and is valid only as long as that exists.
pugi::xml_node AddHead(pugi::xml_document& document, const std::string& version) {
    pugi::xml_node setup = document.append_child("probeSetup");
    setup.append_attribute("fileVersion") = version.c_str();
    setup.append_attribute("softwareVersion") = GetSoftwareVersion().c_str();
    pugi::xml_node probe = setup.append_child("probe");
    probe.append_attribute("date") = FormatDateTime("%x %X", ReadClock()).c_str();
    return probe;
}

bool Save(const pugi::xml_document& document, int unit) {
    std::ostringstream text;
    document.save(text, "  ");
    return WriteWholeFile(PathOf(unit, "xml"), text.str());
}

// The smart probe has an offset for each attenuation and mode.
void AddSmartProbe(pugi::xml_node parent, const cSmartProbe& probe) {
    pugi::xml_node node = parent.append_child(smartProbe);
    node.append_attribute("version") = 1;
    for (int attenuation = 0; attenuation < reg::probe::smartAttenuations; ++attenuation) {
        for (int mode = 0; mode < reg::probe::smartModes; ++mode) {
            // Each term carries its attenuation and mode, so reading doesn't depend on the order.
            pugi::xml_node offset = Add(node, "offsetB0", BitsOf(probe.OffsetTerm(attenuation, mode)));
            offset.append_attribute("attn") = attenuation;
            offset.append_attribute("mode") = mode;
        }
    }
}
void ReadSmartProbe(const pugi::xml_node& node, cSmartProbe& probe) {
    for (const pugi::xml_node& offset : node.children("offsetB0")) {
        // A missing attribute becomes -1 and fails the range check below. A term that is skipped
        // leaves the probe's present one in place.
        const int attenuation = offset.attribute("attn").as_int(-1), mode = offset.attribute("mode").as_int(-1);
        const auto value = NumberOf(offset);
        if (attenuation < 0 || attenuation >= reg::probe::smartAttenuations || mode < 0 ||
            mode >= reg::probe::smartModes || !value || std::abs(*value) >= 1)
            continue;
        probe.SetOffsetTerm(attenuation, mode, *value);
    }
}

void RecallHead(const pugi::xml_node& probe, int unit) {
    // The name decides; the number is used only if the name is missing or unknown. A head that the
    // control doesn't accept changes nothing.
    const tEnumEntry* named = FindEntry(probeHeadValues, probe.child_value("probeHeadName"));
    const int head = named ? named->value : probe.child("probeHeadEnum").text().as_int(-1);
    if (chanProbeHead[unit].Accepts(head)) chanProbeHead[unit].SetValue(head);
}

}  // namespace

bool WriteProbeCalFile(int unit) {
    const tProbe found = ProbeMgr().Probe(unit);
    pugi::xml_document document;
    pugi::xml_node probe = AddHead(document, std::to_string(fileVersion));
    // A probe without offset terms still gets both entries, from a default-made offset. Reading
    // ignores them, as it only fills an offset that the probe already has.
    const tProbeOffset offset = found.offset.value_or(tProbeOffset{});
    const auto head = int(chanProbeHead[unit].Get());
    Add(probe, "id", int(found.id));
    Add(probe, "model", found.model);
    Add(probe, "serialNumber", found.serial);
    Add(probe, "offsetB0", BitsOf(offset.b0));
    Add(probe, "offsetB1", BitsOf(offset.b1));
    for (int i = 0; i < 4; ++i) Add(probe, "attn", BitsOf(found.attenuations[i])).append_attribute("index") = i;
    if (const tEnumEntry* entry = FindEntry(probeHeadValues, head)) Add(probe, "probeHeadName", entry->keyword);
    Add(probe, "probeHeadEnum", head);
    if (const cSmartProbe* smart = ProbeMgr().SmartProbe(unit)) AddSmartProbe(probe, *smart);
    return Save(document, unit);
}

bool ReadProbeCalFile(int unit) {
    const std::string path = PathOf(unit, "xml");
    if (!FileExists(path)) return false;
    const auto content = ReadWholeFile(path, 1 << 20);
    pugi::xml_document document;
    if (!content || !document.load_string(content->c_str())) return false;
    const pugi::xml_node setup = document.child("probeSetup"), probe = setup.child("probe");
    // A missing version reads as 0 and is refused like a wrong one.
    if (!probe || setup.attribute("fileVersion").as_int() != fileVersion) return false;

    const tProbe found = ProbeMgr().Probe(unit);
    // The calibration belongs to one particular probe, not to the channel: another one of the same
    // kind has a different serial number and gets none of it.
    if (probe.child("id").text().as_int() != int(found.id) || found.serial != probe.child_value("serialNumber"))
        return false;
    ProbeMgr().Change(unit, [&](tProbe& known) {
        const auto b0 = NumberOf(probe.child("offsetB0")), b1 = NumberOf(probe.child("offsetB1"));
        // The two terms only make sense together, so one bad value keeps both old ones.
        if (known.offset && b0 && b1 && *b1 != 0 && std::abs(*b0) < 1) known.offset->b0 = *b0, known.offset->b1 = *b1;
        for (const pugi::xml_node& factor : probe.children("attn")) {
            const int index = factor.attribute("index").as_int(-1);
            const auto value = NumberOf(factor);
            // Attenuations are taken one by one, so a bad one doesn't hold up the others. The
            // result is true even if some values were left out.
            if (index >= 0 && index < 4 && value && *value > 0) known.attenuations[index] = *value;
        }
    });
    RecallHead(probe, unit);
    if (cSmartProbe* smart = ProbeMgr().SmartProbe(unit)) ReadSmartProbe(probe.child(smartProbe), *smart);
    return true;
}

// The lines are, in order: version, probe id, serial number, two offset terms, four attenuations,
// head name and head number. The numbers are copied as text, so they must already be in the form
// that NumberOf() reads.
void ConvertProbeCalText(int unit) {
    constexpr std::size_t lineCount = 11;
    const std::string path = PathOf(unit, "txt");
    if (!FileExists(path)) return;
    const auto content = ReadWholeFile(path, 1 << 20);
    if (!content) return;
    std::istringstream stream(*content);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    // A file with any other number of lines isn't converted, but is still deleted below.
    if (lines.size() == lineCount) {
        pugi::xml_document document;
        pugi::xml_node probe = AddHead(document, lines[0]);
        const int id = std::atoi(lines[1].c_str());
        Add(probe, "id", id);
        // The text has no model, so it is looked up by the id.
        Add(probe, "model", FindProbeByKind(eProbeId{id}).model);
        Add(probe, "serialNumber", lines[2]);
        Add(probe, "offsetB0", lines[3]);
        Add(probe, "offsetB1", lines[4]);
        for (int i = 0; i < 4; ++i) Add(probe, "attn", lines[5 + i]).append_attribute("index") = i;
        Add(probe, "probeHeadName", lines[9]);
        Add(probe, "probeHeadEnum", lines[10]);
        if (!Save(document, unit)) return;  // the next start tries again
    }
    // Once the text is gone, a later call can't overwrite a newer XML file with these old values.
    DeletePath(path);
}

}  // namespace orvista::ctrl

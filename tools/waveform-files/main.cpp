// wavefile write PLAIN HDF5: makes a file of the signals.
// wavefile read HDF5 PLAIN: takes the first analog signal of a file. Ends with 1 when it holds none that is complete.

#include <hdf5.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "tools/own_limits.h"
#include "tools/waveform-files/plain_waveform.h"

namespace orvista {
namespace {

constexpr const char* samplesName = "samples";

// An object of the library; negative: there is none.
class cObject {
public:
    cObject(hid_t id, herr_t (*close)(hid_t)) : mId(id), mClose(close) {}
    ~cObject() {
        if (mId >= 0) mClose(mId);
    }
    // A copy would close the same id a second time.
    cObject(const cObject&) = delete;
    cObject& operator=(const cObject&) = delete;

    explicit operator bool() const { return mId >= 0; }
    // Lets the object stand wherever the library wants an id. A negative one makes that call fail
    // too, so a chain of calls can be checked at its end.
    operator hid_t() const { return mId; }

private:
    hid_t mId;
    herr_t (*mClose)(hid_t);
};

struct tCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using tPlainFile = std::unique_ptr<std::FILE, tCloser>;

// Every attribute of a signal, in both directions.
template <class Waveform, class Texts, class Numbers>
bool ForEachAttribute(Waveform& waveform, Texts text, Numbers number) {
    // One list serves both directions, so names and fields can't drift apart. The first that fails
    // ends it, except for the last two: their results are dropped, and when a file lacks them the
    // fields keep their 0.
    return text("label", waveform.label) && text("x_unit", waveform.xUnit) && text("y_unit", waveform.yUnit) &&
           number("x_origin", waveform.xOrigin) && number("x_increment", waveform.xIncrement) &&
           number("y_origin", waveform.yOrigin) && number("y_increment", waveform.yIncrement) &&
           number("y_reference", waveform.yReference) && number("y_scale", waveform.yScale) &&
           number("y_offset", waveform.yOffset) &&
           // Older files don't tell.
           (number("of_clipped", waveform.ofClipped), number("is_faster", waveform.isFaster), true);
}

// --- Writing

bool WriteAttribute(hid_t group, const char* name, hid_t type, const void* value) {
    const cObject space(H5Screate(H5S_SCALAR), H5Sclose);
    const cObject attribute(H5Acreate2(group, name, type, space, H5P_DEFAULT, H5P_DEFAULT), H5Aclose);
    return attribute && H5Awrite(attribute, type, value) >= 0;
}

bool WriteText(hid_t group, const char* name, const char* text) {
    const cObject type(H5Tcopy(H5T_C_S1), H5Tclose);
    H5Tset_size(type, H5T_VARIABLE);  // which Python reads as a text
    H5Tset_cset(type, H5T_CSET_UTF8);
    // For texts of variable length the library wants the address of the pointer, not the
    // characters.
    return WriteAttribute(group, name, type, &text);
}

bool WriteSamples(hid_t group, const tPlainWaveform& waveform, const void* samples) {
    constexpr hsize_t chunk = 65'536;
    constexpr unsigned deflate = 1;
    // A chunk must not exceed a data set of fixed size: 1000 samples get a chunk of 1000, 100000
    // get chunks of 65536. With no samples the chunk would be 0, which the library refuses, and
    // writing fails.
    const hsize_t count = waveform.samples, piece = count < chunk ? count : chunk;
    const cObject space(H5Screate_simple(1, &count, nullptr), H5Sclose);
    const cObject layout(H5Pcreate(H5P_DATASET_CREATE), H5Pclose);
    if (H5Pset_chunk(layout, 1, &piece) < 0 || H5Pset_deflate(layout, deflate) < 0) return false;
    // The file is little-endian on every machine; the library converts from the machine's own
    // order, given below.
    const hid_t stored = waveform.isDigital ? H5T_STD_U16LE : H5T_IEEE_F32LE;
    const cObject set(H5Dcreate2(group, samplesName, stored, space, H5P_DEFAULT, layout, H5P_DEFAULT), H5Dclose);
    const hid_t given = waveform.isDigital ? H5T_NATIVE_UINT16 : H5T_NATIVE_FLOAT;
    return set && H5Dwrite(set, given, H5S_ALL, H5S_ALL, H5P_DEFAULT, samples) >= 0;
}

bool WriteWaveform(hid_t file, const tPlainWaveform& waveform, const void* samples) {
    // Fails if the file already has a group of this name, so two signals of one name make the
    // whole Write() fail.
    const cObject group(H5Gcreate2(file, waveform.name, H5P_DEFAULT, H5P_DEFAULT, H5P_DEFAULT), H5Gclose);
    return group &&
           ForEachAttribute(
               waveform, [&](const char* name, const char* text) { return WriteText(group, name, text); },
               [&](const char* name, double value) {
                   return WriteAttribute(group, name, H5T_NATIVE_DOUBLE, &value);
               }) &&
           WriteSamples(group, waveform, samples);
}

// The library makes the file in memory: it wouldn't take every name that the instrument gives.
bool Store(hid_t file, const char* to) {
    // What the library still holds back must be in the image before it is measured and copied.
    if (H5Fflush(file, H5F_SCOPE_LOCAL) < 0) return false;
    // Without a buffer the call only tells the size. A failure is negative and becomes 0, which
    // the test for an empty image catches.
    std::vector<char> image(std::size_t(std::max<ssize_t>(H5Fget_file_image(file, nullptr, 0), 0)));
    const tPlainFile stored(std::fopen(to, "wb"));
    // The flush brings out write errors, such as a full disk, while they can still be reported:
    // tCloser drops what fclose returns.
    return !image.empty() && stored && H5Fget_file_image(file, image.data(), image.size()) > 0 &&
           std::fwrite(image.data(), 1, image.size(), stored.get()) == image.size() && std::fflush(stored.get()) == 0;
}

bool Write(const char* from, const char* to) {
    constexpr std::size_t growth = 1 << 20;
    const tPlainFile plain(std::fopen(from, "rb"));
    const cObject inMemory(H5Pcreate(H5P_FILE_ACCESS), H5Pclose);
    // With false the library never writes this file to disk; the name given below is only a label.
    if (!plain || H5Pset_fapl_core(inMemory, growth, false) < 0) return false;
    const cObject file(H5Fcreate("waveforms", H5F_ACC_TRUNC, H5P_DEFAULT, inMemory), H5Fclose);
    if (!file) return false;
    // One head is read over the last, each followed by as many bytes of samples as it announces.
    // Nothing is stored until all signals are in, so a failure on the way leaves the target
    // untouched.
    for (tPlainWaveform waveform; std::fread(&waveform, sizeof waveform, 1, plain.get()) == 1;) {
        std::vector<char> samples(waveform.Bytes());
        if (std::fread(samples.data(), 1, samples.size(), plain.get()) != samples.size()) return false;
        if (!WriteWaveform(file, waveform, samples.data())) return false;
    }
    return Store(file, to);
}

// --- Reading

bool ReadNumber(hid_t group, const char* name, double& value) {
    if (H5Aexists(group, name) <= 0) return false;
    const cObject attribute(H5Aopen(group, name, H5P_DEFAULT), H5Aclose);
    const cObject space(H5Aget_space(attribute), H5Sclose);
    // The library writes as many numbers as the attribute holds, and there is room for one: an
    // array of ten would run past value.
    return H5Sget_simple_extent_npoints(space) == 1 && H5Aread(attribute, H5T_NATIVE_DOUBLE, &value) >= 0;
}

// Of any length, cut to what there is room for.
template <std::size_t size>
bool ReadText(hid_t group, const char* name, char (&text)[size]) {
    if (H5Aexists(group, name) <= 0) return false;
    const cObject attribute(H5Aopen(group, name, H5P_DEFAULT), H5Aclose);
    const cObject type(H5Aget_type(attribute), H5Tclose), space(H5Aget_space(attribute), H5Sclose);
    if (H5Tget_class(type) != H5T_STRING || H5Sget_simple_extent_npoints(space) != 1) return false;
    std::string value;
    if (H5Tis_variable_str(type) > 0) {
        char* given = nullptr;
        if (H5Aread(attribute, type, &given) < 0 || !given) return false;
        // Copied because the library allocated the text, and only its own function may free it.
        value = given;
        H5free_memory(given);
    } else {
        // A text of fixed length may fill its bytes without a final zero; the string adds its own
        // behind them.
        value.resize(H5Tget_size(type));
        if (H5Aread(attribute, type, value.data()) < 0) return false;
    }
    // The last byte isn't written, so text must come in filled with zeros, as a new tPlainWaveform
    // has it. A label of 60 characters keeps 47 and its zero.
    std::strncpy(text, value.c_str(), size - 1);
    return true;
}

bool ReadSamples(hid_t set, tPlainWaveform& waveform, std::vector<float>& samples) {
    const cObject space(H5Dget_space(set), H5Sclose);
    hsize_t count = 0;
    // The number of dimensions comes first, since the second call writes one size for each and
    // count takes only one.
    if (H5Sget_simple_extent_ndims(space) != 1 || H5Sget_simple_extent_dims(space, &count, nullptr) != 1) return false;
    // Checked before the resize, so the file can't ask for more than 65536 floats.
    if (count < 2 || count > tPlainWaveform::mostSamples) return false;
    waveform.samples = count;
    samples.resize(count);
    // Converts what is stored, such as doubles, to floats. It reads the whole set, so samples must
    // already have its full size.
    return H5Dread(set, H5T_NATIVE_FLOAT, H5S_ALL, H5S_ALL, H5P_DEFAULT, samples.data()) >= 0;
}

// What lies in this file itself. Other links lead elsewhere, also to other files.
bool IsOwn(hid_t group, const char* name, H5O_type_t type) {
    H5L_info_t link;
    H5O_info_t object;
    // The order matters: asking for the object follows the link, so the link must be known to be a
    // hard one first.
    return H5Lexists(group, name, H5P_DEFAULT) > 0 && H5Lget_info(group, name, &link, H5P_DEFAULT) >= 0 &&
           link.type == H5L_TYPE_HARD && H5Oget_info_by_name(group, name, &object, H5P_DEFAULT) >= 0 &&
           object.type == type;
}

bool HasOwnData(hid_t set) {
    const cObject layout(H5Dget_create_plist(set), H5Pclose);
    // A virtual set draws its samples from other sets, and an external one keeps them in other
    // files, even behind a hard link.
    return layout && H5Pget_layout(layout) != H5D_VIRTUAL && H5Pget_external_count(layout) == 0;
}

bool ReadWaveform(hid_t file, const char* name, tPlainWaveform& waveform, std::vector<float>& samples) {
    if (!IsOwn(file, name, H5O_TYPE_GROUP)) return false;
    const cObject group(H5Gopen2(file, name, H5P_DEFAULT), H5Gclose);
    if (!group || !IsOwn(group, samplesName, H5O_TYPE_DATASET)) return false;
    const cObject set(H5Dopen2(group, samplesName, H5P_DEFAULT), H5Dclose);
    if (!set || !HasOwnData(set)) return false;
    const cObject type(H5Dget_type(set), H5Tclose);
    if (H5Tget_class(type) != H5T_FLOAT) return false;  // digital signals are no reference
    std::strncpy(waveform.name, name, sizeof waveform.name - 1);
    // Taken as auto&, the text keeps its array type, from which ReadText() gets the size. Samples
    // come last, so a signal that lacks an attribute costs no reading of them.
    return ForEachAttribute(
               waveform, [&](const char* key, auto& text) { return ReadText(group, key, text); },
               [&](const char* key, double& value) { return ReadNumber(group, key, value); }) &&
           ReadSamples(set, waveform, samples);
}

std::vector<std::string> NamesIn(hid_t file) {
    std::vector<std::string> names;
    const auto add = [](hid_t, const char* name, const H5L_info_t*, void* list) -> herr_t {
        static_cast<std::vector<std::string>*>(list)->emplace_back(name);
        return 0;
    };
    // Goes by name in rising order, so "first" means by its characters: "CH10" comes before "CH2".
    // The list travels as a bare pointer because the callback can't capture, and 0 tells the
    // library to go on.
    H5Literate(file, H5_INDEX_NAME, H5_ITER_INC, nullptr, add, &names);
    return names;
}

bool Read(const char* from, const char* to) {
    // Empties the target at once, so it stays behind empty if no signal fits.
    const tPlainFile plain(std::fopen(to, "wb"));
    // Of its ways to read, the one that doesn't look for the file's name: who saves it anew may have taken that away.
    const cObject way(H5Pcreate(H5P_FILE_ACCESS), H5Pclose);
    if (!plain || H5Pset_fapl_stdio(way) < 0) return false;
    const cObject file(H5Fopen(from, H5F_ACC_RDONLY, way), H5Fclose);
    if (!file) return false;
    const cOpensNothing whateverItNames;
    for (const std::string& name : NamesIn(file)) {
        // New for each name: what a refused signal filled in must not reach the next, and
        // ReadText() counts on the zeros.
        tPlainWaveform waveform;
        std::vector<float> samples;
        if (!ReadWaveform(file, name.c_str(), waveform, samples)) continue;
        return std::fwrite(&waveform, sizeof waveform, 1, plain.get()) == 1 &&
               std::fwrite(samples.data(), sizeof(float), samples.size(), plain.get()) == samples.size() &&
               std::fflush(plain.get()) == 0;
    }
    return false;
}

}  // namespace
}  // namespace orvista

int main(int count, char** arguments) {
    orvista::LimitProcessor(2);  // on some damaged files the library goes round for ever
    orvista::LimitMemory(512 << 20);
    // The program's own name counts too, so three arguments make four.
    const std::string_view what = count == 4 ? arguments[1] : "";
    // Stops the library from printing its errors: reading tries signals that may not fit, and the
    // results are checked here.
    H5Eset_auto2(H5E_DEFAULT, nullptr, nullptr);
    if (what == "write") return orvista::Write(arguments[2], arguments[3]) ? 0 : 1;
    if (what == "read") return orvista::Read(arguments[2], arguments[3]) ? 0 : 1;
    std::fputs("usage: wavefile write PLAIN HDF5 | wavefile read HDF5 PLAIN\n", stderr);
    return 2;
}

// The four installed measurements. Installing and clearing moves them between their places; nobody else sets them.
#include "settings/areas/measurement/measurement_controls.h"

namespace orvista::ctrl {

namespace {

// Starts from the full set and takes two types out, so a type added to eMeasType can be installed
// at once unless it is removed here.
constexpr cSet<eMeasType> InstallableTypes() {
    cSet<eMeasType> types = cSet<eMeasType>::All();
    types.Remove(eMeasType::extinctionRatio);
    types.Remove(eMeasType::callback);
    return types;
}

// clang-format off
cEnumCtrl<eChanId>::Definition Source(int index, const char* name, const char* label) {
    // The designated initialisers have to stay in the order of the members in Definition, or this
    // does not compile. An unused place has no source, hence the initial none and the two flags
    // for empty values.
    return {.group = Group::meas, .index = index, .name = name, .label = label, .initial = eChanId::none,
            .mayBeEmpty = true, .keepsEmpty = true, .attributes = noLimitMessage};
}
cEnumCtrl<eMeasType>::Definition Type(int index, const char* name, const char* label) {
    // allowed keeps out the types that InstallableTypes removes, for all four places alike.
    return {.group = Group::meas, .index = index, .name = name, .label = label, .initial = eMeasType::none,
            .allowed = InstallableTypes(), .mayBeEmpty = true, .keepsEmpty = true, .attributes = noLimitMessage};
}
cEnumCtrl<eSlope>::Definition Slope(int index, const char* name, const char* label) {
    // Only the two listed slopes are allowed, whatever else eSlope has. It starts positive but may
    // also be empty.
    return {.group = Group::meas, .index = index, .name = name, .label = label, .initial = eSlope::positive,
            .allowed = {eSlope::negative, eSlope::positive}, .mayBeEmpty = true, .keepsEmpty = true,
            .attributes = noLimitMessage};
}
cUi32Ctrl::Definition Count(int index, const char* name, const char* label) {
    // Has no flags for an empty value, unlike the other three kinds. The 4 digits are just enough
    // for the upper limit of 1000.
    return {.group = Group::meas, .index = index, .name = name, .label = label, .limits = {0, 1000, 1}, .digits = 4,
            .attributes = noLimitMessage};
}
// clang-format on

}  // namespace

// Each place consists of seven controls: two sources, the type, two slopes and two counts. They
// describe one measurement, so code that moves it to another place has to move all seven.
cEnumCtrl<eChanId> meas1Src1(Source(4, "meas1Src1", "Meas 1 Source 1"));
cEnumCtrl<eChanId> meas1Src2(Source(5, "meas1Src2", "Meas 1 Source 2"));
cEnumCtrl<eChanId> meas2Src1(Source(7, "meas2Src1", "Meas 2 Source 1"));
cEnumCtrl<eChanId> meas2Src2(Source(8, "meas2Src2", "Meas 2 Source 2"));
cEnumCtrl<eChanId> meas3Src1(Source(10, "meas3Src1", "Meas 3 Source 1"));
cEnumCtrl<eChanId> meas3Src2(Source(11, "meas3Src2", "Meas 3 Source 2"));
// The first three places have indexes in steps of three, from 4, 7 and 10, but the fourth starts
// at 33. An index can therefore not be worked out from the number of the place.
cEnumCtrl<eChanId> meas4Src1(Source(33, "meas4Src1", "Meas 4 Source 1"));
cEnumCtrl<eChanId> meas4Src2(Source(34, "meas4Src2", "Meas 4 Source 2"));

// The type takes the index after its two sources: 4 and 5, then 6. The fourth place keeps to this
// with 33, 34 and 35.
cEnumCtrl<eMeasType> meas1Alg(Type(6, "meas1Alg", "Meas 1 Algorithm"));
cEnumCtrl<eMeasType> meas2Alg(Type(9, "meas2Alg", "Meas 2 Algorithm"));
cEnumCtrl<eMeasType> meas3Alg(Type(12, "meas3Alg", "Meas 3 Algorithm"));
cEnumCtrl<eMeasType> meas4Alg(Type(35, "meas4Alg", "Meas 4 Algorithm"));

// From here the indexes run on without a gap, two for each place: measurement 3, source 2 has 36 +
// 2 * 2 + 1 = 41.
cEnumCtrl<eSlope> meas1Src1Slope(Slope(36, "meas1Src1Slope", "Meas 1 Source 1 Slope"));
cEnumCtrl<eSlope> meas1Src2Slope(Slope(37, "meas1Src2Slope", "Meas 1 Source 2 Slope"));
cEnumCtrl<eSlope> meas2Src1Slope(Slope(38, "meas2Src1Slope", "Meas 2 Source 1 Slope"));
cEnumCtrl<eSlope> meas2Src2Slope(Slope(39, "meas2Src2Slope", "Meas 2 Source 2 Slope"));
cEnumCtrl<eSlope> meas3Src1Slope(Slope(40, "meas3Src1Slope", "Meas 3 Source 1 Slope"));
cEnumCtrl<eSlope> meas3Src2Slope(Slope(41, "meas3Src2Slope", "Meas 3 Source 2 Slope"));
cEnumCtrl<eSlope> meas4Src1Slope(Slope(42, "meas4Src1Slope", "Meas 4 Source 1 Slope"));
cEnumCtrl<eSlope> meas4Src2Slope(Slope(43, "meas4Src2Slope", "Meas 4 Source 2 Slope"));

// Setup files spell these names so.
cUi32Ctrl Meas1Src1Count(Count(44, "Meas1Src1Count", "Meas 1 Src 1 Count"));
// Each count has the index of its slope plus 8: 37 becomes 45 here, and 43 becomes 51 for the
// last.
cUi32Ctrl Meas1Src2Count(Count(45, "Meas1Src2Count", "Meas 1 Src 2 Count"));
cUi32Ctrl Meas2Src1Count(Count(46, "Meas2Src1Count", "Meas 2 Src 1 Count"));
cUi32Ctrl Meas2Src2Count(Count(47, "Meas2Src2Count", "Meas 2 Src 2 Count"));
cUi32Ctrl Meas3Src1Count(Count(48, "Meas3Src1Count", "Meas 3 Src 1 Count"));
cUi32Ctrl Meas3Src2Count(Count(49, "Meas3Src2Count", "Meas 3 Src 2 Count"));
cUi32Ctrl Meas4Src1Count(Count(50, "Meas4Src1Count", "Meas 4 Src 1 Count"));
cUi32Ctrl Meas4Src2Count(Count(51, "Meas4Src2Count", "Meas 4 Src 2 Count"));

}  // namespace orvista::ctrl

/*
 * Saves a setup with a partly used mask region, recalls it after a reset to defaults, and checks
 * that just the vertices within the region's count return.
 */
#include <doctest/doctest.h>

#include "controls/engine.h"
#include "settings/catalogue.h"
#include "settings/mask/mask_controls.h"

using namespace orvista::ctrl;

TEST_CASE("A setup holds the vertices of the mask in use, and no others") {
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    engine.Start(Catalogue());
    engine.RecallDefault(true);
    // Region 1 counts three vertices while four are written, so entry 3 lies beyond the count and
    // must come back as 0.
    MaskRegionNumVertices.Set(3, 1);
    for (int vertex = 0; vertex < 4; ++vertex) MaskRegion1XVertices.Set(1.2345678e-6 * vertex, vertex);
    ResolveCtrlSys();
    const std::string setup = engine.SaveSetupToString();

    engine.RecallDefault(true);
    REQUIRE(MaskRegionNumVertices.Get(1) == 0);
    REQUIRE(engine.RecallSetupFromString(setup) == eSetupResult::done);
    CHECK(MaskRegionNumVertices.Get(1) == 3);
    CHECK(MaskRegion1XVertices.Get(2) == doctest::Approx(2.4691356e-6).epsilon(1e-12));
    CHECK(MaskRegion1XVertices.Get(3) == 0);
    CHECK(MaskRegion1XVertices.SavedEntries() == 3);
    CHECK(MaskRegion0XVertices.SavedEntries() == 0);
}

/*
 * Checks how vinyl layers are grouped into draws, placed on a car, loaded and released. Tests that
 * need a car dress the one from WrapShop, then read back the pixel that a camera sees in the
 * middle of its picture. Where loading happens in the background, a test must keep calling an
 * update until the model is done, or it would look too early. The batching and matrix functions
 * are also called directly, without a car.
 */
#include "carmodel/CarLook.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "carmodel/WrapShop.h"
#include "carmodel/looks/CarCustomization.h"
#include "driving/CarUtils.h"
#include <doctest/doctest.h>

// The expected numbers are twice the slots used, less two, plus one for three colours: "11111"
// fills four slots (6) and opens a draw with one (0). A symmetric layer takes two slots, so "111S"
// splits into three (4) and two (2). A layer outside the asked group takes none and does not part
// its neighbours: "3g3" is one draw of two (3).
TEST_CASE("layers share a draw while they have as many colours and fit into four slots")
{
    // 1 and 3: so many colours; S: symmetric, of one colour; g: only on the glass
    const struct { std::string layers; std::vector<int> passes; } cases[] = {
        {"11111", {6, 0}}, {"131", {0, 1, 0}}, {"111S", {4, 2}}, {"SS1", {6, 0}}, {"3g3", {3}}, {"g", {}}, {"33333", {7, 1}},
    };
    for (const auto& c : cases)
    {
        INFO(c.layers);
        LiveryLayers layers;
        for (const char kind : c.layers)
            layers.push_back(std::make_shared<LiveryLayer>(
                VinylLayer{.groupMask = kind == 'g' ? 2 : 1, .isSymmetry = kind == 'S', .colors = std::vector<Color>(kind == '3' ? 3 : 1)}));
        std::vector<int> passes;
        for (const LayerBatch& batch : BatchLayers(layers, 0))
            passes.push_back(batch.passId());
        CHECK(passes == c.passes);
    }
}

TEST_CASE_FIXTURE(WrapShop, "a vinyl is seen where it was put, and later ones lie on top")
{
    CHECK(model.livery.textureArray.empty());
    const VinylLayer red = OnRightDoor(Star, {vinylRed}), green = OnRightDoor(Star, {vinylGreen});
    VinylLayer both = green, through = green, flat = green, nowhere = green;
    both.isSymmetry = through.isPassThrough = true;
    flat.scale.x = 0;
    nowhere.groupMask = 0;
    // The cases share one car and each replaces the layers of the one before, so the empty list
    // comes last, when there is something to take off. Four greens fill a draw, so the red after
    // them shows that a later draw covers an earlier one.
    const struct { const char* name; std::vector<VinylLayer> layers; const char *right, *left; } cases[] = {
        {"one side",               {red},                                                    "r", ""},
        {"in one draw",            {red, green},                                             "g", ""},
        {"in the next draw",       {green, green, green, green, red},                        "r", ""},
        {"symmetric",              {red, red, both, red},                                    "r", "g"},
        {"through the car",        {through},                                                "g", "g"},
        {"three colours",          {red, OnRightDoor(Seven, {vinylRed, vinylBlue, vinylRed})}, "b", ""},
        {"its own colour",         {OnRightDoor(Star)},                                      "rg", ""},
        {"those that cannot show", {red, flat, nowhere, OnRightDoor(999, {vinylGreen})},     "r", ""},
        {"more than a car wears",  std::vector(60, red),                                     "r", ""},
        {"taken off",              {},                                                       "", ""},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        Wear(c.layers);
        CHECK_FALSE(model.IsLoading());
        CHECK(SeenOnDoor(1, 0.53f) == c.right);
        CHECK(SeenOnDoor(-1, 0.53f) == c.left);
        // Half of the 0.5 scale is 0.25, so a point 0.4 ahead of the layer's middle must be bare.
        CHECK(SeenOnDoor(1, 0.55f, 0.4f) == "");
    }
    CHECK(errors.empty());
}

TEST_CASE("a mirrored layer is a mirror image, unless it has a picture for that side")
{
    LiveryLayer layer(WrapShop::OnRightDoor(Seven));
    // At a scale of 0.5, a point 0.1 ahead becomes 0.1 / 0.5 = 0.2. The other side gives the same
    // 0.2, hence a mirror image; flipped, it gives -0.2, so the picture is not reversed there.
    // Later the half turn cancels the horizontal flip along this axis.
    const auto acrossAt = [&](float side, bool flipped)        // of a point ahead of its middle; above 0 is the picture's right
    {
        return TransformPoint(GetRenderMatrix(layer, side < 0, flipped), {0.85f * side, 0.55f, 0.1f}).x;
    };
    CHECK(acrossAt(1, false) == doctest::Approx(0.2f));
    CHECK(acrossAt(-1, false) == doctest::Approx(0.2f));
    CHECK(acrossAt(-1, true) == doctest::Approx(-0.2f));
    layer.isHorizontalFlip = true;
    CHECK(acrossAt(1, false) == doctest::Approx(-0.2f));
    layer.angle = 180;
    CHECK(acrossAt(1, false) == doctest::Approx(0.2f));
}

TEST_CASE_FIXTURE(WrapShop, "a new part comes with the vinyls on it, and the others keep theirs")
{
    const VinylLayer onBonnet{.rawId = Star, .position = {0.35f, 0.85f, 1.45f}, .rotation = Euler(90, 0, 0), .colors = {vinylGreen}};
    model.LoadPart(CarPartTypes::bonnet, "");
    Wear({OnRightDoor(Star, {vinylRed}), onBonnet});
    model.LoadPart(CarPartTypes::bonnet, "stock");
    model.LoadPart(CarPartTypes::spoiler, "race");
    // Both parts are asked for outside LoadingPartsAtOnce, so they may need several updates before
    // they can be seen.
    while (model.IsLoading())
        model.Update();
    CHECK(Seen(onBonnet.position, Normalize(Vector3(0, -1, -0.6f))) == "g");
    CHECK(SeenOnDoor(1) == "r");
}

TEST_CASE_FIXTURE(WrapShop, "a livery waits for its parts, and pictures that nobody asks for are forgotten")
{
    model.livery.onlyRequestsMode = true;
    // In this mode even a load at once leaves the layers waiting: the door stays bare until the
    // mode is off and the kernel is updated.
    Wear({OnRightDoor(Star, {vinylRed})});
    CHECK(model.IsLoading());
    CHECK(SeenOnDoor(1) == "");
    model.livery.onlyRequestsMode = false;
    kernel.Update();
    CHECK(SeenOnDoor(1) == "r");

    CarVisualManager::SetVinyls(parts, {OnRightDoor(Seven, {vinylBlue, vinylBlue, vinylBlue})});       // read in the background
    while (model.IsLoading())
        kernel.Update();
    CHECK(SeenOnDoor(1) == "b");

    const LoadingPartsAtOnce atOnce;
    std::shared_ptr<const Texture> texture;
    CHECK(kernel.worker.textures.TryGetTexture("../../Art/Items/gold", texture) == TextureResult::Success);
    CHECK_FALSE(texture);
    kernel.worker.textures.TryGetTexture("star", texture);
    // The exchange drops the test's own hold, and the car wears Seven by now. The star must
    // outlast the first 6 seconds without a request and be gone after the second 6.
    const std::weak_ptr<const Texture> star = std::exchange(texture, nullptr);
    for (const bool isGone : {false, true})
    {
        for (const double until = Time::Now() + 6; Time::Now() < until; kernel.Update())
        {
            clocks.Advance(0.1);
            Time::BeginFrame();
        }
        CHECK(star.expired() == isGone);
    }
}

TEST_CASE_FIXTURE(WrapShop, "every vinyl that a car comes with has its picture")
{
    std::vector<VinylLayer> layers;
    const auto add = [&](const std::optional<std::vector<VinylLayer>>& more)
    {
        if (more)
            layers.insert(layers.end(), more->begin(), more->end());
    };
    for (const PlayerCarMetaVask& record : BaseModel::QueryAll<PlayerCarMetaVask>())
        add(CarCustomization::GetConfig(record.id())->defaultVisual.currentVisualSetup.vinylLayers);
    for (const RivalCarMetaVask& record : BaseModel::QueryAll<RivalCarMetaVask>())
        add(LoadCarShape(record.prefabName)->vinylLayers);
    REQUIRE(!layers.empty());
    for (const VinylLayer& layer : layers)
    {
        INFO(layer.rawId);
        const std::optional<RawVinyl> vinyl = VinylSystemKernel::onTryGetRawLayerAction(layer.rawId);
        REQUIRE(vinyl);
        CHECK(VinylSystemKernel::LoadTexture(vinyl->texturePath));
        // A layer without colours is accepted as it is; one that brings colours must bring as many
        // as the picture has by default.
        CHECK((layer.colors.empty() || layer.colors.size() == vinyl->defaultColors.size()));
    }
}

TEST_CASE_FIXTURE(WrapShop, "a rival's vinyls are seen on both sides, and all else is that of the car which his is like")
{
    CarShape own = *LoadCarShape("BanditRosa");
    own.vinylLayers = {OnRightDoor(Star, {vinylGreen})};
    own.vinylLayers[0].isSymmetry = true;
    const CarResources &dressed = CarResourceProvider::Get("BanditAnna", own), &bare = CarResourceProvider::Get("Bandit", *LoadCarShape("Bandit"));
    CHECK(dressed.body == bare.body);
    CHECK(dressed.material->GetTexture("_MainTex") == bare.material->GetTexture("_MainTex"));
    CHECK(CarResourceProvider::Get("BanditAnna", own).material->GetTexture("_LiveryTexture") == dressed.material->GetTexture("_LiveryTexture"));
    // The rival is looked at in the same place, so the fixture's own car has to be out of sight
    // first.
    car.SetActive(false);
    SceneObject& rival = NewObject("rival");
    AddCarLook(rival, "BanditAnna", own);
    CarUtils::SetBodyColor(rival, {0, 0, 0, 1});
    for (const float side : {-1.0f, 1.0f})             // the star on the door, and the paint behind it
    {
        CHECK(SeenOnDoor(side) == "g");
        CHECK(SeenOnDoor(side, 0.55f, -0.45f) == "");
    }
}

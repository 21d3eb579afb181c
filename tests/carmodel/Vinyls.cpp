#include "engine/render/Screen.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "driving/CarUtils.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Time.h"

namespace
{
enum BuiltInVinyl { Stripes = 1, Star, Flames, Chequer, Seven };

// A black Pico, and a camera that looks straight at one of its sides.
struct WrapShop
{
    FakeClocks clocks;
    bool isOpen = (OpenTestScreen(), LoadTables(), true);
    SceneObject& car = *CarFactory::CreateShowCar(36, nullptr);
    CustomizableCar& parts = *car.Get<CustomizableCar>();
    CarModel& model = *parts.carModel();
    VinylSystemKernel& kernel = *VinylSystemKernel::instance();
    VinylWrapEditor& editor = kernel.editor;
    Camera& camera = NewObject("camera").Add<Camera>();
    std::vector<std::string> errors;
    Subscription log = Logged().Subscribe([this](LogLevel level, std::string_view text)
    {
        if (level == LogLevel::Error)
            errors.emplace_back(text);
    });

    WrapShop()
    {
        Time::UseClocks(&clocks);
        model.SetBodyPaint(CarPaintColor(Color{0, 0, 0, 1}), CarPaintType::Matte);
        camera.target = std::make_shared<RenderTexture>(65, 65);
        camera.fieldOfView = 10;
    }
    ~WrapShop()
    {
        Time::UseClocks(nullptr);
        UnloadAllScenes();
        StopGraphics();
    }

    static VinylLayer OnRightDoor(int rawId, std::vector<Color> colors = {})
    {
        return {.rawId = rawId, .position = {0.85f, 0.55f, 0}, .rotation = LookRotation(-Right), .scale = {0.5f, 0.5f}, .colors = colors};
    }

    void Wear(const std::vector<VinylLayer>& layers)
    {
        const LoadingPartsAtOnce atOnce;
        CarVisualManager::SetVinyls(parts, layers);
    }

    void LookAt(Vector3 point, Vector3 way) { camera.transform().SetPose(point - way * 6.0f, LookRotation(way)); }

    // Which of red, green and blue stand out there: "r", "rgb" for white, nothing for bare paint.
    std::string Seen(Vector3 point, Vector3 way)
    {
        LookAt(point, way);
        camera.Render();
        const Color32 pixel = camera.target->Read()[32 * 65 + 32];
        return std::string(pixel.r > 100 ? "r" : "") + (pixel.g > 100 ? "g" : "") + (pixel.b > 100 ? "b" : "");
    }

    std::string SeenOnDoor(float side, float y = 0.55f, float z = 0) { return Seen({0, y, z}, Right * -side); }
};

constexpr Color vinylRed{1, 0, 0, 1}, vinylGreen{0, 1, 0, 1}, vinylBlue{0, 0, 1, 1};
}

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
        CHECK(SeenOnDoor(1, 0.55f, 0.4f) == "");
    }
    CHECK(errors.empty());
}

TEST_CASE("a mirrored layer is a mirror image, unless it has a picture for that side")
{
    LiveryLayer layer(WrapShop::OnRightDoor(Seven));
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
    while (model.IsLoading())
        model.Update();
    CHECK(Seen(onBonnet.position, Normalize(Vector3(0, -1, -0.6f))) == "g");
    CHECK(SeenOnDoor(1) == "r");
}

TEST_CASE_FIXTURE(WrapShop, "a livery waits for its parts, and pictures that nobody asks for are forgotten")
{
    model.livery.onlyRequestsMode = true;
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

TEST_CASE_FIXTURE(WrapShop, "the editor puts a layer where the pointer is, and finds it there again")
{
    const LoadingPartsAtOnce atOnce;
    car.transform().SetPose({3, 0, 1}, Euler(0, 90, 0));
    const Vector3 door = car.transform().PointToWorld({0, 0.55f, 0.2f}), way = -car.transform().right();
    const Vector2 middle(32.5f);
    LookAt(door, way);
    editor.StartEditLivery(&model);
    const VinylWrapEditor::Layer layer = editor.CreateNewLayer(Star);
    editor.StartEditLayer(layer);
    bool isBeside = true;
    editor.SetScreenSpacePositionToEditingLayer(camera, middle, &isBeside);
    editor.SetRotationToEditingLayer(camera.transform().rotation());
    editor.SetEditingLayerScale(0.3f);
    CHECK_FALSE(isBeside);
    CHECK(Distance(layer->position, {0.85f, 0.55f, 0.2f}) < 0.08f);
    CHECK(Distance(editor.GetScreenSpacePositionOfEditingLayer(camera), middle) < 0.1f);
    kernel.Update();
    editor.SetColorToEditingLayer(vinylBlue, 0);
    editor.SetColorToEditingLayer(vinylRed, 1);        // it has no second colour
    kernel.Update();
    CHECK(Seen(door, way) == "b");

    const VinylWrapEditor::Layer copy = editor.DuplicateEditingLayer();
    CHECK(editor.GetLayerByScreenSpacePosition(camera, middle) == copy);
    editor.MoveLayer(copy, 0);
    CHECK(editor.GetLayerByScreenSpacePosition(camera, middle) == layer);
    CHECK_FALSE(editor.GetLayerByScreenSpacePosition(camera, {2, 32}));
    editor.SetScreenSpacePositionToEditingLayer(camera, {32, 500}, &isBeside);
    CHECK(isBeside);
    CHECK(layer->position == copy->position);

    layer->scale = {1, 3};
    CHECK(editor.ScaleEditingLayer(0.5f, 0.1f, 2, false) == Vector2(0.5f, 1.5f));
    CHECK(editor.ScaleEditingLayer(1, 0.1f, 2, true) == Vector2(1.5f, 2));
    editor.RemoveAllLayers();
    editor.CompleteEditLivery();
    CHECK(Seen(door, way) == "");
    CHECK(errors.empty());
}

TEST_CASE_FIXTURE(WrapShop, "the editor refuses what cannot be done")
{
    CHECK_FALSE(editor.CreateNewLayer(Star));
    editor.StartEditLivery(nullptr);
    editor.StartEditLivery(&model);
    while (!editor.IsMaxCountLayers())
        editor.StartEditLayer(editor.CreateNewLayer(Star));
    CHECK_THROWS_WITH(editor.DuplicateEditingLayer(), "Can't add new layer. Livery layers count reached to maximum.");
    CHECK_THROWS_WITH(editor.MoveLayer(50, 0), "index is out of range.");
    CHECK_THROWS_WITH(editor.MoveLayer(0, -1), "newIndex is out of range.");
    editor.RemoveLayer(editor.GetLayer(49));
    editor.RotateEditingLayer(10);
    editor.SetEditingLayerScale(2);
    CHECK(errors == std::vector<std::string>{"No editing livery. Call StartEditLivery before", "car model is null!",
                                             "No editing layer. Call StartEditLayer before"});
    kernel.worker.Unregister(model);                   // as when its car goes
    CHECK_FALSE(editor.isLiveryEditing());
    CHECK_THROWS_WITH(editor.StartEditLivery(&model), "This car was not registered.");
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
        CHECK((layer.colors.empty() || layer.colors.size() == vinyl->defaultColors.size()));
    }
}

TEST_CASE_FIXTURE(WrapShop, "a rival's vinyls are seen on both sides, and all else is that of the car which his is like")
{
    const std::shared_ptr<const CarShape> own = LoadCarShape("BanditRosa"), like = LoadCarShape("Bandit");
    const CarResources &dressed = CarResourceProvider::Get("BanditRosa", *own), &bare = CarResourceProvider::Get("Bandit", *like);
    CHECK(dressed.body == bare.body);
    CHECK(dressed.material->GetTexture("_MainTex") == bare.material->GetTexture("_MainTex"));
    CHECK(CarResourceProvider::Get("BanditRosa", *own).material->GetTexture("_LiveryTexture") == dressed.material->GetTexture("_LiveryTexture"));
    car.SetActive(false);
    SceneObject& rival = NewObject("rival");
    AddCarLook(rival, "BanditRosa", *own);
    CarUtils::SetBodyColor(rival, {0, 0, 0, 1});
    for (const float side : {-1.0f, 1.0f})             // the star on the door, and the paint behind it
    {
        CHECK(SeenOnDoor(side, 0.6f, -0.06f) == "rg");
        CHECK(SeenOnDoor(side, 0.6f, -0.45f) == "");
    }
}

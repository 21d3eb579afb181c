// Pictures of cars, really drawn.
#include "flow/Game.h"
#include "campaign/screens/WorldMapRootState.h"
#include "carmodel/CarModel.h"
#include "carmodel/CarModelEvents.h"
#include "carmodel/CustomizeCar.h"
#include "core/Service.h"
#include "driving/CarUtils.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "engine/Scene.h"
#include "engine/render/Texture.h"
#include "engine/ui/Image.h"
#include "foundation/ResourcesUtils.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"

namespace
{
// Of the picture's pixels, how many have mainly that one of red, green and blue.
float ShareOf(const std::vector<Color32>& pixels, uint8_t Color32::*channel)
{
    // A channel counts when its double exceeds the sum of all three, that is, when it outweighs
    // the other two together. For blue, (100, 90, 200) counts, since 400 > 390, while (100, 100,
    // 200) does not, since 400 > 400 fails. Greys never count, nor does a pixel that is not fully
    // opaque.
    const auto isMainly = [channel](Color32 pixel) { return pixel.a == 255 && 2 * pixel.*channel > pixel.r + pixel.g + pixel.b; };
    // The divisor takes in the clear pixels too, so a small car on a large ground gives a low
    // share. That is why the tests ask for no more than 0.05.
    return float(std::ranges::count_if(pixels, isMainly)) / float(pixels.size());
}
}

TEST_CASE("a car that never stood in the garage has a picture in its paint, on a clear ground")
{
    Game game({.display = Display::Pictures});
    const SpriteRef kestrel = ResourcesUtils::GetCarIcon(CarIconType::Small, 37);
    // The cast to a reference throws if the texture is of another kind, so it also checks that the
    // icon is a drawn one.
    const auto& film = dynamic_cast<const RenderTexture&>(*kestrel->texture);
    // The picture is not there at once. The pixels are read anew at every step until the car's
    // blue paint shows.
    CHECK(game.RunUntil([&] { return ShareOf(film.Read(), &Color32::b) > 0.05f; }, 60));
    CHECK(film.Read().back().a == 0);
}

TEST_CASE("a finished picture is there again in the next run, unless its car looks different or the file is damaged")
{
    Game game({.display = Display::Pictures});
    const std::filesystem::path file = GetFolders().data / "cache/cars/Small37.car";
    // Hands whileAway to the restart, asks for the icon afresh, waits until something is drawn and
    // returns how green it is.
    const auto greenAfterRestart = [&](const std::function<void()>& whileAway)
    {
        game.Restart(0, whileAway);
        const SpriteRef kestrel = ResourcesUtils::GetCarIcon(CarIconType::Small, 37);
        const auto& film = dynamic_cast<const RenderTexture&>(*kestrel->texture);
        // This is the pixel in the middle: at 320 by 180 it is 28,800 + 160 = 28,960, column 160
        // of row 90. It has to be opaque first, since an empty picture would also pass a check for
        // little green.
        REQUIRE(game.RunUntil([&] { return film.Read()[size_t(film.width() * film.height() / 2 + film.width() / 2)].a > 0; }, 60));
        return ShareOf(film.Read(), &Color32::g);
    };
    const auto mark = [&]                              // nobody would draw such a picture
    {
        // The first 16 bytes stay as they were and only the picture behind them is exchanged, so
        // the file still passes for a finished one.
        const std::string head = ReadFile(file).value().substr(0, 16);
        WriteFileWhole(file, head + EncodePng({320, 180, std::vector(320 * 180, Color32(0, 255, 0))}));
    };
    const SpriteRef drawn = ResourcesUtils::GetCarIcon(CarIconType::Small, 37);
    REQUIRE(game.RunUntil([&] { return exists(file); }, 60));
    // A share of exactly 1 can only come from the marked file, because a drawn car stands on a
    // clear ground.
    CHECK(greenAfterRestart(mark) == 1);
    CHECK(greenAfterRestart([&] { std::filesystem::resize_file(file, 300); }) < 0.1f);
    // The cut file must have been written anew before it is marked again, since mark takes over
    // its first 16 bytes.
    REQUIRE(game.RunUntil([&] { return file_size(file) > 300; }, 60));
    mark();
    // The file is marked green and whole at this point. Only the new paint can keep it from being
    // shown.
    Record<PlayerCarsSaveData>().GetCarPrefs(37, true)->SetCustomColor(CarUtils::GetColorMeta(11));
    CHECK(greenAfterRestart([] {}) < 0.1f);
}

TEST_CASE("pictures of what a car has tried on go when another car tries something on, but for those that are shown")
{
    Game game({.display = Display::Pictures});
    const auto pictureOf = [](const char* rim, int carId) { return ResourcesUtils::LoadSprite(fmt::format("UI/Cars/Rims/{}/{}", rim, carId)); };
    const SpriteRef shown = pictureOf("RimSteel", 36);
    // The weak pointer does not keep the sprite alive. Once this statement ends, the sprite lasts
    // only as long as something outside the test holds it.
    const std::weak_ptr<const Sprite> lookedAt = pictureOf("RimFiveSpoke", 36);
    CHECK(pictureOf("RimTenSpoke", 36));
    CHECK(!lookedAt.expired());
    // Asking for another car's rim is what lets go of the Pico's pictures. The one in shown
    // survives, and the same object is handed out again below.
    pictureOf("RimSteel", 37);
    CHECK(lookedAt.expired());
    CHECK(pictureOf("RimSteel", 36) == shown);
}

TEST_CASE("only the car that was changed is photographed, and a new profile forgets the picture")
{
    Game game({.display = Display::Pictures});
    const std::filesystem::path folder = GetFolders().data / CarPreviews::PREVIEWS_PATH;
    // Kept so that the end of the test can tell by its address whether the same picture is given
    // out again.
    const auto drawn = CarPreviews::ProvideCarPreviewImage(36, false);
    CarSelection& selection = CarSelection::Get();
    WorldMapRootState::OpenGarageCarViewSubState(37);
    REQUIRE(game.RunUntil([&] { return bool(selection.visibleCar); }, 60));

    // The selection moves on to car 36 before another frame runs, so car 37 gets no file although
    // its event was raised.
    GlobalEventSystem<CarCustomizationCarUpdated>::Raise({37});
    selection.SetCurrentCar(36);
    GlobalEventSystem<CarCustomizationCarUpdated>::Raise({36});        // while it is loading
    // Paints the car green as soon as its specs change, so the photograph can be told from the
    // car's usual paint.
    const Subscription repaint = selection.CurrentCarSpecsChangedEvent.Subscribe([&]
    {
        selection.customizeCar()->SetCarColor(Color{0, 1, 0, 1});
    });
    REQUIRE(game.RunUntil([&] { return exists(folder / "36.png"); }, 60));
    CHECK(!exists(folder / "37.png"));
    CHECK(ShareOf(DecodePicture(ReadFile(folder / "36.png").value()).value().pixels, &Color32::g) > 0.05f);
    const auto photograph = CarPreviews::ProvideCarPreviewImage(36, false);
    CHECK(photograph != drawn);
    Image& image = NewObject("picture").Add<Image>();
    photograph->Setup(image);
    CHECK(game.RunUntil([&] { return ShareOf(dynamic_cast<const RenderTexture&>(*image.sprite->texture).Read(), &Color32::g) > 0.05f; }, 60));

    // Once a new profile is applied, the provider goes back to the very picture it gave before
    // there was a photograph.
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    CHECK(CarPreviews::ProvideCarPreviewImage(36, false) == drawn);
}

TEST_CASE("a car whose photograph is damaged, or shows a look that a kill has taken back, is drawn in its place")
{
    Game game({.display = Display::Pictures});
    const std::filesystem::path file = GetFolders().data / CarPreviews::PREVIEWS_PATH / "37.png";
    SUBCASE("damaged") { REQUIRE(WriteFileWhole(file, "half a pict")); }
    // The picture is whole, 4 by 3 with 12 green pixels, but the text behind it does not belong to
    // the car's look.
    SUBCASE("of another look") { REQUIRE(WriteFileWhole(file, EncodePng({4, 3, std::vector(12, Color32(0, 255, 0))}) + "0badf00d")); }
    Image& image = NewObject("picture").Add<Image>();
    CarPreviews::ProvideCarPreviewImage(37, false)->Setup(image);
    // Blue is the car's own paint, so neither the green photograph nor an empty picture can pass.
    // The unusable file must be gone as well.
    CHECK(game.RunUntil([&] { return ShareOf(dynamic_cast<const RenderTexture&>(*image.sprite->texture).Read(), &Color32::b) > 0.05f; }, 60));
    CHECK(!exists(file));
}

/*
 * Turns picture paths under UI/Cars/ into sprites of cars that are drawn in a studio of their own.
 * PictureAt reads the path, notes the look that is wanted and returns a sprite at once, while its
 * film is filled later. Portraits wait in m_waiting; Update takes a step a frame and
 * DrawAllWaiting empties the queue in one go, both by Prepare and then Finish. Finish copies a
 * picture from the album or has the car built and photographed. Whole cars drawn this way pass
 * through m_fresh into the album. Both queues point into m_portraits, so an entry must leave them
 * before it is erased.
 */
#include "carmodel/CarStudio.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CarKits.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarModel.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CarSharedConfig.h"
#include "core/DependencyInjector.h"
#include "core/Layers.h"
#include "data/records/CarRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "foundation/Texts.h"

namespace
{
constexpr int studioLayer = 30;                        // nothing else is on it, and the car only while it is drawn

struct PictureKind
{
    std::string_view folder;
    int width, height;
    // Empty for whole cars, and for Parts/, where the next folder of the path names the slot
    // instead.
    std::optional<BodyPartType> slot = {};
};

constexpr PictureKind pictureKinds[] = {
    {"Preview/", CarPreviews::PREVIEW_WIDTH, CarPreviews::PREVIEW_HEIGHT},
    {"Covers/", 768, 432},
    {"Small/", 320, 180},
    {"Big/", 1024, 576},
    {"Kits/", 320, 180, BodyPartType::Chassis},
    {"Rims/", 320, 180, BodyPartType::Rim},
    {"Parts/", 320, 180},
};

struct StudioView
{
    BodyPartType slot;
    // The camera's turn from the car's heading: near 0 it sees the tail, near 180 the nose, so the
    // front bumper has 148 and the rear one 28.
    float fromNose, elevation;                         // degrees
    float height;                                      // metres that the picture shows
};

// Its height stays 0 because AimAt works out the field of view. No close-up may use Chassis, since
// Photograph looks that slot up to end with this view.
constexpr StudioView wholeCar{BodyPartType::Chassis, 132, 9, 0};
constexpr StudioView closeUps[] = {
    {BodyPartType::BumperFront, 148, 12, 1.25f}, {BodyPartType::BumperRear, 28, 6, 1.25f}, {BodyPartType::Skirts, 115, 12, 1.3f},
    {BodyPartType::Roof, 125, 18, 1.0f},         {BodyPartType::Mirrors, 140, 10, 0.5f},   {BodyPartType::Bonnet, 135, 24, 1.1f},
    {BodyPartType::Spoiler, 42, 12, 1.15f},      {BodyPartType::Exhaust, 28, 6, 0.55f},    {BodyPartType::Rim, 102, 4, 0.8f},
};

// A chassis prefab stands for a whole body kit: the kit whose default chassis it is gets previewed
// with all its parts. If no kit matches, the car stays as it was.
void TryOn(CustomizableCar& car, BodyPartType slot, const std::string& prefab)
{
    const LoadingPartsAtOnce atOnce;
    if (slot == BodyPartType::Rim)
        car.carModel()->LoadWheel(CarWheelID::AllWheels, "Rim", prefab);
    else if (slot != BodyPartType::Chassis)
        car.carModel()->LoadPart(TypeOfSlot(slot), prefab);
    else
        for (const CarBodyKitItem& kit : car.config()->bodyKits)
            if (const BodyPartItem* chassis = car.config()->GetDefaultBodyPart(kit.id, slot); chassis && chassis->prefab == prefab)
                car.PreviewBodyKitBodyParts(kit);
    car.carModel()->Update();
}

bool TakePrefix(std::string_view& text, std::string_view prefix)
{
    const bool isThere = text.starts_with(prefix);
    text.remove_prefix(isThere ? prefix.size() : 0);
    return isThere;
}

// Takes the text up to the slash and the slash with it: "rimA/7" gives "rimA" and leaves "7".
// Without a slash the whole text is returned and path stays as it is.
std::string TakeFolder(std::string_view& path)
{
    const std::string folder(path.substr(0, path.find('/')));
    TakePrefix(path, folder + "/");
    return folder;
}

// What all pictures of one size are drawn into, one after the other: making it anew takes longer than drawing the car.
std::shared_ptr<RenderTexture>& Easel()
{
    static auto& easel = *new std::shared_ptr<RenderTexture>;      // never destroyed: the studio clears it when it rests
    return easel;
}

// One easel serves a run of pictures of equal size; another size, or a lost handle, replaces it.
std::shared_ptr<RenderTexture> EaselFor(const RenderTexture& film)
{
    std::shared_ptr<RenderTexture>& easel = Easel();
    if (!easel || !easel->handle() || easel->width() != film.width() || easel->height() != film.height())
        easel = std::make_shared<RenderTexture>(film.width(), film.height(), TextureOptions(), 24, 4);
    return easel;
}

// The camera is turned and zoomed until the car's outline fills the picture.
void AimAt(const SceneObject& car, Camera& camera)
{
    constexpr float margin = 1.19f;                    // room for the shadow
    Vector2 low(INFINITY), high(-INFINITY);            // on a plane 1 m before the camera
    const Matrix4 toCamera = InverseOf(camera.transform().ToWorld());
    // The finest level is measured, as the first in the list; parts without a mesh or switched off
    // would not show and must not widen the outline.
    for (const Ref<MeshRenderer>& part : car.GetInChildren<LodGroup>()->levels.front().renderers)
    {
        if (!part || !part->mesh || !part->isActiveAndEnabled())
            continue;
        const Matrix4 place = toCamera * part->transform().ToWorld();
        for (const Vector3& corner : part->mesh->positions)
        {
            const Vector3 seen = TransformPoint(place, corner);
            // Dividing by the depth gives the tangents of the angles to the point, so near and far
            // corners can share one box. The corners must lie in front of the camera.
            low = glm::min(low, Vector2(seen) / seen.z);
            high = glm::max(high, Vector2(seen) / seen.z);
        }
    }
    const Vector2 half = (high - low) / 2.0f * margin;
    camera.transform().SetRotation(LookRotation(camera.transform().rotation() * Vector3((low + high) / 2.0f, 1)));
    // The field of view is vertical, so half the width is divided by the aspect before the two
    // compete. With halves of 0.2 by 0.1 at 16:9, the width asks for 0.1125 and wins, which gives
    // about 12.8 degrees.
    camera.fieldOfView = 2 * std::atan(std::max(half.y, half.x / camera.Aspect())) * RadToDeg;
}
}

// Starts from the scene's light, so whatever is not set here carries over. The sun turns with the
// view, which lights each picture from the same side.
SceneLight StudioLight(float viewDirection)
{
    SceneLight light = Light();
    light.sunDirection = Euler(42, viewDirection + 38, 0) * Forward;
    light.sun = {1.15f, 1.02f, 0.84f};
    light.sky = {0.56f, 0.57f, 0.68f};
    light.ground = {0.2f, 0.19f, 0.24f};
    light.skyTop = {0.3f, 0.36f, 0.56f};
    light.skyHorizon = {0.95f, 0.72f, 0.6f};
    light.reflection = nullptr;
    light.fogMode = FogMode::None;
    light.shadowStrength = 0;
    return light;
}

void CarStudio::Awake()
{
    ResourcesUtils::renderedPicture = [](const std::string& path)
    {
        // Looked up at each call instead of capturing this, so a path asked for without a studio
        // gives null.
        CarStudio* studio = DependencyInjector::Resolve<CarStudio>();
        return studio ? studio->PictureAt(path) : nullptr;
    };
    m_forgetting = ForgettingResources().Subscribe([this] { ForgetWhatWasTriedOn(); });
}

// Drops tried-on pictures of other cars whose sprite nobody but the map holds. They leave
// m_waiting first, or the queue would point to an erased entry; m_fresh takes no portraits with a
// slot.
void CarStudio::ForgetWhatWasTriedOn(int exceptForCar)
{
    std::erase_if(m_portraits, [&](const auto& entry)
    {
        const Portrait& portrait = entry.second;
        const bool goes = portrait.slot && portrait.carId != exceptForCar && portrait.sprite.use_count() == 1;
        if (goes)
            std::erase(m_waiting, &portrait);
        return goes;
    });
}

// Eats the path from the left, so the order of the steps matters: "UI/Cars/PoliceRims/rimA/7"
// gives police, the kind Rims/, the prefab rimA and car 7. An unknown kind, car or shape returns
// null before an entry is made.
SpriteRef CarStudio::PictureAt(const std::string& path)
{
    std::string_view rest = path;
    if (!TakePrefix(rest, "UI/Cars/"))
        return nullptr;
    Portrait wanted{.isPolice = TakePrefix(rest, "Police")};
    const auto kind = std::ranges::find_if(pictureKinds, [&](const PictureKind& one) { return TakePrefix(rest, one.folder); });
    if (kind == std::end(pictureKinds))
        return nullptr;
    wanted.slot = kind->folder == "Parts/" ? SlotNamed(TakeFolder(rest)) : kind->slot;
    if (wanted.slot)
        wanted.prefab = TakeFolder(rest);
    wanted.carId = ParseNumber<int>(rest).value_or(-1);
    const PlayerCarMetaVask* car = CarUtils::GetCarMetaVask(wanted.carId);
    if (!car || !LoadCarShape(car->prefabName))
        return nullptr;

    const CarColorMetaVask* paint = wanted.isPolice ? CarUtils::GetColorMeta(GlobalParams::instance().policeModeParams.carColorId)
                                                    : CarUtils::GetColorMetaForSavedCar(wanted.carId);
    wanted.paint = paint ? paint->color : Color();
    wanted.shapeName = car->prefabName;
    wanted.look = CarFactory::GetSavedLook(wanted.carId);
    // Done before the reference below is taken, and just for a new path, so repeated requests
    // don't sweep the map.
    if (wanted.slot && !m_portraits.contains(path))
        ForgetWhatWasTriedOn(wanted.carId);
    Portrait& portrait = m_portraits[path];
    // The same look returns the same sprite, even while its picture still waits to be drawn.
    if (portrait.film && portrait.paint == wanted.paint && portrait.shapeName == wanted.shapeName &&
        portrait.look.bodyKitId == wanted.look.bodyKitId && portrait.look.SameParts(wanted.look) && portrait.look.SameVinyls(wanted.look))
        return portrait.sprite;
    // A changed look is drawn onto the old film, so whoever already holds the sprite gets the new
    // picture without asking again.
    wanted.film = portrait.film ? portrait.film : NewFilm(kind->width, kind->height);
    wanted.sprite = portrait.sprite ? portrait.sprite
                                    : std::make_shared<const Sprite>(Sprite{path, wanted.film, Rect(0, 0, kind->width, kind->height)});
    portrait = std::move(wanted);
    if (GetGraphicsBackend() == GraphicsBackend::None)
        return portrait.sprite;
    if (!portrait.slot)
    {
        const std::string_view size = kind->folder.substr(0, kind->folder.size() - 1);
        // The name finds the picture, such as PoliceSmall7 if the car's id is 7; the look beside
        // it tells whether a kept picture still fits.
        portrait.albumName = fmt::format("{}{}{}", portrait.isPolice ? "Police" : "", size, car->id());
        portrait.albumLook = fmt::format("{} {} {} {}", portrait.shapeName, ToPlainJson(portrait.paint), ToPlainJson(portrait.look),
                                         portrait.isPolice ? ToPlainJson(car->policeVisual) : "");
        portrait.fromAlbum = m_album.Find(portrait.albumName, portrait.albumLook);
    }
    // A portrait that changes while it waits keeps its place and is not queued twice.
    if (std::ranges::find(m_waiting, &portrait) == m_waiting.end())
        m_waiting.push_back(&portrait);
    return portrait.sprite;
}

// Settles where the picture comes from. A find of the right size leaves fromAlbum set for Finish
// to read; anything else clears it, and the car's skin is prepared instead.
CarStudio::Progress CarStudio::Prepare(Portrait& portrait)
{
    if (portrait.fromAlbum)
    {
        if (!portrait.fromAlbum.IsDone())
            return Progress::Waits;
        const std::optional<Picture>& found = portrait.fromAlbum.Result();
        if (found && found->width == portrait.film->width() && found->height == portrait.film->height())
            return Progress::IsReady;
        portrait.fromAlbum = {};
    }
    const AnyJob painting = CarResourceProvider::Prepare(portrait.shapeName, *LoadCarShape(portrait.shapeName));
    // The flag is set whether or not there is a job. The first call that starts one reports
    // HasBegun, which uses up the frame in Update; later calls just ask whether it is done.
    if (!std::exchange(portrait.isPrepared, true) && painting)
        return Progress::HasBegun;
    return !painting || painting.IsDone() ? Progress::IsReady : Progress::Waits;
}

// A frame begins one skin, or finishes one picture. The skins of a whole list are painted side by side.
void CarStudio::Update()
{
    for (Portrait* portrait : m_waiting)
        if (const Progress progress = Prepare(*portrait); progress != Progress::Waits)
        {
            if (progress == Progress::IsReady)
            {
                // Erasing upsets the loop over m_waiting, which is why the return below must
                // follow without another round.
                std::erase(m_waiting, portrait);
                Finish(*portrait);
            }
            return;
        }
    // Easel and album have their turn once nothing waits. A portrait that changed while in m_fresh
    // is therefore finished anew before its film is read.
    if (!m_waiting.empty())
        return;
    Easel() = nullptr;
    if (m_fresh.empty())
        return;
    // Refers to the portrait in the map, not to the queue's element, so it outlasts the pop.
    const Portrait& fresh = *m_fresh.front();
    m_fresh.pop_front();
    m_album.Keep(fresh.albumName, fresh.albumLook, {fresh.film->width(), fresh.film->height(), fresh.film->Read()});
}

void CarStudio::DrawAllWaiting()
{
    for (Portrait* portrait : std::exchange(m_waiting, {}))
    {
        // Prepare must find the album's answer done: it clears an empty or ill-sized one, which
        // Finish would otherwise read.
        if (portrait->fromAlbum)
            portrait->fromAlbum.Wait();
        Prepare(*portrait);
        Finish(*portrait);
    }
}

void CarStudio::Finish(Portrait& portrait)
{
    // Taken out, so that the find is used once. Prepare must have accepted it, as the result is
    // read unchecked.
    if (const auto found = std::exchange(portrait.fromAlbum, {}))
    {
        const Picture& picture = *found.Result();
        CopyPicture(Texture(picture.width, picture.height, {}, std::as_bytes(std::span(picture.pixels))), portrait.film.get());
    }
    else if (Draw(portrait) && !portrait.slot && std::ranges::find(m_fresh, &portrait) == m_fresh.end())
        m_fresh.push_back(&portrait);
}

bool CarStudio::Draw(const Portrait& portrait)
{
    SceneObject* car = CarFactory::CreateShowCar(portrait.carId, &portrait.look, portrait.isPolice);
    if (!car)
        return false;
    CustomizableCar* parts = car->Get<CustomizableCar>();
    if (parts && portrait.slot)
        TryOn(*parts, *portrait.slot, portrait.prefab);
    if (const StopLightFx* lamps = car->GetInChildren<StopLightFx>())
        lamps->glow->SetActive(false);                 // whatever the time of day in the scene
    car->transform().SetPosition(Right * -2000.0f);    // out of the shadows of whatever stands by the road
    // After TryOn, so that newly fitted parts get the layer too; the camera sees no other.
    car->SetLayer(studioLayer, true);
    Photograph(*car, portrait.film, parts && portrait.slot != BodyPartType::Chassis ? portrait.slot : std::nullopt);
    // At once, or this car would still stand in the next picture when several are drawn in a row.
    DestroyNow(*car);
    return true;
}

std::shared_ptr<RenderTexture> CarStudio::NewFilm(int width, int height)
{
    return std::make_shared<RenderTexture>(width, height, TextureOptions{.filter = TextureFilter::Trilinear, .mipmaps = true}, 0);
}

void CarStudio::Photograph(SceneObject& car, const std::shared_ptr<RenderTexture>& film, std::optional<BodyPartType> slot)
{
    constexpr float distance = 9;                      // metres
    const auto closeUp = std::ranges::find(closeUps, slot.value_or(wholeCar.slot), &StudioView::slot);
    const CustomizableCar* parts = car.Get<CustomizableCar>();
    const bool isClose = parts && closeUp != std::end(closeUps);
    const StudioView& angles = isClose ? *closeUp : wholeCar;
    const float direction = EulerAngles(car.transform().rotation()).y - angles.fromNose;
    const Quaternion view = Euler(angles.elevation, direction, 0);
    Camera& camera = NewObject("studio camera").Add<Camera>();
    // Samples and depth take nine times the picture's memory, so they are not kept with it.
    camera.target = EaselFor(*film);
    camera.layers = MaskOf(car.layer());
    camera.clearMode = ClearMode::Color;
    camera.clearColor = {0, 0, 0, 0};
    const Vector3 middle = isClose ? PartPointOf(*LoadCarShape(parts->config()->prefab), angles.slot) : Up * 0.6f;
    camera.transform().SetPose(car.transform().PointToWorld(middle) - view * Forward * distance, view);
    // For so small an angle, height over distance is near enough to the angle in radians: 1.25 m
    // at 9 m gives about 8 degrees.
    if (isClose)
        camera.fieldOfView = angles.height / distance * RadToDeg;
    else
        AimAt(car, camera);
    // The light is shared with the scene, so it must be put back after rendering on every way out.
    const SceneLight outside = std::exchange(Light(), StudioLight(direction));
    SetGlobalKeyword("SHADOWS", false);                // those of the scene; its next frame switches them on again
    camera.Render();
    Light() = outside;
    CopyPicture(*camera.target, film.get());
    // The camera shares the easel, which could not be freed while it lived.
    DestroyNow(camera.object());
}

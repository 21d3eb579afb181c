#include "carmodel/CarStudio.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarModel.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "core/DependencyInjector.h"
#include "core/Layers.h"
#include "data/records/CarRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include <charconv>

namespace
{
constexpr int studioLayer = 30;                        // nothing else is on it, and the car only while it is drawn

struct PictureKind
{
    std::string_view folder;
    int width, height;
};

constexpr PictureKind pictureKinds[] = {
    {"Preview/", CarPreviews::PREVIEW_WIDTH, CarPreviews::PREVIEW_HEIGHT},
    {"Covers/", 768, 432},
    {"Small/", 320, 180},
    {"Big/", 1024, 576},
};

bool TakePrefix(std::string_view& text, std::string_view prefix)
{
    const bool isThere = text.starts_with(prefix);
    text.remove_prefix(isThere ? prefix.size() : 0);
    return isThere;
}

// The camera is turned and zoomed until the car's outline fills the picture.
void AimAt(const SceneObject& car, Camera& camera)
{
    constexpr float margin = 1.19f;                    // room for the shadow
    Vector2 low(INFINITY), high(-INFINITY);            // on a plane 1 m before the camera
    const Quaternion toCamera = Inverse(camera.transform().rotation());
    for (const Ref<MeshRenderer>& part : car.Get<LodGroup>()->levels.front().renderers)
    {
        const Matrix4 place = Pose(toCamera * (part->transform().position() - camera.transform().position()),
                                   toCamera * part->transform().rotation(), Vector3(1));
        for (const Vector3& corner : part->mesh->positions)
        {
            const Vector3 seen = TransformPoint(place, corner);
            low = glm::min(low, Vector2(seen) / seen.z);
            high = glm::max(high, Vector2(seen) / seen.z);
        }
    }
    const Vector2 half = (high - low) / 2.0f * margin;
    camera.transform().SetRotation(LookRotation(camera.transform().rotation() * Vector3((low + high) / 2.0f, 1)));
    camera.fieldOfView = 2 * std::atan(std::max(half.y, half.x / camera.Aspect())) * RadToDeg;
}
}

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
        CarStudio* studio = DependencyInjector::Resolve<CarStudio>();
        return studio ? studio->PictureAt(path) : nullptr;
    };
}

SpriteRef CarStudio::PictureAt(const std::string& path)
{
    std::string_view rest = path;
    if (!TakePrefix(rest, "UI/Cars/"))
        return nullptr;
    const bool isPolice = TakePrefix(rest, "Police");
    const auto kind = std::ranges::find_if(pictureKinds, [&](const PictureKind& one) { return TakePrefix(rest, one.folder); });
    int carId = 0;
    const bool isNumber = std::from_chars(rest.begin(), rest.end(), carId).ptr == rest.end();
    const PlayerCarMetaVask* car = isNumber ? CarUtils::GetCarMetaVask(carId) : nullptr;
    if (kind == std::end(pictureKinds) || !car || !LoadCarShape(car->prefabName))
        return nullptr;

    const int paintId = isPolice ? GlobalParams::instance().policeModeParams.carColorId : CarUtils::GetColorIdForSavedCar(carId);
    const CarColorMetaVask* paintRecord = BaseModel::GetById<CarColorMetaVask>(paintId);
    const Color paint = paintRecord ? paintRecord->color : Color();
    Portrait& portrait = m_portraits[path];
    if (portrait.film && portrait.paint == paint && portrait.shapeName == car->prefabName)
        return portrait.sprite;
    if (!portrait.film)
    {
        portrait.film = NewFilm(kind->width, kind->height);
        portrait.sprite = std::make_shared<const Sprite>(Sprite{path, portrait.film, Rect(0, 0, kind->width, kind->height)});
    }
    portrait.shapeName = car->prefabName;
    portrait.paint = paint;
    if (GetGraphicsBackend() != GraphicsBackend::None)
        m_waiting.push_back(&portrait);
    return portrait.sprite;
}

// One picture a frame, and none before its car's skin is painted.
void CarStudio::Update()
{
    if (m_waiting.empty())
        return;
    const Portrait& next = *m_waiting.front();
    if (const AnyJob painting = CarResourceProvider::Prepare(next.shapeName, *LoadCarShape(next.shapeName)); painting && !painting.IsDone())
        return;
    m_waiting.pop_front();
    Draw(next);
}

void CarStudio::Draw(const Portrait& portrait)
{
    SceneObject& car = NewObject("model", &object());
    car.transform().SetPosition(Right * -2000.0f);     // out of the shadows of whatever stands by the road
    AddCarLook(car, portrait.shapeName, *LoadCarShape(portrait.shapeName));
    CarUtils::SetBodyColor(car, portrait.paint);
    car.GetInChildren<StopLightFx>()->glow->SetActive(false);          // whatever the time of day in the scene
    car.SetLayer(studioLayer, true);
    Photograph(car, portrait.film);
    DestroyNow(car);
}

std::shared_ptr<RenderTexture> CarStudio::NewFilm(int width, int height)
{
    return std::make_shared<RenderTexture>(width, height, TextureOptions{.filter = TextureFilter::Trilinear, .mipmaps = true}, 0);
}

void CarStudio::Photograph(SceneObject& car, const std::shared_ptr<RenderTexture>& film)
{
    constexpr float distance = 9, elevation = 9, fromNose = 132;       // metres, degrees, degrees
    const float direction = EulerAngles(car.transform().rotation()).y - fromNose;
    const Quaternion view = Euler(elevation, direction, 0);
    Camera& camera = NewObject("studio camera").Add<Camera>();
    // Samples and depth take nine times the picture's memory, so they are not kept with it.
    camera.target = std::make_shared<RenderTexture>(film->width(), film->height(), TextureOptions(), 24, 4);
    camera.layers = MaskOf(car.layer());
    camera.clearMode = ClearMode::Color;
    camera.clearColor = {0, 0, 0, 0};
    camera.transform().SetPose(car.transform().position() + Up * 0.6f - view * Forward * distance, view);
    AimAt(car, camera);
    const SceneLight outside = std::exchange(Light(), StudioLight(direction));
    SetGlobalKeyword("SHADOWS", false);                // those of the scene; its next frame switches them on again
    camera.Render();
    Light() = outside;
    CopyPicture(*camera.target, film.get());
    DestroyNow(camera.object());
}

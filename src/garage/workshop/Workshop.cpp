#include "garage/workshop/Workshop.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CarShape.h"
#include "carmodel/CarStudio.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/looks/CarSharedConfig.h"
#include "data/records/CarRecords.h"
#include "economy/EconomyEvents.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "flow/LoadSceneState.h"
#include "flow/widgets/TexturePreloader.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "garage/workshop/CameraRotation.h"
#include "garage/workshop/FloorMirror.h"
#include "garage/workshop/WorkshopModel.h"
#include "track/scenery/SceneParts.h"

namespace
{
// Keeps the car in the part of the screen that the panels leave free, and lights it well from wherever it is seen.
class WorkshopView : public Component
{
public:
    void OnEnable() override
    {
        m_lightOutside = Light();
        m_room = m_wanted = besideSpecs;
        m_upgradesShown = GlobalEventSystem<ShowingCarUpgradesEvent>::Subscribe([this](auto&) { m_wanted = betweenPanels; });
        m_upgradesHidden = GlobalEventSystem<HidingCarUpgradesEvent>::Subscribe([this](auto&) { m_wanted = besideSpecs; });
        m_styling = GlobalEventSystem<CarStylingEvent>::Subscribe([this](const CarStylingEvent& styling)
        {
            m_wanted = styling.hasBegun ? aboveParts : besideSpecs;
        });
        Frame();
        Get<CameraRotation>()->SetDirectionAndElevation(firstView.direction, firstView.elevation);
    }

    void OnDisable() override
    {
        m_upgradesShown.End();
        m_upgradesHidden.End();
        m_styling.End();
        m_lightOutside.shadowLayers = Light().shadowLayers;            // these two follow the quality level, which may be new
        m_lightOutside.shadowPixels = Light().shadowPixels;
        Light() = m_lightOutside;
    }

    void LateUpdate() override
    {
        constexpr float rate = 9;                      // 1/s
        const float share = 1 - std::exp(-rate * Time::Delta());
        m_room = {Lerp(m_room.middle, m_wanted.middle, share), Lerp(m_room.width, m_wanted.width, share)};
        Frame();
        Light() = StudioLight(Get<CameraRotation>()->GetCurrentDirectionAndElevation().direction);
    }

private:
    struct Room                                        // in shares of the screen, from its lower left
    {
        Vector2 middle;
        float width;
    };
    static constexpr Room besideSpecs{{0.6f, 0.45f}, 0.62f}, betweenPanels{{0.52f, 0.53f}, 0.5f}, aboveParts{{0.505f, 0.57f}, 0.5f};
    static constexpr CameraRotation::SphCoord firstView{-4, 9};

    void Frame()
    {
        constexpr float carLength = 4.7f, carHalfWidth = 0.9f, widest = 16.0f / 9;     // a wider window only shows more room
        Camera& camera = *Get<Camera>();
        CameraRotation& orbit = *Get<CameraRotation>();
        const float halfWidth = carLength / 2 / m_room.width / (orbit.distanceFromCenter() - carHalfWidth);    // at 1 m
        const float halfHeight = halfWidth / std::min(camera.Aspect(), widest);
        camera.fieldOfView = 2 * std::atan(halfHeight) * RadToDeg;
        orbit.rotationOffset = {std::atan((2 * m_room.middle.y - 1) * halfHeight) * RadToDeg,
                                std::atan((1 - 2 * m_room.middle.x) * halfWidth) * RadToDeg, 0};
    }

    Room m_room{}, m_wanted{};
    SceneLight m_lightOutside;
    Subscription m_upgradesShown, m_upgradesHidden, m_styling;
};

// Each number of vinyls has a shader of its own: the first list of cars stood still for them. Later runs find them in the driver's
// cache.
void RehearseVinyls(SceneObject& car)
{
    CustomizableCar* parts = car.Get<CustomizableCar>();
    if (!parts || !CarAlbum::IsNew())
        return;
    std::vector<VinylLayer> all;
    for (const PlayerCarMetaVask& record : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (const auto config = CarCustomization::GetConfig(record.id()))
            if (const auto& own = config->defaultVisual.currentVisualSetup.vinylLayers)
                all.insert(all.end(), own->begin(), own->end());
    const LoadingPartsAtOnce atOnce;
    CarVisualManager::SetVinyls(*parts, all);
    CarStudio::Photograph(car, CarStudio::NewFilm(16, 16));
}

// Shaders are compiled when they are first drawn with, which takes a third of a second without a graphics card. So the
// workshop with a car in it, and pictures of that car, are drawn once right now. The next frame paints over it.
void Rehearse(SceneObject& body)
{
    SceneObject* standIn = CarFactory::CreateShowCar(CarSelection::Get().GetLastSelectedCarId(), nullptr);
    if (!standIn)
        return;
    SceneObject& car = *standIn;
    car.SetParent(&body, false);
    body.SetActive(true);
    TexturePreloader::PreloadObject(body);
    body.GetInChildren<FloorMirror>()->Mirror(&car);
    CarStudio::Photograph(car, CarStudio::NewFilm(16, 16));
    CameraRotation& orbit = *body.GetInChildren<CameraRotation>();
    for (const float direction : {0.0f, 90.0f})        // each kind of sign is seen once
    {
        orbit.SetDirectionAndElevation(direction, 10);
        orbit.Get<Camera>()->Render();
    }
    RehearseVinyls(car);
    body.SetActive(false);
    DestroyNow(car);
}
}

void BuildWorkshop()
{
    if (GarageEnvironment::instance())
        return;
    SceneObject& workshop = Instantiate(*LoadResource<SceneObject>("Scenes/Workshop"));
    KeepAcrossLoads(workshop);
    SceneObject& body = *workshop.Find("body");
    body.Find("camera")->Add<WorkshopView>();
    if (GetGraphicsBackend() == GraphicsBackend::None)
        return;
    AddWorkshopModel(*LoadResource<WorkshopRecipe>("Prefabs/Workshop"), NewObject("room", &body));
    LoadingScreen::KeepMoving();
    NewObject("mirrored car", &body).Add<FloorMirror>();
    Rehearse(body);
}

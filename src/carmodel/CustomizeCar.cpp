/*
 * Colours one car and hangs rims, lettering, siren lights and a driver on it. Colour and lettering
 * go through the CarModel when the car has one, and otherwise straight to its renderers. Rims and
 * lights are instantiated from templates below the car and remembered, so that a later call
 * replaces the rims and merely moves the lights. CarSyncRepainter, at the end, waits for applied
 * player data and then sends the selected car's saved colour through the same SetCarColor.
 */
#include "carmodel/CustomizeCar.h"
#include "carmodel/CarTemplates.h"
#include "carmodel/CustomizableCar.h"
#include "data/records/CarRecords.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/Texts.h"
#include "garage/Garage.h"
#include "persistence/PersistenceEvents.h"
#include "render/CameraSwitch.h"

CarModel* CustomizeCar::Model() const
{
    // Asked for afresh at each call. Null also comes back while a CustomizableCar has no model
    // yet, and the setters then treat the car as one with a fixed body.
    const CustomizableCar* parts = Get<CustomizableCar>();
    return parts ? parts->carModel() : nullptr;
}

void CustomizeCar::SetCarColor(const CarColorMetaVask* paint)
{
    if (paint)
        SetCarColor(paint->color);
}

void CustomizeCar::SetCarColor(const Color& color)
{
    // Stored before the ways part, so GetCarColor gives the same answer for both kinds of car.
    m_color = color;
    if (CarModel* model = Model())
        model->SetBodyPaint(CarPaintColor(color), CarPaintType::Metallic);
    else
        CarUtils::SetBodyColor(object(), color);       // the shader works out the sheen and the dark flanks from it
}

void CustomizeCar::SetWheelCaps(const WheelRimMeta& rim)
{
    SpawnWheelCaps(rim, rim.defaultRimColor.ToColor(), rim.defaultSpokeColor.ToColor());
}

void CustomizeCar::SpawnWheelCaps(const WheelRimMeta& rim, const Color& rimColor, const Color& spokeColor)
{
    // Template and parents are both looked up before an old rim is touched, so a call that fails
    // leaves the car with the rims it had.
    const std::shared_ptr<const SceneObject> model = CarTemplates::Load("Prefabs/Cars/Shared/Rim/" + rim.prefab);
    if (!model)
        return LogError(fmt::format("Could not load wheel cap prefab '{}' for wheelCap {}", rim.prefab, rim.id()));
    std::vector<SceneObject*> parents;
    // The search starts at the car's direct children and takes at most one parent from each.
    // Children without one are passed over.
    for (const SceneObject* wheel : object().children())
        if (SceneObject* parent = wheel->FindInChildren("WheelCapParent"))
            parents.push_back(parent);
    if (parents.empty())
        return LogError("WheelCapsParents or WheelCapPrefab == null");
    // The list is emptied in the same step that hands out the old rims. One of them may already be
    // gone, together with its wheel, hence the test.
    for (const Ref<SceneObject>& old : std::exchange(m_rims, {}))
        if (old)
            DestroyNow(*old);
    for (SceneObject* parent : parents)
    {
        SceneObject& cap = *m_rims.emplace_back(Instantiate(*model, parent));
        cap.SetLayer(object().layer(), true);
        // The object name alone decides: exactly "rim" gets the rim colour, and whatever else the
        // prefab draws gets the spoke colour.
        for (MeshRenderer* renderer : cap.GetAllInChildren<MeshRenderer>(true))
            renderer->Properties().SetColor("_Color", renderer->object().name == "rim" ? rimColor : spokeColor);
    }
}

void CustomizeCar::SetVinyl(const VisualVinylData& data)
{
    // A positive angle turns x towards minus y: at 90 degrees the point (1, 0) goes to (0, -1).
    const float cos = std::cos(data.angle * DegToRad), sin = std::sin(data.angle * DegToRad);
    const glm::mat2 turn(cos, -sin, sin, cos), scale(data.scale.x, 0, 0, data.scale.y);        // column by column
    const glm::mat2 skew(1, std::tan(data.skew.y * DegToRad), std::tan(data.skew.x * DegToRad), 1);
    // The determinant is scale.x * scale.y * (1 - tan(skew.x) * tan(skew.y)). A zero scale makes
    // it 0, and so do two skews of 45 degrees; such a matrix has no inverse. Lettering from an
    // earlier call stays as it was.
    if (std::abs(glm::determinant(turn * scale * skew)) < 1e-6f)
        return;                                // it would have no size
    // The inverse leads from a place on the car back into the picture. With scale (2, 1), no angle
    // or skew and translate (4, 0), it halves x and the offset becomes (-2, 0): x = 4 lands on 0,
    // and x = 6 on 1. The matrix goes out row by row, though glm indexes by column.
    const glm::mat2 back = glm::inverse(turn * scale * skew);
    const Vector4 matrix(back[0][0], back[1][0], back[0][1], back[1][1]), translate(-(back * data.translate), 0, 0);
    const std::shared_ptr<const Texture> texture = LoadResource<Texture>("Textures/Vinyls/vinyl-police");
    if (CarModel* model = Model())
    {
        model->SetupCustomTexture(texture, CarModelConfig::BodyName);
        model->SetupCustomVectorData(matrix, "_LiveryMatrix", CarModelConfig::BodyName);
        model->SetupCustomVectorData(translate, "_LiveryTranslate", CarModelConfig::BodyName);
        return;
    }
    const MaterialParameters livery{.shaderParameters = {{"_LiveryTexture", texture}, {"_LiveryMatrix", matrix}, {"_LiveryTranslate", translate}}};
    for (MeshRenderer* renderer : object().GetAllInChildren<MeshRenderer>(true))
        if (texture && renderer->object().name.starts_with(BodyColorMaterialPattern))
        {
            ApplyMatParamsByNamePart(BodyColorMaterialPattern, *renderer, livery);
            renderer->OwnMaterial().SetKeyword("LIVERY", true);
        }
}

void CustomizeCar::SetFlashingLight(const VisualFlashingLightData& data)
{
    if (!m_flashingLights)
    {
        // Nothing is remembered when the template fails to load, so the next call tries again.
        const std::shared_ptr<const SceneObject> lights = CarTemplates::Load("Prefabs/Police/FlashingLights_Sirens");
        if (!lights)
            return;
        m_flashingLights = Instantiate(*lights, &object());
        m_flashingLights->SetLayer(object().layer(), true);
        // The model and the camera switch hear of the lights once, when they are made. Later calls
        // change just the pose and scale below.
        if (CarModel* model = Model())
            model->UpdateLevelsOfDetail();
        if (CarCameraSwitchHandler* views = Get<CarCameraSwitchHandler>())
            views->AddToOutsideViewObjects(*m_flashingLights);
    }
    m_flashingLights->transform().SetLocalPose(data.position, Euler(data.rotation));
    m_flashingLights->transform().SetLocalScale(data.scale);
}

void CustomizeCar::AttachDriver(SceneObject& driver)
{
    // The pose and scale that the driver had elsewhere are dropped, so he sits exactly at the root
    // and is scaled with it.
    driver.SetParent(driverRoot ? driverRoot.get() : &object(), false);
    driver.transform().SetLocalPose({}, {});
    driver.transform().SetLocalScale({1, 1, 1});
}

void CustomizeCar::ApplyMatParamsByNamePart(std::string_view namePart, MeshRenderer& renderer, const MaterialParameters& parameters)
{
    const std::string wanted = ToLower(namePart);
    // Both sides are compared in lower case, so "body" finds a material named "CarBody".
    // OwnMaterial is asked for matching slots alone; the others, and empty ones, are left as they
    // are.
    for (size_t slot = 0; slot < renderer.materials.size(); ++slot)
        if (renderer.materials[slot] && ToLower(renderer.materials[slot]->name).find(wanted) != wanted.npos)
            ApplyMaterialParameters(&renderer.OwnMaterial(int(slot)), parameters);
}

void CustomizeCar::ApplyMaterialParameters(Material* material, const MaterialParameters& parameters)
{
    if (!material)
        return LogError("Null material");
    if (parameters.color)
        material->SetColor("_Color", *parameters.color);
    // An empty path and a texture that fails to load both leave the material's present texture in
    // place.
    if (const auto texture = parameters.mainTexturePath.empty() ? nullptr : LoadResource<Texture>(parameters.mainTexturePath))
        material->SetTexture("_MainTex", texture);
    // These come last, so a parameter named "_Color" or "_MainTex" wins over the two above.
    for (const ShaderParameter& parameter : parameters.shaderParameters)
        parameter.ApplyTo(*material);
}

void CarSyncRepainter::Start()
{
    m_profileApplied = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([](auto&) { Repaint(); });
}

void CarSyncRepainter::Repaint()
{
    const CarSelection* garage = DynamicModelManager::Get<CarSelection>();
    // The event may come while no garage is open, no car is shown or none is chosen; there is
    // nothing to repaint then.
    if (!garage || !garage->visibleCar || !garage->currentCarId)
        return;
    if (CustomizeCar* car = garage->visibleCar->Get<CustomizeCar>())
        car->SetCarColor(CarUtils::GetColorMetaForSavedCar(*garage->currentCarId));
}

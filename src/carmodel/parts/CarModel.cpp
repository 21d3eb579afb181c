/*
 * Turns part names into objects on a car, and brings its lamps, wheels, levels of detail and
 * livery up to date each frame. Loading finds or makes the part, then queues its template; Update
 * instantiates the queued templates within a time budget, bakes the livery, and only then
 * completes the whole batch. With asynchronous loading off, or for an external part, the queue is
 * skipped and the part is completed within the call. Requests point at parts that the part maps
 * own, so a request has to go before its part does. Paint and lamp values reach body parts by the
 * name of a master material.
 */
#include "carmodel/parts/CarModel.h"
#include "carmodel/CarTemplates.h"
#include "carmodel/parts/CarSuspension.h"
#include "carmodel/parts/CarWheelParts.h"
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "data/texts/FormatText.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "foundation/Texts.h"

namespace
{
SceneObject& RequiredChild(const SceneObject& parent, const char* name)
{
    if (SceneObject* child = parent.Find(name))
        return *child;
    throw std::logic_error(fmt::format("A car of parts needs a {} in its {}", name, parent.name));
}
}

// The group of levels is added to object(), which is the skeleton's root, so m_skeleton has to
// stay declared before m_lodGroup.
CarModel::CarModel(std::string carName, SceneObject& car, int targetLayer)
    : m_layer(targetLayer == -1 ? CarModelConfig::config().carLayerID : targetLayer),
      m_skeleton(RequiredChild(car, "Model"), std::move(carName)), m_lodGroup(object().Add<LodGroup>())
{
    for (size_t i = 0; i < m_wheels.size(); ++i)
        m_wheels[i] = std::make_unique<CarWheelModel>(singleWheels[i], RequiredChild(car, CarModelConfig::WheelTransformNames[i]),
                                                      RequiredChild(object(), "Wheels"), m_masterMaterials, m_layer);
    // The size follows the distance between the first two wheels, plus 15 per cent: 1.6 apart
    // gives 1.84.
    m_lodGroup->size = Distance(m_wheels[0]->stubAxle.transform().position(), m_wheels[1]->stubAxle.transform().position()) * 1.15f;
    m_lights.SetDuration(0.25f, CarLightGroup::Main);
    m_lights.SetDuration(0.25f, CarLightGroup::Brake);
    m_lights.SetDuration(0.5f, CarLightGroup::Turn);
    m_lights.SetDuration(0.1f, CarLightGroup::Reverse);
    // A missing collider is only logged, and vinylsWrapCollider then returns null, whereas a
    // missing model or wheel object throws.
    if (SceneObject* collider = object().Find("LiveryCollider"))
        collider->SetActive(false);
    else
        LogError("Livery Collider not found");
    VinylSystemKernel::Initialize().worker.Register(*this);
}

CarModel::~CarModel()
{
    if (VinylSystemKernel* kernel = VinylSystemKernel::instance())
        kernel->worker.Unregister(*this);
}

MeshCollider* CarModel::vinylsWrapCollider() const
{
    const SceneObject* collider = object().Find("LiveryCollider");
    return collider ? collider->GetInChildren<MeshCollider>(true) : nullptr;
}

// Loading

void CarModel::LoadPart(TypeID type, const std::string& assetName)
{
    LoadPart(type, assetName, nullptr);
}

void CarModel::LoadWheel(CarWheelID wheels, TypeID type, const std::string& assetName)
{
    for (CarWheelModel* wheel : WheelsIn(wheels))
        LoadPart(type, assetName, wheel);
}

void CarModel::LoadPart(TypeID type, const std::string& assetName, CarWheelModel* wheel)
{
    CarPartMap& parts = wheel ? wheel->partMap : m_partMap;
    if (assetName.empty())
        return RemovePart(type, parts);
    // Asking again for the same name leaves the part, or its pending request, as it is. Case does
    // not count: "Race" after "race" does nothing.
    if (parts.contains(type) && ToLower(parts[type]->assetName) == ToLower(assetName))
        return;

    // Names come from downloaded tables: they must not lead out of the game's folders.
    const bool isExternal = assetName.front() == '/' && CarModelConfig::ExternalLoader;
    const PartDefinition* definition = CarModelConfig::config().FindPart(type);
    // Refusal comes before anything is created, so the present part stays on the car. From here on
    // only an external part can lack a definition, which is why the lines below test isExternal
    // before they read one.
    if (!isExternal && (!definition || !ResolvePath({}, assetName)))
        return;
    if (!parts.contains(type))
        parts.emplace(type, CreatePart(type, wheel));
    ICarPart& part = *parts[type];
    part.assetName = assetName;
    part.useModelRoot = isExternal || (!wheel && definition->useModelRoot);
    // With a format of "cars/{1}/{0}", the part "race" of the car "gt" is looked for at
    // "cars/gt/race".
    RequestAsset(part, isExternal ? assetName : FormatText(definition->locationFormat, assetName, m_skeleton.name), isExternal);
}

void CarModel::RemovePart(TypeID type, CarPartMap& parts)
{
    const auto found = parts.find(type);
    if (found == parts.end())
        return;
    // Requests hold a bare pointer to the part, so they must be dropped before the map destroys
    // it.
    std::erase_if(m_requests, [&](const PartAssetRequest& request) { return request.part == found->second.get(); });
    found->second->Dispose();
    parts.erase(found);
    livery.onlyRequestsMode = !m_requests.empty();
    m_isLODDirty = true;
    // Comes after the erase, so that the map no longer holds the part when listeners hear of the
    // change.
    OnPartLoaded(type);
}

std::unique_ptr<ICarPart> CarModel::CreatePart(TypeID type, CarWheelModel* wheel)
{
    using enum PartDefinition::BehaviourType;
    const PartDefinition* definition = CarModelConfig::config().FindPart(type);
    // A type without a definition becomes a body part. So does a wheel kind such as Rim when no
    // wheel is given, since it passes all the tests below.
    const PartDefinition::BehaviourType behaviour = definition ? definition->behaviourType : Body;
    if (wheel && behaviour == Rim)
        return std::make_unique<CarWheelRimPart>(*wheel);
    if (wheel && behaviour == Tire)
        return std::make_unique<CarWheelTirePart>(*wheel);
    if (wheel && behaviour == BrakeRotor)
        return std::make_unique<CarWheelBrakeRotorPart>(*wheel);
    if (wheel && behaviour == BrakeCaliper)
        return std::make_unique<CarWheelBrakeCaliperPart>(*wheel);
    if (behaviour == BlobShadow)
        return std::make_unique<CarBlobShadowComponent>(object(), m_wheels);
    if (behaviour == Suspension)
        return std::make_unique<CarSuspensionComponent>(*this, type);
    auto part = std::make_unique<CarBodyPart>(*this, type);
    // Later changes of light reach only parts that exist, so a new one starts from the present
    // intensities, and then takes the paints kept for its type.
    part->materials.Setup(CarModelConfig::LightsName, {m_lights.intensities()});
    for (const auto& [material, paint] : m_paints[type])
        part->materials.Setup(material, paint);
    return part;
}

void CarModel::RequestAsset(ICarPart& part, const std::string& path, bool isExternal)
{
    // A part has at most one request. If "b" is asked for while "a" still waits, it takes the
    // place of "a" and starts again from Requested.
    const auto earlier = std::ranges::find(m_requests, &part, &PartAssetRequest::part);
    if (!isExternal && CarModelConfig::config().IsAsyncLoadingActive())
    {
        const PartAssetRequest request{&part, path, CarTemplates::Prepare(path)};
        if (earlier != m_requests.end())
            *earlier = request;
        else
            m_requests.push_back(request);
        return;
    }
    // An older request left in the queue would later build its template over the one that is
    // placed now.
    if (earlier != m_requests.end())
        m_requests.erase(earlier);
    // Can only clear the mode, when nothing waits any more; it never switches it on.
    livery.onlyRequestsMode &= !m_requests.empty();
    part.Instantiate(isExternal ? CarModelConfig::ExternalLoader(path) : CarTemplates::Load(path));
    part.Complete();
    m_isLODDirty = true;
}

void CarModel::UpdateRequests()
{
    using enum AssetRequestState;
    livery.onlyRequestsMode = true;
    const double until = Time::RealTime() + CarModelConfig::config().maxInstantiateTimePerUpdate;
    for (size_t i = 0; i < m_requests.size(); ++i)     // whoever hears of a part may ask for another
    {
        PartAssetRequest& request = m_requests[i];
        if (request.state == Requested && (!request.preparing || request.preparing.IsDone()))
            request.state = Loaded;
        if (request.state != Loaded)
            continue;
        // Set before the call, because a request made during Instantiate can grow the vector and
        // leave this reference dangling.
        request.state = Instanced;
        request.part->Instantiate(CarTemplates::Load(request.path));
        // Checked after each part, so one that is ready gets built even when the budget is tiny.
        // With 2 ms allowed and 1.5 ms a part, the second ends at 3 ms and the rest wait for the
        // next frame.
        if (Time::RealTime() > until)
            break;
    }
    // One unfinished request holds back the whole batch, so that old and new parts are not shown
    // mixed.
    if (std::ranges::any_of(m_requests, [](const PartAssetRequest& request) { return request.state != Instanced; }))
        return;
    livery.onlyRequestsMode = false;
    VinylSystemKernel::Initialize().worker.Update(*this);
    // The requests stay queued as Instanced, so the next frame passes the loop without building
    // anything and asks the livery again.
    if (!livery.IsValidByModificationTime())
        return;
    // The queue is emptied first, so a request made while parts complete goes into a fresh queue
    // and not into the list being walked.
    for (const PartAssetRequest& request : std::exchange(m_requests, {}))
        request.part->Complete();
    m_isLODDirty = true;
}

void CarModel::OnPartLoaded(TypeID type)
{
    // A part can bring or take away places for others: if a new bumper carries a "spoiler_root",
    // the spoiler is reloaded to hang there.
    for (const TypeID moved : m_skeleton.Update())
        if (const auto part = m_partMap.find(moved); part != m_partMap.end())
            part->second->Reload();
    livery.Invalidate(type);
    onPartChanged.Raise(type);
}

void CarModel::Update()
{
    if (!m_requests.empty())
        UpdateRequests();
    else if (!livery.IsValidByModificationTime())
        VinylSystemKernel::Initialize().worker.Update(*this);
    // Follows the requests, so that parts completed in this frame enter their levels at once.
    if (m_isLODDirty)
        UpdateLevelsOfDetail();
    if (m_lights.Update(Time::Delta()))
        SetupBodyParts(CarModelConfig::LightsName, {m_lights.intensities()});
    for (const std::unique_ptr<CarWheelModel>& wheel : m_wheels)
        wheel->Update();
    for (const auto& [type, part] : m_partMap)
        part->Update();
}

void CarModel::UpdateLevelsOfDetail()
{
    m_isLODDirty = false;
    // The search starts at the model's parent, so renderers beside the model are found as well as
    // those in it.
    const std::vector<LODLevelPointer*> pointers = object().parent()->GetAllInChildren<LODLevelPointer>(true);
    m_lodGroup->levels.clear();
    for (const float height : CarModelConfig::config().lodGroupPercentages)
    {
        const int number = int(m_lodGroup->levels.size());
        LodGroup::Level& level = m_lodGroup->levels.emplace_back(LodGroup::Level{height});
        // A level's number is its place in the configured list, and both bounds count: min 0 and
        // max 1 put a renderer into levels 0 and 1.
        for (const LODLevelPointer* pointer : pointers)
            if (MeshRenderer* renderer = pointer->Get<MeshRenderer>(); renderer && pointer->min <= number && number <= pointer->max)
                level.renderers.emplace_back(*renderer);
    }
    m_lodGroup->Changed();
}

// Questions

const ICarPart* CarModel::GetPart(TypeID type) const
{
    const auto found = m_partMap.find(type);
    return found == m_partMap.end() ? nullptr : found->second.get();
}

std::vector<CarBodyPart*> CarModel::BodyParts() const
{
    std::vector<CarBodyPart*> parts;
    for (const auto& [type, part] : m_partMap)
        if (CarBodyPart* ofBody = dynamic_cast<CarBodyPart*>(part.get()))
            parts.push_back(ofBody);
    return parts;
}

std::shared_ptr<Mesh> CarModel::GetMergedMesh(std::span<const std::string> objectNames, std::span<const TypeID> partTypes,
                                              bool isExclusion) const
{
    const auto merged = std::make_shared<Mesh>();
    const Matrix4 toModel = InverseOf(object().transform().ToWorld());
    // Listed types are taken, or with isExclusion the unlisted ones; an empty list with
    // isExclusion takes every part in this map. Wheel parts live in maps of their own and are not
    // looked at.
    for (const auto& [type, part] : m_partMap)
        if ((std::ranges::count(partTypes, type) > 0) != isExclusion)
            for (const MeshRenderer* renderer : part->renderers())
                if (renderer->mesh && std::ranges::count(objectNames, renderer->object().name) > 0)
                    merged->Append(*renderer->mesh, toModel * renderer->transform().ToWorld());
    merged->Changed();
    return merged;
}

// Wheels

std::vector<CarWheelModel*> CarModel::WheelsIn(CarWheelID wheels) const
{
    std::vector<CarWheelModel*> chosen;
    for (const std::unique_ptr<CarWheelModel>& wheel : m_wheels)
        if (BelongsTo(wheel->id, wheels))
            chosen.push_back(wheel.get());
    return chosen;
}

void CarModel::ApplyWheelDesc(CarWheelID wheels, float discDiameter, float tireWidth, float tireProfile)
{
    for (CarWheelModel* wheel : WheelsIn(wheels))
        wheel->ApplyDesc(discDiameter, tireWidth, tireProfile);
}

void CarModel::SetupAngularVelocityAngle(CarWheelID wheels, float angularVelocity, float deltaTime)
{
    for (CarWheelModel* wheel : WheelsIn(wheels))
        wheel->SetupAngularVelocityAngle(angularVelocity, deltaTime);
}

void CarModel::SetupTireDeformation(CarWheelID wheels, const WheelDeform* deform)
{
    // A wheel that has no tire yet is passed over.
    for (CarWheelModel* wheel : WheelsIn(wheels))
        if (CarWheelTirePart* tire = wheel->tirePart())
            tire->SetupTireDeformation(deform);
}

// Paint

void CarModel::SetupBodyParts(TypeID material, const MaterialVectorSetupData& data)
{
    // Reaches only the body parts that the car has now; nothing is stored here for later ones.
    for (CarBodyPart* part : BodyParts())
        part->materials.Setup(material, data);
}

void CarModel::SetBodyPaint(const CarPaintColor& color, CarPaintType paintType)
{
    for (const TypeID material : CarModelConfig::PaintedNames)
        SetupBodyParts(material, AsPaint(color, paintType));
}

void CarModel::SetupCustomVectorData(Vector4 value, const std::string& property, TypeID material)
{
    SetupBodyParts(material, {.value = value, .customShaderProperty = property});
}

void CarModel::SetupCustomTexture(std::shared_ptr<const Texture> texture, TypeID material)
{
    m_masterMaterials.SetupTexture(material, texture);
    for (CarBodyPart* part : BodyParts())      // those that are painted already would not ask again
        part->materials.SetupTexture(material, texture);
}

void CarModel::OverrideVinylWrapTexture(std::shared_ptr<const Texture> texture, size_t group)
{
    // If the livery has no such group either, the null texture is passed on.
    if (!texture && group < livery.textureArray.size())
        texture = livery.textureArray[group];
    // Group 0 is the body; every other number means glass.
    SetupCustomTexture(std::move(texture), group == 0 ? CarModelConfig::BodyName : CarModelConfig::GlassName);
}

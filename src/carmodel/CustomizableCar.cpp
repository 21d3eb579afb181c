/*
 * Joins the visible model of a car to its physics, if it has any, and dresses it. Init makes the
 * model and has to run before parts are tried on; after that the car's events pass on tyres, spin
 * and lights. Where the wheels stand comes from two stored bases, the car's own and the kit's,
 * which PlaceWheels combines whenever either changes. CarVisualManager puts on a whole look
 * through the same model, and falls back to stock pieces where the look names none.
 */
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "driving/BaseCar.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "track/scenery/Environment.h"
#include "vehicle/Car.h"

void CustomizableCar::Init(std::shared_ptr<const CarSharedConfig> config)
{
    m_config = std::move(config);
    m_baseCar = Get<BaseCar>();
    m_car = Get<Car>();
    m_carModel.reset(new CarModel(m_config->prefab, object(), object().layer()));
    // A car that is just shown has no physics to listen to. The model has to exist by now, since
    // ApplyTyres uses it at once.
    if (m_baseCar && m_car)
    {
        m_descApplied = m_car->OnApplyCarDescEvent.Subscribe([this](Car&) { ApplyTyres(); });
        m_wheelsUpdated = m_car->OnUpdateWheelsEvent.Subscribe([this](Car&) { FollowWheels(); });
        m_baseDescSet = m_baseCar->SetBaseDescEvent.Subscribe([this](BaseCar&) { TakeOwnWheelBase(); });
        ApplyTyres();
    }
    // On an inactive object this is left to Awake, which finds the model already made. If Awake
    // comes first, there is no model yet and Init does the work.
    if (object().activeInHierarchy())
        TakeOwnWheelBase();
}

void CustomizableCar::Awake()
{
    if (m_carModel)
        TakeOwnWheelBase();
}

void CustomizableCar::Start()
{
    // Without an Environment the main lights are off.
    if (m_carModel)
        m_carModel->SetLightsState(Environment::instance() && Environment::instance()->nightCarLightsMode, CarLightGroup::Main);
}

void CustomizableCar::Update()
{
    if (m_carModel)
        m_carModel->Update();
}

void CustomizableCar::ApplyTyres()
{
    const CarDesc& desc = m_car->GetCarDesc();
    m_carModel->ApplyWheelDesc(CarWheelID::FrontWheels, desc.frontTyre.discDiam, desc.frontTyre.width, desc.frontTyre.profile);
    m_carModel->ApplyWheelDesc(CarWheelID::RearWheels, desc.rearTyre.discDiam, desc.rearTyre.width, desc.rearTyre.profile);
}

void CustomizableCar::FollowWheels()
{
    constexpr float leastBrake = 0.05f;
    // Wheels may still be without their parts, so nothing is passed on until loading is over.
    if (m_carModel->IsLoading())
        return;
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
    {
        const Wheel wheel = m_car->GetWheel(i);
        const std::optional<WheelDeform> deform = wheel.GetDeform();
        // The pointer leads to a local that ends with this turn of the loop; null means that the
        // tyre is not deformed.
        m_carModel->SetupTireDeformation(singleWheels[i], deform ? &*deform : nullptr);
        m_carModel->SetupAngularVelocityAngle(singleWheels[i], wheel.w(), Time::FixedStep);
    }
    // A light touch leaves the lamps dark: 0.05 itself is not enough.
    m_carModel->SetLightsState(m_car->brake() > leastBrake, CarLightGroup::Brake);
    m_carModel->SetLightsState(m_car->gear() == -1, CarLightGroup::Reverse);
}

// Trying things on

void CustomizableCar::PreviewBodyPart(const BodyPartItem* part)
{
    // Null is let through quietly, as a kit may list an id that the config does not know.
    if (part)
        m_carModel->LoadPart(TypeOfSlot(part->partType), part->prefab);
}

void CustomizableCar::PreviewBodyKitBodyParts(const CarBodyKitItem& kit)
{
    for (const int id : kit.defaultBodyParts)
        PreviewBodyPart(m_config->GetBodyPart(id));
    SetWheelBaseFromBodyKit(&kit);
}

void CustomizableCar::PreviewWheel(const WheelPartItem& wheel)
{
    m_carModel->LoadWheel(CarWheelID::AllWheels, "Rim", wheel.prefab);
}

// Where the wheels stand

void CustomizableCar::SetWheelBaseFromBodyKit(int bodyKitId)
{
    SetWheelBaseFromBodyKit(m_config->GetBodyKitItem(bodyKitId));
}

void CustomizableCar::SetWheelBaseFromBodyKit(const CarBodyKitItem* kit)
{
    // An unknown kit leaves the wheels as the last one set them.
    if (!kit)
        return;
    m_kitBase = {kit->frontAxleWidth, kit->rearAxleWidth, kit->baseVerticalOffset};
    PlaceWheels();
}

// The wheels must stand in their own places when this runs. If their height already held the kit's
// offset, PlaceWheels would add it a second time.
void CustomizableCar::TakeOwnWheelBase()
{
    const auto placeOf = [&](int wheel)
    {
        return m_car ? m_car->GetWheel(wheel).topPos() : m_carModel->carWheels()[size_t(wheel)]->physical->transform().localPosition();
    };
    const Vector3 front = placeOf(WheelIndex::FrontRight), rear = placeOf(WheelIndex::RearRight);
    // The right wheels stand for both sides: x is half the track, so 0.78 gives a width of 1.56.
    m_ownBase = {2 * front.x, 2 * rear.x, front.y};
    PlaceWheels();
}

void CustomizableCar::PlaceWheels()
{
    // Until the own base is known nothing moves; a kit set earlier waits in m_kitBase.
    for (int i = WheelIndex::FrontLeft; m_ownBase && i <= WheelIndex::RearRight; ++i)
    {
        const auto axle = WheelIndex::IsFront(i) ? &WheelBase::frontWidth : &WheelBase::rearWidth;
        // A kit's width replaces the car's own, and 0 keeps it, while its height is added. With an
        // own height of 0.43 and an offset of -0.02 the wheel stands at 0.41.
        const float width = m_kitBase.*axle > 0 ? m_kitBase.*axle : *m_ownBase.*axle, height = m_ownBase->height + m_kitBase.height;
        Transform& wheel = m_carModel->carWheels()[size_t(i)]->physical->transform();
        // With physics the place goes through BaseCar rather than straight to the model. Either
        // way z stays as it was.
        if (m_baseCar)
            m_baseCar->SetWheelBase(i, width, height, m_car->GetWheel(i).topPos().z);
        else
            wheel.SetLocalPosition({WheelIndex::IsLeft(i) ? -width / 2 : width / 2, height, wheel.localPosition().z});
    }
}

// A whole look

void CarVisualManager::ApplyVisual(CustomizableCar* car, const CurrentVisualSetup* setup)
{
    if (!car || !setup)
        return LogError("Null car or settings");
    CarModel& model = *car->carModel();
    // A look without a list takes the default vinyls, but an empty list is a choice and leaves the
    // car bare.
    const auto& vinyls = setup->vinylLayers ? setup->vinylLayers : car->config()->defaultVisual.currentVisualSetup.vinylLayers;
    if (model.vinylsWrapCollider())
        SetVinyls(*car, vinyls.value_or(std::vector<VinylLayer>()));

    model.LoadPart(CarPartTypes::suspension, "suspensionMacPherson");
    model.LoadWheel(CarWheelID::AllWheels, "BrakeRotor", "rotor_0");
    model.LoadWheel(CarWheelID::AllWheels, "BrakeCaliper", "caliper_0");
    const std::shared_ptr<const RimSharedConfig> rims = CarCustomization::rimConfig();
    // The front rim's id serves all four wheels. If it is unknown, a rim already there stays, and
    // stock fills in when there is none; one wheel is enough to tell, as rims are set on all at
    // once.
    if (const WheelPartItem* rim = rims->GetWheelPartItem(setup->frontRimPartId))
        car->PreviewWheel(*rim);
    else if (!model.carWheels()[0]->rimPart())
        model.LoadWheel(CarWheelID::AllWheels, "Rim", "stock");

    // Slots that the look leaves out are set to the default pieces, or those of an earlier look
    // would remain.
    for (const BodyPartHolder& part : GetStockBodyParts(*car, setup->bodyParts))
        SetBodyPart(*car, part);

    // Front -1 and rear 3 give tyres 0 and 3; front 2 and rear -1 give 2 on both.
    int tire = 0;                              // an axle without one takes that of the axle before it
    for (const auto& [axle, left, right] : {std::tuple(WheelAxles::Front, CarWheelID::FrontLeft, CarWheelID::FrontRight),
                                            {WheelAxles::Rear, CarWheelID::RearLeft, CarWheelID::RearRight}})
    {
        tire = setup->GetTire(axle) != -1 ? setup->GetTire(axle) : tire;
        model.LoadWheel(left, "Tire", fmt::format("tire_{}_l", tire));
        model.LoadWheel(right, "Tire", fmt::format("tire_{}_r", tire));
    }
    car->SetWheelBaseFromBodyKit(setup->bodyKitId);
}

void CarVisualManager::SetVinyls(CustomizableCar& car, const std::vector<VinylLayer>& layers)
{
    CarModel& model = *car.carModel();
    // AddLayers adds to what is there, so the old layers go first; the worker then gets the
    // finished list.
    model.livery.RemoveAllLayers();
    model.livery.AddLayers(AsLiveryLayers(layers));
    VinylSystemKernel::Initialize().worker.Update(model);
}

void CarVisualManager::SetBodyPart(CustomizableCar& car, const BodyPartHolder& part)
{
    const TypeID slot = TypeOfSlot(part.type);
    if (const BodyPartItem* item = car.config()->GetBodyPart(part.id))
        return car.carModel()->LoadPart(slot, item->prefab);
    // The piece that is already in the slot stays when the id is unknown.
    LogError(fmt::format("Not found bodyPart. Id: {} CarId: {}", part.id, car.config()->id));
    if (!car.carModel()->GetPart(slot))
        car.carModel()->LoadPart(slot, "stock");       // rather than a hole
}

std::vector<BodyPartHolder> CarVisualManager::GetStockBodyParts(const CustomizableCar& car, std::vector<BodyPartHolder> parts)
{
    // A slot counts as filled by its type, whatever the id, so the look's own choice wins over the
    // default one.
    for (const BodyPartHolder& stock : car.config()->defaultVisual.currentVisualSetup.bodyParts)
        if (std::ranges::find(parts, stock.type, &BodyPartHolder::type) == parts.end())
            parts.push_back(stock);
    return parts;
}

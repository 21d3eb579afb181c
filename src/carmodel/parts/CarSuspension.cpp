/*
 * Fits a suspension rig to a car once and then moves it along with the wheels. Setting up looks
 * for the targets under the parent of the car model, places axes, arms and dampers on them, and
 * pairs hubs with stub axles. Each update then copies the wheels' poses to the hubs, and the
 * constraints turn and move their own targets in LateUpdate. The wheels have to exist before the
 * rig is initialised, because the pairs refer to their stub axles.
 */
#include "carmodel/parts/CarSuspension.h"
#include "carmodel/parts/CarModel.h"

static void MoveOnto(const Ref<SceneObject>& object, const Ref<SceneObject>& place)
{
    if (object && place)
        object->transform().SetPosition(place->transform().position());
}

void CarSuspensionConstraints::LateUpdate()
{
    for (const LookAt& rule : lookAts)
    {
        if (!rule.target || !rule.source)
            continue;
        const Vector3 way = rule.source->transform().position() - rule.target->transform().position();
        // This direction only settles the roll about the line of aim. The offset rotation is
        // applied last, in the target's own axes, so a rod that was not modelled along z can still
        // point at its source.
        const Vector3 up = Euler(rule.worldUpOffsetRotation) * (rule.worldUpObject ? rule.worldUpObject->transform().up() : Up);
        rule.target->transform().SetRotation(LookRotation(Normalize(way), up) * Euler(rule.offsetRotation));
    }
    for (const Position& rule : positions)
        MoveOnto(rule.target, rule.source);
}

void CarSuspensionRigging::Initialize(const CarModel& model, const CarSuspensionTarget& target)
{
    m_constraints = object().GetInChildren<CarSuspensionConstraints>(true);
    MoveOnto(frontAxis, target.frontAxisTarget);
    MoveOnto(rearAxis, target.rearAxisTarget);
    // The axes must have been moved by now, since the arms are measured from them.
    ChangeHubDistance(CarWheelID::FrontAxle, target.wheelDistance);
    ChangeHubDistance(CarWheelID::RearAxle, target.wheelDistance);
    m_connectors.clear();
    // One index serves singleWheels, the car's wheels and damperTargets, so all three must keep
    // the same order. A wheel without an entry in suspensions is passed over.
    for (size_t i = 0; i < std::size(singleWheels); ++i)
        if (const auto data = std::ranges::find(suspensions, singleWheels[i], &SuspensionData::wheelID); data != suspensions.end())
        {
            m_connectors.push_back({data->hubTransform, model.carWheels()[i]->stubAxle});
            MoveOnto(data->damperTransform, target.damperTargets[i]);
        }
    MoveOnto(reductor, target.reductorTarget ? target.reductorTarget : target.rearAxisTarget);
    // Hubs go first, so that constraints which refer to them see their new poses.
    UpdateSuspension();
    if (m_constraints)
        m_constraints->LateUpdate();           // a car in a photograph never has a frame
}

void CarSuspensionRigging::ChangeHubDistance(CarWheelID axis, float wheelDistance)
{
    const SceneObject* middle = (SharesBit(axis, CarWheelID::FrontAxle) ? frontAxis : rearAxis).get();
    if (!middle || !SharesBit(axis, CarWheelID(int(CarWheelID::FrontAxle) | int(CarWheelID::RearAxle))))
        return;
    for (const SuspensionData& data : suspensions)
        if (SharesBit(data.wheelID, axis) && data.hubToSuspensionTransform)
        {
            // Measured along the axis object's own right: with 0.3 the right arm ends 0.3 m to one
            // side of the middle, the left arm 0.3 m to the other.
            const float way = SharesBit(data.wheelID, CarWheelID::RightSide) ? wheelDistance : -wheelDistance;
            data.hubToSuspensionTransform->transform().SetPosition(middle->transform().position() + middle->transform().right() * way);
        }
}

void CarSuspensionRigging::UpdateSuspension()
{
    const bool isVisible = renderer && renderer->IsVisible();
    // Only a change of visibility switches the constraints. The hubs below are moved even while
    // unseen, so they are in place when the constraints start again.
    if (std::exchange(m_wasVisible, isVisible) != isVisible && m_constraints)
        m_constraints->SetEnabled(isVisible);
    for (const auto& [destination, source] : m_connectors)
        if (destination && source)
            destination->transform().SetPose(source->transform().position(), source->transform().rotation());
}

void CarSuspensionComponent::Initialize(SceneObject& object)
{
    const CarSuspensionTarget* target = m_carModel.object().parent()->GetInChildren<CarSuspensionTarget>(true);
    m_rigging = object.Get<CarSuspensionRigging>();
    if (m_rigging && target)
        m_rigging->Initialize(m_carModel, *target);
}

void CarSuspensionComponent::Update()
{
    if (m_rigging)
        m_rigging->UpdateSuspension();
}

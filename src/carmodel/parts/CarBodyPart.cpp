/*
 * Finds the places on a car model where parts hang and swaps the parts there without a gap.
 * CarSkeleton marks objects by name and maps each type to its roots. Instantiate builds the new
 * copies hidden beside the old ones, and Complete removes the old set and shows the new.
 * CarBodyPart says which roots to use, fits each copy to the car and reports the change to the
 * model. New copies can carry roots of their own, so the map has to be updated after a swap before
 * parts are hung on those.
 */
#include "carmodel/parts/CarBodyPart.h"
#include "carmodel/parts/CarModel.h"
#include "engine/Describe.h"
#include "foundation/ObjectExtensions.h"

TypeID TypeOfSlot(BodyPartType slot)
{
    return TypeID(ToString(slot));
}

std::optional<BodyPartType> SlotNamed(std::string_view name)
{
    // Tire has to remain the last slot, or those after it are not found.
    for (int slot = 0; slot <= int(BodyPartType::Tire); ++slot)
        if (TypeOfSlot(BodyPartType(slot)) == TypeID(name))
            return BodyPartType(slot);
    return std::nullopt;
}

CarSkeleton::CarSkeleton(SceneObject& model, std::string carName) : name(std::move(carName)), root(model)
{
    // Update sees only marked objects, so marking comes first.
    MarkRoots(model);
    Update();
}

void CarSkeleton::MarkRoots(SceneObject& object)
{
    // Case is ignored and the text before the first "_root" is the type: "Hood_ROOT_01" gives
    // "Hood". A bare "_root" is passed over, and an object marked before keeps its type.
    const auto same = [](unsigned char a, char b) { return std::tolower(a) == b; };
    const auto ending = std::ranges::search(object.name, std::string_view("_root"), same);
    if (!ending.empty() && ending.begin() != object.name.begin() && !object.Get<CarComponentRoot>())
        object.Add<CarComponentRoot>().typeID = std::string_view(object.name.begin(), ending.begin());
    for (SceneObject* child : object.children())
        MarkRoots(*child);
}

std::vector<TypeID> CarSkeleton::Update()
{
    const auto before = std::exchange(m_rootMap, {});
    for (CarComponentRoot* place : root.GetAllInChildren<CarComponentRoot>(true))
        if (!place->exclude)
            m_rootMap[place->typeID].emplace_back(place->object());
    // Reports types whose roots were lost, gained or replaced, comparing the objects themselves.
    // From hood on A and wing on B to hood on C and door on D, the first loop gives hood and wing,
    // the second door.
    std::vector<TypeID> changed;
    for (const auto& [type, roots] : before)
        if (!std::ranges::equal(roots, GetRoots(type), {}, &Ref<SceneObject>::get, &Ref<SceneObject>::get))
            changed.push_back(type);
    for (const auto& [type, roots] : m_rootMap)
        if (!before.contains(type))
            changed.push_back(type);
    return changed;
}

std::vector<Ref<SceneObject>> CarSkeleton::GetRoots(TypeID type) const
{
    // The caller gets a copy, so an Update does not disturb a loop over it.
    const auto found = m_rootMap.find(type);
    return found == m_rootMap.end() ? std::vector<Ref<SceneObject>>() : found->second;
}

// The two sets

void IntermediateStatePart::Build(BodyObjects& objects)
{
    // Clearing first lets Build run repeatedly on one set; without a template the slot then stays
    // empty.
    CleanUp(objects);
    if (!m_reference)
        return;
    for (const Ref<SceneObject>& root : GetRoots())
    {
        if (!root)
            continue;
        SceneObject& object = ::Instantiate(*m_reference, root.get());
        object.name = m_reference->name;
        Prepare(object);
        // Places on the new copy are marked so that other parts can hang there.
        CarSkeleton::MarkRoots(object);
        materials.Adopt(object);
        object.SetActive(!m_intermediateState);
        objects.emplace_back(object);
    }
}

// What hangs on a part that is being replaced stays on show, and goes with that part.
void IntermediateStatePart::CleanUp(BodyObjects& objects)
{
    for (const Ref<SceneObject>& object : std::exchange(objects, {}))
        if (const CarComponentRoot* root = object ? object->GetInParents<CarComponentRoot>() : nullptr; object && !(root && root->exclude))
            DestroyNow(*object);
}

void IntermediateStatePart::Instantiate(PartTemplate reference)
{
    // Roots on the outgoing objects are excluded before the new ones exist, so the next Update
    // finds only the new places. CleanUp reads the same flag and leaves alone what still hangs
    // there.
    for (const Ref<SceneObject>& object : m_instanceObjects)
        if (object)
            for (CarComponentRoot* carried : object->GetAllInChildren<CarComponentRoot>(true))
                carried->exclude = true;
    m_reference = std::move(reference);
    // Set before Build, which reads it to keep the new copies hidden.
    m_intermediateState = true;
    Build(m_intermediateObjects);
    OnInstanceChanged();
    for (const Ref<SceneObject>& object : m_intermediateObjects)
        Initialize(*object);
}

void IntermediateStatePart::Complete()
{
    // Needs an Instantiate before it: with no new set waiting, the part on show would go and
    // nothing replace it. The old list is empty after this, so the swap also leaves the
    // intermediate one empty.
    CleanUp(m_instanceObjects);
    std::swap(m_instanceObjects, m_intermediateObjects);
    m_intermediateState = false;
    for (const Ref<SceneObject>& object : m_instanceObjects)
        if (object)
            object->SetActive(true);
}

void IntermediateStatePart::Reload()
{
    // Rebuilds only the set in use, from the same template; a swap under way stays under way.
    BodyObjects& objects = m_intermediateState ? m_intermediateObjects : m_instanceObjects;
    Build(objects);
    OnInstanceChanged();
    for (const Ref<SceneObject>& object : objects)
        Initialize(*object);
}

void IntermediateStatePart::Dispose()
{
    CleanUp(m_intermediateObjects);
    CleanUp(m_instanceObjects);
}

std::vector<MeshRenderer*> IntermediateStatePart::renderers() const
{
    std::vector<MeshRenderer*> all;
    const auto collect = [&](const auto& self, const SceneObject& object) -> void
    {
        if (MeshRenderer* renderer = object.Get<MeshRenderer>())
            all.push_back(renderer);
        for (const SceneObject* child : object.children())
            if (!child->Get<CarComponentRoot>())       // what hangs there is another part
                self(self, *child);
    };
    // During a swap these are the renderers of the hidden new set, not those on show.
    for (const Ref<SceneObject>& object : m_intermediateState ? m_intermediateObjects : m_instanceObjects)
        if (object)
            collect(collect, *object);
    return all;
}

// A piece of the body

CarBodyPart::CarBodyPart(CarModel& model, TypeID type)
    : IntermediateStatePart(&model.masterMaterials()), m_carModel(model), m_typeID(type)
{
}

std::vector<Ref<SceneObject>> CarBodyPart::GetRoots() const
{
    const CarSkeleton& skeleton = m_carModel.skeleton();
    return useModelRoot ? std::vector{Ref<SceneObject>(skeleton.root)} : skeleton.GetRoots(m_typeID);
}

// The car has one group for all its parts. A part's last level lasts to the car's last.
static void HandLevelsToCar(LodGroup& group)
{
    // With 3 levels in the part and 5 in the car, the renderers get 0 to 0, 1 to 1 and 2 to 4, so
    // the part does not vanish at a distance.
    const int levels = int(group.levels.size()), lastOfCar = int(CarModelConfig::config().lodGroupPercentages.size()) - 1;
    for (int level = 0; level < levels; ++level)
        for (const Ref<MeshRenderer>& renderer : group.levels[size_t(level)].renderers)
            if (renderer)
            {
                LODLevelPointer& pointer = GetOrAddComponent<LODLevelPointer>(renderer->object());
                pointer.min = level;
                pointer.max = level + 1 == levels ? lastOfCar : level;
            }
    DestroyNow(group);
}

void CarBodyPart::Prepare(SceneObject& object)
{
    if (LodGroup* group = object.GetInChildren<LodGroup>(true))
        HandLevelsToCar(*group);
    CarModelConfig::config().AddScripts(object);
    object.SetLayer(m_carModel.layer(), true);
    // A part on the model's root keeps its own pose; the others take their place and scale from
    // the root they hang on.
    if (useModelRoot)
        return;
    object.transform().SetLocalPose({}, {});
    object.transform().SetLocalScale({1, 1, 1});
}

void CarBodyPart::OnInstanceChanged()
{
    m_carModel.OnPartLoaded(m_typeID);
}

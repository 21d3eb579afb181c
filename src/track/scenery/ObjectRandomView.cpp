/*
 * Decides what stands at a place and makes it later, on first sight. Show asks MayStand and keeps
 * the answer in m_canBeSpawn, for the views directly below as well; SetVisible uses that answer up
 * to call SpawnObject once, and from then on only switches the object on and off. ttGizmoRef fills
 * in the virtual methods from its template, so chance, category and night are settled before any
 * copy exists.
 */
#include "track/scenery/ObjectRandomView.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/render/DrawList.h"
#include "engine/render/MeshRenderer.h"
#include "flow/widgets/TexturePreloader.h"
#include "track/Track.h"
#include "track/scenery/Environment.h"
#include "track/scenery/Roadside.h"

DESCRIBE(ObjectRandomView, FIELD(randomPercent), FIELD(autoSpawn), FIELD(enableDirectionMirroring));
TEMPLATE_COMPONENT(ObjectRandomView);
DESCRIBE(ttGizmoRef, BASE(ObjectRandomView), FIELD(prefab));
TEMPLATE_COMPONENT(ttGizmoRef);
DESCRIBE(DayNightSwitcher, BASE(Component));
TEMPLATE_COMPONENT(DayNightSwitcher);

// The place seeds the draw, not the race's generator: a road looks the same each time, and more scenery changes no race.
static int DrawPercent(const SceneObject& object, const TrackItem* trackItem)
{
    const Vector3 at = object.transform().position();
    const float distance = trackItem ? trackItem->distanceFromStart : 0;
    // Name, position and distance make the seed, so renaming or moving a thing draws anew, and the
    // same piece laid at another distance may look different.
    return RandomSequence(int(TextHash(fmt::format("{} {} {} {} {}", object.name, at.x, at.y, at.z, distance)))).Next(100);
}

bool ObjectRandomView::MayStand(const TrackItem* trackItem) const
{
    // At 100 no draw can fail, as none is greater.
    if (randomPercent < float(DrawPercent(object(), trackItem)))
        return false;
    const LevelObjectCategory* kind = GetLevelObjectCategory();
    const IBaseTrack* track = trackItem ? trackItem->object().GetInParents<IBaseTrack>() : CurrentTrack();
    // A thing with a category needs the consent of the track for its piece. Without a piece it is
    // refused wherever there is a track; without a track the category does not count.
    if (kind && kind->category != LevelObjectCategoryType::NotSet && track &&
        !(trackItem && track->CanSpawnObject(*trackItem, kind->category, transform().position())))
        return false;
    const DayNightSwitcher* night = GetDayNightSwitcher();
    return !night || night->ShouldBeActive();
}

void ObjectRandomView::Show(const TrackItem* trackItem, bool force)
{
    // One below another waits for the upper one, which passes its decision on with force; if that
    // one is refused, those below are not asked.
    if (!force && object().parent() && object().parent()->Get<ObjectRandomView>())
        return;
    m_canBeSpawn = MayStand(trackItem);
    if (!m_canBeSpawn)
        return;
    for (const SceneObject* child : object().children())
        if (ObjectRandomView* view = child->Get<ObjectRandomView>())
            view->Show(trackItem, true);
}

void ObjectRandomView::SetVisible(bool visible, bool force)
{
    if (visible == m_isVisible && !force)
        return;
    // The exchange clears the permission, so hiding and showing again makes no second copy.
    if (visible && std::exchange(m_canBeSpawn, false))
        SpawnObject();
    if (m_spawnedObj)
        m_spawnedObj->SetActive(visible);
    m_isVisible = visible;
}

void ObjectRandomView::Start()
{
    if (!autoSpawn || m_spawnedObj)
        return;
    Show(nullptr, false);
    for (ObjectRandomView* view : object().GetAllInChildren<ObjectRandomView>())   // no piece, so no culling asks for them
        view->SetVisible(true, true);
}

// ttGizmoRef

void ttGizmoRef::SpawnObject()
{
    if (m_spawnedObj || !prefab)
        return;
    m_spawnedObj = Instantiate(*prefab, &object());
    m_spawnedObj->transform().SetLocalPose({}, {});
    m_spawnedObj->transform().SetLocalScale({1, 1, 1});
}

const LevelObjectCategory* ttGizmoRef::GetLevelObjectCategory() const
{
    return prefab ? prefab->Get<LevelObjectCategory>() : nullptr;
}

const DayNightSwitcher* ttGizmoRef::GetDayNightSwitcher() const
{
    return prefab ? prefab->Get<DayNightSwitcher>() : nullptr;
}

void ttGizmoRef::PreloadObject() const
{
    if (prefab)
        TexturePreloader::PreloadObject(*prefab);
}

bool ttGizmoRef::GetBounds(Bounds& bounds) const
{
    if (!prefab)
        return false;
    // Puts the template's root exactly where SpawnObject will put the copy: it drops the root's
    // own pose and scale and takes those of this object.
    const Matrix4 toHere = transform().ToWorld() * InverseOf(prefab->transform().ToWorld());
    bool hasAny = false;
    for (const MeshRenderer* renderer : prefab->GetAllInChildren<MeshRenderer>(true))
    {
        if (!renderer->mesh)
            continue;
        const Bounds part = MoveBounds(renderer->mesh->bounds(), toHere * renderer->transform().ToWorld());
        // The first part replaces whatever the caller passed in, so an old box does not count.
        if (std::exchange(hasAny, true))
            bounds.Add(part);
        else
            bounds = part;
    }
    return hasAny;
}

bool DayNightSwitcher::ShouldBeActive() const
{
    // Without an Environment it counts as day.
    const Environment* environment = Environment::instance();
    return environment && environment->nightMode;
}

#pragma once
// A place beside the road where something may stand. Whether it does is decided when its piece is laid;
// it is made only when it first comes into view. So it is for the eye alone: give it no collider.
#include "engine/Object.h"

class DayNightSwitcher;
class LevelObjectCategory;
class TrackItem;

class ObjectRandomView : public Component
{
public:
    float randomPercent = 100;                 // chance that it stands here
    bool autoSpawn = false;                    // decides by itself: it stands on no road piece
    bool enableDirectionMirroring = true;      // turns with a piece that is mirrored

    void Show(const TrackItem* trackItem, bool force);         // decides; one below another only when forced
    void SetVisible(bool visible, bool force);                 // for the culling
    void Hide() { SetVisible(false, false); }
    bool isVisible() const { return m_isVisible; }

    virtual bool GetBounds(Bounds& bounds) const { return false; }     // in the world, also before it is made

    void Start() override;

protected:
    virtual void SpawnObject() {}
    virtual const LevelObjectCategory* GetLevelObjectCategory() const { return nullptr; }
    virtual const DayNightSwitcher* GetDayNightSwitcher() const { return nullptr; }

    Ref<SceneObject> m_spawnedObj;

private:
    bool MayStand(const TrackItem* trackItem) const;

    bool m_canBeSpawn = false, m_isVisible = false;
};

// What stands there is a copy of a template, whose category and night switch count.
class ttGizmoRef : public ObjectRandomView
{
public:
    std::shared_ptr<const SceneObject> prefab;

    bool GetBounds(Bounds& bounds) const override;
    void PreloadObject() const;                // so that no frame waits when it first comes into view

private:
    void SpawnObject() override;
    const LevelObjectCategory* GetLevelObjectCategory() const override;
    const DayNightSwitcher* GetDayNightSwitcher() const override;
};

// On the template of a thing that is there only at night.
class DayNightSwitcher : public Component
{
public:
    bool ShouldBeActive() const;
};

#pragma once
// A place beside the road where something may stand. Whether it does is decided when its piece is laid;
// it is made only when it first comes into view.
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

protected:
    virtual void SpawnObject() {}
    virtual const LevelObjectCategory* GetLevelObjectCategory() const { return nullptr; }
    virtual const DayNightSwitcher* GetDayNightSwitcher() const { return nullptr; }

    Ref<SceneObject> m_spawnedObj;

private:
    bool m_canBeSpawn = false, m_isVisible = false;
};

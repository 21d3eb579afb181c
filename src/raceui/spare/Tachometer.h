#pragma once
#include "engine/ui/text/Text.h"

class PlayerCar;

// A plain bar of revs, for screens with little room.
class Tachometer : public Component
{
public:
    void UpdateWithCar(const PlayerCar& car);          // each frame

    void Start() override { m_maxWidth = m_prevWidth = m_bar->size().x; }

private:
    Ref<Text> m_gearNumber{this, "gearNumber"};
    Ref<RectTransform> m_bar{this, "bar"};
    Ref<SceneObject> m_slider{this, "slider"};         // at its end; points the way it goes
    float m_maxWidth = 0, m_prevWidth = 0;             // units
};

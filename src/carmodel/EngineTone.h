#pragma once
#include "engine/Object.h"

class Car;
class SoundEvent;

// The engine of the player's car, as it is heard.
class EngineTone : public Component
{
public:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    Ref<Car> m_car;
    Fresh<std::shared_ptr<SoundEvent>> m_sound;
};

/*
 * Runs one engine sound from enabling to disabling, and on each update hands it the rpm, load and
 * velocity of the Car beside it and its own position.
 */
#include "carmodel/EngineTone.h"
#include "engine/sound/Events.h"
#include "vehicle/Car.h"

void EngineTone::OnEnable()
{
    m_car = Get<Car>();
    m_sound = SoundEvent::Create("event:/GameEvents/Cars/Default/Engine");
    if (m_sound)
        m_sound->Start();
}

void EngineTone::OnDisable()
{
    if (m_sound)
        m_sound->Stop();
    m_sound.reset();
}

void EngineTone::Update()
{
    if (!m_sound || !m_car)
        return;
    m_sound->SetParameter("RPM", m_car->rpm());
    m_sound->SetParameter("Load", m_car->load());
    m_sound->SetPlace(transform().position(), m_car->velocity());
}

/*
 * Creates an event, places it before it starts and returns it, or null when there is none.
 */
#include "audio/spare/EventParameters.h"
#include "driving/BaseCar.h"

std::shared_ptr<SoundEvent> FMODSoundManager::PlayOneShot(std::string_view eventLink, Vector3 position)
{
    const std::shared_ptr<SoundEvent> event = SoundEvent::Create(eventLink);
    if (event)
    {
        event->SetPlace(position, {});
        event->Start();
    }
    return event;
}

#pragma once
// Every clip that plays is a voice. There may be hundreds; the sound card gets the most important ones, and the others
// move on in silence until they are. For the files of sound/ only.
#include "engine/sound/Sound.h"

struct BusLink;

struct Voice
{
    std::shared_ptr<const SoundClip> clip;
    SoundSettings settings;
    double position = 0;               // seconds into the clip; below 0 it is yet to begin
    bool paused = false;
    bool begun = false;                // it does not age in the frame in which it is added
    bool ended = false;

    // Loops of one engine begin in step with each other; at odds they would cancel its note.
    struct Step
    {
        const void* engine = nullptr;
        float speed = 1;               // at which the clip was made
    };
    Step step;

    const BusLink* bus = nullptr;
    bool muffled = false;              // as its source is set
    uint32_t source = 0;               // of the sound card, 0 while silent
    float audible = 0;                 // as loud as it would be
};

constexpr int mostHeardVoices = 32;
constexpr float masterVolume = 0.8f;   // leaves room for a crash on top of engines and music; the limiter takes the rest

uint32_t AddVoice(std::shared_ptr<const SoundClip> clip, const SoundSettings& settings);   // sounds from the next update on
Voice* FindVoice(uint32_t id);                                                             // null once it has ended
void RemoveVoice(uint32_t id);
int HeardVoices();
std::vector<const Voice*> AllVoices();
float DistanceToListener(Vector3 position);
float BusGain(std::string_view path);                                                      // with those above it; 0 when one is mute

void UpdateEvents(float seconds);      // Events.cpp
void PauseEvents(bool paused);
void ShiftEvents(Vector3 offset);

#pragma once
// What the player hears in a police car: a siren that grows more urgent near a rival, and the radio.
#include "engine/Object.h"
#include "engine/Random.h"

class CarsManager;
class PlayerCar;
class SoundSource;

struct PoliceModeSettings                              // content/Settings/PoliceModeSettings.json; all are paths of clips
{
    std::vector<std::string> policeSirenClips;         // by growing urgency
    std::vector<std::string> policeRivalDetentionClips, policeNegotationClips;
    std::string policeRivalArrestClip;
    float sirenVolume = 1;

    static std::shared_ptr<const PoliceModeSettings> Load();
};

class PoliceModeAudio                                  // falls silent when it goes
{
public:
    static constexpr float MIN_SIREN_DISTANCE_LOW = 100, MIN_SIREN_DISTANCE_MIDDLE = 20;       // metres along the road
    static constexpr size_t INDEX_LOW = 0, INDEX_MIDDLE = 1, INDEX_HIGH = 2;

    PoliceModeAudio(PlayerCar& playerCar, std::shared_ptr<const PoliceModeSettings> settings);
    PoliceModeAudio(const PoliceModeAudio&) = delete;
    ~PoliceModeAudio();

    void UpdateState(const CarsManager& cars, float updatePeriod);

private:
    void PlaySiren(size_t index);
    void PlayRandomNegotation();

    Ref<PlayerCar> m_playerCar;
    std::shared_ptr<const PoliceModeSettings> m_settings;
    Ref<SoundSource> m_siren, m_radio;
    float m_timeSecondsToNextNegotation = 0;
    RandomSequence m_random;                           // the race goes on the same, whatever is heard
};

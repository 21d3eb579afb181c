#pragma once
// The player does not race to the line: he has to stop every rival before one of them gets there.
#include "core/Waits.h"
#include "race/PoliceModeAudio.h"
#include "race/modes/BaseRace.h"

// A rival is out when the player's hits have used up its health, or have left it standing or on its roof.
class EliminationRace : public BaseRace
{
public:
    void OnStart() override;
    void OnFixedUpdate(float raceTime) override;
    void OnCheckpointCarReached(RacerCar& car) override;
    void EndRaceForRivalCar(RacerCar& racer) override;
    void OnEnd() override;
    DamageType rivalsDamageType() const override { return DamageType::All; }
    std::vector<std::shared_ptr<const SoundClip>> GetDestroyAudioClips() const override;

protected:
    bool OnInit() override;
    std::vector<StartPosition> GetRivalsStartPositions() const override;
    void PrepareRival(RivalCar& rival) override;

    std::shared_ptr<const PoliceModeSettings> m_settings;      // may be null

private:
    void DisableRespawnAfterUpsideDown(RacerCar& racer);
    void EndRaceForPlayer();
    bool HasSteered() const;                           // the player, at least once

    float m_damageScale = 1;
    float m_slowDownScale = 0.7f;                      // of a booster that no race offers yet; nothing is slowed by it
    size_t m_rivalsCounter = 0;
    Subscriptions m_resets;
};

// The same in a police car, with its siren and radio.
class PoliceRace : public EliminationRace
{
public:
    void OnUpdate(float delta) override;
    void OnEnd() override;
    std::shared_ptr<const SoundClip> GetEndRaceForRivalCarAudioClip() const override;

protected:
    bool OnInit() override;

private:
    std::optional<PoliceModeAudio> m_policeModeAudio;
    RareUpdate m_rareUpdate{0.2f};                     // seconds
};

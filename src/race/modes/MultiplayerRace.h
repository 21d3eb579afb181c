#pragma once
// Against the recorded runs of other players, while the player's own is recorded for them (docs/multiplayer.md).
#include "core/Waits.h"
#include "multiplayer/Multiplayer.h"
#include "race/ghosts/GhostRecording.h"
#include "race/modes/BaseRace.h"
#include <list>

class MultiplayerRace : public TimeLimitedRace
{
public:
    static MultiplayerRace* instance();                // null in any other race

    static inline Signal<const MpRacers&> PlayersStateUpdatedEvent;    // ten times a second and at the end; the leader first
    Signal<float, float> TimeChangedEvent;             // each frame: the seconds that are left, and of how many

    float playerTime() const { return GetPlayerTime(); }
    const MpRacers& GetPlayersResult() const { return m_ranking; }
    const std::list<GhostPlayback>& GetGhostPlaybacks() const { return m_ghostPlaybacks; }
    const std::string& playerGhost() const { return m_playerGhost; }   // its bytes, once it has been handed over

    // A finished run is recorded for another second. Whoever cannot wait for that has it handed to the battle now.
    void HandOverIfDue();

    void BeforeRaceInit() override;
    void OnUpdate(float delta) override;
    void OnFixedUpdate(float raceTime) override;
    void OnCheckpointCarReached(RacerCar& car) override { EndRaceForOneCar(car); }
    void OnEnd() override;
    void Cleanup() override;

protected:
    bool OnInit() override;
    StartPosition GetPlayerStartPosition() const override { return m_startPositions[m_playerStartPositionIndex]; }
    void OnSpawnPlayer() override;
    float endRaceDelay() const override { return 3; }

private:
    MpRacerInfo& player() const { return *m_playerRaceInfos.front(); }
    bool SpawnMpGhost(MpRacerInfo& opponent);
    void PlaceGhostsOnGrid();
    void UpdatePlayers();

    std::vector<std::shared_ptr<MpRacerInfo>> m_playerRaceInfos;       // the player first
    MpRacers m_ranking;
    int m_deactivePlayerGhostsCount = 0;               // opponents who do not drive; until the end they hold the top places
    RareUpdate m_rareUpdate{0.1f};

    std::vector<StartPosition> m_startPositions;
    size_t m_playerStartPositionIndex = 0;

    GhostRecorder m_ghostRecorder;
    std::list<GhostPlayback> m_ghostPlaybacks;
    std::optional<float> m_endRecordTime;              // race time at which the run is handed over; empty while nothing is due
    std::string m_playerGhost;
};

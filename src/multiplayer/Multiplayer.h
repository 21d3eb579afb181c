#pragma once
// What the rest of the game may ask about races against other players.
#include "engine/Object.h"
#include "foundation/ResourcesUtils.h"
#include <functional>

class RacerCar;

struct MpRacerInfo
{
    Ref<RacerCar> racerCar;

    std::string GetShortName() const { return {}; }
    void LoadAvatar(std::function<void(SpriteRef)> onLoaded) const {}      // at once, or when it has come
};

struct MultiplayerManager
{
    static const MpRacerInfo* FindPlayerInfo(const std::function<bool(const MpRacerInfo&)>& match) { return nullptr; }
    static std::vector<const MpRacerInfo*> GetRacePlayersSortedByRating() { return {}; }       // of the coming race
};

struct MultiplayerUtils
{
    static std::string GetLeagueName(int subLeagueIndex) { return {}; }
};

class MpPlayersPanel : public Component                // who takes part
{
public:
    void Link(const std::vector<const MpRacerInfo*>& racers) {}
};

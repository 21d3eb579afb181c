#pragma once
// The player himself among the racers, and what the profile keeps of him.
#include "core/SaveData.h"
#include "multiplayer/Multiplayer.h"

struct PlayerCarMetaVask;
struct RestMpLobbyResult;

struct MultiplayerSaveData : SaveDataBase              // each server has one of its own
{
    bool facebookAvatarUploaded = false;
    bool firstEntry = true;                            // he has not confirmed a name yet
    int facebookLoginAttempts = 0;
    int carId = -1;                                    // that he drives in the league
    int chosenCarId = -1;                              // for it, by himself
    int claimedSeason = -1;                            // whose reward is not paid yet, though the server may have agreed to it
    std::string unpaidRace;                            // the id of the last one, until what it brought is here

    static MultiplayerSaveData& Get();
    void SetFacebookAvatarUploaded(bool uploaded);
    void SetFirsEntry(bool isFirst);
    void IncreaseFBLoginAttempts();
    void SetSelectedCar(int id);
    void SetChosenCar(int id);
    void SetClaimedSeason(int id);
    void SetUnpaidRace(const std::string& id);
};

class MpUserProfile : public MpRacerInfo
{
public:
    static constexpr const char* FACEBOOK_FILE_PATH = "UI/UserProfile/facebook_avatar";        // in the data folder

    int maxCarClass = 1;                               // of his sub-league
    int wins = 0, battles = 0;
    SpriteRef facebookAvatar;                          // null without one

    void Load();
    void LoadFrom(const RestMpLobbyResult& lobby, bool force);         // force: his picture is fetched anew
    void SetCar(int newCarId) override;                // he has chosen it; or his best one that the league allows
    bool HasChosenCar() const;                         // false: the league has taken this one by itself
    bool MayRace() const;                              // false: the league allows none of his cars
    int GetCarRating() const;                          // with the parts that it has now
    void SetFacebookAvatar(SpriteRef picture);

private:
    void TakeCar(int newCarId);
    bool IsAllowed(const PlayerCarMetaVask& car) const;

    std::vector<int> m_disabledCarsList;
    bool m_knowsLimits = false;                        // until a lobby has told them, the saved car stays
};

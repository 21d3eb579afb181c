/*
 * Keeps the player's own racing profile in step with the save record and the lobby's answers. Load
 * restores the saved car and Facebook picture; LoadFrom brings in the league's limits and then
 * checks the car against them. Each change of car ends in TakeCar, which may put another in its
 * place and saves the outcome. What he drives and what he picked are saved apart, so a swap made
 * by the league can be told from his own choice.
 */
#include "multiplayer/MpUserProfile.h"
#include "core/Service.h"
#include "driving/CarUtils.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Resources.h"
#include "foundation/FileUtils.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"
#include "persistence/Persistence.h"
#include "services/UserProfileSaveData.h"

DESCRIBE(MultiplayerSaveData, STORED_AS("SaveData.MultiplayerSaveData"), BASE(SaveDataBase), FIELD(facebookAvatarUploaded),
         FIELD(firstEntry), FIELD(facebookLoginAttempts), FIELD(carId), FIELD(chosenCarId), FIELD(claimedSeason),
         FIELD(unpaidRace));

MultiplayerSaveData& MultiplayerSaveData::Get()
{
    return Record<MultiplayerSaveData>();
}

void MultiplayerSaveData::SetFacebookAvatarUploaded(bool uploaded)
{
    facebookAvatarUploaded = uploaded;
    Save();
}

void MultiplayerSaveData::SetFirsEntry(bool isFirst)
{
    firstEntry = isFirst;
    Save();
}

void MultiplayerSaveData::IncreaseFBLoginAttempts()
{
    ++facebookLoginAttempts;
    Save();
}

void MultiplayerSaveData::SetSelectedCar(int id)
{
    // The exchange hands back the old id, so the record is saved only when the car really changes.
    if (std::exchange(carId, id) != id)
        Save();
}

void MultiplayerSaveData::SetChosenCar(int id)
{
    if (std::exchange(chosenCarId, id) != id)
        Save();
}

void MultiplayerSaveData::SetClaimedSeason(int id)
{
    claimedSeason = id;
    Save();
}

void MultiplayerSaveData::SetUnpaidRace(const std::string& id)
{
    unpaidRace = id;
    Save();
}

// The profile

void MpUserProfile::Load()
{
    LogInfo("[MP] MPUserPlayerInfo Load! ");
    isPlayer = true;
    TakeCar(MultiplayerSaveData::Get().carId);
    facebookAvatar = MultiplayerAvatars::CreateAvatarSprite(FileUtils::LoadBytesFromFile(GetFolders().data / FACEBOOK_FILE_PATH));
}

void MpUserProfile::LoadFrom(const RestMpLobbyResult& lobby, bool force)
{
    constexpr int facebookAvatarSize = 128;            // pixels
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    // The limits have to be set before TakeCar below, which judges the saved car by them. Without
    // a league config the class of 1 has no effect, since m_knowsLimits is false.
    m_disabledCarsList = manager.seasonConfig ? manager.seasonConfig->disabledCarsList : std::vector<int>();
    m_knowsLimits = manager.leagueConfig.has_value();
    maxCarClass = manager.leagueConfig ? manager.leagueConfig->maxCarClass : 1;
    TakeCar(MultiplayerSaveData::Get().carId);

    name = lobby.name;
    // A lobby that sends no id leaves him with the one from his saved user profile, or an empty
    // one.
    playerId = lobby.playerId.empty() ? Record<UserProfileSaveData>().svUserId.value_or("") : lobby.playerId;
    playerRating = lobby.playerRating;
    playerPosition = lobby.playerPosition;
    wins = lobby.playerWins;
    battles = lobby.playerBattles;

    // LoadAvatar returns early while a picture is there, so the old one must go first when the
    // address has changed or a fresh load is forced.
    if (std::exchange(iconUrl, lobby.iconUrl) != lobby.iconUrl || force)
        m_avatar->sprite = nullptr;
    LoadAvatar({});
    if (!MultiplayerSaveData::Get().facebookAvatarUploaded)
        MultiplayerUtils::LoadFacebookAvatar([](SpriteRef picture)
        {
            if (!MultiplayerSaveData::Get().facebookAvatarUploaded)    // two lobbies may have asked
                Service<MultiplayerManager>().playerProfile().SetFacebookAvatar(std::move(picture));
        }, facebookAvatarSize);
}

bool MpUserProfile::IsAllowed(const PlayerCarMetaVask& car) const
{
    // Until the limits are known any car passes. After that, with a highest class of 2, a car of
    // class 3 is refused, and so is a listed one of class 1.
    return !m_knowsLimits || (int(car.carClass) <= maxCarClass && std::ranges::count(m_disabledCarsList, car.id()) == 0);
}

bool MpUserProfile::MayRace() const
{
    const PlayerCarMetaVask* car = CarUtils::GetCarMetaVask(carId());
    return car && IsAllowed(*car);
}

void MpUserProfile::SetCar(int newCarId)
{
    // His wish is saved before TakeCar may replace it; HasChosenCar compares the two afterwards.
    MultiplayerSaveData::Get().SetChosenCar(newCarId);
    TakeCar(newCarId);
}

bool MpUserProfile::HasChosenCar() const
{
    return carId() == MultiplayerSaveData::Get().chosenCarId;
}

void MpUserProfile::TakeCar(int newCarId)
{
    // A car he does not own gives way to his first owned one, which then faces the league's limits
    // as well.
    if (!CarServiceManager::IsCarOwned(newCarId))
        newCarId = CarUtils::GetFirstOwnedCarId();
    if (const PlayerCarMetaVask* wanted = CarUtils::GetCarMetaVask(newCarId); wanted && !IsAllowed(*wanted))
    {
        // Of the allowed cars the one with the highest sort wins: with 3, 5 and a forbidden 8 it
        // is the 5, and on a tie the earlier one stays. If none is allowed the refused car is
        // kept, and MayRace says no.
        const PlayerCarMetaVask* best = nullptr;
        for (const PlayerCarMetaVask* car : CarServiceManager::GetAllOwnedCarsMeta())
            if (IsAllowed(*car) && (!best || car->sort > best->sort))
                best = car;
        newCarId = best ? best->id() : newCarId;
    }
    // The base's SetCar is named outright, because his own would record this car as his choice and
    // come back here.
    MpRacerInfo::SetCar(newCarId);
    // Needs the new car in place, as GetCarRating goes by carId().
    carRating = GetCarRating();
    MultiplayerSaveData::Get().SetSelectedCar(newCarId);
}

int MpUserProfile::GetCarRating() const
{
    return CarUtils::GetCarMetaVask(carId()) ? Economy::GetOveralCarRating(carId()) : 0;
}

void MpUserProfile::SetFacebookAvatar(SpriteRef picture)
{
    // Without a picture the uploaded flag stays unset, so the next lobby asks for it again.
    if (!picture)
        return;
    // The bytes are taken before the picture is moved away.
    const std::string jpeg = MultiplayerAvatars::GetAvatarSpriteBytes(picture);
    SetAvatar(facebookAvatar = std::move(picture));
    Service<MultiplayerManager>().ChangeProfile(name, jpeg, {}, {});
    MultiplayerSaveData::Get().SetFacebookAvatarUploaded(true);

    const std::filesystem::path file = GetFolders().data / FACEBOOK_FILE_PATH;
    std::error_code ignored;                           // without the folder the writing fails, and that is logged
    std::filesystem::create_directories(file.parent_path(), ignored);
    FileUtils::SaveToFile(file, jpeg);
}

#include "persistence/SaveDataManager.h"
#include "engine/Log.h"
#include "foundation/DynamicTypes.h"
#include "foundation/RecordJson.h"
#include "foundation/RecordJsonNodes.h"
#include "persistence/BatchedDataSerializer.h"
#include "persistence/server/Requests.h"

DESCRIBE(SaveDataBase, STORED_AS("SaveData.SaveDataBase"), FIELD(version));

namespace
{
// Records are loaded, migrated and written in this order.
constexpr std::string_view recordNames[] = {
    "SaveData.GameNotifySaveData",
    "SaveData.AppRatingSaveData",
    "SaveData.BoostersSaveData",
    "SaveData.CarCustomizationSaveData",
    "SaveData.CarMechanicSaveData",
    "SaveData.CarSelectionSaveData",
    "SaveData.ChapterCompletionSaveData",
    "SaveData.ContainerStateSaveData",
    "SaveData.CustomStageCheatSaveData",
    "SaveData.DifficultyCompensatorSaveData",
    "SaveData.ExperienceSaveData",
    "SaveData.FreeRaceSaveData",
    "SaveData.FreeRideSaveData",
    "SaveData.FuelStateSaveData",
    "SaveData.InventorySaveData",
    "SaveData.GeneralSaveData",
    "SaveData.IapStoreSaveData",
    "SaveData.InputControlSaveData",
    "SaveData.LanguageSaveData",
    "SaveData.LocalNotificationsSaveData",
    "SaveData.MoneySaveData",
    "SaveData.MultiplayerSaveData",
    "SaveData.PlayerCarsSaveData",
    "SaveData.RestartWithTutorialSaveData",
    "SaveData.SalesSaveData",
    "SaveData.SaveDataBase",
    "SaveData.ShownTutorialsSaveData",
    "SaveData.SpecialOffersSaveData",
    "SaveData.SpecialRacesSaveData",
    "SaveData.StageStatisticsSaveData",
    "SaveData.StatisticsSaveData",
    "SaveData.StoryAtHomeSaveData",
    "SaveData.TimeTrackerSaveData",
    "SaveData.TimedEventSaveData",
    "SaveData.TrackSaveData",
    "SaveData.UnlockedStagesSaveData",
    "SaveData.UserProfileSaveData",
    "SaveData.VIPStateSaveData",
    "SaveData.ViewedMonologuesSaveData",
};

const Type* FindRecordType(std::string_view name)
{
    for (const Type* type : Utils::DynamicTypesManager::GetTypes(SimpleName(name)))
        if (type->name == name && DerivesFrom(*type, *TypeOf<SaveDataBase>()))
            return type;
    return nullptr;
}
}

SaveDataManager::SaveDataManager(BatchedDataSerializer& store) : m_serializer(store)
{
    m_invalidated = SaveDataBase::DataInvalidatedEvent.Subscribe(Bind<&SaveDataManager::OnSavedDataInvalidated>(this));
}

SaveDataBase& SaveDataManager::Get(const Type& type)
{
    std::unique_ptr<SaveDataBase>& record = m_records[type.name];
    if (!record)
        record = m_serializer.LoadType(type);
    return *record;
}

void SaveDataManager::LoadAllSavedData()
{
    for (const std::string_view name : recordNames)
        if (const Type* type = FindRecordType(name))
            Get(*type);
    RunHooks();
}

void SaveDataManager::RunHooks()
{
    // Finds the last race chain of the story, which the migration of the chapters' record reads.
    if (const auto* unlockedStages = m_records.Find("SaveData.UnlockedStagesSaveData"))
        (*unlockedStages)->OnMigrate();
    std::vector<SaveDataBase*> records;                // a hook may add one to the map
    for (const auto& [name, record] : m_records)
        records.push_back(record.get());
    for (SaveDataBase* record : records)
    {
        record->OnMigrate();
        record->OnLoad(*this);
    }
}

void SaveDataManager::OnSavedDataInvalidated(const SaveDataBase& record)
{
    if (std::ranges::none_of(m_records, [&](const auto& entry) { return entry.second.get() == &record; }))
        return;                                        // it belongs to a profile that is not in use
    m_serializer.AddSaveToBuffer(record);
    SaveDataInvalidated.Raise();
}

void SaveDataManager::SetCurrentSavedData(const SaveRecords& incoming)
{
    for (const auto& [name, record] : incoming)
    {
        const Type& type = *FindType(typeid(*record));
        SaveDataBase& own = Get(type);
        CopyFields(dynamic_cast<void*>(&own), dynamic_cast<const void*>(record.get()), type);
        m_serializer.AddSaveToBuffer(own);
    }
    RunHooks();
}

std::string SaveDataManager::GetCurrentJsonProfileWith(std::unique_ptr<SaveDataBase> standIn)
{
    std::unique_ptr<SaveDataBase>& place = m_records[FindType(typeid(*standIn))->name];
    place.swap(standIn);
    const std::string profile = GetCurrentJsonProfile();
    place.swap(standIn);
    return profile;
}

std::string SaveDataManager::GetJsonSerializedData(const SaveRecords& records)
{
    try
    {
        return JSON::Serialize(records);
    }
    catch (const std::exception& error)
    {
        LogError(error.what());
        return {};
    }
}

std::optional<SaveRecords> SaveDataManager::ReadJsonSerializedData(std::string_view profile)
{
    std::optional<SaveRecords> read = JSON::TryParse<SaveRecords>(profile, false);
    if (!read)
        return std::nullopt;
    SaveRecords records;
    for (auto& [name, record] : *read)
        if (record && FindType(typeid(*record))->name == name)
            records[name] = std::move(record);
    return records;
}

std::optional<SaveRecords> SaveDataManager::ReadWholeProfile(std::string_view profile)
{
    constexpr size_t mostValues = 100'000;             // as many as a server takes
    try
    {
        const JSONNodes nodes(profile.size() <= Requests::mostProfileBytes ? profile : "", mostValues);
        std::optional<SaveRecords> records = nodes.empty() ? std::nullopt : ReadJsonSerializedData(profile);
        bool isWhole = records.has_value();
        if (records)
            nodes.EachIn(nodes.Root(), [&](const JSONNode& entry)
            {
                isWhole &= !FindRecordType(entry.name) || records->contains(std::string(entry.name));
            });
        if (isWhole)
            return records;
    }
    catch (const JsonError&) {}
    LogWarning("A profile from the server is damaged, and counts as none");
    return std::nullopt;
}

/*
 * Holds the profile in use as one record per type, loads each from the serializer when it is first
 * asked for, and puts changed ones into the serializer's buffer. A record reports its change
 * through a shared event, and only records held here are passed on. Whole profiles come and go as
 * JSON: reading drops entries that don't fit their name, and the stricter reading refuses a
 * profile that lost a known record that way. A profile taken over is copied into the records
 * already held, and then the hooks run for all of them.
 */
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
constexpr bool tellsOfPlay = true;

// Records are loaded, migrated and written in this order. Beside each stands what a player loses with it, and whether it tells of play:
// whatever he buys, gets or paints changes one of those. The others also change when he only looks at something.
constexpr struct RecordRow
{
    // A name must match the type's full name, or LoadAllSavedData passes over the row.
    std::string_view name;
    IfLost ifLost = IfLost::Unknown;
    bool tellsOfPlay = false;
} recordTable[] = {
    {"SaveData.GameNotifySaveData",            IfLost::Nothing},
    {"SaveData.AppRatingSaveData",             IfLost::Nothing},
    {"SaveData.BoostersSaveData",              IfLost::Nothing},
    {"SaveData.CarCustomizationSaveData",      IfLost::Counted, tellsOfPlay},
    {"SaveData.CarMechanicSaveData",           IfLost::Counted},
    {"SaveData.CarSelectionSaveData",          IfLost::Nothing},
    {"SaveData.ChapterCompletionSaveData",     IfLost::Counted},
    {"SaveData.ContainerStateSaveData",        IfLost::Nothing},
    {"SaveData.CustomStageCheatSaveData",      IfLost::Nothing},
    {"SaveData.DifficultyCompensatorSaveData", IfLost::Nothing},
    {"SaveData.EventAtHomeSaveData",           IfLost::Nothing},
    {"SaveData.ExperienceSaveData",            IfLost::Counted, tellsOfPlay},
    {"SaveData.FreeRaceSaveData",              IfLost::Counted},
    {"SaveData.FreeRideSaveData",              IfLost::Counted},
    {"SaveData.FuelStateSaveData",             IfLost::Nothing},
    {"SaveData.InventorySaveData",             IfLost::Counted, tellsOfPlay},
    {"SaveData.GeneralSaveData",               IfLost::Nothing},
    {"SaveData.IapStoreSaveData",              IfLost::Counted},
    {"SaveData.InputControlSaveData",          IfLost::Nothing},
    {"SaveData.LanguageSaveData",              IfLost::Nothing},
    {"SaveData.LastPlayedSaveData",            IfLost::Nothing},
    {"SaveData.LocalNotificationsSaveData",    IfLost::Nothing},
    {"SaveData.MoneySaveData",                 IfLost::Counted, tellsOfPlay},
    {"SaveData.MultiplayerSaveData",           IfLost::Nothing},
    {"SaveData.PlayerCarsSaveData",            IfLost::Counted},
    {"SaveData.RestartWithTutorialSaveData",   IfLost::Nothing},
    {"SaveData.SalesSaveData",                 IfLost::Nothing},
    {"SaveData.SaveDataBase",                  IfLost::Nothing},
    {"SaveData.ShownTutorialsSaveData",        IfLost::Counted},
    {"SaveData.SpecialOffersSaveData",         IfLost::Nothing},
    {"SaveData.SpecialRacesSaveData",          IfLost::Nothing},
    {"SaveData.StageStatisticsSaveData",       IfLost::Counted},
    {"SaveData.StatisticsSaveData",            IfLost::Nothing},
    {"SaveData.TimeTrackerSaveData",           IfLost::Nothing},
    {"SaveData.TimedEventSaveData",            IfLost::Counted},
    {"SaveData.TrackSaveData",                 IfLost::Nothing},
    {"SaveData.UnlockedStagesSaveData",        IfLost::Counted},
    {"SaveData.UserProfileSaveData",           IfLost::Nothing},
    {"SaveData.VIPStateSaveData",              IfLost::Counted, tellsOfPlay},
    {"SaveData.ViewedMonologuesSaveData",      IfLost::Nothing},
};

// A record without a row gets the defaults, so Unknown tells a forgotten record from one listed as
// Nothing.
RecordRow RowOf(std::string_view record)
{
    const auto found = std::ranges::find(recordTable, record, &RecordRow::name);
    return found == std::end(recordTable) ? RecordRow() : *found;
}

const Type* FindRecordType(std::string_view name)
{
    // Types are looked up by simple name, so the full name is compared as well. Names from a
    // received profile come here too, and the check of the base keeps other types from counting as
    // records.
    for (const Type* type : Utils::DynamicTypesManager::GetTypes(SimpleName(name)))
        if (type->name == name && DerivesFrom(*type, *TypeOf<SaveDataBase>()))
            return type;
    return nullptr;
}
}

IfLost SaveDataManager::WhatIfLost(std::string_view record)
{
    return RowOf(record).ifLost;
}

bool SaveDataManager::TellsOfPlay(std::string_view record)
{
    return RowOf(record).tellsOfPlay;
}

SaveDataManager::SaveDataManager(BatchedDataSerializer& store) : m_serializer(store)
{
    m_invalidated = SaveDataBase::DataInvalidatedEvent.Subscribe(Bind<&SaveDataManager::OnSavedDataInvalidated>(this));
}

// Loads on first use, but runs no hooks: those come with RunHooks, after a whole profile is loaded
// or taken over.
SaveDataBase& SaveDataManager::Get(const Type& type)
{
    std::unique_ptr<SaveDataBase>& record = m_records[type.name];
    if (!record)
        record = m_serializer.LoadType(type);
    return *record;
}

void SaveDataManager::LoadAllSavedData()
{
    for (const auto& record : recordTable)
        if (const Type* type = FindRecordType(record.name))
            Get(*type);
    // Only after the loop, so that a hook that asks for another listed record finds it loaded.
    RunHooks();
}

void SaveDataManager::RunHooks()
{
    std::vector<SaveDataBase*> records;                // a hook may add one to the map
    for (const auto& [name, record] : m_records)
        records.push_back(record.get());
    // Each record is migrated and loaded before the next one's turn, so an OnLoad may meet another
    // record that has not migrated yet. Records that a hook adds get no hooks in this pass.
    for (SaveDataBase* record : records)
    {
        record->OnMigrate();
        record->OnLoad(*this);
    }
}

void SaveDataManager::OnSavedDataInvalidated(const SaveDataBase& record)
{
    // Compares addresses, not types: a second object of the same type, such as one read from a
    // server's profile, must not be saved over the player's own.
    if (std::ranges::none_of(m_records, [&](const auto& entry) { return entry.second.get() == &record; }))
        return;                                        // it belongs to a profile that is not in use
    m_serializer.AddSaveToBuffer(record);
    SaveDataInvalidated.Raise();
}

// Records that are missing from the incoming profile keep their values. No entry may be null;
// ReadJsonSerializedData leaves none.
void SaveDataManager::SetCurrentSavedData(const SaveRecords& incoming)
{
    for (const auto& [name, record] : incoming)
    {
        const Type& type = *FindType(typeid(*record));
        SaveDataBase& own = Get(type);
        // Copied into the object that is already there, so references handed out by Get stay good
        // and see the new values. The casts to void give the start of the most derived object, to
        // match the type found by typeid.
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

// An empty text means that it failed, and the reason is only in the log.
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

// All or nothing, where ReadJsonSerializedData keeps what it can. With money, fuel and an unknown
// name in the text, a dropped fuel record refuses the whole profile, while the unknown name does
// no harm.
std::optional<SaveRecords> SaveDataManager::ReadWholeProfile(std::string_view profile)
{
    constexpr size_t mostValues = 100'000;             // as many as a server takes
    try
    {
        // A text over the limit is replaced by an empty one, so the long one is never parsed; one
        // of exactly that size still is. The nodes come first, before records are built, and serve
        // below to see which names the text had.
        const JSONNodes nodes(profile.size() <= Requests::mostProfileBytes ? profile : "", mostValues);
        std::optional<SaveRecords> records = nodes.empty() ? std::nullopt : ReadJsonSerializedData(profile);
        bool isWhole = records.has_value();
        if (records)
            nodes.EachIn(nodes.Root(), [&](const JSONNode& entry)
            {
                // One known name without its record is enough, and later entries can't make up for
                // it.
                isWhole &= !FindRecordType(entry.name) || records->contains(std::string(entry.name));
            });
        if (isWhole)
            return records;
    }
    catch (const JsonError&) {}
    LogWarning("A profile from the server is damaged, and counts as none");
    return std::nullopt;
}

#pragma once
#include "core/SaveData.h"
#include <string_view>

class BatchedDataSerializer;

// What a player loses with a record when his progress on another computer takes the place of this one. All but Nothing is uploaded
// at once, and where both computers have changed it he may have to choose.
enum class IfLost
{
    Unknown,               // nobody has said, so all that it holds counts as one purchase
    Counted,               // what ProgressEssence counts in it
    Nothing,               // it changes by itself, or nobody would miss it
};

// All records of the profile.
class SaveDataManager
{
public:
    explicit SaveDataManager(BatchedDataSerializer& store);

    template<class T>
    T& Get()
    {
        return static_cast<T&>(Get(*TypeOf<T>()));
    }

    static IfLost WhatIfLost(std::string_view record);
    static bool TellsOfPlay(std::string_view record);  // it changes when he buys, gets or paints something

    void LoadAllSavedData();
    const SaveRecords& GetSaveData() const { return m_records; }

    // Copies a profile into the records that are loaded. What it lacks stays as it is.
    void SetCurrentSavedData(const SaveRecords& incoming);

    // The text of a whole profile, as the server keeps it. Reading drops records that this program does not know.
    std::string GetCurrentJsonProfile() const { return GetJsonSerializedData(m_records); }
    std::string GetCurrentJsonProfileWith(std::unique_ptr<SaveDataBase> standIn);       // in the place of the record of its kind
    static std::string GetJsonSerializedData(const SaveRecords& records);       // empty, and logged, when it fails
    static std::optional<SaveRecords> ReadJsonSerializedData(std::string_view profile);
    static std::optional<SaveRecords> ReadWholeProfile(std::string_view profile);       // nothing when a known record is unfit

    Signal<> SaveDataInvalidated;                      // some record has changed

private:
    SaveDataBase& Get(const Type& type);
    void OnSavedDataInvalidated(const SaveDataBase& record);
    void RunHooks();

    BatchedDataSerializer& m_serializer;
    SaveRecords m_records;
    Subscription m_invalidated;
};

#pragma once
#include "core/SaveData.h"

class Preferences;

// Between the records and the profile's store. A burst of changes is written once, when it is over, and never during a race.
// The whole batch is one transaction: a car and the money paid for it are stored together or not at all.
class BatchedDataSerializer
{
public:
    explicit BatchedDataSerializer(Preferences& store) : m_store(store) {}

    int framesToRealSave = 10;                         // since the last request
    float startDelaySec = 5;                           // real time since the program started

    std::unique_ptr<SaveDataBase> LoadType(const Type& type) const;   // with its defaults when nothing readable is stored
    void AddSaveToBuffer(const SaveDataBase& record);
    bool NeedToSave() const { return !m_bufferToSave.empty(); }
    void Update();                                     // after each frame: writes when it is time
    void DoRealSave();                                 // now; a worker does the writing

private:
    bool IsTimeToSave() const;

    Preferences& m_store;
    std::vector<const SaveDataBase*> m_bufferToSave;
    int m_lastSaveQueryFrame = 0;
};

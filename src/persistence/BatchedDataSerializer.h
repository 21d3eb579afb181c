#pragma once
#include "core/SaveData.h"
#include <string>

class Preferences;

// Between the records and the profile's store. A burst of changes is written once, when it is over, and never during a race.
// The whole batch is one transaction: a car and the money paid for it are stored together or not at all.
//
// What is open between the player and one server is no business of any other. So each that he names has records of its own for it:
// `recordsOfOneServer` in the .cpp.
class BatchedDataSerializer
{
public:
    explicit BatchedDataSerializer(Preferences& store);

    int framesToRealSave = 10;                         // since the last request
    float startDelaySec = 5;                           // real time since the program started
    bool isOfNewerGame = false;                        // the profile, which stays as it is: this game would drop what it cannot read

    std::unique_ptr<SaveDataBase> LoadType(const Type& type);     // with its defaults when nothing readable is stored
    void AddSaveToBuffer(const SaveDataBase& record);
    bool NeedToSave() const { return !m_bufferToSave.empty(); }
    void Update();                                     // after each frame: writes when it is time
    void DoRealSave();                                 // now; a worker does the writing
    void GoOnIn(Preferences& store);                   // what changes from now on

private:
    std::string KeyOf(std::string_view record) const;
    bool IsTimeToSave() const;

    Preferences* m_store;
    const std::string m_visited;                       // Protocol::NamedServers; empty at home
    std::vector<const SaveDataBase*> m_bufferToSave;
    int m_lastSaveQueryFrame = 0;
};

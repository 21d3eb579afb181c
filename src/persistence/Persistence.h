#pragma once
// What the player keeps between runs: one record for each feature, all of them together are the profile.
//
//     Record<MoneySaveData>().SetSoft(500);
//
// Records are loaded when the program starts and stay where they are, so a reference to one is good for the whole run, also
// when a profile from the server takes its place. What belongs to the device and not to the player is in UserSettings.h.
#include "core/Service.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "persistence/BatchedDataSerializer.h"
#include "persistence/SaveDataManager.h"
#include <functional>

class SaveDataProxy : public Component
{
public:
    ~SaveDataProxy() override;                         // writes what is left

    template<class T>
    T& Get()
    {
        return saveDataManager->Get<T>();
    }

    void WriteSoon() { m_writesNow = true; }           // at the end of this frame
    bool WriteAndWait();                               // before he leaves; false: something could not be saved

    void KeepAsStored(bool isOfNewerGame) { m_writer->isOfNewerGame = isOfNewerGame; }

    void LeaveHome();                                  // for his career on the server that he visits: the profile at home stays as it is

    // For what may happen only when all that is saved now has reached the disk, or cannot: the server forgets what it has
    // handed over, and a kill must not take it from the player.
    Task AfterWriting(std::function<void(bool isWritten)> next);

    std::unique_ptr<SaveDataManager> saveDataManager;

private:
    void Awake() override;
    void LateUpdate() override;
    void OnApplicationPause(bool paused) override { m_writesNow |= paused; }
    void OnApplicationFocus(bool focused) override { m_writesNow |= !focused; }

    std::unique_ptr<BatchedDataSerializer> m_writer;
    bool m_writesNow = false;                          // at the end of this frame: others still save when they hear of a pause
};

template<class T>
T& Record()
{
    return Service<SaveDataProxy>().Get<T>();
}

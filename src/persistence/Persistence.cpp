/*
 * Connects the records to the profile's store through one writer, which is driven after each frame
 * and forced when something can't wait.
 */
#include "persistence/Persistence.h"
#include "engine/stores/Preferences.h"
#include "persistence/Career.h"
#include "persistence/Protocol.h"

void SaveDataProxy::Awake()
{
    m_writer = std::make_unique<BatchedDataSerializer>(ProfileStore());
    saveDataManager = std::make_unique<SaveDataManager>(*m_writer);
    saveDataManager->LoadAllSavedData();
}

void SaveDataProxy::LateUpdate()
{
    if (std::exchange(m_writesNow, false))
        m_writer->DoRealSave();
    else
        m_writer->Update();
}

void SaveDataProxy::LeaveHome()
{
    // Pending changes must reach the store at home before Choose switches to another.
    m_writer->DoRealSave();
    Career::Choose(Protocol::GetProtocol(), true);
    m_writer->GoOnIn(ProfileStore());
}

bool SaveDataProxy::WriteAndWait()
{
    m_writer->DoRealSave();
    return ProfileStore().FlushAndWait();
}

Task SaveDataProxy::AfterWriting(std::function<void(bool isWritten)> next)
{
    WriteSoon();
    // Gives LateUpdate time to act on the request before the flush.
    co_await Frames(2);
    ProfileStore().Flush();
    // Without a value the outcome is still open, so it is asked again each frame.
    std::optional<bool> isWritten = ProfileStore().WasWritten();
    for (; !isWritten; isWritten = ProfileStore().WasWritten())
        co_await NextFrame();
    next(*isWritten && !m_writer->isOfNewerGame);
}

SaveDataProxy::~SaveDataProxy()
{
    if (m_writer)
        m_writer->DoRealSave();                        // only now: others may save while they are destroyed
}

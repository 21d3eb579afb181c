/*
 * Loads saved records from the preferences store and writes changed ones back in batches, as JSON
 * under a key made from the type's name. AddSaveToBuffer only notes that a record has changed;
 * Update, called again and again, writes them all once the changes have paused. A text that cannot
 * be read is set aside under another key, and its record starts afresh.
 */
#include "persistence/BatchedDataSerializer.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"
#include "flow/Flow.h"
#include "foundation/RecordJson.h"
#include "persistence/Protocol.h"

namespace
{
constexpr std::string_view recordsOfOneServer[] = {"SaveData.MultiplayerSaveData", "SaveData.TimedEventSaveData"};

std::unique_ptr<SaveDataBase> NewRecord(const Type& type)
{
    // The created object is known by its full type, and its SaveDataBase part may lie at another
    // address, hence the cast through the type data.
    return std::unique_ptr<SaveDataBase>(static_cast<SaveDataBase*>(CastToBase(type.create(), type, *TypeOf<SaveDataBase>())));
}

// Moves a stored text to a key that no record writes to, and returns that key.
std::string KeepUnreadable(Preferences& store, std::string_view key)
{
    std::string aside;
    // Looks for the first free number: if "key.unreadable1" is taken, it tries "key.unreadable2",
    // so an earlier copy is not overwritten.
    for (int n = 1; aside.empty() || store.Has(aside); ++n)
        aside = fmt::format("{}.unreadable{}", key, n);
    // The copy is made before the original is deleted, so the text is in the store at every step.
    store.SetText(aside, store.GetText(key));
    store.Delete(key);
    store.ReportTrouble(StoreTrouble::Repaired);
    store.Flush();
    return aside;
}
}

BatchedDataSerializer::BatchedDataSerializer(Preferences& store)
    : m_store(&store), m_visited(Protocol::GetProtocol().NamedServers()) {}

std::string BatchedDataSerializer::KeyOf(std::string_view record) const
{
    // Without a named server all records keep their plain names; with one, only the two listed
    // above get a key of their own for it.
    const bool isSeparate = !m_visited.empty() && std::ranges::count(recordsOfOneServer, record) > 0;
    return isSeparate ? fmt::format("{} of {}", record, m_visited) : std::string(record);
}

std::unique_ptr<SaveDataBase> BatchedDataSerializer::LoadType(const Type& type)
{
    std::unique_ptr<SaveDataBase> record = NewRecord(type);
    const std::string key = KeyOf(type.name), text = m_store->GetText(key);
    try
    {
        // JSON::Read needs the address of the whole object that type describes, and dynamic_cast
        // to void* gives just that.
        JSON::Read(text, dynamic_cast<void*>(record.get()), type, true);
        return record;
    }
    catch (const JsonError& error)
    {
        const std::string aside = KeepUnreadable(*m_store, key);
        LogError(fmt::format("{} cannot be read and starts anew; its text is kept as {}: {}", type.name, aside, error.what()));
        // A new record is made because the failed reading may have left the first one half filled.
        return NewRecord(type);
    }
}

void BatchedDataSerializer::AddSaveToBuffer(const SaveDataBase& record)
{
    // The buffer holds pointers, not copies. A record must outlive the next save, and what is
    // written is its state at that time.
    if (std::ranges::find(m_bufferToSave, &record) == m_bufferToSave.end())
        m_bufferToSave.push_back(&record);
    // Each call starts the count of frames again, even for a record already noted, so a run of
    // changes ends in one write.
    m_lastSaveQueryFrame = Time::FrameCount();
}

bool BatchedDataSerializer::IsTimeToSave() const
{
    return NeedToSave() && AllowsSlowWork() && Time::RealTime() >= startDelaySec &&
           Time::FrameCount() - m_lastSaveQueryFrame >= framesToRealSave;
}

void BatchedDataSerializer::Update()
{
    if (IsTimeToSave())
        DoRealSave();
}

void BatchedDataSerializer::GoOnIn(Preferences& store)
{
    // Changes still in the buffer stay there and will be written to the new store.
    m_store = &store;
}

void BatchedDataSerializer::DoRealSave()
{
    if (isOfNewerGame)                                 // what has changed waits: an older copy from the server may take its place
        return;
    const std::vector<const SaveDataBase*> changed = std::exchange(m_bufferToSave, {});
    for (const SaveDataBase* record : changed)
    {
        // Looked up by the object's real type, since the pointer knows only the base.
        const Type& type = *FindType(typeid(*record));
        m_store->SetText(KeyOf(type.name), JSON::Write(dynamic_cast<const void*>(record), type));
    }
    if (!changed.empty())
        m_store->Flush();
}

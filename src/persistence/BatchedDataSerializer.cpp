#include "persistence/BatchedDataSerializer.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"
#include "flow/Flow.h"
#include "foundation/RecordJson.h"

namespace
{
std::unique_ptr<SaveDataBase> NewRecord(const Type& type)
{
    return std::unique_ptr<SaveDataBase>(static_cast<SaveDataBase*>(CastToBase(type.create(), type, *TypeOf<SaveDataBase>())));
}

// Moves a stored text to a key that no record writes to, and returns that key.
std::string KeepUnreadable(Preferences& store, std::string_view key)
{
    std::string aside;
    for (int n = 1; aside.empty() || store.Has(aside); ++n)
        aside = fmt::format("{}.unreadable{}", key, n);
    store.SetText(aside, store.GetText(key));
    store.Delete(key);
    store.ReportTrouble(StoreTrouble::Repaired);
    store.Flush();
    return aside;
}
}

std::unique_ptr<SaveDataBase> BatchedDataSerializer::LoadType(const Type& type) const
{
    std::unique_ptr<SaveDataBase> record = NewRecord(type);
    try
    {
        JSON::Read(m_store.GetText(type.name), dynamic_cast<void*>(record.get()), type, true);
        return record;
    }
    catch (const JsonError& error)
    {
        const std::string aside = KeepUnreadable(m_store, type.name);
        LogError(fmt::format("{} cannot be read and starts anew; its text is kept as {}: {}", type.name, aside, error.what()));
        return NewRecord(type);
    }
}

void BatchedDataSerializer::AddSaveToBuffer(const SaveDataBase& record)
{
    if (std::ranges::find(m_bufferToSave, &record) == m_bufferToSave.end())
        m_bufferToSave.push_back(&record);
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

void BatchedDataSerializer::DoRealSave()
{
    if (!NeedToSave())
        return;
    for (const SaveDataBase* record : m_bufferToSave)
    {
        const Type& type = *FindType(typeid(*record));
        m_store.SetText(type.name, JSON::Write(dynamic_cast<const void*>(record), type));
    }
    m_bufferToSave.clear();
    m_store.Flush();
}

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

BatchedDataSerializer::BatchedDataSerializer(Preferences& store)
    : m_store(&store), m_visited(Protocol::GetProtocol().NamedServers()) {}

std::string BatchedDataSerializer::KeyOf(std::string_view record) const
{
    const bool isSeparate = !m_visited.empty() && std::ranges::count(recordsOfOneServer, record) > 0;
    return isSeparate ? fmt::format("{} of {}", record, m_visited) : std::string(record);
}

std::unique_ptr<SaveDataBase> BatchedDataSerializer::LoadType(const Type& type)
{
    std::unique_ptr<SaveDataBase> record = NewRecord(type);
    const std::string key = KeyOf(type.name), text = m_store->GetText(key);
    m_bytes[type.name] = text.size();
    m_bytesAtStart += text.size();
    try
    {
        JSON::Read(text, dynamic_cast<void*>(record.get()), type, true);
        return record;
    }
    catch (const JsonError& error)
    {
        const std::string aside = KeepUnreadable(*m_store, key);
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

bool BatchedDataSerializer::IsSwollen() const
{
    size_t bytes = 0;
    for (const auto& [record, size] : m_bytes)
        bytes += size;
    constexpr size_t slack = 10'000;                   // for honest servers, after one that filled it to the brim
    return bytes > std::max(Requests::mostProfileBytes / 2, m_bytesAtStart + slack);
}

void BatchedDataSerializer::GoOnIn(Preferences& store)
{
    m_store = &store;
}

void BatchedDataSerializer::DoRealSave()
{
    if (isOfNewerGame)                                 // what has changed waits: an older copy from the server may take its place
        return;
    const std::vector<const SaveDataBase*> changed = std::exchange(m_bufferToSave, {});
    if (changed.empty() || m_isRefusing)
        return;
    std::vector<std::pair<std::string_view, std::string>> texts;
    for (const SaveDataBase* record : changed)
    {
        const Type& type = *FindType(typeid(*record));
        texts.emplace_back(type.name, JSON::Write(dynamic_cast<const void*>(record), type));
        m_bytes[type.name] = texts.back().second.size();
    }
    m_isRefusing = !m_visited.empty() && IsSwollen();
    if (m_isRefusing)
    {
        LogError("This server swells the profile, so nothing more of this visit is saved");
        m_store->ReportTrouble(StoreTrouble::Swollen);
        return;
    }
    for (const auto& [record, text] : texts)
        m_store->SetText(KeyOf(record), text);
    m_store->Flush();
}

#include "engine/stores/Preferences.h"
#include "engine/Log.h"
#include "engine/stores/Cipher.h"
#include "engine/stores/Database.h"
#include <atomic>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <fcntl.h>
#include <mutex>
#include <sys/file.h>
#include <thread>
#include <unistd.h>
#include <variant>

namespace
{
using Value = std::variant<std::string, int, float>;
using Values = std::map<std::string, Value, std::less<>>;
using Changes = std::map<std::string, std::optional<Value>, std::less<>>;   // nothing: deleted

// The name stands inside too, so that a value moved to another key is found out.
std::string Pack(std::string_view name, const Value& value)
{
    std::string bytes(1, char(value.index()));
    const auto nameSize = uint32_t(name.size());
    bytes.append(reinterpret_cast<const char*>(&nameSize), sizeof nameSize);
    bytes += name;
    if (const auto* text = std::get_if<std::string>(&value))
        return bytes + *text;
    const void* number = std::holds_alternative<int>(value) ? static_cast<const void*>(&std::get<int>(value)) : &std::get<float>(value);
    return bytes.append(static_cast<const char*>(number), 4);
}

bool Unpack(std::string_view bytes, std::string& name, Value& value)
{
    uint32_t nameSize;
    if (bytes.size() < 1 + sizeof nameSize)
        return false;
    const char kind = bytes.front();
    std::memcpy(&nameSize, bytes.data() + 1, sizeof nameSize);
    bytes.remove_prefix(1 + sizeof nameSize);
    if (nameSize > bytes.size())
        return false;
    name = bytes.substr(0, nameSize);
    bytes.remove_prefix(nameSize);
    if (kind == 0)
        value.emplace<std::string>(bytes);
    else if (kind > 2 || bytes.size() != 4)
        return false;
    else if (kind == 1)
        std::memcpy(&value.emplace<int>(), bytes.data(), 4);
    else
        std::memcpy(&value.emplace<float>(), bytes.data(), 4);
    return true;
}

constexpr const char* tableText = "CREATE TABLE IF NOT EXISTS entries(key BLOB PRIMARY KEY, value BLOB NOT NULL)";

// Gives the copy what it lacks, whatever has become of it meanwhile.
constexpr const char* levelCopyText = R"(
    CREATE TABLE IF NOT EXISTS copy.entries(key BLOB PRIMARY KEY, value BLOB NOT NULL);
    INSERT OR REPLACE INTO copy.entries SELECT * FROM main.entries EXCEPT SELECT * FROM copy.entries;
    DELETE FROM copy.entries WHERE key NOT IN (SELECT key FROM main.entries))";

// Adds every row that can be read. False when there was one that cannot.
bool ReadRows(Database& file, const Cipher& cipher, Values& values)
{
    if (Query(file, "SELECT 1 FROM sqlite_master WHERE type IN ('view', 'trigger')").Next())
        return false;                        // the game makes none, and one that somebody else has made may never come to an end
    bool isWhole = true;
    Query query(file, "SELECT key, value FROM entries");
    while (query.Next())
    {
        const std::optional<std::string> bytes = cipher.Open(query.Bytes(1));
        std::string name;
        Value value;
        if (bytes && Unpack(*bytes, name, value) && cipher.Mark(name) == query.Bytes(0))
            values.try_emplace(std::move(name), std::move(value));
        else
            isWhole = false;
    }
    return isWhole && query.Succeeded();
}

// The same for a file that is not open. True also when there is none.
bool ReadRows(const std::filesystem::path& path, const Cipher& cipher, Values& values)
{
    if (!HasBytes(path))
        return true;
    Database file(path);
    return (ReadRows(file, cipher, values) && file.IsSound()) || !HasBytes(path);      // a kill in its first commit: that was taken back
}

// A kill in the midst of a commit leaves a small file that joined the journals of store and copy. Without them nobody needs it.
void RemoveLeftovers(const std::filesystem::path& path, const std::filesystem::path& copy)
{
    std::error_code error;
    if (std::filesystem::exists(path.string() + "-journal", error) || std::filesystem::exists(copy.string() + "-journal", error))
        return;
    for (const auto& file : std::filesystem::directory_iterator(path.parent_path(), error))
        if (file.path().native().starts_with(path.native() + "-mj"))
            std::filesystem::remove(file.path(), error);
}

bool WriteRows(Database& file, const Cipher& cipher, const Changes& changes, bool withCopy = false)
{
    Transaction transaction(file);
    Query set(file, "INSERT OR REPLACE INTO entries VALUES(?, ?)");
    Query erase(file, "DELETE FROM entries WHERE key = ?");
    for (const auto& [name, value] : changes)
    {
        const std::string mark = cipher.Mark(name);
        const bool done = value ? set.Run({mark, cipher.Close(Pack(name, *value))}) : erase.Run({mark});
        if (!done)
            return false;
    }
    return (!withCopy || file.Run(levelCopyText)) && transaction.Commit();
}

// Puts a new file into the place of a damaged one. False, and nothing has changed, when the disk has no room for it.
bool ReplaceStore(const std::filesystem::path& path, const Cipher& cipher, const Changes& values)
{
    const std::string beside = path.string() + ".new";
    std::error_code error;
    std::filesystem::remove(beside, error);  // of a run that was cut off
    const auto write = [&]
    {
        Database file(beside);
        return file.Run("PRAGMA journal_mode = MEMORY") && file.Run(tableText) && WriteRows(file, cipher, values);
    };
    if (!write())
    {
        std::filesystem::remove(beside, error);
        return false;
    }
    const std::filesystem::path aside = ReplaceDatabase(path, beside);
    if (std::filesystem::exists(aside, error))
        LogWarning(fmt::format("The damaged {} was kept as {}", path.string(), aside.filename().string()));
    return true;
}
}

// The claim on a folder

namespace
{
std::mutex claimLock;
int claim = -1;                              // a locked file; the system lets go of it however the program ends

bool Claim(const std::filesystem::path& folder, int tenthsLeft)
{
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    claim = open((folder / "running.lock").c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0644);     // also one that root has left
    for (; claim >= 0 && flock(claim, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; --tenthsLeft)
    {
        if (tenthsLeft == 0)
        {
            close(std::exchange(claim, -1));
            return false;
        }
        usleep(100'000);                     // a game that was just killed has it until the system has taken back all its memory
    }
    return true;                             // also where nothing can be written: two do no harm there
}

// For who has begun where nothing could be written.
bool ClaimIfUnclaimed(const std::filesystem::path& folder)
{
    std::lock_guard guard(claimLock);
    return claim >= 0 || Claim(folder, 0);
}
}

bool ClaimStores(const std::filesystem::path& folder)
{
    std::lock_guard guard(claimLock);
    if (claim >= 0)
        close(std::exchange(claim, -1));
    return Claim(folder, 20);
}

// One store

enum class StoreFile : uint8_t
{
    Open,
    Damaged,       // the next write puts a new one into its place
    Shut,          // it cannot be written; each write tries to open it again
    LeftAlone,     // when it could be opened at last, it held another game than the one in play
};

struct Preferences::Data
{
    Values values;
    std::filesystem::path path, copy;
    Changes changed;                         // since the last flush
    bool isSealed = false;
    std::atomic<bool> isPatchwork = false;   // with gaps, or parts of different age

    // From here on shared with the worker.
    std::optional<Cipher> cipher;
    std::optional<Database> file;
    std::atomic<StoreFile> state = StoreFile::Shut;
    Values inFile;                           // what this run has found there, or written
    std::mutex lock;
    std::condition_variable news;
    Changes unwritten;
    bool asked = false, busy = false, ending = false;
    bool failed = false;                     // what was flushed last is not in the file
    std::vector<StoreTrouble> troubles;
    size_t troublesTaken = 0;
    std::thread worker;                      // none: in memory only

    void Report(StoreTrouble trouble)
    {
        std::lock_guard guard(lock);
        if (std::ranges::find(troubles, trouble) == troubles.end())
            troubles.push_back(trouble);
    }

    // It is over, and may be reported again. True when the player has heard of it.
    bool Forget(StoreTrouble trouble)
    {
        std::lock_guard guard(lock);
        const auto found = std::ranges::find(troubles, trouble);
        if (found == troubles.end())
            return false;
        const bool isTaken = size_t(found - troubles.begin()) < troublesTaken;
        troubles.erase(found);
        troublesTaken -= isTaken;
        return isTaken;
    }

    void ReportSaving(bool saves)
    {
        if (!saves)
        {
            Forget(StoreTrouble::SavesAgain);
            Report(StoreTrouble::NotSaving);
        }
        else if (Forget(StoreTrouble::NotSaving) | Forget(StoreTrouble::OutOfReach))
        {
            LogInfo(fmt::format("The store {} is written again", path.string()));
            Report(StoreTrouble::SavesAgain);
        }
    }

    template<class T>
    T Get(std::string_view key, T fallback) const
    {
        const auto found = values.find(key);
        const T* value = found == values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? *value : std::move(fallback);
    }

    void Set(std::string_view key, Value value)
    {
        const auto found = values.find(key);
        if (isSealed || (found != values.end() && found->second == value))
            return;
        changed.insert_or_assign(std::string(key), value);
        values.insert_or_assign(std::string(key), std::move(value));
    }

    // A full disk or another program in the way is no reason to drop a good store: play on with what could be read.
    void GiveUp(const std::string& reason, bool isReadable)
    {
        LogOnce(LogLevel::Error, "Nothing is saved until this is mended: " + reason);
        file.reset();
        state = StoreFile::Shut;
        if (!isReadable && (HasBytes(path) || HasBytes(copy)))
            Report(StoreTrouble::OutOfReach);
        else
            ReportSaving(false);
    }

    // Changes nothing of a game that lies there; the state tells what may be done with it.
    Values Read()
    {
        Values found;
        const std::filesystem::path keyFile = path.parent_path() / "preferences.key";
        cipher = Cipher::ForInstallation(keyFile, [this](const Cipher& key)
        {
            Values readable;
            ReadRows(path, key, readable);
            ReadRows(copy, key, readable);
            return !readable.empty();
        });
        if (!cipher)
        {
            GiveUp("the key " + keyFile.string() + " can be neither read nor made", false);
            return found;
        }
        const bool hasVanished = HasBytes(copy) && !HasBytes(path);
        file.emplace(path);
        const bool hasAllRows = !hasVanished && file->Run(tableText) && ReadRows(*file, *cipher, found);
        const bool isWhole = hasAllRows && file->IsSound();
        const bool isOutOfReach = !isWhole && !hasVanished && file->IsOutOfReach();
        const std::string obstacle = isOutOfReach ? " cannot be opened: " + file->Error() : " cannot be written";
        const bool canBeWritten = !isOutOfReach && access(path.c_str(), W_OK) == 0 && access(path.parent_path().c_str(), W_OK) == 0;
        if (!isWhole)                        // the good rows stay, and the copy fills the gaps between them
        {
            file.reset();
            Values spare;
            const bool isSpareWhole = ReadRows(copy, *cipher, spare);
            isPatchwork = spare.empty() || !isSpareWhole || !std::ranges::includes(spare, found);
            found.merge(spare);
        }
        if (canBeWritten)
            state = isWhole ? StoreFile::Open : StoreFile::Damaged;
        else
            GiveUp(path.string() + obstacle, hasAllRows || !found.empty());
        return found;
    }

    void TakeOver(const Values& found)
    {
        const Changes all(found.begin(), found.end());
        if (state == StoreFile::Open)
            return AttachCopy(all);
        LogError(fmt::format("The store {} is damaged or belongs to another installation; {} values were rescued", path.string(), found.size()));
        Report(found.empty() ? StoreTrouble::Lost : StoreTrouble::Repaired);
        if (!WriteAnew(all))
            ReportSaving(false);
    }

    // Until there is room for it, the damaged store and its copy stay as they are, and the next start repairs them again.
    bool WriteAnew(const Changes& all)
    {
        file.reset();
        if (!ReplaceStore(path, *cipher, all))
            return false;
        state = StoreFile::Open;
        file.emplace(path);
        AttachCopy(all);
        return true;
    }

    void AttachCopy(const Changes& all)
    {
        Values readable;
        if (!ReadRows(copy, *cipher, readable))
            ReplaceStore(copy, *cipher, all);
        RemoveLeftovers(path, copy);
        Query(*file, "ATTACH ? AS copy").Run({copy.native()});
        WriteRows(*file, *cipher, {}, true);
    }

    // The player has mended his folder. What lies there now is only taken over if this run has left it so: it may be his real
    // game, which could not be read, or one that somebody is just copying.
    void OpenAgain()
    {
        const std::filesystem::path folder = path.parent_path();
        if (!ClaimIfUnclaimed(folder) || access(folder.c_str(), W_OK | X_OK) != 0)
            return;
        const Values found = Read();
        if (state == StoreFile::Shut)
            return;
        if (found == inFile && (state == StoreFile::Open || !found.empty()))
            return TakeOver(found);
        LogError(fmt::format("Nothing is saved in this run: {} holds another game than the one that is played", path.string()));
        file.reset();
        state = StoreFile::LeftAlone;
        Report(StoreTrouble::OtherGame);
    }

    // By a program that brings files in line with another computer's, or a player who puts back a backup.
    void ShutIfReplaced()
    {
        if (state != StoreFile::Open || !file->IsReplaced() || !HasBytes(path))
            return;
        file.reset();
        state = StoreFile::Shut;
    }

    // It was deleted or cut off meanwhile. What was written before is in the copy, and joins the changes, which may have to wait.
    bool WriteFromCopy(Changes& changes)
    {
        const bool isLost = file->IsReplaced() ? !HasBytes(path) : !file->IsOutOfReach();
        Values before;
        if (!isLost || !ReadRows(copy, *cipher, before) || before.empty())
            return false;
        changes.insert(before.begin(), before.end());
        state = StoreFile::Damaged;
        return WriteAnew(changes);
    }

    bool Write(Changes& changes)
    {
        ShutIfReplaced();
        if (state == StoreFile::Shut)
            OpenAgain();
        if (state == StoreFile::Damaged)
        {
            changes.insert(inFile.begin(), inFile.end());              // what has not changed would go with the old one
            return WriteAnew(changes);
        }
        return state == StoreFile::Open && (WriteRows(*file, *cipher, changes, true) || WriteRows(*file, *cipher, changes) ||
                                            WriteFromCopy(changes));
    }

    static constexpr std::chrono::seconds retryPeriod{3};

    void Work()
    {
        std::unique_lock guard(lock);
        while (true)
        {
            const auto hasWork = [this] { return asked || ending; };
            if (unwritten.empty())
                news.wait(guard, hasWork);
            else                             // the last write failed; there may be room by now
                asked |= !news.wait_for(guard, retryPeriod, hasWork);
            if (!asked)
                return;
            asked = false;
            busy = true;
            Changes changes = std::exchange(unwritten, {});
            guard.unlock();
            const bool written = (changes.empty() && state == StoreFile::Open) || Write(changes);
            if (state == StoreFile::Open || state == StoreFile::Damaged)       // else the reason is known
            {
                ReportSaving(written);
                if (!written)
                    LogOnce(LogLevel::Error, fmt::format("The store {} could not be written and is tried again every few seconds{}",
                                                         path.string(), file ? ": " + file->Error() : ""));
            }
            if (written)
                for (const auto& [name, value] : changes)
                {
                    inFile.erase(name);
                    if (value)
                        inFile.emplace(name, *value);
                }
            guard.lock();
            if (!written)
                unwritten.merge(changes);    // what changed again meanwhile stays as it is
            failed = !written;
            busy = false;
            news.notify_all();
        }
    }
};

Preferences::Preferences() : m_data(std::make_unique<Data>()) {}

Preferences::Preferences(const std::filesystem::path& file) : Preferences()
{
    m_data->path = file;
    m_data->copy = file.string() + ".good";
    m_data->values = m_data->inFile = m_data->Read();
    if (m_data->state != StoreFile::Shut)
        m_data->TakeOver(m_data->values);
    m_data->failed = m_data->state != StoreFile::Open;
    m_data->worker = std::thread([data = m_data.get()] { data->Work(); });
}

Preferences::~Preferences()
{
    if (!m_data->worker.joinable())
        return;
    FlushAndWait();
    {
        std::lock_guard guard(m_data->lock);
        m_data->ending = true;
    }
    m_data->news.notify_all();
    m_data->worker.join();
}

std::string Preferences::GetText(std::string_view key, std::string_view fallback) const
{
    return m_data->Get(key, std::string(fallback));
}

int Preferences::GetInt(std::string_view key, int fallback) const
{
    return m_data->Get(key, fallback);
}

float Preferences::GetFloat(std::string_view key, float fallback) const
{
    return m_data->Get(key, fallback);
}

void Preferences::SetText(std::string_view key, std::string_view value)
{
    m_data->Set(key, std::string(value));
}

void Preferences::SetInt(std::string_view key, int value)
{
    m_data->Set(key, value);
}

void Preferences::SetFloat(std::string_view key, float value)
{
    m_data->Set(key, value);
}

bool Preferences::Has(std::string_view key) const
{
    return m_data->values.contains(key);
}

void Preferences::Delete(std::string_view key)
{
    const auto found = m_data->values.find(key);
    if (found == m_data->values.end())
        return;
    m_data->values.erase(found);
    m_data->changed.insert_or_assign(std::string(key), std::nullopt);
}

void Preferences::DeleteAll(std::string_view beginning)
{
    std::erase_if(m_data->values, [&](const auto& entry)
    {
        const bool isMeant = entry.first.starts_with(beginning);
        if (isMeant)
            m_data->changed.insert_or_assign(entry.first, std::nullopt);
        return isMeant;
    });
}

void Preferences::Seal()
{
    m_data->isSealed = true;
}

void Preferences::Flush()
{
    Changes changes = std::exchange(m_data->changed, {});
    if (!m_data->worker.joinable())
        return;
    if (m_data->state != StoreFile::Open)
        changes.insert(m_data->values.begin(), m_data->values.end());
    {
        std::lock_guard guard(m_data->lock);
        changes.merge(m_data->unwritten);    // the newer value wins
        m_data->unwritten = std::move(changes);
        m_data->asked = true;
    }
    m_data->news.notify_all();
}

bool Preferences::FlushAndWait()
{
    Flush();
    return WaitForDisk();
}

bool Preferences::WaitForDisk()
{
    if (!m_data->worker.joinable())
        return !m_data->failed;
    std::unique_lock guard(m_data->lock);
    m_data->news.wait(guard, [this] { return !m_data->asked && !m_data->busy; });
    return !m_data->failed;
}

std::optional<bool> Preferences::WasWritten() const
{
    std::lock_guard guard(m_data->lock);
    return m_data->asked || m_data->busy ? std::nullopt : std::optional(!m_data->failed);
}

void Preferences::ReportTrouble(StoreTrouble trouble)
{
    m_data->isPatchwork = m_data->isPatchwork || trouble == StoreTrouble::Repaired;
    m_data->Report(trouble);
}

bool Preferences::HasTrouble() const
{
    std::lock_guard guard(m_data->lock);
    return m_data->troublesTaken < m_data->troubles.size();
}

bool Preferences::WasRepaired() const
{
    std::lock_guard guard(m_data->lock);
    return m_data->isPatchwork && std::ranges::find(m_data->troubles, StoreTrouble::Repaired) != m_data->troubles.end();
}

std::optional<StoreTrouble> Preferences::TakeTrouble()
{
    std::lock_guard guard(m_data->lock);
    if (m_data->troublesTaken == m_data->troubles.size())
        return std::nullopt;
    return m_data->troubles[m_data->troublesTaken++];
}

void Preferences::PutBack(StoreTrouble trouble)
{
    std::lock_guard guard(m_data->lock);
    const auto taken = m_data->troubles.begin(), others = taken + ptrdiff_t(m_data->troublesTaken);
    const auto found = std::find(taken, others, trouble);
    if (found == others)
        return;
    std::rotate(found, found + 1, others);
    --m_data->troublesTaken;
}

void Preferences::BeginAs(const Preferences& other)
{
    DeleteAll();
    for (const auto& [key, value] : other.m_data->values)
        m_data->Set(key, value);
    m_data->isPatchwork = m_data->isPatchwork || other.m_data->isPatchwork;
    const std::lock_guard guard(m_data->lock);
    if (!other.m_data->values.empty())                 // so nothing begins from the first race
        std::ranges::replace(m_data->troubles, StoreTrouble::Lost, StoreTrouble::Repaired);
}

void Preferences::TakeTroublesOf(Preferences& other)
{
    while (const std::optional<StoreTrouble> trouble = other.TakeTrouble())
        m_data->Report(*trouble);
}

// The two stores

namespace
{
struct Stores
{
    std::unique_ptr<Preferences> profile = std::make_unique<Preferences>();
    std::unique_ptr<Preferences> settings = std::make_unique<Preferences>();
    bool areInMemory = true;
    std::map<std::filesystem::path, std::unique_ptr<Preferences>> copies;              // of the profile, by their folders
    std::filesystem::path folderInUse;
};

Stores& Both()
{
    static Stores stores;
    return stores;
}

Preferences& CopyOfProfile(const std::filesystem::path& folder)
{
    std::unique_ptr<Preferences>& copy = Both().copies[folder];
    if (!copy)
        copy = Both().areInMemory ? std::make_unique<Preferences>() : std::make_unique<Preferences>(folder / "profile.db");
    return *copy;
}
}

Preferences& ProfileStore()
{
    return Both().folderInUse.empty() ? *Both().profile : CopyOfProfile(Both().folderInUse);
}

Preferences& SettingsStore()
{
    return *Both().settings;
}

void UseCopyOfProfile(const std::filesystem::path& folder, const std::filesystem::path& origin, bool anew)
{
    Both().folderInUse = folder;
    if (folder.empty())
        return;
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    Preferences& copy = ProfileStore();
    if (anew || copy.m_data->values.empty())
    {
        const Preferences* other = FindCopyOfProfile(origin);
        copy.BeginAs(other ? *other : *Both().profile);
    }
    copy.TakeTroublesOf(*Both().profile);              // or he would never hear of them
}

const Preferences* FindCopyOfProfile(const std::filesystem::path& folder)
{
    const bool hasStore = Both().copies.contains(folder) || HasBytes(folder / "profile.db") || HasBytes(folder / "profile.db.good");
    return !folder.empty() && hasStore && !CopyOfProfile(folder).m_data->values.empty() ? &CopyOfProfile(folder) : nullptr;
}

const std::filesystem::path& FolderOfCopyInUse()
{
    return Both().folderInUse;
}

void OpenStores(const std::filesystem::path& folder)
{
    CloseStores();
    Both().areInMemory = false;
    Both().profile = std::make_unique<Preferences>(folder / "profile.db");
    Both().settings = std::make_unique<Preferences>(folder / "settings.db");
}

void CloseStores()
{
    Both() = {};
}

#pragma once
// Small named values that outlive the program, in two stores apart: the player's profile, and the settings of this device.
//
//     SettingsStore().SetFloat("MusicVolume", 0.8f);
//     SettingsStore().Flush();                       // returns at once
//
// Main thread only. What was flushed survives a crash at any moment, whole; what was not is lost.
// Beside each store lies a copy, which changes with it in the same transaction and stands in for what is damaged.
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// What the player should hear of.
enum class StoreTrouble
{
    Repaired,      // a part was damaged; the rest is there, and of that part what the copy had
    Lost,          // nothing could be read, and the store began anew
    NotSaving,     // what changes does not reach the disk
    OutOfReach,    // nothing can be read, as when the files are another user's or the disk fails; nor does anything reach the disk
    ServerRepaired,    // not of a store: the database of the game's own server
    SavesAgain,    // after the player has heard of NotSaving
    OtherGame,     // the folder, which was out of reach, holds another game than the one in play; that one stays as it is
    Apart,         // not a trouble: a copy of the profile is in use
};

class Preferences
{
public:
    Preferences();                                    // in memory: for tests and for races from the command line
    explicit Preferences(const std::filesystem::path& file);   // enciphered; the key lies beside it, for this user only
    ~Preferences();                                   // flushes and waits

    // A value of another kind counts as absent.
    std::string GetText(std::string_view key, std::string_view fallback = {}) const;
    int GetInt(std::string_view key, int fallback = 0) const;
    float GetFloat(std::string_view key, float fallback = 0) const;
    void SetText(std::string_view key, std::string_view value);
    void SetInt(std::string_view key, int value);
    void SetFloat(std::string_view key, float value);

    bool Has(std::string_view key) const;
    void Delete(std::string_view key);
    void DeleteAll(std::string_view beginning = {});   // whose names begin so
    void Seal();                                      // what is set from now on counts for nothing

    void Flush();                                     // a worker writes everything changed so far, in one transaction
    bool FlushAndWait();                              // for quit; false when it could not be written
    bool WaitForDisk();                               // only for what was flushed
    std::optional<bool> WasWritten() const;           // the same without waiting: nothing while the worker is at it

    void ReportTrouble(StoreTrouble trouble);         // also for a reader that finds a value unfit
    bool HasTrouble() const;                          // that nobody has taken
    bool WasRepaired() const;                         // in this run, and not from a whole copy: some values are gone or old
    std::optional<StoreTrouble> TakeTrouble();        // each kind once in a run, unless it was over meanwhile
    void PutBack(StoreTrouble trouble);               // one that he has not heard after all, unless it is over

private:
    friend void UseCopyOfProfile(const std::filesystem::path&, const std::filesystem::path&, bool);
    friend const Preferences* FindCopyOfProfile(const std::filesystem::path&);
    void BeginAs(const Preferences& other);
    void TakeTroublesOf(Preferences& other);

    struct Data;
    std::unique_ptr<Data> m_data;
};

Preferences& ProfileStore();                          // or the copy that is in use
Preferences& SettingsStore();

// Whatever happens in a copy of the profile, the profile stays as it is. The first time, and each time that is `anew`, it begins as the
// profile stands, or as the copy in `origin`. Without a folder the profile is in use again.
void UseCopyOfProfile(const std::filesystem::path& folder, const std::filesystem::path& origin = {}, bool anew = false);
const Preferences* FindCopyOfProfile(const std::filesystem::path& folder);     // null when there is none that can be read
const std::filesystem::path& FolderOfCopyInUse();     // empty: none is

// Both stores live in memory until the program opens its files, so a test never touches the player's.
void OpenStores(const std::filesystem::path& folder);
void CloseStores();                                   // at quit; both are in memory again

// For the rest of this run. False when another program has claimed the folder: the two would overwrite each other.
bool ClaimStores(const std::filesystem::path& folder);

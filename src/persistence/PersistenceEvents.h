#pragma once
// News of the profile and the server, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <functional>
#include <map>
#include <typeindex>

struct ISaveData;
enum class SocialNetworkType : int;
enum class SyncState : int;

struct ResetAllEvent {};
struct ProfileGameVersionMismatch { int profileVersion; };
struct SyncStateChanged { SyncState state; };
struct SyncWithPlatformResultEvent { SyncState syncState; SocialNetworkType platform; bool result; };
struct OtherUserProfileRecievedEvent {};
struct PlayerDataHasAppliedFromServerEvent {};

// Raised just before a profile from the server replaces the one in use, so its records can still be changed.
struct PlayerDataWillBeUpdatedFromServerEvent
{
    using Records = std::map<std::type_index, ISaveData*>;
    const Records& curData;                // in use now
    const Records& newData;                // about to replace them

    // Lets the hearer carry values over when both profiles have the record.
    template<class T>
    void MigrateSaveData(const std::function<void(T& current, T& incoming)>& saveAction) const
    {
        T* current = Find<T>(curData);
        T* incoming = Find<T>(newData);
        if (current && incoming)
            saveAction(*current, *incoming);
    }

    // For a record that the server's profile does not have.
    template<class T>
    void OnNullServerData(const std::function<void(T& current)>& localDataAction) const
    {
        T* current = Find<T>(curData);
        if (current && !Find<T>(newData))
            localDataAction(*current);
    }

private:
    template<class T>
    static T* Find(const Records& records)
    {
        const auto found = records.find(typeid(T));
        return found == records.end() || !found->second ? nullptr : &dynamic_cast<T&>(*found->second);
    }
};

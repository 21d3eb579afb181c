#pragma once
// Where this build is published.
#include "engine/device/Device.h"
#include <string_view>

enum class GameStoreType : int;

struct PublisherSettings                               // a file outside the repository, see docs/services.md
{
    std::string storeLink;                             // the game's page; without one, no button leads there
    std::string analyticsKey;                          // never log it

    static PublisherSettings Read();                   // empty without that file
};

struct Constants
{
    static constexpr std::string_view StoreName = "#store_name";       // the key of a text
    static const GameStoreType StoreType;

    static bool IsGameStore(GameStoreType store) { return store == StoreType; }
    static std::string StoreLink() { return PublisherSettings::Read().storeLink; }
    static bool HasStorePage() { return StoreLink().starts_with("https://"); }
    static void OpenStorePage();                       // if it has one
};

#pragma once
#include "engine/device/Device.h"
#include <string_view>

struct Constants                                       // whoever publishes the game sets them
{
    static constexpr std::string_view StoreName = "#store_name";       // the key of a text
    static constexpr std::string_view StoreLink = "";                  // the game's page; without one, no button leads there

    static bool HasStorePage() { return StoreLink.starts_with("https://"); }
    static void OpenStorePage() { OpenLink(std::string(StoreLink)); }
};

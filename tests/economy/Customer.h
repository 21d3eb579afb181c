#pragma once
// The whole game, for a player who closes it and comes back.
#include "core/Service.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "flow/Game.h"
#include "persistence/Persistence.h"

struct Customer : Game
{
    static constexpr int pico = 36, kestrel = 37, bandit = 3, vanta = 4;
    MenuDevice device = MenuDevice::Mouse;

    using Game::Game;

    void Use(std::string_view widget)
    {
        Press(widget, device);
        Run(0.6f);
    }

    void GoBack()
    {
        if (device == MenuDevice::Mouse)
            Press("back");
        else
            device == MenuDevice::Keys ? Type("escape") : Pad("buttonEast");
        Run(0.6f);
    }

    static bool Says(std::string_view widget, std::string_view words) { return Words(widget).find(words) != std::string::npos; }
    static IGameMoney& wallet() { return MoneyManager::main(); }
    static Inventory& inventory() { return Service<Inventory>(); }
    static void Give(const std::string& id, int count) { inventory().Add(InventoryUtils::Create(id, count)); }

    template<class T>
    static T& Record()
    {
        return Service<SaveDataProxy>().Get<T>();
    }
};

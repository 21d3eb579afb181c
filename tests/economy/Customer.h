/*
 * Plays the whole game through its widgets, as somebody with a mouse, keys or a pad would. For
 * what a test only needs as a starting point there are short ways past the screens, straight to
 * the services of the running game.
 */
#pragma once
// The whole game, for a player who closes it and comes back.
#include "core/Service.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "flow/Game.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"

// For stories that go by the number or the order of rows, so that designers can add others. See DriverOptions::editTables.
template<class T, int lastId>
void ForgetRowsAfter()
{
    // A copy, since Fill then replaces the table's rows.
    std::vector<T> rows = TableOf<T>().GetItems();
    std::erase_if(rows, [](const T& row) { return row.id() > lastId; });
    TableOf<T>().Fill(std::move(rows));
}

struct Customer : Game
{
    static constexpr int pico = 36, kestrel = 37, bandit = 3, vanta = 4;
    MenuDevice device = MenuDevice::Mouse;

    using Game::Game;

    void Use(std::string_view widget)
    {
        Press(widget, device);
        // Gives the screen time to change before the next press.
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

    // Part of the text is enough.
    static bool Says(std::string_view widget, std::string_view words) { return Words(widget).find(words) != std::string::npos; }
    static IGameMoney& wallet() { return MoneyManager::main(); }
    static Inventory& inventory() { return Service<Inventory>(); }
    static void Give(const std::string& id, int count) { inventory().Add(InventoryUtils::Create(id, count)); }

    static void ReachLevel(int level)
    {
        PlayerManager& player = Service<PlayerManager>();
        // Adds only what is missing: with 120 of 500 points, 380. The level has to exist, and he
        // must not be past it.
        player.AddExperience(*PlayerManager::GetRequiredExperienceForLevel(level) - player.GetCurrentExperience());
        // Drops the news of the levels just skipped through.
        GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
    }
};

// Every part of the kit in every state, to look at. All of it fits into a window of 1920 x 1680; in a lower one it scrolls.
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/kit/Kit.h"
#include <fmt/format.h>

// Fills the parts that the layout holds with fixed values, group by group. The names in the calls
// must match those of objects in the layout, because nothing here checks that a part was found.
class UIKitGalleryContext : public BaseContext
{
    DESCRIBED;

    // Looks for the named object first and then for a T on or below it, so the name may belong to
    // a frame around the part. Both results are dereferenced at once.
    template<class T>
    T& Part(std::string_view name) const { return *object().FindInChildren(name)->GetInChildren<T>(true); }

    void OnActivate() override
    {
        ShowControls();
        ShowMeters();
        ShowCards();
        ShowRows();
        ShowStates();
    }

    void ShowControls()
    {
        Part<PriceButton>("forCoins").SetPrice(ShownPrice::Coins(900));
        Part<PriceButton>("forGold").SetPrice(ShownPrice::Gold(12));
        Part<PriceButton>("forAdvert").SetPrice(ShownPrice::Advert());
        Part<PriceButton>("tooDear").SetPrice(ShownPrice::Gold(130, false));
        Part<TabBar>("classes").SetTabs({"Class 1", "Class 2", "Class 3"});
    }

    void ShowMeters()
    {
        // The float literal matters: 640 / 900 in whole numbers would be 0, while this gives about
        // 0.71.
        Part<ProgressBar>("level").Set(640.0f / 900);
        Part<CountingText>("coins").Set(48250);
        Part<CountingText>("gold").Set(125);
        Part<CountdownChip>("running").SetSecondsLeft(253);
        Part<CountdownChip>("urgent").SetSecondsLeft(9.9);
        Part<CountdownChip>("over").SetSecondsLeft(0);
        Part<NoticeBadge>("dot").SetDot(true);
        Part<NoticeBadge>("count").SetCount(3);
        // The last two arguments are the gain and the bar's share with that gain. The row after it
        // leaves them out, to show the plain form.
        Part<StatRow>("power").Set("385 hp", 0.6f, "+24", 0.74f);
        Part<StatRow>("handling").Set("9.4 m/s²", 0.42f);
    }

    void ShowCards()
    {
        // Counts the tiles as they are filled and so serves as rarity and amount at once: the
        // pistons get rarity 0 and ×6, the gold case rarity 5 and ×1. This relies on Fill going
        // through the items in order and before this method returns.
        int rarity = 0;
        const char* const items[] = {"pistons", "clutch", "turbo", "blueprint", "dampers", "goldCase"};
        Part<ItemList>("rewards").Fill<RewardTile>(items, [&](RewardTile& tile, const char* item)
        {
            tile.Set(LoadResource<Sprite>(fmt::format("Art/Items/{}", item)), fmt::format("×{}", 6 - rarity), rarity);
            ++rarity;
        });
        Part<CarCard>("owned").Set("Kestrel", "46");
        Part<CarCard>("owned").ShowOwned();
        Part<CarCard>("forSale").Set("Bandit", "72");
        Part<CarCard>("forSale").ShowForSale(ShownPrice::Coins(30000));
        Part<CarCard>("locked").Set("Halcyon", "140");
        Part<CarCard>("locked").ShowLocked("Opens at level 14");
    }

    void ShowRows()
    {
        struct Leader { int place; const char *name, *portrait, *points; };
        const Leader leaders[] = {{1, "Rosa", "rosa", "2 410"}, {2, "You", "gus", "2 385"}, {3, "Finn", "finn", "2 120"}};
        Part<ItemList>("leaders").Fill<ListRow>(leaders, [](ListRow& row, const Leader& leader)
        {
            row.Set(leader.name, leader.points);
            row.SetPlace(leader.place);
            row.SetPortrait(LoadResource<Sprite>(fmt::format("Art/Portraits/{}", leader.portrait)));
            // The second place is the player's own row in this sample, so that one is marked.
            row.SetMarked(leader.place == 2);
        });
    }

    void ShowStates()
    {
        Part<StatusPanel>("empty").ShowEmpty();
        Part<StatusPanel>("loading").ShowLoading();
        Part<StatusPanel>("offline").ShowOffline();
    }
};

// Makes ShowStates callable from a layout by name. Calling it again puts the three panels back
// into their states.
HANDLERS(UIKitGalleryContext, HANDLER(ShowStates));

SCREEN_SAMPLE(UIKitGalleryContext, All)
{
    sample.Screens().HideStackAndPush<UIKitGalleryContext>();
}

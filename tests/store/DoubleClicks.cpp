// Who presses twice pays once, and never for what lay under the window that he has just closed.
#include "data/records/RewardRecords.h"
#include "economy/Economy.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/UIModalWindowContext.h"
#include "playtester/Widgets.h"
#include "store/Shopper.h"

namespace
{
struct HastyShopper : Shopper
{
    // Right only after the purse has been filled with `gold`, which each test does before the
    // press that it wants to judge.
    int spent() const { return gold - wallet().totalHard(); }
    int gold = 10'000;

    // The second half of a double click: where the pointer or the focus is by then.
    void PressAgain(float after = 0.1f)
    {
        // The pause is game time between two presses. A tenth of a second makes a double click;
        // the longer ones of the refusals below stand for a man who keeps pressing.
        Run(after);
        isHasty = true;
        device == MenuDevice::Mouse ? Click(Input::PointerPosition()) : device == MenuDevice::Keys ? Type("enter") : Pad("buttonSouth");
        isHasty = false;
    }

    void PressTwice(std::string_view widget)
    {
        Press(widget, device);
        PressAgain();
        // Half a second lets windows open or close before the caller looks at what the two presses
        // have done.
        Run(0.5f);
    }
};

constexpr MenuDevice hands[] = {MenuDevice::Mouse, MenuDevice::Keys, MenuDevice::Gamepad};
}

TEST_CASE_FIXTURE(HastyShopper, "a double click on a card buys it once, and one on \"Thank you!\" buys nothing more")
{
    const struct { StoreItemType tab; const char* card; } cards[] = {
        {StoreItemType::Soft, "racing.soft_2"}, {StoreItemType::Fuel, "racing.fuel_add"}};
    for (const MenuDevice hand : hands)
        for (const auto& [tab, card] : cards)
        {
            CAPTURE(int(hand));
            CAPTURE(std::string(card));
            device = hand;
            wallet().SetHard(gold);
            // Makes room for the fuel pack, which would be refused at a full tank. Purse and tank
            // are set in each pass, so spent() speaks of this card alone.
            fuel().ChangeFuel(-3);
            OpenShop(tab);
            PressTwice(card + std::string("/itemPrice"));
            // The second press has come after the purchase and must not have closed the window
            // unread. The next pair is the other way round: the first press closes it, and the
            // second falls on what lies beneath.
            CHECK(IsOpen("UIModalWindowContext"));
            PressTwice("UIModalWindowContext/ok");
            CHECK_FALSE(IsOpen("UIModalWindowContext"));
            // One price exactly: twice as much would mean that one of the second presses had
            // bought again.
            CHECK(spent() == PurchaseService::FindStoreItem(card)->costValue);
            GoBack();
        }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(HastyShopper, "no window that brings something passes its second press on to a card for gold")
{
    const auto screens = []() -> ContextOwner& { return *ContextOwner::current(); };
    // Each entry opens its window directly, over the shop. So the cards for gold really lie under
    // the button that is pressed.
    const struct { const char* name; std::function<void()> open; } windows[] = {
        {"a new level",      [&] { RewardScreens::GrantAndShowLevelUp(screens(), 2); }},
        {"a new rank",       [&] { RewardScreens::ShowRankUp(screens(), "III", DropReward::Create(4000, 0, 0, {}), {}); }},
        {"a gift",           [&] { RewardScreens::ShowStory(screens(), {.hard = 5}, 5); }},
        {"the subscriber's", [&] { StoreWindows::ShowSubscriptionReward(screens(), 100, 10); }},
        {"VIP",              [&] { Service<SalesService>().interrupts = true; VIPService::OnChapterComplete(5001); }},
    };
    for (const MenuDevice hand : hands)
    {
        device = hand;
        OpenShop(StoreItemType::Soft);
        for (const auto& window : windows)
        {
            CAPTURE(int(hand));
            CAPTURE(std::string(window.name));
            window.open();
            Run(5);
            if (!Shown("ok"))
                continue;                              // each level and each gift comes but once
            // Filled only now that the window is up, so gold given on opening it cannot hide a
            // purchase.
            wallet().SetHard(gold);
            Press("ok", device);
            isHasty = true;
            // Unlike PressAgain this aims at the card itself, in the same moment in which the
            // window closes: the worst place that the second press can hit.
            TryPress("racing.soft_2/itemPrice", device);
            isHasty = false;
            Run(0.5f);
            CHECK_FALSE(Shown("ok"));
            CHECK(spent() == 0);
        }
        GoBack();
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(HastyShopper, "who presses on and on where he is refused spends no gold and no money on what that opens")
{
    const auto openUpgrades = [this]
    {
        Use("garage");
        Use("upgrades");
        Run(2);
    };
    // What he presses first depends on the device: the mouse goes for the button, keys and gamepad
    // for the card that has the focus. `come` brings about the refusal and leads him to it.
    const struct { const char *name, *card, *button; std::function<void()> come; } refusals[] = {
        {"a part is too dear", "card-Turbo", "stateNoMoney/buy", [&] { wallet().SetSoft(0); openUpgrades(); }},
        {"all mechanics are busy", "card-Turbo", "stateBuy/buy", [&]
        {
            UpgradeService& upgrades = Service<UpgradeService>();
            // Coins enough for the part, so that the busy mechanics are the only reason for a
            // refusal. The three parts under way leave out Turbo, which he is about to ask for.
            wallet().SetSoft(100'000);
            upgrades.TryPurchaseMechanic(Product("mechanic_3"));       // with three of them, the next for hire has the focus
            for (const UpgradeName kind : {UpgradeName::Ecu, UpgradeName::Wheels, UpgradeName::Clutch})
                upgrades.SetUpgradeInProcess(pico, kind, 1, 9000);
            openUpgrades();
        }},
        {"the tank is empty", "start", "start", [&]
        {
            fuel().ChangeFuel(-fuel().currentFuel());
            ChooseStage(device);
            Run(1);
        }},
    };
    for (const MenuDevice hand : hands)
        for (const auto& refusal : refusals)
            for (const float pause : {0.35f, 0.6f})
            {
                CAPTURE(int(hand));
                CAPTURE(std::string(refusal.name));
                CAPTURE(pause);
                // Each pass starts with a new game: a mechanic or a part left from the one before
                // would take the reason for the refusal away.
                StartAnew();
                int paid = 0;
                const Subscription payment = PlatformServices::Get().store->purchased.Subscribe([&](auto&) { ++paid; });
                device = hand;
                wallet().SetHard(gold);
                refusal.come();
                // Compared at the end to show that the refusal has led somewhere. Had the presses
                // opened nothing, it would be no wonder that nothing was spent.
                const std::string before = Whereabouts();
                Press(device == MenuDevice::Mouse ? refusal.button : refusal.card, device);
                for (int i = 0; i < 6; ++i)
                    PressAgain(pause);
                Run(2);
                CHECK(Whereabouts() != before);
                CHECK(spent() == 0);
                CHECK(paid == 0);
            }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(HastyShopper, "the purse suggests to pay only if there is enough in it")
{
    // The allowance is in cents, and the price of the pack lies between the two. With 50 dollars
    // the focus is on paying, with one dollar on cancelling, so Enter alone never starts a payment
    // that must fail.
    for (const int cents : {5000, 100})
    {
        StartAnew();
        Run(1);                                        // the store opens
        PlatformServices::answers().allowance = Allowance{.first = cents};
        OpenShop(StoreItemType::Hard);
        Use("racing.hard_2/itemPrice");
        CHECK(Focus::Get() == Shown(cents == 5000 ? "confirmPurchase" : "cancelPurchase"));
    }
}

TEST_CASE_FIXTURE(HastyShopper, "containers are bought one for each press that was meant so")
{
    for (const MenuDevice hand : hands)
    {
        CAPTURE(int(hand));
        device = hand;
        wallet().SetHard(gold);
        ItemScreens::ShowContainers(*ContextOwner::current());
        Run(0.6f);
        PressTwice("container_12/details");            // it unfolds, and the buttons come under the pointer
        CHECK(spent() == 0);
        const int before = inventory().GetCount("container_12");
        // The second press may have folded it up again; then it is opened once more, or there
        // would be no button to press.
        if (!Shown("buy1"))
            Use("container_12/details");
        PressTwice("buy1");
        CHECK(inventory().GetCount("container_12") == before + 1);
        // After the half second at the end of PressTwice this is a press of its own and has to
        // count. The guard may swallow the second half of a double click, not the next wish.
        Use("buy1");
        CHECK(inventory().GetCount("container_12") == before + 2);
        GoBack();
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(HastyShopper, "Enter alone sells no car and resets no progress")
{
    int wishes = 0;
    // Enter falls on whichever button has the focus. The window closes either way, so `wishes` is
    // what tells whether it was the confirming one.
    const auto ask = [&](const char* ok, const char* cancel)
    {
        UIModalWindowContext::Show("#ui_reset", "#really_reset", ok, cancel, [&] { ++wishes; });
        Run(1);
        Type("enter");
        Run(0.2f);
        CHECK_FALSE(IsOpen("UIModalWindowContext"));
    };
    // Against "no" and "cancel" Enter must refuse. The last two go the other way: there it
    // confirms, so two wishes are counted in the end.
    ask("#ui_yes", "#ui_no");
    ask("#ui_yes", "#ui_cancel");
    CHECK(wishes == 0);
    ask("#ui_ok", "");
    ask("#ui_buy", "#ui_not_now");                     // he has pressed a price, and sees it again
    CHECK(wishes == 2);
}

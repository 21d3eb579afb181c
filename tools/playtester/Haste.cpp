/*
 * Presses each control of each chosen screen once on purpose and then six times blindly, and
 * reports what the later presses cost. PressInHaste goes through samples, wallets, devices and
 * control indices; PressOnAndOn plays one such try on a fresh profile. Accounts listens to the
 * presses and purchases meanwhile and compares the player's wealth from frame to frame.
 */
#include "playtester/Haste.h"
#include "core/Service.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "engine/input/Input.h"
#include "flow/ScreenSample.h"
#include "playtester/Deals.h"
#include "playtester/ScreenChecks.h"
#include "playtester/Widgets.h"
#include "services/PlatformServices.h"
#include "timedevents/TimedEventManager.h"

namespace
{
struct Wallet
{
    const char* name;
    int coins, gold;
};
constexpr Wallet wallets[] = {{"few coins", 40, 500}, {"little gold", 500'000, 3}};

// In the order in which Accounts::Count lists its values, since a loss is named by its index.
constexpr const char* kinds[] = {"coins", "gold", "cars or items", "gold of an event", "purchases for money"};
using Wealth = std::array<int64_t, std::size(kinds)>;

// What goes while somebody presses on and on, but for what his first press was asked for.
class Accounts
{
public:
    // Compares with the last look, not with the start, so that a later gain cannot hide a loss. If
    // the first press takes 500 gold to 400, that is let pass; if a second takes it to 300, "100
    // gold lost" is noted.
    void Look()
    {
        const Wealth now = Count();
        for (size_t i = 0; i < now.size(); ++i)
            if (now[i] < m_before[i] && m_presses > 1)
                losses += fmt::format("; {} {} lost", m_before[i] - now[i], kinds[i]);
        m_before = now;
    }

    std::string pressed, losses;

private:
    Wealth Count() const
    {
        const int64_t things = Belongings().things - Service<Inventory>().GetCount(InventoryIDs::FUEL);    // he tanks those
        // Payments are negated, so that one more of them is a drop like any other.
        return {MoneyManager::main().totalSoft(), MoneyManager::main().totalHard(), things,
                Service<TimedEventManager>().moneyManager.totalHard(), -m_payments};
    }

    int m_presses = 0, m_payments = 0;
    // Count reads m_payments, which therefore has to be declared before this.
    Wealth m_before = Count();
    Subscription m_press = Focus::Acted().Subscribe([this](MenuAction action, SceneObject* widget)
    {
        if (action != MenuAction::Pressed)
            return;
        ++m_presses;
        pressed += fmt::format(" > {} '{}'", widget->name, WithoutTags(WordsOn(*widget)));
    });
    Subscription m_payment = PlatformServices::Get().store->purchased.Subscribe([this](auto&) { ++m_payments; });
};

// What was lost, or nothing at all when the screen has no such control.
std::optional<std::string> PressOnAndOn(Driver& game, const ScreenSampleEntry& entry, const Wallet& wallet, MenuDevice device, size_t index)
{
    game.StartAnew();
    ScreenSample sample;
    const Task opening = entry.open(sample);
    // The sample's task refers to this local sample and may take many frames to open the screen.
    game.RunUntil([&] { return !opening.IsRunning(); }, longestSample);
    game.Run(sample.settleSeconds);
    // Set only once the screen has settled, so that each try begins with exactly this wallet
    // whatever the opening gave or took.
    MoneyManager::main().SetSoft(wallet.coins);
    MoneyManager::main().SetHard(wallet.gold);
    game.Run(0.5f);
    const std::vector<SceneObject*> controls = PressableControls();
    if (index >= controls.size())
        return std::nullopt;

    Accounts accounts;
    game.TryPress(*controls[index], device);
    // From 0.35 s to 0.6 s, by index: control 8 gets 0.35 + 0.05 * 2 = 0.45 s. So the presses fall
    // at different moments of whatever the first one has opened.
    const float pause = 0.35f + 0.05f * float(index % 6);      // seconds
    for (int presses = 0; presses < 6; ++presses)
    {
        for (float waited = 0; waited < pause; waited += Time::FixedStep)
        {
            game.Step();
            accounts.Look();
        }
        game.isHasty = true;
        // Goes to whatever has the focus or lies under the pointer by now, which need not be the
        // control that was pressed first.
        device == MenuDevice::Keys ? game.Type("enter") : game.Click(Input::PointerPosition());
        game.isHasty = false;
    }
    game.Run(3);                                       // the server may have to agree
    accounts.Look();
    return accounts.losses.empty() ? "" : accounts.pressed + accounts.losses;
}
}

bool PressInHaste(DriverOptions options, const std::vector<std::string>& names)
{
    int tries = 0, losses = 0;
    Driver game(options);
    for (const ScreenSampleEntry* sample : ChooseSamples(names))
    {
        fmt::print("{}\n", sample->name);
        // The index runs until PressOnAndOn finds no such control. An empty text is a try without
        // loss and goes on. A screen with 10 controls makes 40 tries: two wallets by two devices.
        for (const Wallet& wallet : wallets)
            for (const MenuDevice device : {MenuDevice::Keys, MenuDevice::Mouse})
                for (size_t i = 0; const std::optional<std::string> loss = PressOnAndOn(game, *sample, wallet, device, i); ++i, ++tries)
                    if (!loss->empty())
                    {
                        ++losses;
                        fmt::print("ERROR with {}, by {}:{}\n", wallet.name, device == MenuDevice::Keys ? "keys" : "mouse", *loss);
                    }
        std::fflush(stdout);
    }
    fmt::print("{} controls pressed on and on, {} losses\n", tries, losses);
    return losses == 0;
}

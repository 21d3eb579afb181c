/*
 * Keeps a player's accounts by comparing snapshots of his money and inventory, and counts the
 * windows and remarks that global events report. Look is the one place that moves the snapshot on
 * after the start, so a change goes to a single account, the one named in the next call of Earned
 * or Bought. The last entries of the lists of hours and windows are the open ones: EndHour closes
 * an hour, and a race that starts closes a list of windows. The reports read what has gathered
 * there.
 */
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/items/Inventory.h"
#include "economy/money/MoneyManager.h"
#include "guidance/GuidanceEvents.h"
#include "guidance/story/GameEvent_GameStoryHint.h"
#include "playtester/Diary.h"
#include "playtester/Widgets.h"
#include "race/RaceEvents.h"

// They only lead back to where he was.
static bool HasWindow(const GameNotifyEvent& event)
{
    // Both names must match exactly; an event of any other type counts as a window.
    const std::string type = event.GetEventType();
    return type != "GameEvent_ShowRaceChainWindow" && type != "GameEvent_TimedEventOpenDay";
}

// Pockets

Pockets Pockets::Now()
{
    Pockets now{.coins = MoneyManager::main().totalSoft(), .gold = MoneyManager::main().totalHard()};
    for (const InventoryItemPtr& item : Service<Inventory>().items())
        now.items[item->stringId] = item->count;
    return now;
}

// Starts from the items he has now, and an id that has gone comes back through operator[] as 0 and
// turns negative. With 2 a and 1 b before, and 2 a and 3 c now, the change is -1 b and +3 c.
Pockets Pockets::operator-(const Pockets& before) const
{
    Pockets change{.coins = coins - before.coins, .gold = gold - before.gold, .items = items};
    for (const auto& [id, count] : before.items)
        change.items[id] -= count;
    // Without this an unchanged item would stay as a zero, and Bought could not tell by
    // items.empty() that nothing was spent.
    std::erase_if(change.items, [](const auto& item) { return item.second == 0; });
    return change;
}

// Sums that cancel out stay here as zero entries, +2 and -2 for example; ToString leaves them out.
void Pockets::operator+=(const Pockets& more)
{
    coins += more.coins;
    gold += more.gold;
    for (const auto& [id, count] : more.items)
        items[id] += count;
}

std::string Pockets::ToString() const
{
    std::string text = DescribePrice(coins, gold);
    for (const auto& [id, count] : items)
        if (count != 0)
            text += fmt::format(", {} {}", count, id);
    return text;
}

// What he does

Diary::Diary() : m_before(Pockets::Now())
{
    // The handlers hold this, so the diary must stay where it is while they are subscribed. The
    // subscriptions are its last member and therefore go first, before the lists that the handlers
    // write to.
    m_subscriptions += GlobalEventSystem<GameNotifyEventCompletedEvent>::Subscribe([this](const auto& shown)
    {
        OnShown(*shown.currentEvent);
    });
    // A new list begins with each race that starts, so index 0 holds what came before the first
    // race and the last list what came since the latest.
    m_subscriptions += GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { m_windows.emplace_back(); });
}

Pockets Diary::Look()
{
    const Pockets now = Pockets::Now(), change = now - m_before;
    m_before = now;
    return change;
}

// Counts races only. What they brought must be booked by Earned under the same mode, or it falls
// to whichever account is named next.
void Diary::AddRaces(const char* mode, int races, int wins, float minutes)
{
    ModeRecord& record = m_hours.back().modes[mode];
    record.races += races;
    record.wins += wins;
    record.minutes += minutes;
    m_minutes += minutes;
}

void Diary::Earned(const std::string& mode)
{
    m_hours.back().modes[mode].earned += Look();
}

// Splits the change into items that came and everything else, which is the price. At -500 coins,
// +1 wheel and -3 bolts, the wheel goes to "other" and the cost is 500 coins and 3 bolts. Coins
// that came since the last look are not split off and would lower the price, so book them with
// Earned first.
void Diary::Bought(const std::string& what)
{
    Pockets change = Look(), gifts;                    // something may have come on the way to the shop
    for (const auto& [id, count] : change.items)
        if (count > 0)
            gifts.items[id] = count;
    m_hours.back().modes["other"].earned += gifts;
    // Subtracting the change turns what he lost into positive numbers, and the gifts cancel out to
    // zero and are erased.
    const Pockets cost = gifts - change;
    if (cost.coins == 0 && cost.gold == 0 && cost.items.empty())
        return;                                        // somebody has come in between
    m_hours.back().purchases[what] += cost;
    fmt::print("        buys {} for {}\n", what, cost.ToString());
}

// What he is told and shown

void Diary::OnShown(const GameNotifyEvent& event)
{
    // A hint is noted under its own name instead of its event type, and its lines are counted as
    // remarks. Without their tags, the same words in another format count as the same remark.
    if (const auto* hint = dynamic_cast<const GameEvent_GameStoryHint*>(&event))
    {
        NoteWindow(hint->hintMeta().name);
        for (const GameStoryDialogItem& line : hint->hintMeta().dialog)
            if (!line.messageLocKey.empty())
                ++m_remarks[WithoutTags(LocDB::Get(line.messageLocKey))];
    }
    else if (HasWindow(event))
        NoteWindow(event.GetEventType());
}

void Diary::NoteWindow(std::string name)
{
    fmt::print("        sees {}\n", name);
    m_windows.back().push_back(std::move(name));
}

// Reports

void Diary::EndHour()
{
    // This reference holds only until the emplace_back at the end, which may move the hours. The
    // pockets are read but not booked: what changed since the last look falls to the next hour.
    Hour& hour = m_hours.back();
    hour.wishes = AllWishes();
    hour.has = Pockets::Now();
    fmt::print("\nHour {}: he has {}\n    earned\n", m_hours.size(), DescribePrice(hour.has.coins, hour.has.gold));
    for (const auto& [name, mode] : hour.modes)
        fmt::print("        {:<14} {:>2} of {:>2} won, {:>2.0f} min: {}\n", name, mode.wins, mode.races, mode.minutes, mode.earned.ToString());
    fmt::print("    bought\n");
    for (const auto& [what, cost] : hour.purchases)
        fmt::print("        {} for {}\n", what, cost.ToString());
    fmt::print("    still wants\n{}\n", Describe(hour.wishes));
    // Shows the report at once, even when the output goes to a file or a pipe.
    std::fflush(stdout);
    m_hours.emplace_back();
}

// Counts over the whole diary, not by the hour: the third time is still bearable, the fourth is
// not.
bool Diary::WasPestered() const
{
    constexpr int mostInTheSameWords = 3;
    return std::ranges::any_of(m_remarks, [](const auto& remark) { return remark.second > mostInTheSameWords; });
}

void Diary::PrintSummary() const
{
    fmt::print("Remarks, and how often he heard them in the same words\n");
    for (const auto& [words, count] : m_remarks)
        fmt::print("    {:>2}  {}\n", count, words);
    // Adds up the windows by name over all the lists; the order in which they came matters only in
    // the last part of the report.
    std::map<std::string, int> kinds;
    for (const auto& between : m_windows)
        for (const std::string& window : between)
            ++kinds[window];
    fmt::print("Windows that came by themselves, before {} races\n", m_windows.size());
    for (const auto& [name, count] : kinds)
        fmt::print("    {:>2}  {}\n", count, name);
    fmt::print("More than one between two races\n");
    for (size_t race = 0; race < m_windows.size(); ++race)
        if (m_windows[race].size() > 1)
            fmt::print("    before race {}: {}\n", race + 1, fmt::join(m_windows[race], ", "));
}

nlohmann::ordered_json Diary::ToPlainJson() const
{
    nlohmann::ordered_json hours = nlohmann::ordered_json::array();
    // Written as i + 1 < size, because size() is unsigned and subtracting from it could wrap
    // around.
    for (size_t i = 0; i + 1 < m_hours.size(); ++i)    // the last has only begun
    {
        const Hour& hour = m_hours[i];
        // The two arrays are written as [] when nothing is added, but modes begins as null and
        // becomes an object with its first entry.
        nlohmann::ordered_json modes, purchases = nlohmann::ordered_json::array(), wishes = purchases;
        for (const auto& [name, mode] : hour.modes)
            modes[name] = {{"races", mode.races}, {"wins", mode.wins}, {"minutes", mode.minutes}, {"coins", mode.earned.coins},
                           {"gold", mode.earned.gold}, {"items", mode.earned.items}};
        for (const auto& [what, cost] : hour.purchases)
            purchases.push_back({{"what", what}, {"coins", cost.coins}, {"gold", cost.gold}, {"items", cost.items}});
        for (const Wish& wish : hour.wishes)
            wishes.push_back({{"kind", wish.kind}, {"name", wish.name}, {"count", wish.count}, {"coins", wish.coins},
                              {"gold", wish.gold}, {"drawings", wish.drawings}});
        hours.push_back({{"coins", hour.has.coins}, {"gold", hour.has.gold}, {"earned", modes}, {"bought", purchases}, {"wanted", wishes}});
    }
    return {{"hours", hours}, {"remarks", m_remarks}, {"windowsBetweenRaces", m_windows}};
}

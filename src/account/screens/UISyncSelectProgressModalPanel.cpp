/*
 * Lets the player choose between the local profile and the server's, side by side. Show fills both
 * panels, marks the richer one and puts the focus on the likelier choice. A button leads to
 * CheckProceedResolve, which asks once more if the choice would cost him something, and then to
 * Resolve. The callback is emptied before it is called, so it hears one answer at most: the
 * choice, or Cancel when the page closes without one.
 */
#include "account/screens/UISyncSelectProgressModalPanel.h"
#include "core/Service.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Numbers.h"
#include "store/Store.h"

DESCRIBE(UISyncProgressPanel, STORED_AS("UISyncProgressPanel"));
TEMPLATE_COMPONENT(UISyncProgressPanel);
HANDLERS(UISyncSelectProgressModalPanel, HANDLER(OnSelectLocalProfile), HANDLER(OnSelectServerProfile));

// The other progress serves only to find the lines that are alike. A side without progress hides
// its panel.
void UISyncProgressPanel::Init(const std::optional<ProgressEssence>& progress, const std::optional<ProgressEssence>& other, bool isRicher)
{
    object().SetActive(progress.has_value());
    if (!progress)
        return;
    const std::string_view vipName = VIPService::GelLocIDForVIPLevel(progress->vipLevel);
    const bool hasLastingVIP = progress->lastingVIPLevel == progress->vipLevel;
    // A VIP level that lasts has its own text; with level 3 but a lasting level of 2 the plain
    // pattern is used, with the level's name in place of {0}.
    const std::string vip = hasLastingVIP ? LocDB::Get("#vipYouGotForInfDays") : "{0} VIP";
    const auto line = [](const char* text, int amount) { return FormatText(LocDB::Get(text), FormatCash(amount)); };
    // With no other side nothing counts as alike, so no line is muted.
    const auto isAlike = [&](auto member) { return other && (*progress).*member == (*other).*member; };
    using Progress = ProgressEssence;
    // Text and comparison may use different members. The cars line shows a number but compares
    // ownCars, so six cars against six others are not alike; wins and items compare their whole
    // contents, too, not the count shown.
    const struct { Text& label; std::string text; bool isAlike; } lines[] = {
        {*m_level,       line("#ui_sync_compare_level", progress->level),         isAlike(&Progress::level)},
        {*m_xp,          line("#ui_sync_compare_xp", progress->xp),               isAlike(&Progress::xp)},
        {*m_money,       FormatCash(progress->money),                             isAlike(&Progress::money)},
        {*m_gold,        FormatCash(progress->gold),                              isAlike(&Progress::gold)},
        {*m_carsCount,   line("#ui_sync_compare_cars", progress->cars),           isAlike(&Progress::ownCars)},
        {*m_carsRaiting, line("#ui_sync_compare_ratings", progress->carsRaiting), isAlike(&Progress::carsRaiting)},
        {*m_stagesWon,   line("#sync_compare_wins", progress->stagesWon.Count()), isAlike(&Progress::stagesWon)},
        {*m_items,       line("#sync_compare_items", progress->items.Count()),    isAlike(&Progress::items)},
        {*m_vipLevel,    vipName.empty() ? "" : FormatText(vip, LocDB::Get(vipName)),
                         isAlike(&Progress::vipLevel) && isAlike(&Progress::lastingVIPLevel)},
    };
    for (const auto& [label, text, isMuted] : lines)
    {
        // Muted lines are those that make no difference to the choice, so the eye falls on the
        // rest.
        label.SetText(text);
        if (isMuted)
            label.SetColor(StyleColor("muted"));
    }
    m_richer->SetActive(isRicher);
    m_marked->SetActive(isRicher);
}

UISyncSelectProgressModalPanel& UISyncSelectProgressModalPanel::Show(ContextOwner& screens, const std::optional<ProgressEssence>& local,
                                                                     const std::optional<ProgressEssence>& server, OnSyncChoice onChoice)
{
    auto& panel = screens.Push<UISyncSelectProgressModalPanel>();
    panel.m_onChoice = std::move(onChoice);
    panel.m_localProgress = local;
    panel.m_serverProgress = server;
    // Both stay false when either side is missing, which also keeps the next two lines from
    // reading an empty optional.
    const bool isServerRicher = local && server && server->IsRicherThan(*local), isLocalRicher = local && server && local->IsRicherThan(*server);
    // Being richer is not enough for the mark: the other side must also have nothing more than
    // this one.
    panel.m_localProgressPanel->Init(local, server, isLocalRicher && !server->HasMoreThan(*local));
    panel.m_serverProgressPanel->Init(server, local, isServerRicher && !local->HasMoreThan(*server));
    panel.m_message->SetText(LocDB::Get(Service<SyncManager>().GetConflictMessage()));
    // The local profile is the default, also when neither is richer or one is missing. The
    // server's gets the focus only if it is richer and the player has not begun anew.
    Focus::Set((isServerRicher && !Service<SyncManager>().HasBegunAnew() ? panel.m_keepServer : panel.m_keepLocal).get());
    // The cross is shown, so he may leave without choosing; OnDeactivate then reports Cancel.
    return panel.SetCancelableByButtonOnly(false);
}

UISyncSelectProgressModalPanel& UISyncSelectProgressModalPanel::SetCancelableByButtonOnly(bool on)
{
    m_cancelableByButtonOnly = on;
    m_crossCloseButton->SetActive(!on);
    return *this;
}

void UISyncSelectProgressModalPanel::CheckProceedResolve(SyncUserChoice choice)
{
    // The panel stays open, and the local profile can still be chosen.
    if (choice == SyncUserChoice::Server && !Service<SyncManager>().CanTakeServerProfile(*owner))
        return;
    // With only one side there is nothing to compare and nothing to warn of.
    if (!m_localProgress || !m_serverProgress)
        return Resolve(choice);
    // The tie holds references, so neither profile is copied; the chosen one always comes first.
    const auto& [chosen, other] = choice == SyncUserChoice::Local ? std::tie(*m_localProgress, *m_serverProgress)
                                                                  : std::tie(*m_serverProgress, *m_localProgress);
    // Also the richer one may lack what the other has, though few would miss the coins of a fresh start.
    const float much = std::max(0.25f, chosen.LossAgainst(other) / 4);
    // All three must hold to go on without a warning. The limit is a quarter of the chosen one's
    // loss against the other, but at least 0.25: a loss of 4 allows 1, while 0.4 would give 0.1
    // and so allows 0.25.
    if (chosen.HasAllOf(other) && !other.IsRicherThan(chosen) && other.LossAgainst(chosen) <= much)
        return Resolve(choice);
    // The text lists what the other profile has over the chosen one. "No" has no action, so the
    // panel is still there for another choice.
    UIModalWindowContext::ShowFormat("#ui_warning", "#ui_sync_bad_progress_selected", "#ui_yes", "#ui_no", other.TextOfLoss(chosen),
                                     [this, choice] { Resolve(choice); }, {}, owner);
}

void UISyncSelectProgressModalPanel::Resolve(SyncUserChoice choice)
{
    // Emptied before Hide, because hiding leads to OnDeactivate, which would otherwise report
    // Cancel first. The local copy is called last, when the page may be gone.
    const OnSyncChoice onChoice = std::exchange(m_onChoice, nullptr);
    owner->Hide(*this);
    if (onChoice)
        onChoice(choice);
}

void UISyncSelectProgressModalPanel::OnDeactivate()
{
    // Reached with a callback only if nothing was resolved, for instance after the cross. After
    // Resolve it is empty and nothing is reported.
    if (const OnSyncChoice onChoice = std::exchange(m_onChoice, nullptr))
        onChoice(SyncUserChoice::Cancel);
}

// The samples share this profile and differ in money and a few fields, so that the equal lines
// come out muted.
static ProgressEssence SampleProgress(int money)
{
    return {.level = 14, .xp = 48'900, .gold = 132, .money = money, .cars = 6, .carsRaiting = 2'473, .vipLevel = 2, .ownCars = {{{"36", 6}}},
            .stagesWon = {{{"500001", 61}}}, .items = {{{"booster_time", 35}}}};
}

SCREEN_SAMPLE(UISyncSelectProgressModalPanel, ServerIsFurther)
{
    const ProgressEssence beginner{.level = 2, .xp = 340, .gold = 5, .money = 7'250, .cars = 1, .carsRaiting = 212, .ownCars = {{{"36", 1}}},
                                   .stagesWon = {{{"500001", 3}}}, .items = {{{"booster_time", 4}}}};
    UISyncSelectProgressModalPanel::Show(sample.Screens(), beginner, SampleProgress(1'284'500), nullptr);
}

SCREEN_SAMPLE(UISyncSelectProgressModalPanel, MoneyOrVIP)
{
    ProgressEssence buyer = SampleProgress(5'000);
    // Equal levels bring up the text for lasting VIP, set against a richer purse of 169,090 on the
    // server's side.
    buyer.lastingVIPLevel = buyer.vipLevel;
    UISyncSelectProgressModalPanel::Show(sample.Screens(), buyer, SampleProgress(169'090), nullptr);
}

SCREEN_SAMPLE(UISyncSelectProgressModalPanel, WinsAreOthers)
{
    ProgressEssence other = SampleProgress(169'090);
    // Both sides count 61 wins, but in different stages, so the line is not muted although the
    // numbers match.
    other.stagesWon = {{{"700001", 61}}};
    UISyncSelectProgressModalPanel::Show(sample.Screens(), SampleProgress(169'089), other, nullptr);
}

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

void UISyncProgressPanel::Init(const std::optional<ProgressEssence>& progress, const std::optional<ProgressEssence>& other, bool isRicher)
{
    object().SetActive(progress.has_value());
    if (!progress)
        return;
    const std::string_view vipName = VIPService::GelLocIDForVIPLevel(progress->vipLevel);
    const auto line = [](const char* text, int amount) { return FormatText(LocDB::Get(text), FormatCash(amount)); };
    const struct { Text& label; std::string text; int ProgressEssence::*amount; } lines[] = {
        {*m_level,       line("#ui_sync_compare_level", progress->level),         &ProgressEssence::level},
        {*m_xp,          line("#ui_sync_compare_xp", progress->xp),               &ProgressEssence::xp},
        {*m_money,       FormatCash(progress->money),                             &ProgressEssence::money},
        {*m_gold,        FormatCash(progress->gold),                              &ProgressEssence::gold},
        {*m_carsCount,   line("#ui_sync_compare_cars", progress->cars),           &ProgressEssence::cars},
        {*m_carsRaiting, line("#ui_sync_compare_ratings", progress->carsRaiting), &ProgressEssence::carsRaiting},
        {*m_stagesWon,   line("#sync_compare_wins", progress->stagesWon),         &ProgressEssence::stagesWon},
        {*m_items,       line("#sync_compare_items", progress->items),            &ProgressEssence::items},
        {*m_vipLevel,    vipName.empty() ? "" : LocDB::Get(vipName) + " VIP",     &ProgressEssence::vipLevel},
    };
    for (const auto& [label, text, amount] : lines)
    {
        label.SetText(text);
        if (other && (*progress).*amount == (*other).*amount)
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
    const bool isServerRicher = local && server && server->IsRicherThan(*local), isLocalRicher = local && server && local->IsRicherThan(*server);
    panel.m_localProgressPanel->Init(local, server, isLocalRicher);
    panel.m_serverProgressPanel->Init(server, local, isServerRicher);
    const bool isAfterReset = SyncManager::isAfterReset;
    panel.m_message->SetText(LocDB::Get(Service<SyncManager>().GetConflictMessage()));
    Focus::Set((isServerRicher && !isAfterReset ? panel.m_keepServer : panel.m_keepLocal).get());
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
    if (choice == SyncUserChoice::Server && !Service<SyncManager>().CanTakeServerProfile(*owner))
        return;
    if (!m_localProgress || !m_serverProgress)
        return Resolve(choice);
    const auto& [chosen, other] = choice == SyncUserChoice::Local ? std::tie(*m_localProgress, *m_serverProgress)
                                                                  : std::tie(*m_serverProgress, *m_localProgress);
    // Also the richer one may lack much that the other has, though few would miss the coins of a fresh start.
    const float much = std::max(0.25f, chosen.LossAgainst(other) / 4);
    if (!other.IsRicherThan(chosen) && other.LossAgainst(chosen) <= much)
        return Resolve(choice);
    UIModalWindowContext::ShowFormat("#ui_warning", "#ui_sync_bad_progress_selected", "#ui_yes", "#ui_no", other.TextOfLoss(chosen),
                                     [this, choice] { Resolve(choice); }, {}, owner);
}

void UISyncSelectProgressModalPanel::Resolve(SyncUserChoice choice)
{
    const OnSyncChoice onChoice = std::exchange(m_onChoice, nullptr);
    owner->Hide(*this);
    if (onChoice)
        onChoice(choice);
}

void UISyncSelectProgressModalPanel::OnDeactivate()
{
    if (const OnSyncChoice onChoice = std::exchange(m_onChoice, nullptr))
        onChoice(SyncUserChoice::Cancel);
}

SCREEN_SAMPLE(UISyncSelectProgressModalPanel, ServerIsFurther)
{
    UISyncSelectProgressModalPanel::Show(sample.Screens(), ProgressEssence{2, 340, 5, 7'250, 1, 212, 0, 3, 4},
                                         ProgressEssence{14, 48'900, 132, 1'284'500, 6, 2'473, 2, 61, 35}, nullptr);
}

SCREEN_SAMPLE(UISyncSelectProgressModalPanel, OnlyMoneyDiffers)
{
    UISyncSelectProgressModalPanel::Show(sample.Screens(), ProgressEssence{14, 48'900, 132, 5'000, 6, 2'473, 2, 61, 35},
                                         ProgressEssence{14, 48'900, 132, 169'090, 6, 2'473, 2, 61, 35}, nullptr);
}

#include "account/screens/UISyncSelectProgressModalPanel.h"
#include "core/Service.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Numbers.h"
#include "store/Store.h"

DESCRIBE(UISyncProgressPanel, STORED_AS("UISyncProgressPanel"));
TEMPLATE_COMPONENT(UISyncProgressPanel);
HANDLERS(UISyncSelectProgressModalPanel, HANDLER(OnSelectLocalProfile), HANDLER(OnSelectServerProfile));

void UISyncProgressPanel::Init(const std::optional<ProgressEssence>& progress, bool isFurther)
{
    object().SetActive(progress.has_value());
    if (!progress)
        return;
    m_level->SetText(FormatText(LocDB::Get("#ui_sync_compare_level"), progress->level));
    m_xp->SetText(fmt::format("{} XP", progress->xp));
    m_money->SetText(FormatCash(progress->money));
    m_gold->SetText(FormatCash(progress->gold));
    m_carsCount->SetText(FormatText(LocDB::Get("#ui_sync_compare_cars"), progress->cars));
    m_carsRaiting->SetText(FormatText(LocDB::Get("#ui_sync_compare_ratings"), progress->carsRaiting));
    const std::string_view vipName = VIPService::GelLocIDForVIPLevel(progress->vipLevel);
    m_vipLevel->SetText(vipName.empty() ? "" : LocDB::Get(vipName) + " VIP");
    m_further->SetActive(isFurther);
    m_marked->SetActive(isFurther);
}

UISyncSelectProgressModalPanel& UISyncSelectProgressModalPanel::Show(ContextOwner& screens, const std::optional<ProgressEssence>& local,
                                                                     const std::optional<ProgressEssence>& server, OnSyncChoice onChoice)
{
    auto& panel = screens.Push<UISyncSelectProgressModalPanel>();
    panel.m_onChoice = std::move(onChoice);
    panel.m_localProgress = local;
    panel.m_serverProgress = server;
    const bool isLocalBehind = panel.IsSelectedProgressIsBad(SyncUserChoice::Local);
    const bool isServerBehind = panel.IsSelectedProgressIsBad(SyncUserChoice::Server);
    panel.m_localProgressPanel->Init(local, isServerBehind && !isLocalBehind);
    panel.m_serverProgressPanel->Init(server, isLocalBehind && !isServerBehind);
    Focus::Set((isLocalBehind ? panel.m_keepServer : panel.m_keepLocal).get());
    return panel.SetCancelableByButtonOnly(false);
}

UISyncSelectProgressModalPanel& UISyncSelectProgressModalPanel::SetCancelableByButtonOnly(bool on)
{
    m_cancelableByButtonOnly = on;
    m_crossCloseButton->SetActive(!on);
    return *this;
}

bool UISyncSelectProgressModalPanel::IsSelectedProgressIsBad(SyncUserChoice choice) const
{
    if (!m_localProgress || !m_serverProgress)
        return false;
    const auto& [chosen, other] = choice == SyncUserChoice::Local ? std::tie(*m_localProgress, *m_serverProgress)
                                                                  : std::tie(*m_serverProgress, *m_localProgress);
    return chosen < other && other > chosen;           // where only the money differs, neither is further
}

void UISyncSelectProgressModalPanel::CheckProceedResolve(SyncUserChoice choice)
{
    if (choice == SyncUserChoice::Server && !Service<SyncManager>().CanTakeServerProfile(*owner))
        return;
    if (!IsSelectedProgressIsBad(choice))
        return Resolve(choice);
    UIModalWindowContext::Show("#ui_warning", "#ui_sync_bad_progress_selected", "#ui_yes", "#ui_no", [this, choice] { Resolve(choice); },
                               {}, owner);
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
    UISyncSelectProgressModalPanel::Show(sample.Screens(), ProgressEssence{2, 340, 5, 7'250, 1, 212, 0},
                                         ProgressEssence{14, 48'900, 132, 1'284'500, 6, 2'473, 2}, nullptr);
}

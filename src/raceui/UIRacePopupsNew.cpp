#include "raceui/UIRacePopupsNew.h"
#include "data/LocDB.h"
#include "data/StageRecords.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/Binding.h"
#include "race/Race.h"
#include "race/RaceSummary.h"

DESCRIBE(SlidingMessage, STORED_AS("SlidingMessage"));
TEMPLATE_COMPONENT(SlidingMessage);
DESCRIBE(RaceBanner, FIELD(bgFadeTime), FIELD(jitterStrength));
TEMPLATE_COMPONENT(RaceBanner);
DESCRIBE(UIRacePopupsNew, STORED_AS("UIRacePopupsNew"));
TEMPLATE_COMPONENT(UIRacePopupsNew);

// A message

void SlidingMessage::PlaySequence(std::string_view text)
{
    Kill();
    m_messageText->SetText(text);
    object().SetActive(true);
    m_running = Run();
}

void SlidingMessage::Kill()
{
    m_running.Stop();
    KillTweens(*m_mainTransform);
    KillTweens(RectOf(*m_mainTransform));
    KillTweens(*m_alphaFader);
    object().SetActive(false);
}

Task SlidingMessage::Run()
{
    constexpr float fadeDuration = 0.25f, way = 400;   // seconds, units
    RectTransform& place = RectOf(*m_mainTransform);
    place.SetAnchoredPosition({-way, place.anchoredPosition().y});
    m_alphaFader->alpha = 0;
    TweenAnchoredX(place, 0, fadeDuration).Ease(Ease::OutBack);
    co_await TweenAlpha(*m_alphaFader, 1, fadeDuration);
    for (const float pause : {0.5f, 0.25f, 0.25f})
    {
        co_await Seconds(pause);
        m_alphaFader->alpha = 0;
        co_await Seconds(0.1);
        m_alphaFader->alpha = 1;
    }
    TweenAnchoredX(place, way, fadeDuration).Delay(fadeDuration).Ease(Ease::InBack);
    co_await TweenAlpha(*m_alphaFader, 0, fadeDuration).Delay(1.5f * fadeDuration);
    object().SetActive(false);
}

// A banner

void RaceBanner::PlaySequence(std::string_view text)
{
    Kill();
    m_messageText->SetText(text);
    object().SetActive(true);
    m_highlight->SetAlpha(0);
    m_doubleBg->alpha = 0;
    m_mainContents->transform().SetLocalScale({0, 0, 1});
    m_running = {Appear(), Highlight()};
}

void RaceBanner::Kill()
{
    for (Task& task : m_running)
        task.Stop();
    m_running.clear();
    KillTweens(*m_doubleBg);
    KillTweens(m_doubleBg->object());
    KillTweens(*m_mainContents);
    KillTweens(*m_highlight);
    object().SetActive(false);
}

Task RaceBanner::Appear()
{
    TweenAlpha(*m_doubleBg, 0.15f, bgFadeTime).Loops(2, LoopKind::Yoyo);
    co_await TweenScale(*m_mainContents, 1, 2 * bgFadeTime).Delay(0.5f * bgFadeTime).Ease(Ease::OutElastic);
    m_running.push_back(jitterStrength > 0 ? Jitter() : Jump());
}

Task RaceBanner::Jitter()
{
    const Vector3 home = m_mainContents->transform().localPosition();
    while (true)
    {
        const Vector3 stray(Random::RangeFloat(-jitterStrength, jitterStrength), Random::RangeFloat(-jitterStrength, jitterStrength), 0);
        co_await TweenLocalPosition(*m_mainContents, home + stray, bgFadeTime * Random::RangeFloat(0.4f, 1)).Ease(Ease::InOutCubic);
    }
}

Task RaceBanner::Jump()
{
    while (true)
    {
        co_await Seconds(Random::RangeFloat(1, 3));
        const float time = Random::RangeFloat(0.1f, 0.3f);
        m_doubleBg->transform().SetLocalScale({1.3f, 1.3f, 1});
        TweenScale(*m_doubleBg, 1.7f, time).Ease(Ease::InOutCubic);
        co_await TweenAlpha(*m_doubleBg, 0.25f, time).Ease(Ease::InOutCubic);
        co_await TweenAlpha(*m_doubleBg, 0, bgFadeTime).Ease(Ease::InOutCubic);
    }
}

Task RaceBanner::Highlight()
{
    while (true)
    {
        co_await Seconds(Random::RangeFloat(0.5f, 2));
        co_await TweenAlpha(*m_highlight, 1, 0.7f * bgFadeTime).Loops(2, LoopKind::Yoyo);
    }
}

// Which one

void UIRacePopupsNew::Awake()
{
    DeactivateFinishPopups();
    m_rivalDroppedOut->Kill();
    m_droppedOut = GlobalEventSystem<RacerCarDroppedOutEvent>::Subscribe([this](const RacerCarDroppedOutEvent& event) { OnDroppedOut(event); });
    m_violatorDroppedOut = GlobalEventSystem<ViolatorCarDroppedOutEvent>::Subscribe([this](const ViolatorCarDroppedOutEvent& event)
    {
        OnViolatorDroppedOut(event.carDroppedOutType);
    });
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](const RaceEndedEvent&) { OnRaceEnded(); });
}

void UIRacePopupsNew::OnRaceEnded()
{
    const RaceSummary* summary = RaceSummary::current.get();
    if (RaceGameCtx::IsMultiplayer() || !summary || summary->forceExit)
        return;
    if (summary->isCompletionSuccessful)
        ShowFinishMessage();
    else
        ShowFailedMessage();
}

void UIRacePopupsNew::ShowFinishMessage()
{
    DeactivateFinishPopups();
    m_finishMessage->PlaySequence(LocDB::Get("#finish"));
}

void UIRacePopupsNew::ShowFailedMessage()
{
    DeactivateFinishPopups();
    m_failedMessage->PlaySequence(LocDB::Get("#ui_race_popup_failed"));
}

void UIRacePopupsNew::DeactivateFinishPopups()
{
    m_finishMessage->Kill();
    m_failedMessage->Kill();
}

// Where rivals are hunted, the hunt has its own words for it.
static bool HasViolators()
{
    return RaceGameCtx::IsPoliceMode() || RaceGameCtx::IsEliminationMode();
}

void UIRacePopupsNew::OnDroppedOut(const RacerCarDroppedOutEvent& event)
{
    if (event.isPlayerCar)
        ShowFailedMessage();
    else if (!HasViolators())
        m_rivalDroppedOut->PlaySequence(LocDB::Get("#ui_race_popup_rival_out"));
}

void UIRacePopupsNew::OnViolatorDroppedOut(CarDroppedOutType how)
{
    if (HasViolators())
        m_rivalDroppedOut->PlaySequence(LocDB::Get(how == CarDroppedOutType::Damaged ? "#ui_race_popup_damaged" : "#ui_race_popup_neutralized"));
}

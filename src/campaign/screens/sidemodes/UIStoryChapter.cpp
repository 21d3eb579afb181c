/*
 * Deals the special races out beside a chapter's line, shows the one the player looks at, and
 * marks new ones. The page gives its chapter and line to the panel, which asks TimedSpecialRaces
 * for the current draw and links a card to each race that is to be shown. A focused card passes
 * its race up to the page, and showing it there marks it as seen. The notifier polls that record
 * together with the draws. A new or a cleared draw makes the panel show itself again.
 */
#include "campaign/screens/sidemodes/UIStoryChapter.h"
#include "campaign/SideModesSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "economy/RewardManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "engine/AnimationCurve.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Lists.h"
#include "foundation/Numbers.h"
#include "persistence/Persistence.h"
#include "race/Race.h"
#include "services/Statistics.h"

DESCRIBE(SpecialRaceCard, BASE(Component));
TEMPLATE_COMPONENT(SpecialRaceCard);
DESCRIBE(TimedSpecialRacesPanel, FIELD(pointsUpperYOffset), FIELD(pointsLowerYOffset), FIELD(pointsRandomRangeYOffset));
TEMPLATE_COMPONENT(TimedSpecialRacesPanel);
HANDLERS(TimedSpecialRacesPanel, HANDLER(OnReset));
DESCRIBE(UIStoryChapter, FIELD(fallbackFoneColor));
TEMPLATE_COMPONENT(UIStoryChapter);
DESCRIBE(SpecialRaceMapNodeNotifier, FIELD(raceType));
TEMPLATE_COMPONENT(SpecialRaceMapNodeNotifier);
DESCRIBE(SpecalRaceAttemptIndicator, BASE(Component));
TEMPLATE_COMPONENT(SpecalRaceAttemptIndicator);

// The page

void UIStoryChapter::InitChapterContent()
{
    UIChapter::InitChapterContent();
    m_specialRacesPanel->Link(chapterId(), line());
}

void UIStoryChapter::ShowSpecialRace(SceneObject& card, const StageMetaWrapper& race)
{
    const std::string kind = fmt::format("{} · {}", LocDB::Get(CampaignsIds::GetTag(race.campaignId())),
                                         StageUtils::GetStageCaption(race.stageType()));
    const char* note = race.raceType() == RaceType::XRace      ? "#special_x_note"
                       : race.raceType() == RaceType::MonoRace ? "#special_mono_note" : "#special_random_note";
    ShowRace(card, race, kind, FormatText(LocDB::Get(note), CarUtils::GetCarName(race.hardcodedCarId())));
    // Being shown counts as seen, so this race is no longer news at the notifier's next poll.
    SpecialRaceMapNodeNotifier::MarkAsSeen(race);
}

void UIStoryChapter::ForgetSpecialRace()
{
    // An ordinary race that is shown stays; only a special one gives way, since its card may be
    // about to get another race.
    if (RaceTypeTraits::IsRaceSpecial(shownRaceType()))
        ShowSuggestedStage();
}

// A card

void SpecialRaceCard::Link(std::shared_ptr<StageMetaWrapper> race)
{
    const SpecialRaceSubType subType = race->GetMeta().raceSubType;
    // Whatever is neither easy nor normal falls to hard. For a race with a car of its own this
    // does not matter, as the car's name and colour are used instead.
    const auto [key, color] = subType == SpecialRaceSubType::RandomEasy     ? std::pair("#difficulty_easy", "gain")
                              : subType == SpecialRaceSubType::RandomNormal ? std::pair("#difficulty_normal", "accent")
                                                                            : std::pair("#difficulty_hard", "loss");
    const bool hasOwnCar = race->hardcodedCarId() != -1;
    m_kind->SetText(hasOwnCar ? CarUtils::GetCarName(race->hardcodedCarId()) : LocDB::Get(key));
    m_kind->SetColor(StyleColor(hasOwnCar ? "specialRaces" : color));
    const SpecialRaceDropMetaVask* drop = RewardManager::GetSpecialRaceReward(subType);
    m_coins->SetText(drop ? fmt::format("{} {}", UIUtils::SOFT_TAG, FormatCash(drop->reward.actualCoins())) : "");
    using Try = SpecalRaceAttemptIndicator::IndicatorState;
    // The win is asked first, since a won race with tries behind it would otherwise show as
    // failed.
    m_lastTry->SetState(StageUtils::IsStageCompleted(race->id()) ? Try::Won
                        : Statistics::GetNumberOfStageTries(race->id()) > 0 ? Try::Failed : Try::Empty);
    Get<RaceChainTemplate>()->LinkToStageMeta(std::move(race), false);
    // Must follow the linking: OnFocus takes the race from RaceChainTemplate, and the parameter
    // has been moved away by now.
    OnFocus(Focus::Get() == &object());                // a new draw may come while the player looks at it
}

void SpecialRaceCard::OnFocus(bool focused)
{
    const std::shared_ptr<StageMetaWrapper>& race = Get<RaceChainTemplate>()->linkedStageMeta();
    if (UIStoryChapter* page = object().GetInParents<UIStoryChapter>(); focused && race && page)
        page->ShowSpecialRace(object(), *race);
}

// The panel

bool TimedSpecialRacesPanel::IsStageForShow(int stageId)
{
    return GlobalParams::instance().specialRacesParams.showCompletedStages || !StageUtils::IsStageCompleted(stageId);
}

void TimedSpecialRacesPanel::Link(int chapterId, const std::vector<Vector2>& line)
{
    m_chapterId = chapterId;
    m_line = line;
    Show();
}

void TimedSpecialRacesPanel::OnEnable()
{
    TimedSpecialRaces& races = Service<TimedSpecialRaces>();
    m_subscriptions += races.StagesGeneratedEvent.Subscribe([this](int chapterId, const GeneratedSpecialStages&)
    {
        // A draw concerns one chapter, so the panels of the others keep their cards. A clearing
        // names no chapter and reaches them all.
        if (chapterId == m_chapterId)
            Show();
    });
    m_subscriptions += races.StagesClearedEvent.Subscribe([this] { Show(); });
    m_subscriptions += races.TimerChangedEvent.Subscribe([this](int64_t seconds) { OnTimerChanged(seconds); });
    Show();                                            // there may have been a draw while its page rested
}

void TimedSpecialRacesPanel::Show()
{
    const GeneratedSpecialStages* stages = Service<TimedSpecialRaces>().GetStages(m_chapterId);
    m_body->SetActive(stages != nullptr);
    // The page lets go of the old special race before the cards change. ShowCards comes after it,
    // so that a card that has the focus can put its new race on the page and is not overruled.
    if (UIStoryChapter* page = object().GetInParents<UIStoryChapter>())
        page->ForgetSpecialRace();
    if (!stages)
        return;
    ShowCards(*stages);
    OnTimerChanged(TimedSpecialRaces::timeLeft());
}

void TimedSpecialRacesPanel::OnTimerChanged(int64_t seconds)
{
    // Asked again at each timer event, so that the button and its price follow what has changed
    // since.
    const SpecialRacesResetRefusal refusal = Service<TimedSpecialRaces>().CheckBuyReset();
    m_timerBadge->Set(UIUtils::TimeToString(seconds, true));
    m_resetTimerButton->object().SetActive(refusal != SpecialRacesResetRefusal::NotOffered);
    m_resetTimerButton->SetPrice(ShownPrice::Gold(TimedSpecialRaces::resetCost(), refusal == SpecialRacesResetRefusal::None));
}

std::vector<Vector2> TimedSpecialRacesPanel::PlacesAlongLine(RandomSequence& random) const
{
    AnimationCurve line;
    // The points become the keys of a curve, so that the line's height can be asked for at a
    // marker's x.
    line.keys = Map(m_line, [](Vector2 point) { return CurveKey{point.x, point.y}; });
    return Map(m_places->children(), [&](SceneObject* marker)
    {
        const Vector2 place = RectOf(*marker).anchoredPosition();
        const float onLine = line.Evaluate(place.x), scatter = float(random.NextDouble() * 2 - 1) * pointsRandomRangeYOffset;
        // Only the marker's x and its side of the line count, not its exact height. With the line
        // at 100, a marker at 130, an upper offset of 60 and a scatter of 10, the place is at 170.
        // A marker exactly on the line takes the lower offset.
        return Vector2(place.x, onLine + (place.y > onLine ? pointsUpperYOffset : pointsLowerYOffset) + scatter);
    });
}

// A race that is won has no card but keeps its place, so the others stay where they were.
void TimedSpecialRacesPanel::ShowCards(const GeneratedSpecialStages& stages)
{
    // The seed belongs to the draw, so showing the same draw again repeats the same places. That
    // holds only while the order of the random calls stays: first one for each marker, then one
    // for each card.
    RandomSequence random(stages.seed);
    std::vector<Vector2> places = PlacesAlongLine(random);
    const GeneratedSpecialStages::Stages all = stages.all();
    // Cards are added but not removed; those beyond the size of the present draw are switched off
    // below.
    while (m_cards->children().size() < all.size())
        NewWidget("specialRaceCard", *m_cards, "special");
    for (size_t i = 0; i < m_cards->children().size(); ++i)
    {
        SceneObject& card = *m_cards->children()[i];
        // Drawn for hidden cards too. Skipping them would shift the random numbers, and with them
        // the places, of the cards that follow.
        const int chosen = random.Next(int(places.size()));
        // A place is used up until one is left, which then serves all the rest: with 3 places and
        // 4 cards, the third and the fourth share it. There has to be at least one marker, or
        // at(0) has nothing to give.
        RectOf(card).SetAnchoredPosition(places.size() > 1 ? PopAt(places, chosen) : places.at(0));
        card.SetActive(i < all.size() && IsStageForShow(all[i]->id()));
        if (!card.activeSelf())
            continue;
        const auto race = std::make_shared<StageMetaWrapper>(all[i]);
        // Counted by the position in the draw, so a hidden race leaves a gap: if the first is
        // hidden, the next is still number 2.
        race->orderInView = int(i) + 1;
        card.Get<SpecialRaceCard>()->Link(race);
    }
}

void TimedSpecialRacesPanel::OnReset()
{
    const SpecialRacesResetRefusal refusal = Service<TimedSpecialRaces>().CheckBuyReset();
    // The offer does not lead on to the question: the check below returns, and the player has to
    // press the button again.
    if (refusal == SpecialRacesResetRefusal::NotEnoughHard)
        OfferTheShop(StoreItemType::Hard, ShopEnteredReasonType::ResetRandomRaces);
    if (refusal != SpecialRacesResetRefusal::None)
        return;
    const std::string question = UIUtils::ConvertTagsToTextIcons(LocDB::Get("#ui_special_races_reset_confirm"));
    UIModalWindowContext::ShowPreformattedMessage({}, FormatText(question, TimedSpecialRaces::resetCost()), "#ui_ok", "#ui_cancel",
                                                  [] { Service<TimedSpecialRaces>().BuyReset(); });
}

// Marks

// Only a race that lies beside a chapter's line now, and that he has not tried, is news: he has to find it there.
static bool IsAnyDrawn(GeneratedSpecialStages::Stages GeneratedSpecialStages::*kind, const std::function<bool(int carId)>& isNew)
{
    // `kind` picks the list of the draw that is searched. A chapter without a draw gives null and
    // is passed over.
    return std::ranges::any_of(ChapterManager::Story().GetChaptersChain(), [&](const RaceChainMetaVask* chapter)
    {
        const GeneratedSpecialStages* drawn = Service<TimedSpecialRaces>().GetStages(chapter->id());
        const auto isNews = [&](const auto& stage)
        {
            return Statistics::GetNumberOfStageTries(stage->id()) == 0 && isNew(StageMetaWrapper(stage).hardcodedCarId());
        };
        return drawn && std::ranges::any_of(drawn->*kind, isNews);
    });
}

bool SpecialRaceMapNodeNotifier::HasNews(RaceType raceType)
{
    // The random races share one flag, while the X and mono races are remembered by car, so those
    // two need a search through the draws for cars not yet seen.
    const SpecialRacesSaveData& seen = Record<SpecialRacesSaveData>();
    switch (raceType)
    {
    case RaceType::RandomRace:
        return CampaignsManager::IsEnabled(CampaignsIds::RANDOM) && seen.HasNotSeenRandomRace() && ChapterManager::IsNewRandomStagesAvailable();
    case RaceType::XRace:
        return CampaignsManager::IsEnabled(CampaignsIds::X_ID_BASE) &&
               IsAnyDrawn(&GeneratedSpecialStages::x, [&seen](int carId) { return seen.HasNotSeenXRace(carId); });
    case RaceType::MonoRace:
        return CampaignsManager::IsEnabled(CampaignsIds::MONO_ID_BASE) &&
               IsAnyDrawn(&GeneratedSpecialStages::mono, [&seen](int carId) { return seen.HasNotSeenMonoRace(carId); });
    default: return false;
    }
}

void SpecialRaceMapNodeNotifier::MarkAsSeen(const StageMetaWrapper& race)
{
    SpecialRacesSaveData& seen = Record<SpecialRacesSaveData>();
    const int carId = race.hardcodedCarId();
    // The X and mono races write only when the car is still unseen, so showing such a card again
    // leaves the record alone.
    if (race.raceType() == RaceType::RandomRace)
        seen.SetSeenRandomRace(true);
    else if (race.raceType() == RaceType::XRace && seen.HasNotSeenXRace(carId))
        seen.SetSeenXRace(carId, true);
    else if (race.raceType() == RaceType::MonoRace && seen.HasNotSeenMonoRace(carId))
        seen.SetSeenMonoRace(carId, true);
}

void SpecialRaceMapNodeNotifier::OnEnable()
{
    // Hidden until the first poll, so that a mark left from before does not show without being
    // checked.
    m_notifier->SetActive(false);
    m_poll.Reset(0);
}

void SpecialRaceMapNodeNotifier::Update()
{
    // Unscaled time keeps the poll going when game time is slowed or stopped. HasNews may walk
    // through all the chapters, so it is asked only when the poll is ready.
    if (m_poll.IsReady(Time::UnscaledDelta()))
        m_notifier->SetActive(HasNews(raceType));
}

void SpecalRaceAttemptIndicator::SetState(std::optional<IndicatorState> state)
{
    // An empty optional equals none of the states, so it switches all three marks off.
    m_empty->SetActive(state == IndicatorState::Empty);
    m_failed->SetActive(state == IndicatorState::Failed);
    m_won->SetActive(state == IndicatorState::Won);
}

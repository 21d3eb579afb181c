/*
 * Opens, fills and closes the window that presents a reward. A RewardScreens function pushes the
 * window, stores the caller's callback and calls the matching Link method. That method sets badge
 * and texts through Present, lets RewardPanel build the cards, and starts the animation last.
 * GrantAndShowLevelUp also grants its reward, while the other three show what they are handed.
 * Either closing button hides the window and then runs the callback.
 */
#include "economy/screens/items/UIRewardContext.h"
#include "audio/Audio.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/records/StoryRecords.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/player/PlayerManager.h"
#include "economy/screens/fuel/FuelWidgets.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/kit/Kit.h"
#include "race/Race.h"
#include "raceui/results/RewardsAnimation.h"

DESCRIBE(RewardPanel, STORED_AS("RewardPanel"));
TEMPLATE_COMPONENT(RewardPanel);
HANDLERS(UIRewardContext, HANDLER(OkButton), HANDLER(ToGarageButton), HANDLER(OnSkipAnimations));

// The cards

void RewardPanel::LinkLevelUpReward(int level, const DropReward& drop, const InventoryItems& items)
{
    // The drop serves for the money card alone. The items come apart from it, as the grant has
    // already drawn them, and the cars follow from the level.
    Fill(drop, 0, CarServiceManager::GetAvailableCarIds(level, true), items);
}

// Random items are shown as such: drawn anew, they would not be those that the player got.
void RewardPanel::LinkChapterReward(const ChapterRewardMeta& reward, const PlayerCarMetaVask* car)
{
    // Without a car the list is empty, and Fill makes no car card.
    const std::vector<int> cars = car ? std::vector{car->id()} : std::vector<int>();
    Fill(reward.dropReward, reward.experience(), cars, reward.dropReward.GetInventoryItems(true));
}

void RewardPanel::LinkGameStoryReward(const GameStoryReward& reward)
{
    // The card shows no more than the player can still gain: of a gift of 40 with 25 missing it
    // shows 25. At the maximum it comes to 0, and Fill leaves the card out.
    const int missing = PlayerManager::GetMaxExperience() - Service<PlayerManager>().GetCurrentExperience();       // for the top level
    Fill(DropReward::Create(reward.soft, reward.hard, 0, {}), std::min(reward.experience, missing), {}, {});
}

void RewardPanel::Fill(const DropReward& money, int experience, const std::vector<int>& carIds, const InventoryItems& items)
{
    using Card = Ref<IViewableItemCard>;
    m_currencyRewardCard->Init(money);
    m_experienceRewardCard->Init(experience);
    // The order of the cards is money, experience, cars, items. The money card goes in whatever
    // its sums are; experience needs more than 0.
    std::vector<ViewableItem> cards{Card(*m_currencyRewardCard)};
    if (experience > 0)
        cards.push_back(Card(*m_experienceRewardCard));
    for (size_t i = 0; i < carIds.size(); ++i)
    {
        // Copies of the template are made only when needed and kept for later fills. After a fill
        // with two cars, one with three makes a single new card, and one with a single car uses
        // just the first. As i rises by one, the size is never passed by more than this one step.
        if (i == m_carCards.size())
            m_carCards.emplace_back(Instantiate(m_carRewardCard->object(), &object()).Get<CarRewardItemView>());
        m_carCards[i]->Init(carIds[i]);
        cards.push_back(Card(*m_carCards[i]));
    }
    cards.insert(cards.end(), items.begin(), items.end());
    // The viewer sits on the panel's own object. It is the same one that Release clears and that
    // the window's cards() gives to the animation.
    Get<ItemsViewer>()->Fill(std::move(cards));
}

// The window

void UIRewardContext::Present(SpriteRef badge, const std::string& title, const std::string& subtitle, int garageCarId)
{
    // Tested before the next line moves the sprite away, after which badge no longer tells whether
    // there was one.
    m_badge->object().SetActive(badge != nullptr);
    m_badge->sprite = std::move(badge);
    m_rewardsTitle->SetText(title);
    m_badgeSubtitle->SetText(subtitle);
    // Level, rank and fuel note each belong to one kind of reward. They are reset here and the
    // Link methods set their own afterwards, so Present has to be called first.
    m_levelText->SetText("");
    m_rankText->SetText("");
    m_fuelRestoredMessage->SetActive(false);
    m_carId = garageCarId;
    // An id of -1 means that there is no car to go to, as with ranks and gifts, which leave the
    // parameter at its default.
    m_garageButton->SetActive(m_carId != -1);
    m_light->Shine(StyleColor("accent"), 0.8f);
}

RewardsAnimation& UIRewardContext::animation() const
{
    return *Get<RewardsAnimation>();
}

void UIRewardContext::OnDeactivate()
{
    // The animation was started over these cards, so it lets go before the viewer is cleared.
    animation().Release();
    m_rewardPanel->Release();
}

void UIRewardContext::LinkLevelUpReward(int level, const DropReward& drop, const InventoryItems& items, bool isFuelRestored)
{
    // The same call as in the panel's method, so the garage button leads to the first of the cars
    // shown as cards.
    const std::vector<int> cars = CarServiceManager::GetAvailableCarIds(level, true);
    Present(ResourcesUtils::LoadSprite("Art/Levels/" + std::to_string(level)), LocDB::Get("#ui_reward_for_level"),
            LocDB::Get("#ui_level_up_description"), cars.empty() ? -1 : cars.front());
    m_levelText->SetText(std::to_string(level));
    m_fuelRestoredMessage->SetActive(isFuelRestored);
    if (isFuelRestored)
        FuelScreens::PlayFuelIncrementEffect(*m_fuelRestoredMessage);
    m_rewardPanel->LinkLevelUpReward(level, drop, items);
    // Comes after the panel is linked, because only then does the viewer hold the cards to
    // animate.
    animation().AnimateLevelUp(cards(), SoundFxType::LevelUP);
}

void UIRewardContext::LinkRankUpReward(const std::string& rankName, const DropReward& drop, const InventoryItems& items)
{
    Present(LoadResource<Sprite>("Art/Items/cup"), LocDB::Get("#ui_reward_for_rank"), LocDB::Get("#ui_rank_up_description"));
    m_rankText->SetText(rankName);
    m_rewardPanel->LinkRankUpReward(drop, items);
    animation().AnimateLevelUp(cards(), SoundFxType::LevelUP);
}

void UIRewardContext::LinkChapterReward(const ChapterRewardMeta& reward, const PlayerCarMetaVask* car)
{
    // The last three digits count chapters from 0: an id of 2004 gives number 5. The usual
    // subtitle is given the following number, here 6, but that of a last chapter is given 5
    // itself.
    const int campaign = CampaignsIds::ChapterIdToCampaignIdFast(reward.chapterId), number = reward.chapterId % 1000 + 1;
    // The first test that fits wins. Null stands for an ordinary campaign and decides both the
    // title and the subtitle below.
    const char* special = CampaignsIds::IsValidXId(campaign)         ? "#ui_x_chapter_reward_description"
                          : CampaignsIds::IsValidMonoId(campaign)    ? "#ui_mono_chapter_reward_description"
                          : CampaignsIds::IsRandomCampaign(campaign) ? "#ui_random_chapter_reward_description" : nullptr;
    // Rests on the campaign in RaceContextData, not on the one worked out above, and matters only
    // where special is null.
    const bool isLast = reward.chapterId >= ChapterManager::GetLastChapterId(RaceContextData::lastCampaignId);
    const std::string subtitle = special  ? LocDB::Get(special)
                                 : isLast ? FormatText(LocDB::Get("#ui_last_chapter_reward"), number)
                                          : FormatText(LocDB::Get("#ui_chapter_reward_description"), number + 1);
    Present(LoadResource<Sprite>("Art/Items/cup"), LocDB::Get(special ? "#ui_level_up_caption" : "#ui_reward_for_chapter"), subtitle,
            car ? car->id() : -1);
    m_rewardPanel->LinkChapterReward(reward, car);
    animation().AnimateChapterReward(reward.chapterId, cards(), SoundFxType::LevelUP);
}

void UIRewardContext::LinkGameStoryReward(const GameStoryReward& reward, int characterId)
{
    // If no character has this id, badge and subtitle stay empty, but the gift is still shown.
    const auto* character = BaseModel::GetById<MonologueCharacterMetaVask>(characterId);
    Present(character ? ResourcesUtils::GetCharacterSprite(character->avatar) : nullptr, "",
            character ? FormatText(LocDB::Get("#reward_gift_from"), LocDB::Get(character->name)) : "");
    m_rewardPanel->LinkGameStoryReward(reward);
    animation().AnimateGameStoryReward();
}

void UIRewardContext::OkButton()
{
    // Taken out before anything else happens, so a second press finds nothing to call, and a
    // callback set for the next reward is not wiped.
    const auto onGained = std::exchange(RewardGainedEvent, {});        // it may show the next reward in this window
    // Hidden before the callback runs; the other way round, this would take down a window that the
    // callback has just opened.
    owner->Hide(*this);
    if (onGained)
        onGained();
}

void UIRewardContext::ToGarageButton()
{
    // Copied first, because the callback run by OkButton may present another reward, and Present
    // overwrites m_carId.
    const int carId = m_carId;
    OkButton();
    WorldMapRootState::OpenGarageCarViewSubState(carId);               // which takes all screens down
}

void UIRewardContext::OnSkipAnimations()
{
    animation().Skip();
}

// For the rest of the game

static UIRewardContext& PushRewardWindow(ContextOwner& screens, RewardScreens::Action onGained)
{
    UIRewardContext& window = screens.Push<UIRewardContext>();
    // Assigned even when it is empty, so that no callback from an earlier showing can remain.
    window.RewardGainedEvent = std::move(onGained);
    return window;
}

bool RewardScreens::GrantAndShowLevelUp(ContextOwner& screens, int level, bool offersGarage, Action onGained)
{
    // Has to be asked before the grant; afterwards the tank is full and the note about fuel would
    // not appear.
    const bool isFuelRestored = !Service<FuelService>().isFuelFull();  // the reward fills the tank
    InventoryItems items;
    const DropReward* drop = RewardManager::GrantLevelReward(level, &items);
    // A level without a reward opens no window, and onGained is not called, so on false the caller
    // must carry on by itself.
    if (!drop)
        return false;
    UIRewardContext& window = PushRewardWindow(screens, std::move(onGained));
    window.LinkLevelUpReward(level, *drop, items, isFuelRestored);
    // Only after linking, since Present shows the button again whenever there is a car.
    if (!offersGarage)
        window.HideGarageButton();
    return true;
}

void RewardScreens::ShowRankUp(ContextOwner& screens, const std::string& rankName, const DropReward& drop, const InventoryItems& items,
                               Action onGained)
{
    PushRewardWindow(screens, std::move(onGained)).LinkRankUpReward(rankName, drop, items);
}

void RewardScreens::ShowChapter(ContextOwner& screens, const ChapterRewardMeta& reward, Action onGained)
{
    // Without a car there is neither a car card nor a garage button.
    PushRewardWindow(screens, std::move(onGained)).LinkChapterReward(reward, nullptr);
}

void RewardScreens::ShowStory(ContextOwner& screens, const GameStoryReward& reward, int characterId, Action onGained)
{
    PushRewardWindow(screens, std::move(onGained)).LinkGameStoryReward(reward, characterId);
}

SCREEN_SAMPLE(UIRewardContext, Level)
{
    // Takes some fuel away first, so that the level has a tank to fill and the window a note to
    // show.
    Service<FuelService>().ChangeFuel(-3);
    RewardScreens::GrantAndShowLevelUp(sample.Screens(), BaseModel::GetById<PlayerCarMetaVask>(3)->level);
    sample.settleSeconds = 3.2f;
}

SCREEN_SAMPLE(UIRewardContext, Rank)
{
    RewardScreens::ShowRankUp(sample.Screens(), "III", DropReward::Create(4000, 0, 0, {}), {InventoryUtils::Create("container_11", 1)});
    sample.settleSeconds = 3.2f;
}

SCREEN_SAMPLE(UIRewardContext, Chapter)
{
    RewardScreens::ShowChapter(sample.Screens(), *RewardManager::GetChapterReward(CampaignsIds::STORY));
    sample.settleSeconds = 3.2f;
}

SCREEN_SAMPLE(UIRewardContext, Gift)
{
    RewardScreens::ShowStory(sample.Screens(), {.hard = 5, .experience = 40}, 5);
    sample.settleSeconds = 3.2f;
}

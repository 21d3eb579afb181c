/*
 * Shows how far the story has come on a picture of the world and opens the other parts of the game
 * from there. UpdateMapContents is the common refresh: activation and a completed chapter both run
 * it, and it passes the work on to the map, the free ride button, the story counter and the story
 * card. The map rebuilds its route when the current chapter changes, while LateUpdate keeps the
 * picture fitted to the window. Places are stored as anchors, in shares of the picture, so they
 * stay right when it is resized.
 */
#include "campaign/screens/UIMapContext.h"
#include "account/screens/ProfileNotice.h"
#include "campaign/CampaignEvents.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"

DESCRIBE(UIMapCountryPoint, FIELD(pointType), FIELD(isNamedOnRight));
TEMPLATE_COMPONENT(UIMapCountryPoint);
DESCRIBE(UIStoryCampaignMapProgress, BASE(Component));
TEMPLATE_COMPONENT(UIStoryCampaignMapProgress);
DESCRIBE(CampaignStageCounter, BASE(Component));
TEMPLATE_COMPONENT(CampaignStageCounter);
HANDLERS(UIMapContext, HANDLER(OnCampaignButton), HANDLER(OnFreeRaceButton), HANDLER(OnFreeRideButton), HANDLER(OnGarageButton),
         HANDLER(OnInventoryButton), HANDLER(OnContainerButton));

// Both callers test the result for null: the map then hides its marker, and the story card keeps
// what it showed before.
static const RaceChainMetaVask* CurrentStoryChapter()
{
    return ChapterManager::Story().FindChapter(ChapterManager::GetLastUnlockedChapterId(CampaignsIds::STORY));
}

// The world

static SceneObject& PinToMap(SceneObject& widget, Vector2 place)
{
    // Both anchors meet in one point, so the widget follows the picture when that is scaled. With
    // the offset at zero, anchorMin is the whole position, and LateUpdate reads it back for the
    // marker and the stops.
    RectOf(widget).SetAnchors(place, place);
    RectOf(widget).SetAnchoredPosition({});
    return widget;
}

static Vector2 PlaceOf(UIMapCountryPoint& point)           // shares of the picture
{
    return RectOf(point).anchorMin();
}

static void NameOnRight(SceneObject& stop)
{
    // The label must be the stop's first child. Negating its offset mirrors it, -12 becoming 12,
    // and the pivot on its left edge lets a long name grow away from the stop.
    RectTransform& label = RectOf(*stop.children().front());
    label.SetAnchors({1, 0.5f}, {1, 0.5f});
    label.SetPivot({0, 0.5f});
    label.SetAnchoredPosition(-label.anchoredPosition());
}

// Dots on an arc that bends to the left of the way, like a flight's. It takes the short way round the world, if need be over
// the picture's edge.
static void DrawFlight(SceneObject& route, Vector2 from, Vector2 to, bool isFlown)
{
    constexpr float gap = 0.0075f, bend = 0.16f;       // shares of the picture's width, and of the way
    // From 0.9 to 0.1 the difference is -0.8, which rounds to -1, so the target becomes 1.1 and
    // the way is 0.2 instead of 0.8.
    to.x -= std::round(to.x - from.x);
    // Heights are scaled by 9/16 first, so that the length and the right angle are true on the
    // picture. Dividing by the shape turns the sideways push back into shares.
    const Vector2 shape{1, 9.0f / 16}, way = (to - from) * shape, aside = Vector2(-way.y, way.x) * bend / shape;
    // A way of 0.2 gives 26, and the loop sets 25 dots, leaving both ends free. Two points in the
    // same place give 0 and no dots.
    const int count = int(glm::length(way) / gap);
    for (int i = 1; i < count; ++i)
    {
        const float t = float(i) / float(count);
        // The factor 4t(1 - t) is 0 at both ends and 1 halfway, where the arc stands off by 0.16
        // of the way.
        const Vector2 place = from + (to - from) * t + aside * (4 * t * (1 - t));
        // Taking off the floor brings a dot beyond the edge back on the other side: 1.05 becomes
        // 0.05.
        PinToMap(NewWidget(isFlown ? "flownDot" : "routeDot", route), {place.x - std::floor(place.x), place.y});
    }
}

// Hidden points are searched too. None is the default type of a point, so it has to match nothing,
// or a chapter without a country would land on the first unset point.
UIMapCountryPoint* UIStoryCampaignMapProgress::PointOf(CountryPointType country) const
{
    for (UIMapCountryPoint* point : object().GetAllInChildren<UIMapCountryPoint>(true))
        if (point->pointType == country && country != CountryPointType::None)
            return point;
    return nullptr;
}

void UIStoryCampaignMapProgress::UpdateState()
{
    const RaceChainMetaVask* chapter = CurrentStoryChapter();
    m_playerPoint->SetActive(chapter != nullptr);
    if (!chapter)
        return;
    UIMapCountryPoint* point = PointOf(chapter->mapCountryPoint);
    // A chapter without a point on the map puts the marker where the layout had it, which Awake
    // has kept.
    PinToMap(*m_playerPoint, point ? PlaceOf(*point) : m_defaultPlace);
    UIUtils::SetTextLocTag(*m_captionText, chapter->name);
    UIUtils::SetChapterName(*m_chapterNumber, CampaignsIds::ChapterIdToOrderInCampaign(chapter->id()));
    m_boss->SetAvatar(chapter->bossId);
    // The route is made of many small widgets, so it is rebuilt only when the chapter differs from
    // the one shown last.
    if (std::exchange(m_shownChapter, chapter) != chapter)
        ShowRoute(*chapter);
    // Places the picture and hides the covered stops at once, instead of leaving them wrong until
    // the next late update.
    LateUpdate();
}

void UIStoryCampaignMapProgress::ShowRoute(const RaceChainMetaVask& current)
{
    // The loop ends when the list is empty, so it depends on DestroyNow taking the child out
    // immediately.
    while (!m_route->children().empty())
        DestroyNow(*m_route->children().back());
    UIMapCountryPoint* before = nullptr;
    m_stops.clear();
    for (const RaceChainMetaVask* chapter : ChapterManager::Story().GetChaptersChain())
    {
        UIMapCountryPoint* point = PointOf(chapter->mapCountryPoint);
        // A chapter without a point is passed over, and the next flight starts from the last point
        // that was found.
        if (!point)
            continue;
        const bool isReached = ChapterManager::Story().IsChapterUnlocked(chapter->id());
        if (before)
            DrawFlight(*m_route, PlaceOf(*before), PlaceOf(*point), isReached);
        before = point;
        // The current chapter gets its flight but no stop, because the player's marker stands
        // there.
        if (chapter == &current)
            continue;
        m_stops.emplace_back(PinToMap(NewWidget(isReached ? "wonStop" : "routeStop", *m_route), PlaceOf(*point)));
        UIUtils::SetTextLocTag(*m_stops.back()->GetInChildren<Text>(true), chapter->name);
        if (point->isNamedOnRight)
            NameOnRight(*m_stops.back());
    }
    for (const Ref<SceneObject>& stop : m_stops)
        stop->SetSiblingIndex(INT_MAX);                // over all dots
}

void UIStoryCampaignMapProgress::LateUpdate()
{
    constexpr float zoom = 1.5f;
    const Vector2 picture{1920, 1080}, marker = RectOf(*m_playerPoint).anchorMin();
    const Vector2 markerInWindow{0.7f, marker.x < 0.8f ? 0.5f : 0.62f};    // at the eastern edge it stands above the event's card
    const Vector2 window = RectOf(*object().parent()).size();
    // A window of 1920 x 1080 gets a picture of 2880 x 1620; one of 3840 x 1080 needs the factor 2
    // and gets 3840 x 2160.
    const Vector2 size = picture * std::max({zoom, window.x / picture.x, window.y / picture.y});
    const Vector2 corner = markerInWindow * window - marker * size;
    RectTransform& world = RectOf(*this);
    // Keeps the picture's edges from showing inside the window. With 1920 units of window and 2880
    // of picture, x stays between -960 and 0: a marker at 0.9 asks for 1344 - 2592 = -1248, gets
    // -960 and so stands at 1632.
    const Vector2 position = glm::min(glm::max(corner, window - size), Vector2());
    // Shifts of less than half a unit are dropped, so that a still map does not set its layout
    // again.
    if (world.size() != size || Distance(world.anchoredPosition(), position) >= 0.5f)
    {
        world.SetSize(size);
        world.SetAnchoredPosition(position);
    }
    constexpr float cards = 360;                       // units from the lower edge: a name would peep out from behind them
    // The sum is the stop's height above the window's lower edge: at 0.3 of 1620 with the picture
    // at -270 it is 216, so the stop is hidden.
    for (const Ref<SceneObject>& stop : m_stops)
        stop->SetActive(RectOf(*stop).anchorMin().y * size.y + position.y > cards);
}

void CampaignStageCounter::UpdateCounter(int campaignId)
{
    const CampaignModel* campaign = CampaignsManager::IsEnabled(campaignId) ? ChapterManager::GetCampaign(campaignId) : nullptr;
    const auto isNew = [](const StageMetaVask* stage) { return StagesAvailability::IsNew(*stage); };
    // New stages come before a waiting reward: with two new ones and a reward the badge shows 2. A
    // disabled campaign counts as none, which hides the badge.
    const ptrdiff_t count = campaign ? std::ranges::count_if(campaign->GetLastUnlockedStages(), isNew) : 0;
    m_campaignNewStageCounterValue->SetText(count > 0 ? std::to_string(count) : "!");
    object().SetActive(count > 0 || (campaign && campaign->IsLastCompletedChapterRewardNotClaimed()));
}

// The screen

void UIMapContext::OnActivate()
{
    m_freeRaces->SetActive(!FreeRaceManager::GetFreeRaceInfos().empty());
    UpdateMapContents();
    m_chapterCompleted = GlobalEventSystem<ChapterCompletedEvent>::Subscribe([this](auto&) { UpdateMapContents(); });
    States::State<WorldMapState>()->ForceReloadIfNeeded();
}

void UIMapContext::UpdateMapContents()
{
    m_storyCampaignMapProgress->UpdateState();
    m_freeRide->UpdateState();
    m_storyCounter->UpdateCounter(CampaignsIds::STORY);
    const RaceChainMetaVask* chapter = CurrentStoryChapter();
    if (!chapter)
        return;
    const auto [completed, total] = ChapterManager::Story().GetChapterProgress(chapter->id());
    // The note speaks of the stage after the completed ones: 3 of 8 done gives the numbers 4 and
    // 8.
    m_storyNote->SetText(FormatText(LocDB::Get(completed < total ? "#map_story_next" : "#map_story_won"), LocDB::Get(chapter->name),
                                    completed + 1, total));
    m_storyPicture->sprite = chapter->mapFoneName.empty() ? nullptr : ResourcesUtils::GetChapterFoneBanner(chapter->mapFoneName);
}

bool UIMapContext::TryGoBack()
{
    // When another state is current, this declines and asks nothing.
    if (!States::IsCurrent<WorldMapState>())
        return false;
    Service<ProfileNotice>().AskToQuit();
    return true;
}

void UIMapContext::OnCampaignButton()
{
    CampaignsManager::ContinueCampaign(*owner, CampaignsIds::STORY);
}

void UIMapContext::OnFreeRaceButton()
{
    MapScreens::ShowFreeRaces(*owner);
}

void UIMapContext::OnFreeRideButton()
{
    WorldMapRootState::OpenFreeRide();
}

void UIMapContext::OnGarageButton()
{
    WorldMapRootState::OpenGarage();
}

void UIMapContext::OnInventoryButton()
{
    ItemScreens::ShowInventory(*owner);
}

void UIMapContext::OnContainerButton()
{
    ItemScreens::ShowContainers(*owner);
}

SCREEN_SAMPLE(UIMapBackground, UnderTheMap) {}
SCREEN_SAMPLE(UIMapContext, New) {}                    // the game starts on it

// The chapters are won when the screen is already there, so it is refreshed by hand.
SCREEN_SAMPLE(UIMapContext, SecondChapter)
{
    WinSampleChapters(1, 3);
    sample.Screens().Get<UIMapContext>()->UpdateMapContents();
}

SCREEN_SAMPLE(UIMapContext, LastChapter)               // all other stops keep clear of its marker
{
    WinSampleChapters(6, 5);
    sample.Screens().Get<UIMapContext>()->UpdateMapContents();
}

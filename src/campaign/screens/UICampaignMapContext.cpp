/*
 * Shows a campaign as pages to scroll through, and keeps the chosen page, the built chapters and
 * the scroll position in step. Link renews the row and shows a chapter by way of
 * OnChangedCurrentPage, which also runs when the scroll view reports another page. They share
 * m_page, an index among the children of the content; the chapters come first there, so below
 * their number it fits m_chapters too. The scrolling itself is left to LateUpdate. The samples at
 * the end open the map at different points of the story.
 */
#include "campaign/screens/UICampaignMapContext.h"
#include "campaign/CampaignEvents.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/UIChapter.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "core/Service.h"
#include "engine/ui/layout/LayoutFile.h"
#include "services/Statistics.h"

HANDLERS(UIChapterBasedMapContext, HANDLER(TurnPage), HANDLER(OnClickToGarage));

void UIChapterBasedMapContext::OnActivate()
{
    m_subscriptions += m_scrollSnap->pageChanged.Subscribe([this](int index) { OnChangedCurrentPage(index); });
    m_subscriptions += GlobalEventSystem<ChapterCompletedEvent>::Subscribe([this](auto&)
    {
        Link(ChapterManager::GetLastUnlockedChapterId(m_campaignId));
    });
}

void UIChapterBasedMapContext::Link(int chapterId)
{
    m_chapterId = chapterId;
    m_waitsForLink = false;
    // An id that belongs to no campaign leaves the present one in place.
    if (const int campaignId = CampaignsIds::ChapterIdToCampaignId(chapterId); campaignId != CampaignsIds::INVALID)
        m_campaignId = campaignId;
    InitChapters();
    ShowChapter(chapterId);
}

void UIChapterBasedMapContext::InitChapters()
{
    const CampaignModel* campaign = ChapterManager::GetCampaign(m_campaignId);
    const size_t count = campaign ? campaign->GetChaptersChain().size() : 0;
    // Pages are reused where they can be. Surplus ones must go at once, since the children are
    // counted below.
    for (; m_chapters.size() > count; m_chapters.pop_back())
        DestroyNow(m_chapters.back()->object());
    while (m_chapters.size() < count)
    {
        SceneObject& page = NewWidget("chapterPage", *m_pages);
        // Puts the new page behind the other chapters but ahead of the layout's own pages.
        page.SetSiblingIndex(int(m_chapters.size()));
        m_chapters.emplace_back(page.Get<UIChapter>());
    }
    // Prepare marks a reused page as unbuilt too, so its content is made anew. Without a campaign
    // the count is 0 and the null is not touched.
    for (size_t i = 0; i < count; ++i)
        m_chapters[i]->Prepare(*campaign->GetChaptersChain()[i]);

    // By anchors, so that each page stays as large as the window.
    const float pageCount = float(m_pages->children().size());
    // With 6 chapters and 1 page of the layout the content is 7 windows wide, and page 2 spans 2/7
    // to 3/7 of it.
    RectOf(*m_pages).SetAnchors({0, 0}, {pageCount, 1});
    for (SceneObject* page : m_pages->children())
        RectOf(*page).SetAnchors({float(page->SiblingIndex()) / pageCount, 0}, {float(page->SiblingIndex() + 1) / pageCount, 1});
}

int UIChapterBasedMapContext::GetChapterIndex(int chapterId) const
{
    const auto found = std::ranges::find_if(m_chapters, [&](const Ref<UIChapter>& page) { return page->chapterId() == chapterId; });
    return found == m_chapters.end() ? -1 : int(found - m_chapters.begin());
}

void UIChapterBasedMapContext::ShowChapter(int chapterId)
{
    const int index = GetChapterIndex(chapterId);
    // A chapter without a page changes neither m_page nor the scroll position.
    m_mustScroll = index != -1;
    if (m_mustScroll)
        OnChangedCurrentPage(index);
    else
        InitChaptersByIndex(index);
    ChapterManager::OnShowChapter(m_campaignId, chapterId);
}

void UIChapterBasedMapContext::InitChaptersByIndex(int index)
{
    // Less than 2 apart: for index 3 these are pages 2, 3 and 4.
    for (int i = 0; const Ref<UIChapter>& page : m_chapters)
        std::abs(index - i++) < 2 ? page->Activate() : page->Deactivate();
    for (SceneObject* page : m_pages->children())      // the arrows stay on the page in sight
        page->Get<CanvasGroup>()->interactable = page->SiblingIndex() == m_page;
}

void UIChapterBasedMapContext::OnChangedCurrentPage(int index)
{
    // Set first, because InitChaptersByIndex compares the pages with it to choose the one that
    // takes input.
    m_page = index;
    InitChaptersByIndex(index);
    Focus::Set(m_pages->children().at(size_t(index)));
    // The layout's own pages lie past the chapters and have no chapter id to ask for.
    if (size_t(index) < m_chapters.size() && m_chapters[size_t(index)]->chapterId() == ChapterManager::GetLastUnlockedChapterId(m_campaignId))
        ChapterManager::OnShowChapter(m_campaignId, m_chapters[size_t(index)]->chapterId());       // also when he turns to it himself
}

void UIChapterBasedMapContext::LateUpdate()
{
    // Comes before the scrolling below, so that the page it chooses is reached in the same frame.
    if (std::exchange(m_waitsForLink, false))
        Link(ChapterManager::GetLastUnlockedChapterId(m_campaignId));
    const Vector2 viewSize = RectOf(*m_scrollSnap).size();
    const bool isResized = std::exchange(m_viewSize, viewSize) != viewSize;
    // The exchange stands first so that it is sure to run; behind isResized, a resize would skip
    // it and leave the flag for another frame. A resize counts because the pages grow with the
    // window.
    if (std::exchange(m_mustScroll, false) || isResized)
        m_scrollSnap->SetPage(m_page, 0);
}

void UIChapterBasedMapContext::OnClickToGarage()
{
    WorldMapRootState::OpenGarage();
}

UICampaignMapContext::UICampaignMapContext() : UIChapterBasedMapContext(CampaignsIds::STORY)
{
}

bool UICampaignMapContext::TryGoBack()
{
    if (!States::IsCurrent<StoryState>())
        return false;
    WorldMapRootState::TryOpenWorldMap();
    return true;
}

SCREEN_SAMPLE(UICampaignMapContext, New)
{
    WorldMapRootState::OpenStory();
}

SCREEN_SAMPLE(UICampaignMapContext, AtABoss)
{
    WinSampleStages(5);
    WorldMapRootState::OpenStory();
}

SCREEN_SAMPLE(UICampaignMapContext, SecondChapter)
{
    WinSampleChapters(1, 3);
    WorldMapRootState::OpenStory();
}

SCREEN_SAMPLE_TASK(UICampaignMapContext, SpecialRaces)
{
    WinSampleChapters(2);
    Statistics::stageSaves().AddOneTry(Service<TimedSpecialRaces>().GetStages(5002)->random.front()->id());    // and lost it
    WorldMapRootState::OpenStory();
    // The page gets its name in UIChapter::Prepare, once the map is linked, so the search by that
    // name has to wait.
    co_await Seconds(0.1);
    Focus::Set(sample.Screens().Get<UICampaignMapContext>()->object().FindInChildren("Chapter:5002")->FindInChildren("special"));
}

SCREEN_SAMPLE(UICampaignMapContext, Locked)
{
    CampaignsManager::OpenCampaignRaceChain(sample.Screens(), 500201, CampaignsIds::STORY, false);
}

SCREEN_SAMPLE_TASK(UICampaignMapContext, AfterTheStory)
{
    CampaignsManager::OpenCampaignRaceChain(sample.Screens(), 500601, CampaignsIds::STORY, false);
    // Gives the map time to link and scroll to its chapter before it is turned to the page after
    // it.
    co_await Seconds(0.1);
    sample.Screens().Get<UICampaignMapContext>()->object().GetInChildren<ScrollView>()->TurnPage(1);
}

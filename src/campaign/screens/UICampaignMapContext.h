#pragma once
// A campaign as a row of pages, one for each chapter. Only the page in sight and its neighbours are built.
#include "engine/ui/controls/ScrollView.h"
#include "flow/ContextOwner.h"

class UIChapter;

class UIChapterBasedMapContext : public BaseContext
{
public:
    void Link(int chapterId);                          // builds its campaign anew, and shows that chapter
    void AwaitLink() { m_waitsForLink = true; }        // unless it comes in this frame, the last open chapter is shown
    void ShowChapter(int chapterId);
    int GetChapterIndex(int chapterId) const;          // -1: it has no page
    void TurnPage(int step) { m_scrollSnap->TurnPage(step); }
    void OnClickToGarage();

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

    // Spare
    void UpdateState() { if (object().activeInHierarchy()) Link(m_chapterId); }

protected:
    explicit UIChapterBasedMapContext(int campaignId) : m_campaignId(campaignId) {}
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }
    void LateUpdate() override;

private:
    void InitChapters();
    void InitChaptersByIndex(int index);
    void OnChangedCurrentPage(int index);

    Ref<ScrollView> m_scrollSnap{this, "chapters"};
    Ref<SceneObject> m_pages{this, "content"};         // those of the layout follow the chapters
    std::vector<Ref<UIChapter>> m_chapters;
    int m_campaignId, m_chapterId = -1;
    bool m_waitsForLink = false;
    int m_page = 0;
    bool m_mustScroll = false;                         // to that page, once the pages are laid out
    Vector2 m_viewSize;                                // as last scrolled
    Subscriptions m_subscriptions;
};

// The story's chapters. Its layout adds the page that says that more will come.
class UICampaignMapContext : public UIChapterBasedMapContext
{
public:
    UICampaignMapContext();
    bool TryGoBack() override;
};

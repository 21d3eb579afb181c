#pragma once
// A list, a row of cards or a grid, filled from any range:
//
//     m_list->Fill<ListRow>(offers, [](ListRow& row, const Offer& offer) { row.Set(offer.name); });
//
// The first child of its "content" is the pattern of the rows. Fill it again whenever something has changed: rows stay
// where they are, and so do the focus and the scroll position. So write everything that a row shows, each time.
#include "flow/kit/Frames.h"
#include "foundation/ObjectExtensions.h"

class ItemList : public Component
{
public:
    std::string onPick;                                // a handler that takes the index of the row that was pressed
    std::string onFocus;                               // the same for the row that the focus has come to

    // Row is a component of the pattern, or a class of your own that binds the pattern's widgets.
    template<class Row, class Range, class Show>
    void Fill(Range&& items, Show show)
    {
        int index = 0;
        for (auto&& item : items)
            show(GetOrAddComponent<Row>(ShowRow(index++)), item);
        HideRowsFrom(index);
        if (index == 0)
            m_status->ShowEmpty();
    }

    void ShowLoading();                                // both in place of the rows, until the next Fill
    void ShowOffline();

    int count() const { return m_count; }
    SceneObject& row(int index) const { return *m_rows.at(size_t(index)); }
    int focusedIndex() const;                          // -1 while the focus is elsewhere
    void FocusRow(int index);                          // or the nearest that there is

    void Awake() override;
    void Update() override;

private:
    SceneObject& Pattern() const { return *m_content->children().at(0); }
    SceneObject& ShowRow(int index);
    void HideRowsFrom(int count);
    void Tell(const std::string& handler, int index);

    Ref<SceneObject> m_content{this, "content"};
    Ref<StatusPanel> m_status{this, "status"};
    std::vector<Ref<SceneObject>> m_rows;              // the first m_count are shown
    int m_count = 0;
    int m_toldFocus = -1;
};

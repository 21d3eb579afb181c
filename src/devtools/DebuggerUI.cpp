/*
 * Turns the tree of debug entries into widgets. Refresh compares two state numbers with those it
 * drew last and, when they differ, replaces the whole page. FillWithEntries finds the style and
 * the BindEntry overload for an entry by its exact type, and a group's binding calls it again for
 * the children. Values don't need a rebuild: a handler on each widget reads them again at the
 * entry's own rate, and input goes back through the entry's SetValue or action.
 */
#include "devtools/Debugger.h"
#include "devtools/DevScreens.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/Utf8.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include <typeindex>

namespace
{
// Keeps the widgets of one entry in step with it.
class UIHandlerDebugEntry : public Component
{
public:
    // A share in the entry, so the references that the bindings capture stay valid while this
    // handler lives, even if the entry is taken off its page. It must be set before bind, which
    // dereferences it.
    Debugging::Entry entry;

    template<class T> T& Widget(std::string_view name) const { return *object().Find(name)->Get<T>(); }

    void ShowEvery(float seconds, std::function<void()> show)          // 0: only now
    {
        m_refreshRate = seconds;
        m_show = std::move(show);
        // Shown at once, or the widget would stay blank until the first interval is over, and for
        // good at a rate of 0.
        m_show();
    }

    void Show() const { m_show(); }

private:
    void OnEnable() override { m_timer = 0; }

    void Update() override
    {
        if (m_refreshRate <= 0)
            return;
        if (m_timer >= m_refreshRate)
        {
            m_show();
            // Subtracting keeps the overshoot. At a rate of 0.5 with frames of 0.2 the timer
            // reaches 0.6, the next Update shows the value and 0.1 is carried over. However long a
            // frame was, it brings one showing at most.
            m_timer -= m_refreshRate;
        }
        m_timer += Time::UnscaledDelta();
    }

    std::function<void()> m_show;
    float m_refreshRate = 0, m_timer = 0;              // seconds
};

// Declared ahead because a group's binding calls it, while its body needs the table that is made
// of those bindings.
void FillWithEntries(SceneObject& parent, const Debugging::IContainer& holder);

void BindEntry(UIHandlerDebugEntry& view, Debugging::Label&)
{
}

void BindEntry(UIHandlerDebugEntry& view, Debugging::Container& group)
{
    FillWithEntries(view.object(), group);
}

void BindEntry(UIHandlerDebugEntry& view, Debugging::Button& button)
{
    view.Get<Button>()->clicked.Add([&button]
    {
        if (button.action)
            button.action();
    });
}

void BindEntry(UIHandlerDebugEntry& view, Debugging::Value& value)
{
    // The lambda outlives this function, which is fine: view and value are reference parameters,
    // so what it captures is the objects behind them.
    view.ShowEvery(value.refreshRate, [&] { view.Widget<Text>("value").SetText(value.GetValue()); });
}

void BindEntry(UIHandlerDebugEntry& view, Debugging::LogValue& log)
{
    view.ShowEvery(log.refreshRate, [&]
    {
        const std::string text = log.GetValue();
        size_t from = text.size();
        // Steps back from the end and counts only bytes that begin a character, so the cut never
        // splits one. For "aé", three bytes in UTF-8, a capacity of 1 passes the last byte
        // uncounted, counts the one before it and stops at from = 1.
        for (size_t characters = 0; from > 0 && characters < log.capacity;)
            characters += !IsInsideCharacter(text[--from]);
        Text& label = view.Widget<Text>("scroll/content/value");
        const float heightBefore = label.PreferredSize().y;
        label.SetText(std::string_view(text).substr(from));
        // While the height stays the same the scroll position is left alone. Otherwise the layout
        // has to be brought up to date first, so that the position is set against the new height.
        if (label.PreferredSize().y == heightBefore)
            return;
        UpdateLayouts();
        view.Widget<ScrollView>("scroll").SetNormalizedPosition({0, 0});
    });
}

// Being no template, this overload wins over the one for Field<T> below, so a bool gets a toggle
// and not an input field.
void BindEntry(UIHandlerDebugEntry& view, Debugging::BoolField& field)
{
    Toggle& toggle = *view.Get<Toggle>();
    view.ShowEvery(field.refreshRate, [&] { toggle.SetOnQuietly(field.GetValue()); });
    toggle.changed.Add([&](bool isOn)
    {
        field.SetValue(isOn);
        // Reads the value back, as SetValue may have refused or limited it: without a setter the
        // toggle returns to where it was.
        view.Show();
    });
}

// While a number is typed it may be no number yet, so it counts from Enter on.
template<class T>
void BindEntry(UIHandlerDebugEntry& view, Debugging::Field<T>& field)
{
    InputField& input = view.Widget<InputField>("input");
    view.ShowEvery(field.refreshRate, [&]
    {
        // A periodic refresh must not overwrite what is being typed.
        if (!input.IsEditing())
            input.SetText(fmt::to_string(field.GetValue()));
    });
    input.submitted.Add([&](const std::string& text)
    {
        if constexpr (std::is_same_v<T, std::string>)
            field.SetValue(text);
        else if (const std::optional<T> number = ReadTypedNumber<T>(text))
            field.SetValue(*number);
        // Runs for unreadable text too, which changes nothing and gives way to the current value.
        // A number beyond max is limited by SetValue, and the field then shows what the getter
        // returns.
        input.SetText(fmt::to_string(field.GetValue()));
    });
}

void BindEntry(UIHandlerDebugEntry& view, Debugging::ProfilingSampler& sampler)
{
    // Has to be above 0, which would mean a single showing. Any real frame is longer than this, so
    // the check runs from the second Update on.
    constexpr float everyFrame = 1e-6f;
    view.ShowEvery(everyFrame, [&]
    {
        // Without a new measurement the text stays as it is, so the last result remains readable.
        if (!sampler.isSampled || !sampler.parent || !sampler.parent->isActive)
            return;
        view.Widget<Text>("value").SetText(fmt::format("{:.2f}ms", sampler.GetSampledMilliseconds()));
        sampler.Reset();
    });
}

struct EntryLook
{
    std::type_index type;
    const char* style;
    void (*bind)(UIHandlerDebugEntry& view);
};

template<class T>
EntryLook LookOf(const char* style)
{
    // The cast is unchecked and relies on FillWithEntries choosing the row by the entry's exact
    // type. The lambda captures nothing, as it must to become a plain function pointer.
    return {typeid(T), style, [](UIHandlerDebugEntry& view) { BindEntry(view, static_cast<T&>(*view.entry)); }};
}

const EntryLook entryLooks[] = {
    LookOf<Debugging::Label>("Debugging.Label"),
    LookOf<Debugging::Button>("Debugging.Button"),
    LookOf<Debugging::HBox>("Debugging.HBox"),
    LookOf<Debugging::VBox>("Debugging.VBox"),
    LookOf<Debugging::Value>("Debugging.Value"),
    LookOf<Debugging::LogValue>("Debugging.LogValue"),
    LookOf<Debugging::BoolField>("Debugging.BoolField"),
    LookOf<Debugging::IntField>("Debugging.IntField"),
    LookOf<Debugging::FloatField>("Debugging.FloatField"),
    LookOf<Debugging::StringField>("Debugging.StringField"),
    LookOf<Debugging::ProfilingSampler>("Debugging.ProfilingSampler"),
};

void FillWithEntries(SceneObject& parent, const Debugging::IContainer& holder)
{
    for (const Debugging::Entry& entry : holder.children)
    {
        const Debugging::DebugEntry& child = *entry;
        // Base classes don't count: a class derived from Value needs a row of its own, or it is
        // left out with a warning while the entries after it are still drawn.
        const EntryLook* look = std::ranges::find(entryLooks, std::type_index(typeid(child)), &EntryLook::type);
        if (look == std::end(entryLooks))
        {
            LogWarning(fmt::format("The debug menu has no look for this entry: {}", typeid(child).name()));
            continue;
        }
        UIHandlerDebugEntry& view = NewWidget(look->style, parent, child.displayName).Add<UIHandlerDebugEntry>();
        view.entry = entry;
        if (SceneObject* label = view.object().Find("label"))
            label->Get<Text>()->SetText(child.displayName);
        look->bind(view);
    }
}
}

void DebuggerUI::Refresh()
{
    const bool hasPages = !m_debugManager.collections().empty();
    if (hasPages && !m_root)
        CreateMenuButton();
    else if (!hasPages && m_root)
        DestroyNow(*m_root);

    const std::pair states(m_debugManager.GetCollectionsState(), m_debugManager.GetMainCollectionState());
    // The new states are stored even when there is no root, and the comparison uses the old ones.
    if (std::exchange(m_drawnStates, states) == states || !m_root)
        return;
    // The old page has to go first, since CreatePage puts the new one into the same m_page. When
    // no page is active, only the menu button remains.
    if (m_page)
        DestroyNow(*m_page);
    if (m_debugManager.mainCollection.isActive)
        CreatePage(m_debugManager.mainCollection);
    for (const auto& page : m_debugManager.collections())
        if (page->isActive)
            CreatePage(*page);
}

void DebuggerUI::CreateMenuButton()
{
    m_root = Instantiate(*FindLayout("DebugMenu"));
    KeepAcrossLoads(*m_root);
    m_root->GetInChildren<Button>()->clicked.Add([this] { m_debugManager.ToggleMenu(); });
}

void DebuggerUI::CreatePage(const Debugging::Collection& page)
{
    m_page = NewWidget("Debugging.Collection", *m_root, "debugPage");
    m_page->Find("header")->Get<Text>()->SetText(fmt::format("< {} >", page.displayName));
    if (page.isWide)
        RectOf(*m_page).SetSize(RectOf(*m_page).size() * Vector2(2, 1));
    FillWithEntries(*m_page->Find("entries/content"), page);
}

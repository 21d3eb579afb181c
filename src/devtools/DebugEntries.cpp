/*
 * Builds the tree of a debug menu and sums up its shape in hash numbers. An entry gets its path
 * from its parent when it is added, its state is the hash of that path, and containers fold in the
 * states of their children, so a different number means a changed menu.
 */
#include "devtools/DebugEntries.h"

namespace Debugging
{
constexpr uint32_t foldStart = 17, foldFactor = 23;

static uint32_t HashOf(const std::string& text)
{
    return uint32_t(std::hash<std::string>()(text));
}

// Entries

void DebugEntry::GenerateQueryPath()
{
    constexpr const char* blanks = " \t\r\n";
    std::string_view name = displayName;
    name.remove_prefix(std::min(name.find_first_not_of(blanks), name.size()));
    // Blanks at both ends are cut: " Speed " under "A" becomes "A -> Speed". Of a name of blanks
    // only nothing is left, as npos + 1 is 0.
    queryPath = fmt::format("{} -> {}", parent ? parent->pathOfChildren() : "", name.substr(0, name.find_last_not_of(blanks) + 1));
}

uint32_t DebugEntry::State() const
{
    return HashOf(queryPath);
}

void ProfilingSampler::Reset()
{
    m_elapsed = {};
    isSampled = false;
}

// Pages and groups

IContainer::~IContainer()
{
    // An entry that another container has taken over since keeps its new parent.
    for (const Entry& child : children)                // whoever made one may keep it for longer
        if (child->parent == this)
            child->parent = nullptr;
}

void IContainer::Add(Entry entry)
{
    // First the parent, since the path is built from it.
    entry->parent = this;
    entry->GenerateQueryPath();
    children.push_back(std::move(entry));
}

void IContainer::Add(const Entries& entries)
{
    for (const Entry& entry : entries)
        Add(entry);
}

uint32_t IContainer::Fold(const std::string& displayName) const
{
    // Multiplying before each addition makes the order of the children count; an active container
    // begins with 17 * 23 + 1 = 392.
    uint32_t state = (foldStart * foldFactor + isActive) * foldFactor + HashOf(displayName);
    for (const Entry& child : children)
        state = state * foldFactor + child->State();
    return state;
}

// The menu

Collection* DebugManager::GetCollection(std::string_view displayName, bool isWide, bool createIfNull)
{
    for (const auto& page : m_collections)
        if (page->displayName == displayName)
            return page.get();
    if (!createIfNull)
        return nullptr;
    Collection* page = m_collections.emplace_back(std::make_unique<Collection>(std::string(displayName), isWide)).get();
    mainCollection.Add(std::make_shared<Button>(page->displayName, [this, name = page->displayName]
    {
        if (Collection* wanted = GetCollection(name))  // the button stays on the screen for a frame longer than its page
            ChangePanelsActive(*wanted, true);
    }));
    return page;
}

void DebugManager::ChangePanelsActive(Collection& page, bool isActive)
{
    // All off first, so that at most this one page is active.
    mainCollection.isActive = false;
    for (const auto& other : m_collections)
        other->isActive = false;
    page.isActive = isActive;
}

uint32_t DebugManager::GetCollectionsState() const
{
    uint32_t state = foldStart;
    for (const auto& page : m_collections)
        state = state * foldFactor + page->State();
    return state;
}

uint32_t DebugManager::GetMainCollectionState() const
{
    return foldStart * foldFactor + mainCollection.State();
}
}

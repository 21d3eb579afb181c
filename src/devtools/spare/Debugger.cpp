/*
 * Keeps the tree of debug entries consistent when entries or whole pages leave it, and times
 * stretches of code with samplers. Containers hold their children and each child points back to
 * its parent, so the removals by a container clear that pointer too. Debugger hands a removal to
 * each page, and a page ignores what is not its direct child.
 */
#include "devtools/Debugger.h"

namespace Debugging
{
void DebugEntry::RemoveSelf()
{
    if (!parent)
        return;
    Entries& siblings = parent->children;
    if (const auto found = std::ranges::find(siblings, this, &Entry::get); found != siblings.end())
        siblings.erase(found);
}

void ProfilingSampler::Begin()
{
    Reset();
    m_begin = std::chrono::steady_clock::now();
}

void ProfilingSampler::End()
{
    m_elapsed = std::chrono::steady_clock::now() - m_begin;
    isSampled = true;
}

void IContainer::Remove(const Entry& entry)
{
    const auto found = std::ranges::find(children, entry);
    if (found == children.end())
        return;
    // Cleared before the erase, because the reference may point into children and would then name
    // a neighbour.
    entry->parent = nullptr;
    children.erase(found);
}

void IContainer::Remove(const Entries& entries)
{
    for (const Entry& entry : Entries(entries))        // they may be the children themselves
        Remove(entry);
}

void Collection::RemoveAt(int index)
{
    if (index < 0 || index >= int(children.size()))
        return;
    children[size_t(index)]->parent = nullptr;
    children.erase(children.begin() + index);
}

void DebugManager::RemoveCollection(const Collection* page)
{
    const auto found = std::ranges::find(m_collections, page, &std::unique_ptr<Collection>::get);
    if (found == m_collections.end())
        return;
    // The index in m_collections serves for mainCollection as well, so both lists must keep the
    // same order.
    mainCollection.RemoveAt(int(found - m_collections.begin()));
    m_collections.erase(found);
}
}

std::shared_ptr<Debugging::ProfilingSampler> Debugger::CreateSampler(std::string_view collectionName, std::string samplerName)
{
    const auto sampler = std::make_shared<Debugging::ProfilingSampler>(std::move(samplerName));
    Add(collectionName, sampler);
    return sampler;
}

void Debugger::Remove(const Debugging::Entries& entries)
{
    for (const auto& page : manager().collections())
        page->Remove(entries);
}

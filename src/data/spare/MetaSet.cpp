/*
 * Keeps metas in two trees that share the same objects. m_baseTree mirrors what was loaded,
 * containers included, and takes the edits; m_sharedTree is derived from it, with the contents of
 * the containers spread out by type and id. Loading fills a separate tree through AddLoaded and
 * hands it over with SetTree. After that, each edit changes the base tree and rebuilds the derived
 * one.
 */
#include "data/spare/MetaSet.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "foundation/TypeNames.h"
#include "foundation/spare/Console.h"

DESCRIBE(BaseMeta, STORED_AS("SharedConfigs.BaseMeta"), FIELD(id));
DESCRIBE(SharedMetaContainer, STORED_AS("SharedConfigs.SharedMetaContainer"), BASE(BaseMeta), FIELD(m_list));

static constexpr const char* setContext = "SharedConfigManager";

const std::type_info& SharedMetaContainer::getItemType() const
{
    const BaseMeta* first = m_list.empty() ? nullptr : m_list.front().get();
    // The first item speaks for the whole list, so a container is expected to hold a single type.
    // An empty one answers BaseMeta.
    return first ? typeid(*first) : typeid(BaseMeta);
}

bool MetaSet::AddLoaded(Tree& tree, std::shared_ptr<BaseMeta> meta, const std::string& urlRelative)
{
    Group& group = tree[typeid(*meta)];
    if (typeid(*meta) == typeid(SharedMetaContainer))
    {
        // Containers are numbered 1, 2, 3 in order of loading, so that they don't collide under
        // one id. Null entries go now, because later code dereferences the items unchecked.
        meta->id = int(group.size()) + 1;
        std::erase(static_cast<SharedMetaContainer&>(*meta).m_list, nullptr);
    }
    // The first meta with an id stays, and the later one is refused.
    if (group.contains(meta->id))
    {
        Console::LogError(fmt::format("Loading failed for: {}. Key {} already exists!", urlRelative, meta->id));
        return false;
    }
    group[meta->id] = meta;
    LogInfo("Config: " + urlRelative + " successfully loaded");
    return true;
}

void MetaSet::SetTree(Tree loaded)
{
    m_baseTree = std::move(loaded);
    RebuildTree();
}

void MetaSet::RebuildTree()
{
    m_sharedTree.clear();
    for (const auto& [type, group] : m_baseTree)
        for (const auto& [id, meta] : group)
        {
            if (type != typeid(SharedMetaContainer))
                RegisterMeta(meta);
            else
                for (const std::shared_ptr<BaseMeta>& item : static_cast<SharedMetaContainer&>(*meta).m_list)
                    RegisterMeta(item);
        }
    // A second pass, so that PostLoad runs when all metas are registered. It runs again for all of
    // them after each edit and must bear being repeated.
    for (BaseMeta* meta : GetAllInheritors<BaseMeta>())
    {
        // Caught for each meta singly, so one failure doesn't keep the rest from their PostLoad.
        try
        {
            meta->PostLoad();
        }
        catch (const std::exception&)
        {
            Console::LogError(fmt::format("'{}' PostLoad execution exception", ShortNameOf(typeid(*meta))), setContext);
        }
    }
}

void MetaSet::RegisterMeta(const std::shared_ptr<BaseMeta>& meta)
{
    // The index operators create an empty pointer for a new id, so null means the place is free.
    std::shared_ptr<BaseMeta>& place = m_sharedTree[typeid(*meta)][meta->id];
    if (!place)
        place = meta;
    else
        Console::LogError(fmt::format("RegisterMeta() failed! Duplicate entry: {} with id: {}", FullNameOf(typeid(*meta)),
                                      meta->id), setContext);
}

// Edits

std::vector<SharedMetaContainer*> MetaSet::Containers() const
{
    std::vector<SharedMetaContainer*> containers;
    if (const Group* group = m_baseTree.Find(typeid(SharedMetaContainer)))
        for (const auto& [id, meta] : *group)
            containers.push_back(static_cast<SharedMetaContainer*>(meta.get()));
    return containers;
}

void MetaSet::UpdateOrInsert(std::shared_ptr<BaseMeta> entity)
{
    const std::type_info& type = typeid(*entity);
    const std::vector<SharedMetaContainer*> containers = Containers();
    const auto home = std::ranges::find_if(containers, [&type](auto* container) { return container->getItemType() == type; });
    // A type with a group of its own stays there. Otherwise it joins the first container of its
    // type, and without one it gets a new group.
    if (m_baseTree.contains(type) || home == containers.end())
        m_baseTree[type][entity->id] = entity;
    else
    {
        // The id is enough, as the container holds one type. A replaced item moves to the end of
        // the list.
        std::erase_if((*home)->m_list, [&entity](const auto& item) { return item->id == entity->id; });
        (*home)->m_list.push_back(entity);
    }
    RebuildTree();
}

void MetaSet::Insert(std::shared_ptr<BaseMeta> newEntity, bool generateNewId)
{
    if (generateNewId)
        newEntity->id = generateMetaId();
    UpdateOrInsert(std::move(newEntity));
}

void MetaSet::Delete(const BaseMeta& entity)
{
    const std::type_info& type = typeid(entity);
    // The id is copied because erasing may free the entity itself while the rest of the list is
    // still being compared.
    const auto isIt = [&type, id = entity.id](const auto& item) { return item->id == id && typeid(*item) == type; };
    // The type's own group is tried first, then the containers up to the first hit. If nothing was
    // erased, nothing is rebuilt.
    if (Group* group = m_baseTree.Find(type); group && group->erase(entity.id))
        return RebuildTree();
    for (SharedMetaContainer* container : Containers())
        if (std::erase_if(container->m_list, isIt) > 0)
            return RebuildTree();
}

int MetaSet::generateMetaId()
{
    // Ids handed out earlier stay taken even if their meta was never inserted. With 1, 2 and 4 in
    // use the first call gives 3 and the next 5, whatever the types.
    std::set<int> taken = m_idBlackList;
    for (const BaseMeta* meta : GetAllInheritors<BaseMeta>())
        taken.insert(meta->id);
    int id = 1;
    while (taken.contains(id))
        ++id;
    m_idBlackList.insert(id);
    return id;
}

#pragma once
// The records of a set of shared configurations: SharedConfigManager.h.
#include "engine/OrderedMap.h"
#include <memory>
#include <set>
#include <typeindex>
#include <vector>

struct BaseMeta
{
    int id = 0;                            // unique within its class

    virtual ~BaseMeta() = default;
    virtual void PostLoad() {}             // after each load, and again after each edit of the set
};

// Lets one file carry many metas of one class.
struct SharedMetaContainer : BaseMeta
{
    std::vector<std::shared_ptr<BaseMeta>> m_list;

    const std::type_info& getItemType() const;         // of the first one

    template<class T>
    std::vector<T*> getItems() const                   // null for one of another class
    {
        std::vector<T*> items;
        for (const std::shared_ptr<BaseMeta>& item : m_list)
            items.push_back(dynamic_cast<T*>(item.get()));
        return items;
    }
};

// Metas by class and id, in the order in which they came. What stands in a container is found like any other.
// A pointer to one is good until it is replaced or deleted, or the set is loaded again.
class MetaSet
{
public:
    template<class T>
    T* Get() const                                     // the first; here and below, of exactly that class
    {
        const Group* group = m_sharedTree.Find(typeid(T));
        return group ? static_cast<T*>(group->begin()->second.get()) : nullptr;
    }

    template<class T>
    T* Get(int id) const
    {
        const Group* group = m_sharedTree.Find(typeid(T));
        const std::shared_ptr<BaseMeta>* meta = group ? group->Find(id) : nullptr;
        return meta ? static_cast<T*>(meta->get()) : nullptr;
    }

    template<class T>
    std::vector<T*> GetAll() const
    {
        std::vector<T*> all = GetAllInheritors<T>();
        std::erase_if(all, [](const T* meta) { return typeid(*meta) != typeid(T); });
        return all;
    }

    template<class T>
    std::vector<T*> GetAllInheritors() const           // of derived classes too
    {
        std::vector<T*> all;
        for (const auto& [type, group] : m_sharedTree)
            for (const auto& [id, meta] : group)
                if (T* fitting = dynamic_cast<T*>(meta.get()))
                    all.push_back(fitting);
        return all;
    }

    // Edits last until the next load; no file changes.
    void UpdateOrInsert(std::shared_ptr<BaseMeta> entity);
    void Insert(std::shared_ptr<BaseMeta> newEntity, bool generateNewId);
    void InsertWithFirstFreeId(std::shared_ptr<BaseMeta> entity) { Insert(std::move(entity), true); }
    void Delete(const BaseMeta& entity);
    int generateMetaId();                              // the smallest that no meta has, and that was never given out

protected:
    using Group = OrderedMap<int, std::shared_ptr<BaseMeta>>;
    using Tree = OrderedMap<std::type_index, Group>;

    // False, and logged, when its id is taken. Containers are numbered as they come.
    static bool AddLoaded(Tree& tree, std::shared_ptr<BaseMeta> meta, const std::string& urlRelative);
    void SetTree(Tree loaded);

private:
    void RebuildTree();
    void RegisterMeta(const std::shared_ptr<BaseMeta>& meta);
    std::vector<SharedMetaContainer*> Containers() const;

    Tree m_baseTree;                                   // as in the files
    Tree m_sharedTree;                                 // with containers unpacked
    std::set<int> m_idBlackList;
};

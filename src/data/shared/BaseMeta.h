#pragma once
// The records of a set of shared configurations: SharedConfigManager.h.
#include <memory>
#include <typeinfo>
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

#pragma once
// Things that are made and dropped often are kept and used again, the one that has rested longest first.
#include "engine/Log.h"
#include "engine/Object.h"
#include "foundation/TypeNames.h"
#include <deque>
#include <fmt/format.h>
#include <functional>

// Objects of one kind, as the cars of the traffic. They rest inactive below `root`.
template<class T>
class ItemPool
{
public:
    using Creator = std::function<T*()>;

    explicit ItemPool(Creator creator, SceneObject* root = nullptr) : m_creator(std::move(creator)), m_root(root) {}
    explicit ItemPool(const T& prefab, SceneObject* root = nullptr)        // copies of it
        : ItemPool([&prefab] { return &::Instantiate(prefab); }, root)
    {
    }

    T* Instantiate(Vector3 position = {}, Quaternion rotation = {})        // null when the creator could not make one
    {
        T* item = TakeResting();
        if (!item)
            item = m_creator();
        if (!item)
            return nullptr;
        item->object().SetParent(nullptr);
        item->transform().SetPose(position, rotation);
        item->object().SetActive(true);
        return item;
    }

    void Recycle(T& item)
    {
        item.object().SetActive(false);
        if (m_root)
            item.object().SetParent(m_root.get());
        m_pool.emplace_back(item);
    }

    void Preload(int amount)
    {
        while (count() < amount)
        {
            T* item = m_creator();
            if (!item)
                return;
            Recycle(*item);
        }
    }

    void Clear(bool destroyInstances)
    {
        while (T* item = TakeResting())
            if (destroyInstances)
                Destroy(item->object());
    }

    int count() const { return int(m_pool.size()); }

private:
    T* TakeResting()                             // one may have been destroyed while it rested
    {
        while (!m_pool.empty())
        {
            const Ref<T> item = m_pool.front();
            m_pool.pop_front();
            if (item)
                return item.get();
        }
        return nullptr;
    }

    Creator m_creator;
    Ref<SceneObject> m_root;
    std::deque<Ref<T>> m_pool;
};

struct GOPool
{
    // Grows a list of widgets to `allocateCount` by copying its first one, which is looked for below the root when the list
    // is empty. Those beyond the count stay in the list and are handed to `deactivate`.
    template<class T>
    static void Allocate(SceneObject& root, std::vector<Ref<T>>& list, int allocateCount, const std::function<void(T&)>& init = {},
                         const std::function<void(T&)>& deactivate = {})
    {
        const auto add = [&](T& item)
        {
            if (init)
                init(item);
            list.push_back(item);
        };
        if (list.empty())
        {
            T* first = root.GetInChildren<T>(true);
            if (!first)
                return LogError(fmt::format("[Pool] Not found {} Object in Root {}", FullNameOf(typeid(T)), root.name));
            add(*first);
        }
        while (int(list.size()) < allocateCount)
            add(Instantiate(*list.front(), list.front()->object().parent()));
        for (size_t i = size_t(std::max(allocateCount, 0)); deactivate && i < list.size(); ++i)
            deactivate(*list[i]);
    }
};

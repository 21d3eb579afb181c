#pragma once
// The rows of a list, copied from one that the layout has, and used again when the list changes.
//
//     m_rows.emplace(*m_rowTemplate);                      // in Awake or Preload: the template leaves the layout
//     m_rows->ReleaseAll();
//     m_rows->Get().object().SetParent(m_content.get(), false);
#include "engine/Object.h"

// A row is free while its object is inactive.
template<class T>
class TemplatePool
{
public:
    explicit TemplatePool(T& original) : m_template(original) { PutAway(original); }
    TemplatePool(const TemplatePool&) = delete;

    ~TemplatePool()                                    // what has no parent would outlive the screen
    {
        m_templatesPool.push_back(m_template);
        for (const Ref<T>& item : m_templatesPool)
            if (item && !item->object().parent())
                Destroy(item->object());
    }

    T& Get()                                           // active; the caller places it
    {
        std::erase_if(m_templatesPool, [](const Ref<T>& item) { return !item; });
        T* item = Find([](const T& other) { return !other.object().activeSelf(); });
        if (!item)
            item = m_templatesPool.emplace_back(Instantiate(*m_template)).get();
        item->object().SetActive(true);
        return *item;
    }

    void ReleaseAll()
    {
        for (const Ref<T>& item : m_templatesPool)
            if (item)
                item->object().SetActive(false);
    }

    template<class Match>
    T* Find(Match match) const                         // free or not
    {
        for (const Ref<T>& item : m_templatesPool)
            if (item && match(*item))
                return item.get();
        return nullptr;
    }

    void Release(T& item)                              // one from elsewhere stays as it is
    {
        if (Find([&](const T& other) { return &other == &item; }))
            item.object().SetActive(false);
    }

    void DisableAllAndMarkAsReusable()                 // they also leave their parents
    {
        for (const Ref<T>& item : m_templatesPool)
            if (item)
                PutAway(*item);
    }

    void Reserve(int count)
    {
        for (int i = 0; i < count; ++i)
            Get();
        DisableAllAndMarkAsReusable();
    }

private:
    static void PutAway(T& item)
    {
        item.object().SetActive(false);
        item.object().SetParent(nullptr, false);
    }

    Ref<T> m_template;
    std::vector<Ref<T>> m_templatesPool;               // in the order in which they were made
};

/*
 * Items stand in a vector in the order their keys first came, and a hash index leads from each key
 * to its position there. Lookups use the index; iteration and comparison use the vector, so equal
 * pairs in another order make unequal maps. Both containers must change together.
 */
#pragma once
// A map that keeps the order in which keys came. Whatever is written to a file comes from one of these.
#include "engine/Describe.h"
#include <unordered_map>

template<class K, class V>
class OrderedMap
{
public:
    using key_type = K;
    using mapped_type = V;
    using value_type = std::pair<K, V>;

    // The reference lasts until the next new key or erase, since either may move the items.
    V& operator[](const K& key)
    {
        // A known key keeps its position; size() is where a new item is about to land.
        const auto [place, isNew] = m_index.emplace(key, m_items.size());
        if (isNew)
            m_items.emplace_back(key, V{});
        return m_items[place->second].second;
    }

    V* Find(const K& key)
    {
        const auto place = m_index.find(key);
        return place == m_index.end() ? nullptr : &m_items[place->second].second;
    }
    const V* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool contains(const K& key) const { return m_index.contains(key); }

    bool erase(const K& key)   // costs the length of the map
    {
        const auto place = m_index.find(key);
        if (place == m_index.end())
            return false;
        const size_t index = place->second;
        m_items.erase(m_items.begin() + ptrdiff_t(index));
        m_index.erase(place);
        // Items behind the gap moved up by one: erasing position 1 of 4 turns 2 and 3 into 1 and
        // 2.
        for (auto& [other, position] : m_index)
            if (position > index)
                --position;
        return true;
    }

    void clear()
    {
        m_items.clear();
        m_index.clear();
    }

    size_t size() const { return m_items.size(); }
    bool empty() const { return m_items.empty(); }
    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }
    bool operator==(const OrderedMap& other) const { return m_items == other.m_items; }

private:
    std::vector<value_type> m_items;
    std::unordered_map<K, size_t> m_index;
};

template<class K, class V> struct ContainerType<OrderedMap<K, V>> { static constexpr const Type& type = mapType<OrderedMap<K, V>>; };

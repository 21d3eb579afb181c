/*
 * Edits vectors and maps, sorts lists that are nearly in order, and adds a few containers on top
 * of the standard ones. The ring queue finds its elements through a head index and a count, and
 * the pool keeps idle objects in such a queue, so the one recycled first is handed out first. The
 * typed lists hide their element type behind a base class and compare type ids before casting
 * back.
 */
#pragma once
// More of foundation/Lists.h, and containers of other kinds.
#include "foundation/Lists.h"
#include <memory>
#include <typeinfo>

template<class T>
void PushIfNewOrMoveToLast(std::vector<T>& list, const T& item)
{
    // [a, b, c] with b becomes [a, c, b]; the others keep their order.
    const auto found = std::find(list.begin(), list.end(), item);
    if (found == list.end())
        list.push_back(item);
    else
        std::rotate(found, found + 1, list.end());
}

template<class T>
T PopLast(std::vector<T>& list)
{
    return PopAt(list, int(list.size()) - 1);
}

template<class T>
std::vector<T> GetRange(const std::vector<T>& list, int index, int count)   // what there is of it
{
    // The start is clamped into the list and the count cut to what follows: 3 and 10 on five
    // elements give the last two.
    const auto begin = list.begin() + std::min(std::max(index, 0), int(list.size()));
    return {begin, begin + std::clamp(count, 0, int(list.end() - begin))};
}

template<class K, class V>
void IncreaseValue(std::map<K, V>& map, const K& key, V amount)
{
    map[key] += amount;
}

// Stable, and quick where little has moved since last time. The comparer gives below 0 when the first goes before the second.
template<class List, class Comparer>
void InsertionSort(List& list, Comparer comparer)
{
    for (size_t i = 1; i < list.size(); ++i)
    {
        auto item = std::move(list[i]);
        size_t place = i;
        // Only a strictly smaller item passes its neighbour, which keeps equal ones in order.
        for (; place > 0 && comparer(item, list[place - 1]) < 0; --place)
            list[place] = std::move(list[place - 1]);
        list[place] = std::move(item);
    }
}

// A ring buffer: pushes and pops at both ends in constant time, element 0 is the head.
template<class T>
class FastQueue
{
public:
    static constexpr int minCapacity = 4;

    explicit FastQueue(int capacity = minCapacity) : m_data(size_t(capacity)) {}

    int count() const { return m_count; }
    int capacity() const { return int(m_data.size()); }
    bool empty() const { return m_count == 0; }

    T& operator[](int index) { return m_data[Place(index)]; }
    const T& operator[](int index) const { return m_data[Place(index)]; }
    T& PeekHead() { return (*this)[0]; }
    T& PeekTail() { return (*this)[m_count - 1]; }

    void PushTail(T item)
    {
        GrowWhenFull();
        m_data[Place(m_count++)] = std::move(item);
    }

    void PushHead(T item)
    {
        GrowWhenFull();
        // The slot before the head, going round: 0 becomes 3 with 4 slots. Growing comes first
        // because it changes both capacity and head.
        m_head = int(Place(capacity() - 1));
        ++m_count;
        m_data[size_t(m_head)] = std::move(item);
    }

    // Needs an element. The slot gets an empty T back, so the queue doesn't hold on to what was
    // popped.
    T PopTail() { return std::exchange(m_data[Place(--m_count)], T{}); }

    T PopHead()
    {
        T item = std::exchange(m_data[size_t(m_head)], T{});
        m_head = int(Place(1));
        --m_count;
        return item;
    }

    void Clear()
    {
        m_data.assign(m_data.size(), T{});
        m_head = m_count = 0;
    }

private:
    // With 4 slots and the head at 3, element 1 lies in slot 0.
    size_t Place(int index) const { return size_t(m_head + index) % m_data.size(); }

    void GrowWhenFull()
    {
        if (m_count < capacity())
            return;
        // At least minCapacity, since doubling a capacity of 0 would never grow. The elements move
        // to slots 0 and up, as their old places wrapped at the old size.
        std::vector<T> larger(size_t(std::max(2 * capacity(), minCapacity)));
        for (int i = 0; i < m_count; ++i)
            larger[size_t(i)] = std::move((*this)[i]);
        m_data = std::move(larger);
        m_head = 0;
    }

    std::vector<T> m_data;
    int m_head = 0;
    int m_count = 0;
};

// Plain objects. They come back as they were left.
template<class T>
class ObjectPool
{
public:
    explicit ObjectPool(int amount = 0) { Preload(amount); }

    std::unique_ptr<T> Instantiate() { return m_pool.empty() ? std::make_unique<T>() : m_pool.PopHead(); }
    void Recycle(std::unique_ptr<T> item) { m_pool.PushTail(std::move(item)); }
    void Preload(int amount)
    {
        // Tops up to the amount: with 3 idle, 5 makes 2 more.
        while (m_pool.count() < amount)
            Recycle(std::make_unique<T>());
    }

private:
    FastQueue<std::unique_ptr<T>> m_pool;
};

// Lists of different types side by side; only the one that holds the type answers.
class IListToDictionary
{
public:
    virtual ~IListToDictionary() = default;
    virtual const std::type_info& valueType() const = 0;

    template<class V, class Predicate>
    const V* Get(Predicate predicate) const                    // the first that matches
    {
        if (const std::vector<V>* all = QueryAll<V>())
            for (const V& item : *all)
                if (predicate(item))
                    return &item;
        return nullptr;
    }

    template<class V>
    const std::vector<V>* QueryAll() const                     // null for another type
    {
        // Equal ids are what makes the cast from void valid.
        return valueType() == typeid(V) ? static_cast<const std::vector<V>*>(Values()) : nullptr;
    }

protected:
    virtual const void* Values() const = 0;
};

template<class T>
class ListToDictionary : public IListToDictionary
{
public:
    explicit ListToDictionary(const std::vector<T>& valuesList) : m_valuesList(valuesList) {}   // later changes show
    const std::type_info& valueType() const override { return typeid(T); }

private:
    const void* Values() const override { return &m_valuesList; }
    // Not a copy, so the list must outlive this object.
    const std::vector<T>& m_valuesList;
};

template<class K1, class K2, class V>
struct MultiKeyDictionary : std::map<K1, std::map<K2, V>>
{
    bool ContainsKey(const K1& key1, const K2& key2) const
    {
        // The [] operator would insert an inner map for a missing key.
        const auto inner = this->find(key1);
        return inner != this->end() && inner->second.contains(key2);
    }
};

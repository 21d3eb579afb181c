/*
 * Keeps a queue in one vector whose used part may run past the end and go on at the front. Place
 * turns an index counted from the head into a slot, and a push into a full ring first moves
 * everything to a larger vector. Peeks, pops and indexing check nothing, so the caller must make
 * sure that the element exists.
 */
#pragma once
#include <algorithm>
#include <vector>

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
        // One step back around the ring: with capacity 4, head 2 becomes (2 + 3) % 4 = 1, and head
        // 0 becomes 3.
        m_head = int(Place(capacity() - 1));
        ++m_count;
        m_data[size_t(m_head)] = std::move(item);
    }

    // Leaves an empty T in the slot, so the queue does not hold on to what the item owned.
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
    size_t Place(int index) const { return size_t(m_head + index) % m_data.size(); }

    void GrowWhenFull()
    {
        if (m_count < capacity())
            return;
        // A queue made with capacity 0 gets its first slots here.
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

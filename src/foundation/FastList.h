#pragma once
#include "foundation/Lists.h"
#include <algorithm>
#include <vector>

// A list for hot loops: removes in constant time where order does not matter, and never shrinks its memory.
template<class T>
class FastList : public std::vector<T>
{
public:
    FastList() = default;
    FastList(std::initializer_list<T> items) : std::vector<T>(items) {}

    void Add(T item)
    {
        if (this->size() == this->capacity())
            this->reserve(std::max<size_t>(this->size() * 2, 32));
        this->push_back(std::move(item));
    }

    bool AddOnce(const T& item)                  // false when it is already there, or null
    {
        if (IsNull(item) || Contains(item))
            return false;
        Add(item);
        return true;
    }

    int IndexOf(const T& item) const
    {
        const auto found = std::find(this->begin(), this->end(), item);
        return found == this->end() ? -1 : int(found - this->begin());
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    void RemoveAt(int index)                     // keeps the order; an index outside the list is ignored
    {
        if (IsIndex(index))
            this->erase(this->begin() + index);
    }

    void RemoveAtSwapBack(int index)             // the last one takes its place
    {
        if (!IsIndex(index))
            return;
        if (index + 1 < int(this->size()))
            (*this)[size_t(index)] = std::move(this->back());
        this->pop_back();
    }

    bool Remove(const T& item)
    {
        const int index = IndexOf(item);
        RemoveAt(index);
        return index >= 0;
    }

    bool RemoveSwapBack(const T& item)
    {
        const int index = IndexOf(item);
        RemoveAtSwapBack(index);
        return index >= 0;
    }

private:
    bool IsIndex(int index) const { return index >= 0 && index < int(this->size()); }
};

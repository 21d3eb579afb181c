#pragma once
// What std::vector and the standard algorithms lack, for lists of every kind.
#include <algorithm>
#include <map>
#include <string>
#include <vector>

template<class T>
bool IsNull(const T& item)                                   // of pointers of every kind; a value never is
{
    if constexpr (requires { item.operator->(); } || std::is_pointer_v<T>)
        return !item;
    else
        return false;
}

template<class T>
bool AddOnce(std::vector<T>& list, const T& item)            // false when it is already there, or null
{
    if (IsNull(item) || std::find(list.begin(), list.end(), item) != list.end())
        return false;
    list.push_back(item);
    return true;
}

template<class T>
void AddRangeOnce(std::vector<T>& list, const std::vector<T>& others)
{
    for (const T& item : others)
        AddOnce(list, item);
}

template<class List>
bool IsValidIndex(const List& list, int index)
{
    return index >= 0 && index < int(list.size());
}

template<class T>
T SafeAt(const std::vector<T>& list, int index)              // the default outside the list
{
    return IsValidIndex(list, index) ? list[size_t(index)] : T{};
}

template<class T>
T Last(const std::vector<T>& list)
{
    return SafeAt(list, int(list.size()) - 1);
}

template<class T>
T PopAt(std::vector<T>& list, int index)                     // below 0 gives the default; past the end throws
{
    if (index < 0)
        return T{};
    T item = list.at(size_t(index));
    list.erase(list.begin() + index);
    return item;
}

template<class T, class Key>
std::vector<T> GetStableSorted(std::vector<T> list, Key keyOf)
{
    std::stable_sort(list.begin(), list.end(), [&](const T& a, const T& b) { return keyOf(a) < keyOf(b); });
    return list;
}

template<class List>
int GetLoopedIndex(const List& list, int index)              // before the first comes the last, after the last the first
{
    if (index < 0)
        return int(list.size()) - 1;
    return index >= int(list.size()) ? 0 : index;
}

template<class List, class Provider>
auto Map(const List& list, Provider provider)
{
    std::vector<std::decay_t<decltype(provider(*list.begin()))>> result;
    result.reserve(list.size());
    for (const auto& item : list)
        result.push_back(provider(item));
    return result;
}

template<class T, class Predicate>
std::vector<T> Filter(const std::vector<T>& list, Predicate predicate)
{
    std::vector<T> result;
    std::copy_if(list.begin(), list.end(), std::back_inserter(result), predicate);
    return result;
}

// The accepted ones, and the others, both in their order.
template<class T, class Predicate>
std::pair<std::vector<T>, std::vector<T>> Split(const std::vector<T>& list, Predicate predicate)
{
    std::pair<std::vector<T>, std::vector<T>> result;
    for (const T& item : list)
        (predicate(item) ? result.first : result.second).push_back(item);
    return result;
}

// Every item by its format, e.g. "{0}; "; `emptyValue` when there is none.
std::string ToStringFormat(const std::vector<std::string>& items, std::string_view itemFormat, std::string_view emptyValue);

std::vector<std::string> Split(std::string_view text, std::string_view separator);      // empty pieces stay
std::string Join(std::string_view separator, const std::vector<std::string>& values);

/*
 * Lets callers keep lists of different element types behind one interface and ask each for a type,
 * and adds a map of maps that is asked with two keys. Get searches what QueryAll returns, and
 * QueryAll casts the untyped pointer only after the types agree. A ListToDictionary refers to its
 * vector without owning it, so the vector must outlive it.
 */
#pragma once
#include <map>
#include <typeinfo>
#include <vector>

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
        return valueType() == typeid(V) ? static_cast<const std::vector<V>*>(Values()) : nullptr;
    }

protected:
    // Must point to a std::vector of exactly the type that valueType() names, since QueryAll casts
    // on that word alone.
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
    const std::vector<T>& m_valuesList;
};

template<class K1, class K2, class V>
struct MultiKeyDictionary : std::map<K1, std::map<K2, V>>
{
    bool ContainsKey(const K1& key1, const K2& key2) const
    {
        const auto inner = this->find(key1);
        return inner != this->end() && inner->second.contains(key2);
    }
};

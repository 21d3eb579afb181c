#pragma once
// What the game itself brought, also while the tables and tuning of a server stand in its place. Who changes for good what the
// player takes home asks both.
#include "data/Database.h"

struct GlobalParams;

const GlobalParams& BuiltInTuning();
bool ReadBuiltIn(ISchema& table);                      // names what is wrong with its file

template<class T>
const BaseSchema<T>& BuiltInTable()                    // read by the first who asks
{
    static const BaseSchema<T> table = []
    {
        BaseSchema<T> read;
        ReadBuiltIn(read);
        return read;
    }();
    return table;
}

// The record of what is due since an earlier run, which may have been at home: another server's table may have none, or pay less.
template<class T, class Predicate>
const T* FindDue(Predicate matches)
{
    const std::vector<T>& own = BuiltInTable<T>().GetItems();
    const auto found = std::ranges::find_if(own, matches);
    return found != own.end() ? &*found : BaseModel::Get<T>(matches);
}

/*
 * Checks list helpers, a ring queue and lookups by type or by two keys, mainly for order: what
 * stays in place, what moves last and what a full queue does when it grows.
 */
#include "foundation/spare/Containers.h"
#include <doctest/doctest.h>

TEST_CASE("a stable sort for lists in which little moves")
{
    // Equal keys keep their order: the ones b, d come first, then the twos a, c.
    std::vector<std::pair<int, char>> cars{{2, 'a'}, {1, 'b'}, {2, 'c'}, {1, 'd'}};
    InsertionSort(cars, [](const auto& a, const auto& b) { return a.first - b.first; });
    std::string order;
    for (const auto& car : cars)
        order += car.second;
    CHECK(order == "bdac");
}

TEST_CASE("a queue keeps its order while it turns and grows")
{
    FastQueue<int> queue;
    for (int i = 0; i < 4; ++i)
        queue.PushTail(i);
    CHECK(queue.PopHead() == 0);
    // The pop freed the slot at the start, so this push wraps round and fills the queue again.
    // Growing must then unroll the items, which the indexed loop below reads from the head.
    queue.PushTail(4);
    queue.PushHead(-1);                      // full: grows
    CHECK(queue.capacity() == 8);
    std::vector<int> items;
    for (int i = 0; i < queue.count(); ++i)
        items.push_back(queue[i]);
    CHECK(items == std::vector{-1, 1, 2, 3, 4});
    CHECK(queue.PopTail() == 4);
    CHECK(queue.PeekHead() == -1);
    // Doubling a capacity of 0 would stay 0, so growth needs a case for an empty queue.
    FastQueue<int> none(0);
    none.PushHead(1);
    CHECK(none.PeekTail() == 1);
}

TEST_CASE("what is new or used again stands last")
{
    std::vector<int> list{1, 2, 3, 4};
    PushIfNewOrMoveToLast(list, 2);
    PushIfNewOrMoveToLast(list, 5);
    CHECK(list == std::vector{1, 3, 4, 2, 5});
    // The count is cut to what is left: from index 3 of five items only two remain.
    CHECK(GetRange(list, 3, 10) == std::vector{2, 5});
    CHECK(GetRange(list, 7, 2).empty());
    CHECK(PopLast(list) == 5);
    CHECK(list.size() == 4);
}

TEST_CASE("lists that answer only for their type")
{
    const std::vector<int> numbers{3, 8, 9};
    const ListToDictionary<int> list(numbers);
    const IListToDictionary& any = list;
    // Gives a pointer to the first match, 8 and not 9. Asking for another type, as below, gives
    // null and no conversion.
    CHECK(*any.Get<int>([](int n) { return n > 5; }) == 8);
    CHECK(any.QueryAll<float>() == nullptr);
    MultiKeyDictionary<int, int, char> map;
    map[1][2] = 'a';
    CHECK(map.ContainsKey(1, 2));
    CHECK_FALSE(map.ContainsKey(2, 1));
    CHECK(map.size() == 1);
}

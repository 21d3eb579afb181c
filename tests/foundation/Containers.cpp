/*
 * Checks the containers, mostly at their edges: an index outside, an empty list, a null, an object
 * destroyed while it rests in a pool. The order of elements is compared as well, since it is what
 * sets the ways of removing apart.
 */
#include "engine/Scene.h"
#include "foundation/FastList.h"
#include "foundation/Lists.h"
#include "foundation/Pools.h"
#include <doctest/doctest.h>

TEST_CASE("a fast list removes in order or by swapping")
{
    FastList<int> list{1, 2, 3, 4, 5};
    // The last element fills the gap, so 5 takes the place of 1 and nothing else moves.
    list.RemoveAtSwapBack(0);
    CHECK(list == FastList<int>{5, 2, 3, 4});
    // An index outside the list is ignored; the next call removes the last element, where there is
    // nothing to move.
    list.RemoveAtSwapBack(7);
    list.RemoveAtSwapBack(3);
    CHECK(list == FastList<int>{5, 2, 3});
    CHECK_FALSE(list.AddOnce(3));
    CHECK_FALSE(list.RemoveSwapBack(9));
    CHECK(list.RemoveSwapBack(5));
    CHECK(list == FastList<int>{3, 2});
    list.Add(4);
    // Remove keeps the order: 3, 2, 4 becomes 2, 4, where a swap would give 4, 2.
    CHECK(list.Remove(3));
    CHECK(list == FastList<int>{2, 4});
}

TEST_CASE("pools hand out what has rested longest, and nothing that is gone")
{
    class Car : public Component {};
    Car& prefab = NewObject("car").Add<Car>();
    SceneObject& garage = NewObject("garage");
    ItemPool<Car> pool(prefab, &garage);
    Car& a = *pool.Instantiate();
    Car& b = *pool.Instantiate({1, 2, 3});
    Car& c = *pool.Instantiate();
    CHECK(b.transform().position() == Vector3(1, 2, 3));
    for (Car* car : {&a, &b, &c})
        pool.Recycle(*car);
    CHECK(a.object().parent() == &garage);
    // The car that has rested longest is destroyed inside the pool, so the pool must pass over it
    // and hand out b.
    DestroyNow(a.object());
    CHECK(pool.Instantiate() == &b);
    CHECK(b.object().activeInHierarchy());
    CHECK(pool.Instantiate() == &c);
    CHECK(pool.Instantiate() != &a);
    // A maker that gives nothing must not leave a null behind as a resting item.
    ItemPool<Car> broken([] { return nullptr; });
    broken.Preload(1);
    CHECK(broken.Instantiate() == nullptr);

    std::vector<Ref<Car>> rows;
    int parked = 0;
    SceneObject& list = NewObject("list");
    NewObject("row", &list).Add<Car>();
    // The child that is already there serves as the template and counts as one of the five.
    GOPool::Allocate<Car>(list, rows, 5);
    // The two rows too many are handed to the callback and stay in the list, so there are still
    // five children.
    GOPool::Allocate<Car>(list, rows, 3, {}, [&](Car&) { ++parked; });
    CHECK(list.children().size() == 5);
    CHECK(parked == 2);
    std::vector<Ref<Car>> none;
    // Without a first child there is nothing to copy, so no rows are made.
    GOPool::Allocate<Car>(NewObject("empty"), none, 3);
    CHECK(none.empty());
    UnloadAllScenes();
}

TEST_CASE("lists")
{
    std::vector<int> list{1, 3, 4, 2, 5};
    // An index of -1 gives a default value, but one past the end throws.
    CHECK(PopAt(list, -1) == 0);
    CHECK_THROWS(PopAt(list, 5));
    CHECK(SafeAt(list, 5) == 0);
    CHECK(GetLoopedIndex(list, -1) == 4);
    CHECK(GetLoopedIndex(list, 5) == 0);
    // The format is applied to each item, so its separator also follows the last one.
    CHECK(ToStringFormat({"NitroRecovery", "RPM"}, "{0}; ", "None") == "NitroRecovery; RPM; ");
    CHECK(ToStringFormat({}, "{0}; ", "None") == "None");
    CHECK(Split("a,,b", ",") == std::vector<std::string>{"a", "", "b"});
}

TEST_CASE("lists take no null")
{
    FastList<int*> pointers;
    CHECK_FALSE(pointers.AddOnce(nullptr));
    CHECK(pointers.empty());

    std::vector<std::shared_ptr<int>> shared;
    CHECK_FALSE(AddOnce(shared, {}));
    std::vector<int> numbers;
    // Only pointers can be null; a plain 0 is a value and is added.
    CHECK(AddOnce(numbers, 0));
}

/*
 * Puts a list of races on a canvas, takes one card from it, returns the card with Preload and asks
 * again.
 */
#include "campaign/screens/spare/BaseChainContext.h"
#include "engine/ui/Player.h"
#include <doctest/doctest.h>

namespace
{
struct RaceList : BaseChainContext
{
    using BaseChainContext::GetNextTemplate;
    using BaseChainContext::scrollViewContent;
};
}

TEST_CASE_FIXTURE(Player, "a list of races takes its cards from a pool")
{
    ContextOwner screens(canvas->object().Add<RootCanvas>());
    RaceList& list = screens.Push<RaceList>();
    const RaceChainTemplate& card = list.GetNextTemplate();
    CHECK(card.object().activeInHierarchy());
    CHECK(card.object().parent() == list.scrollViewContent.get());
    // Preload takes the card off the content's parent; the same address afterwards shows it was
    // reused, not built anew.
    list.Preload();
    CHECK_FALSE(card.object().parent());
    CHECK(&list.GetNextTemplate() == &card);
    screens.ClearAll();
}

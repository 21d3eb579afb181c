// Where containers are opened. The rule takes them and grants their loot in one step, so the player may leave at any moment.
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/items/Inventory.h"
#include "economy/screens/items/ContainerReceivingAnimator.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/kit/Kit.h"
#include "flow/widgets/Badges.h"
#include "store/Store.h"
#include <fmt/format.h>

// The step of the animator rules the screen: Waiting offers opening and leaving, a running show
// only skipping, and None counts as over. LinkAndOpen prepares a container, BeginOpen takes it and
// starts the show, and the two events of the animator bring the buttons up to date.
class UIContainerOpeningContext : public BaseContext
{
public:
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }
    bool IsBlockingGoingBack(bool) override { return true; }       // only its buttons close it

    void LinkAndOpen(const ContainerMetaVask& container, bool openAll = false)     // true: one show for all that are held
    {
        m_container = &container;
        m_openAll = openAll;
        m_name->SetText(LocDB::Get(ContainerUtils::GetNameTag(container.type)));
        m_animator->Link(container.type);
        // This comes last because it reads both m_container and the step that the animator's Link
        // leaves behind.
        UpdateButtons();
    }

    void BeginOpenButton() { BeginOpen(m_openAll ? HeldCount() : 1); }

    void OpenAllContainers()
    {
        // After a finished show the step is no longer Waiting, and BeginOpen would return at once;
        // linking the same container again makes it ready.
        if (m_animator->step() != ContainerReceivingStep::Waiting)
            LinkAndOpen(*m_container);
        BeginOpen(HeldCount());
        m_animator->ForceShowAll();
    }

    void SilentOpenAllContainers()                     // of every kind; only their sum is shown
    {
        if (m_animator->step() != ContainerReceivingStep::Waiting)
            LinkAndOpen(*m_container);
        // The argument is evaluated first, so the inventory has already changed when the show
        // starts. The count on this screen plays no part here.
        m_animator->BeginOpen(ContainerUtils::SilentOpenAllContainerToInventory());
        m_animator->ForceShowAll();
    }

private:
    DESCRIBED;
    void Awake() override
    {
        // The handlers are added once in Awake; LinkAndOpen runs again for each further container
        // and would pile them up.
        m_animator->ContainerOpeningEvent.Add([this] { UpdateButtons(); });
        m_animator->ContainerOpenedEvent.Add([this] { UpdateButtons(); });
    }

    // Needs m_container, so it may be called only after LinkAndOpen.
    int HeldCount() const { return Service<Inventory>().GetCount(m_container->stringId); }
    bool IsCanBuyMore() const { return UIShopContext::IsAvailable() && ContainerUtils::IsForSale(*m_container); }

    void BeginOpen(int count)
    {
        // A second press while the show runs ends here, before more containers are taken.
        if (m_animator->step() != ContainerReceivingStep::Waiting)
            return;
        // What is held may have changed since the screen opened, so the check is repeated with the
        // real count; a refusal closes the screen and takes nothing.
        if (ContainerUtils::CheckOpen(m_container->stringId, count) != ContainerRefusal::None)
            return CloseButton();
        m_animator->BeginOpen(ContainerUtils::Open(m_container->stringId, count));
    }

    void OnSkip() { m_animator->ForceShowAll(); }
    void CloseButton() { owner->Hide(*this); }

    void OpenNextButton()
    {
        // While some are left the same screen is linked again, now for a single one since openAll
        // falls back to false. With none left it makes way for the menu, unfolded at this type.
        if (HeldCount() > 0)
            return LinkAndOpen(*m_container);
        CloseButton();
        ItemScreens::ShowContainers(*owner, m_container->type);
    }

    void UpdateButtons()
    {
        const bool isWaiting = m_animator->step() == ContainerReceivingStep::Waiting;
        const bool isOver = m_animator->step() == ContainerReceivingStep::None;
        const int held = HeldCount();
        // Once the show is over, the button opens the next container or, with none held, leads to
        // buying one.
        const bool hasNext = isOver && (held > 0 || IsCanBuyMore());
        m_held->SetText(held > 0 ? FormatText(LocDB::Get("#containers_held"), held) : LocDB::Get("#containers_last"));
        m_open->SetActive(isWaiting);
        m_skip->SetActive(!isWaiting && !isOver);
        m_close->SetActive(isWaiting || isOver);
        m_openAllBadge->Set(fmt::format("{} {}", LocDB::Get("#ui_open_all_containers"), held), false);
        // With a single one left it would do the same as the plain open button.
        m_openAllBadge->SetActive((isWaiting || isOver) && held > 1);
        // The total exceeds the count of this kind only if another kind is held too: 3 of this one
        // and 2 of another give 5 > 3.
        m_openEverything->SetActive((isWaiting || isOver) && Service<Inventory>().GetCount(InventoryItemType::Container) > held);
        m_next->Set(LocDB::Get(held > 0 ? "#ui_open_next_container" : "#ui_buy_container"), false);
        m_next->SetActive(hasNext);
        // The focus must land on a button that is visible in this state. With none held it goes to
        // closing, so a repeated press does not lead on to buying.
        Focus::Set(isWaiting ? m_open.get() : !isOver ? m_skip.get() : held > 0 ? &m_next->object() : m_close.get());
    }

    Ref<ContainerReceivingAnimator> m_animator{this, "stage"};
    Ref<Text> m_name{this, "containerName"}, m_held{this, "held"};
    Ref<SceneObject> m_open{this, "open"}, m_skip{this, "skip"}, m_close{this, "close"}, m_openEverything{this, "openEverything"};
    Ref<TextBadge> m_openAllBadge{this, "openAll"}, m_next{this, "openNext"};
    const ContainerMetaVask* m_container = nullptr;
    bool m_openAll = false;
};

HANDLERS(UIContainerOpeningContext, HANDLER(BeginOpenButton), HANDLER(OpenAllContainers), HANDLER(OpenNextButton), HANDLER(OnSkip),
         HANDLER(SilentOpenAllContainers), HANDLER(CloseButton));

void ItemScreens::OpenContainer(ContextOwner& screens, const std::string& id)
{
    // The check comes before the push, so a refused container opens no screen at all.
    if (ContainerUtils::CheckOpen(id) == ContainerRefusal::None)
        screens.Push<UIContainerOpeningContext>().LinkAndOpen(*ContainerUtils::FindContainerMetaVask(id));
}

// Goes through the normal entry, so the container must pass CheckOpen; otherwise there is no
// screen to return.
static UIContainerOpeningContext& SampleOpening(ScreenSample& sample, const std::string& id, int count)
{
    Service<Inventory>().Add(InventoryUtils::Create(id, count));
    ItemScreens::OpenContainer(sample.Screens(), id);
    return *sample.Screens().Get<UIContainerOpeningContext>();
}

SCREEN_SAMPLE(UIContainerOpeningContext, Waiting)
{
    // A second kind in the inventory makes the button for opening everything appear.
    Service<Inventory>().Add(InventoryUtils::Create("container_10", 2));
    SampleOpening(sample, "container_12", 3);
}

SCREEN_SAMPLE(UIContainerOpeningContext, SecondCard)
{
    SampleOpening(sample, "container_11", 2).BeginOpenButton();
    sample.settleSeconds = 3.7f;
    sample.hasWayBack = false;                         // not before the cards lie
}

SCREEN_SAMPLE(UIContainerOpeningContext, All)
{
    SampleOpening(sample, "container_13", 12).OpenAllContainers();
}

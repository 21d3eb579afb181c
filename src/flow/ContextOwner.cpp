/*
 * Keeps the screens of one canvas and a stack that says which are shown and what going back brings
 * up. Screens are made at first use and kept by type. Besides screens the stack holds markers: a
 * VisibilityBreaker lies above a hidden group, a Substitution names a screen that another stands
 * in for, and an UnescapableBreaker is where going back ends. Pushing adds an entry and activates
 * its screen; PopContext takes the top entry off and undoes the breakers and substitutions that
 * come to light.
 */
#include "flow/ContextOwner.h"
#include "engine/Scene.h"
#include "flow/FlowEvents.h"
#include "flow/ScreenChange.h"
#include "flow/kit/CanvasScaleSmartSwitcher.h"
#include "foundation/TypeNames.h"
#include "render/Render.h"

RootCanvas& NewRootCanvas()
{
    SceneObject& canvas = NewObject("interface").Add<Canvas>().object();
    canvas.Add<CanvasScaleSmartSwitcher>();
    return canvas.Add<RootCanvas>();
}

ContextOwner::~ContextOwner()
{
    // Another owner may be current by now, and that one has to stay.
    if (s_current == this)
        s_current = nullptr;
}

ContextOwner* ContextOwner::current()
{
    // The scene is searched only while no owner is current; without a root canvas the result is
    // null.
    if (RootCanvas* root = s_current ? nullptr : FindComponent<RootCanvas>())
    {
        static std::unique_ptr<ContextOwner> withoutState;         // a scene that was started by itself
        withoutState = std::make_unique<ContextOwner>(*root);
        s_current = withoutState.get();
    }
    return s_current;
}

// Making screens

BaseContext* ContextOwner::GetContextByType(ScreenType screen) const
{
    const auto found = std::ranges::find(m_ownedContexts, screen, [](const auto& owned) { return owned.first; });
    return found == m_ownedContexts.end() ? nullptr : found->second.get();
}

BaseContext& ContextOwner::GetOrInitContext(ScreenType screen)
{
    BaseContext* context = GetContextByType(screen);
    return context ? *context : InitializeContext(screen);
}

BaseContext& ContextOwner::InitializeContext(ScreenType screen)
{
    if (!canvas)
        throw std::logic_error("There is no canvas any more for " + ShortNameOf(screen->type));
    // A screen is registered only after it is made, so GetContextByType can't stop a loop. If
    // making A asks for B and B asks for A, the stack is A, B when A comes again, and this throws
    // instead of recursing without end.
    if (std::ranges::find(m_creationStack, screen) != m_creationStack.end())
    {
        std::string names;
        for (size_t i = m_creationStack.size(); i-- > 0;)
            names += ShortNameOf(m_creationStack[i]->type) + "\n";
        throw std::logic_error("Circular dependency in the UI contexts! Creation stack:\n" + names);
    }
    BaseContext& context = MakeScreen(screen);
    context.owner = this;
    context.object().SetActive(false);
    // An entry whose screen is gone reads as null and leads here again; it makes way, so that each
    // type has one entry.
    std::erase_if(m_ownedContexts, [&](const auto& owned) { return owned.first == screen; });
    m_ownedContexts.emplace_back(screen, context);
    return context;
}

// Leaves no trace of one that fails.
BaseContext& ContextOwner::MakeScreen(ScreenType screen)
{
    const std::vector<SceneObject*>& screens = canvas->object().children();
    // `screens` is the live list, so comparing sizes after a failure tells whether an object had
    // been added before the throw.
    const size_t before = screens.size();
    m_creationStack.push_back(screen);
    try
    {
        BaseContext& context = screen->make(canvas->object());
        m_creationStack.pop_back();
        return context;
    }
    catch (...)
    {
        // Left on the stack, the failed screen would be reported as a circular dependency at the
        // next try.
        m_creationStack.pop_back();
        if (screens.size() > before)
            DestroyNow(*screens.back());
        throw;
    }
}

void ContextOwner::Preload(ScreenType screen)
{
    if (GetContextByType(screen))
        return;
    BaseContext& context = InitializeContext(screen);
    // Only the object is switched on, not the screen: isActive stays false, so the first real
    // showing still runs Activate.
    context.object().SetActive(true);
    context.Preload();
    context.object().SetActive(false);
}

// Showing and hiding

void ContextOwner::DoActivateContext(BaseContext& context)
{
    const ScreenChange change;
    context.BringForwardByDepth();
    // A second Activate would note the back button as this screen has set it, and Deactivate could
    // not restore what was there before.
    if (!context.isActive())
    {
        context.object().SetActive(true);
        context.Activate();
    }
    if (context.shouldPauseMainRender())
        HoldScenePicture(true);
    // The screen has just been put in front of everything, so those that belong on top must come
    // forward again.
    CheckAndRearrangeContexts();
}

void ContextOwner::DoDeactivateContext(BaseContext& context)
{
    const ScreenChange change;
    if (context.isActive())
        context.Deactivate();
    if (context.shouldPauseMainRender())
        HoldScenePicture(false);
}

size_t ContextOwner::FirstOfTopGroup() const
{
    // The group starts after the last breaker: in [A, breaker, B, C] at 2. Without a breaker it
    // starts at 0, and with one on top it is empty.
    size_t first = m_shownOrderStack.size();
    while (first > 0 && m_shownOrderStack[first - 1].kind != Kind::VisibilityBreaker)
        --first;
    return first;
}

// Those that are always on top come in front of the others, and the latest modal one in front of them.
void ContextOwner::CheckAndRearrangeContexts()
{
    BaseContext* modal = nullptr;
    for (size_t i = FirstOfTopGroup(); i < m_shownOrderStack.size(); ++i)
    {
        BaseContext* context = m_shownOrderStack[i].kind == Kind::Context ? m_shownOrderStack[i].contexts[0].get() : nullptr;
        if (!context)
            continue;
        // Going up the stack, a later one ends in front of an earlier one.
        if (context->preferredDisplayOrder() == ContextPreferredOrder::AlwaysOnTop)
            context->BringForwardByDepth();
        if (context->preferredDisplayOrder() == ContextPreferredOrder::ModalWindow)
            modal = context;
    }
    if (modal)
        modal->BringForwardByDepth();
}

bool ContextOwner::IsSubstituted(const BaseContext& context) const
{
    return std::ranges::any_of(m_shownOrderStack, [&](const ShownItem& item) { return item.kind == Kind::Substitution && item.contexts[0].get() == &context; });
}

void ContextOwner::SetActiveTopStackGroup(bool active)
{
    // A copy, because the screens' own code runs in the loop and may push or pop.
    const std::vector<ShownItem> group(m_shownOrderStack.begin() + ptrdiff_t(FirstOfTopGroup()), m_shownOrderStack.end());
    for (const ShownItem& item : group)
        for (const Ref<BaseContext>& context : item.contexts)
        {
            // A screen that another stands in for stays hidden with its group; it returns when
            // PopContext takes its Substitution off.
            if (item.kind == Kind::Substitution || !context || IsSubstituted(*context))
                continue;
            if (active)
                DoActivateContext(*context);
            else
                DoDeactivateContext(*context);
        }
}

void ContextOwner::HideTopGroup()
{
    // Hiding comes first: with the breaker on top the group would be empty and nothing would be
    // hidden.
    SetActiveTopStackGroup(false);
    AddToShownOrderStack({Kind::VisibilityBreaker, {}});
}

BaseContext& ContextOwner::Push(ScreenType screen)
{
    BaseContext& context = GetOrInitContext(screen);
    // A screen has one Context entry at most, so pushing it again moves it to the top.
    RemoveContextFromShownStack(context);
    context.Open(true);
    AddToShownOrderStack({Kind::Context, {context}});
    DoActivateContext(context);
    return context;
}

BaseContext& ContextOwner::PushOrActivatFromStack(ScreenType screen)
{
    BaseContext& context = GetOrInitContext(screen);
    const auto holds = [&](const ShownItem& item) { return item.kind == Kind::Context && item.contexts[0].get() == &context; };
    // Ends as the position after the latest entry of this screen, or 0 if there is none. For A in
    // [A, B, C] it is 1, so B and C are popped.
    size_t count = m_shownOrderStack.size();
    while (count > 0 && !holds(m_shownOrderStack[count - 1]))
        --count;
    if (count == 0)
        return Push(screen);
    for (size_t before = SIZE_MAX; m_shownOrderStack.size() > count && m_shownOrderStack.size() < before;)
    {
        before = m_shownOrderStack.size();             // an unescapable setup in between ends it
        PopContext();
    }
    // PopContext does not announce the change itself, so this one call covers all the pops.
    TopContextDidChange();
    DoActivateContext(context);
    return context;
}

BaseContext& ContextOwner::HideStackAndPush(ScreenType screen)
{
    HideTopGroup();
    return Push(screen);
}

void ContextOwner::Substitute(BaseContext* context)
{
    if (!context)
        return;
    DoDeactivateContext(*context);
    AddToShownOrderStack({Kind::Substitution, {context}});
}

BaseContext& ContextOwner::SubstitutePush(ScreenType old, ScreenType screen)
{
    BaseContext* context = GetContextByType(old);
    const auto holds = [&](const ShownItem& item) { return item.kind == Kind::Context && item.contexts[0].get() == context; };
    // The old screen needs an entry of its own below the Substitution. The stack becomes [old,
    // Substitution of old, screen], and popping `screen` brings the old one back.
    if (!context || std::ranges::none_of(m_shownOrderStack, holds))
        context = &Push(old);
    Substitute(context);
    return Push(screen);
}

// Closing

void ContextOwner::PopContext()
{
    if (m_shownOrderStack.empty())
        return;
    // A copy, as the entry leaves the stack before its screens are deactivated. An
    // UnescapableBreaker on top matches no branch below and stays.
    const ShownItem top = m_shownOrderStack.back();
    if (top.kind == Kind::Context || top.kind == Kind::MultipleContexts)
    {
        m_shownOrderStack.pop_back();
        for (const Ref<BaseContext>& context : top.contexts)
            if (context)
            {
                DoDeactivateContext(*context);
                if (top.kind == Kind::Context)
                    RemoveContextFromShownStack(*context);
            }
        if (top.kind == Kind::Context && IsTop(Kind::Context) && m_shownOrderStack.back().contexts[0])
            DoActivateContext(*m_shownOrderStack.back().contexts[0]);
    }
    // Popping C from [A, Substitution of A, B, breaker, C] shows B again and leaves A hidden;
    // popping B then brings A back. It loops because the group under a breaker can be empty, with
    // another breaker right below.
    while (IsTop(Kind::VisibilityBreaker))
    {
        m_shownOrderStack.pop_back();
        SetActiveTopStackGroup(true);
    }
    while (IsTop(Kind::Substitution))
    {
        const Ref<BaseContext> back = m_shownOrderStack.back().contexts[0];
        m_shownOrderStack.pop_back();
        if (back)
            DoActivateContext(*back);
    }
}

void ContextOwner::Pop()
{
    PopContext();
    TopContextDidChange();
}

void ContextOwner::Hide(ScreenType screen)
{
    if (BaseContext* context = GetContextByType(screen))
        Hide(*context);
}

void ContextOwner::Hide(BaseContext& context)
{
    // The topmost screen goes through Pop, which also brings back what it covered; one further
    // down is just hidden and loses its entry.
    if (&context == GetTopContextItem(false))
        return Pop();
    DoDeactivateContext(context);
    RemoveContextFromShownStack(context);
}

void ContextOwner::UnsafeRemove(ScreenType screen)
{
    BaseContext* context = GetContextByType(screen);
    if (!context)
        return;
    // Unlike Pop, this brings nothing back from below and does not call TopContextDidChange.
    DoDeactivateContext(*context);
    RemoveContextFromShownStack(*context);
}

void ContextOwner::UnsafeRemoveAll(const std::vector<ScreenType>& except)
{
    // A copy, because a screen's OnDeactivate may make other screens and so change the list.
    const auto owned = m_ownedContexts;
    for (const auto& [screen, context] : owned)
        if (std::ranges::find(except, screen) == except.end())
            UnsafeRemove(screen);
    if (except.empty())
        m_shownOrderStack.clear();                     // or one that was stood in for would come back some day
}

void ContextOwner::UnsafeSetActive(ScreenType screen, bool active)
{
    if (BaseContext* context = GetContextByType(screen))
        context->object().SetActive(active);
}

bool ContextOwner::IsActive(ScreenType screen) const
{
    const BaseContext* context = GetContextByType(screen);
    // This asks the object, so it follows UnsafeSetActive and can differ from the screen's own
    // isActive().
    return context && context->object().activeSelf();
}

void ContextOwner::ClearAll()
{
    // List and stack are emptied first, so code that runs during the deactivation finds none of
    // the old screens here.
    const auto owned = std::exchange(m_ownedContexts, {});
    m_shownOrderStack.clear();
    for (const auto& [screen, context] : owned)
        if (context)
        {
            DoDeactivateContext(*context);
            // Deactivate still reads the back button row through the owner, so the owner is
            // cleared after it.
            context->owner = nullptr;
            Destroy(context->object());
        }
    TopContextDidChange();
}

// Back

BaseContext* ContextOwner::GetTopContextItem(bool excludeNonUserBased) const
{
    for (size_t i = m_shownOrderStack.size(); i-- > 0;)
    {
        const ShownItem& item = m_shownOrderStack[i];
        // Screens below the fence were there before the player opened any, so going back must not
        // close them.
        if (excludeNonUserBased && item.kind == Kind::UnescapableBreaker)
            return nullptr;
        if (item.kind == Kind::Context && item.contexts[0])
            return item.contexts[0].get();
    }
    return nullptr;
}

// The latest, unless that came behind a window.
BaseContext* ContextOwner::GetContextForBack() const
{
    // In [dialog, panel] the dialog is drawn in front although the panel came later, so back means
    // the dialog. The search stays within the shown group and above the fence.
    for (size_t i = m_shownOrderStack.size(); i-- > FirstOfTopGroup() && m_shownOrderStack[i].kind != Kind::UnescapableBreaker;)
    {
        BaseContext* context = m_shownOrderStack[i].kind == Kind::Context ? m_shownOrderStack[i].contexts[0].get() : nullptr;
        if (context && context->isActive() && context->preferredDisplayOrder() == ContextPreferredOrder::ModalWindow &&
            context->shieldsScreensBelow())
            return context;
    }
    return GetTopContextItem(true);
}

bool ContextOwner::HandleEscape(bool isPhysicalKey)
{
    // Several screens shown as one entry close together, without being asked whether they block.
    if (IsTop(Kind::MultipleContexts))
    {
        Pop();
        return true;
    }
    const Ref<BaseContext> top = GetContextForBack();
    if (!top)
    {
        // Nothing above the fence can be closed. The screen below it stays open but may go back
        // within itself, and its answer is the result.
        BaseContext* fenced = GetTopContextItem(false);
        return fenced && fenced->TryGoBack();
    }
    if (!top->IsBlockingGoingBack(isPhysicalKey))
        Hide(*top);
    // Hiding may have destroyed the screen, hence the Ref and this second check. A screen that
    // blocks stays open and still gets TryGoBack, and the key counts as used either way.
    if (top)
        top->TryGoBack();
    return true;
}

void ContextOwner::HandlePause()
{
    if (BaseContext* top = GetTopContextItem(false))
        top->OnPause();
}

void ContextOwner::HandleResume()
{
    if (BaseContext* top = GetTopContextItem(false))
        top->OnResume();
}

void ContextOwner::MakeCurrentSetupUnescapable()
{
    // The old fence goes, so there is one at most, and all that is on the stack now lies below it.
    std::erase_if(m_shownOrderStack, [](const ShownItem& item) { return item.kind == Kind::UnescapableBreaker; });
    AddToShownOrderStack({Kind::UnescapableBreaker, {}});
}

// The stack

void ContextOwner::AddToShownOrderStack(ShownItem item)
{
    m_shownOrderStack.push_back(std::move(item));
    // In Push this comes before the activation: listeners find the new entry on the stack while
    // its screen may still be inactive.
    TopContextDidChange();
}

void ContextOwner::RemoveContextFromShownStack(const BaseContext& context)
{
    // Only Context entries go; a Substitution that names the screen stays on the stack.
    std::erase_if(m_shownOrderStack, [&](const ShownItem& item) { return item.kind == Kind::Context && item.contexts[0].get() == &context; });
}

void ContextOwner::TopContextDidChange()
{
    const ScreenChange change;
    ShownStackChangedEvent.Raise();
    GlobalEventSystem<UiTopContextChangedEvent>::Raise({});
}

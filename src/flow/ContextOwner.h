#pragma once
// The screens of one game state, in the order in which they were shown.
//
//     screens.Push<UIShopContext>();                       // on top
//     screens.HideStackAndPush<UIResultContext>();         // alone, until it is closed
//     screens.SubstitutePush<UIMap, UIStory>();            // the map comes back when the story is closed
//
// A screen is made when it is first needed and kept for as long as the state lasts.
#include "engine/ui/Graphic.h"
#include "engine/ui/layout/Binding.h"
#include "flow/BaseContext.h"

// Names a screen's class without making the screen: owner.UnsafeRemove(screenOf<UIShopContext>).
struct ScreenClass
{
    const std::type_info& type;
    BaseContext& (*make)(SceneObject& canvas);
};
using ScreenType = const ScreenClass*;

template<class T>
inline constexpr ScreenClass screenClass{typeid(T), [](SceneObject& canvas) -> BaseContext& { return NewScreen<T>(canvas); }};
template<class T>
inline constexpr ScreenType screenOf = &screenClass<T>;

// On the canvas of a scene, where its screens hang.
class RootCanvas : public Component
{
public:
    static inline Ref<RootCanvas> instance;            // the latest one
    void Awake() override { instance = this; }
};

RootCanvas& NewRootCanvas();                           // in a scene that is being made

class ContextOwner
{
public:
    explicit ContextOwner(RootCanvas& root) : canvas(root) {}
    ContextOwner(const ContextOwner&) = delete;
    ~ContextOwner();

    static ContextOwner* current();                    // of the present state; null when there is nothing to show on
    static ContextOwner* ofState() { return s_current; }   // null between two states
    static void SetCurrent(ContextOwner* owner) { s_current = owner; }

    Ref<RootCanvas> canvas;
    Signal<> ShownStackChangedEvent;                   // also on the bus: UiTopContextChangedEvent

    template<class T> T& Push() { return static_cast<T&>(Push(screenOf<T>)); }
    template<class T> T& PushOrActivatFromStack() { return static_cast<T&>(PushOrActivatFromStack(screenOf<T>)); }
    template<class T> T& HideStackAndPush() { return static_cast<T&>(HideStackAndPush(screenOf<T>)); }
    template<class Old, class New> New& SubstitutePush() { return static_cast<New&>(SubstitutePush(screenOf<Old>, screenOf<New>)); }
    template<class T> T& SubstituteTopAndPush();
    template<class T> T& SubstituteMultipleAndPush(const std::vector<ScreenType>& old);
    template<class T> void Hide() { Hide(screenOf<T>); }
    template<class T> void UnsafeRemove() { UnsafeRemove(screenOf<T>); }
    template<class T> void UnsafeSetActive(bool active) { UnsafeSetActive(screenOf<T>, active); }
    template<class T> void Preload() { Preload(screenOf<T>); }
    template<class T> bool IsActive() const { return IsActive(screenOf<T>); }
    template<class T> T* Get() const;                  // null when it was never made; T may be an interface

    BaseContext& Push(ScreenType screen);
    BaseContext& PushOrActivatFromStack(ScreenType screen);                        // closes what lies above it
    BaseContext& HideStackAndPush(ScreenType screen);
    BaseContext& SubstitutePush(ScreenType old, ScreenType screen);
    void Pop();
    void Hide(ScreenType screen);
    void Hide(BaseContext& screen);
    void UnsafeRemove(ScreenType screen);              // whatever lies below stays as it is
    void UnsafeRemoveAll(const std::vector<ScreenType>& except = {});
    void UnsafeSetActive(ScreenType screen, bool active);
    void Preload(ScreenType screen);
    bool IsActive(ScreenType screen) const;
    BaseContext* GetContextByType(ScreenType screen) const;
    void ClearAll();

    // For the back navigation
    bool HandleEscape(bool isPhysicalKey);             // whether a screen took it
    void HandlePause();
    void HandleResume();
    void MakeCurrentSetupUnescapable();                // back closes none of those shown so far
    bool CanGoBack() const { return GetTopContextItem(true) != nullptr; }
    BaseContext* GetTopContextItem(bool excludeNonUserBased) const;
    bool IsValid() const { return bool(canvas); }
    bool IsEndContext() const { return m_shownOrderStack.size() < 2; }

    // Spare
    template<class T> T& ReplaceTop() { return static_cast<T&>(ReplaceTop(screenOf<T>)); }
    template<class T> void SubstituteAndPushMultiple(const std::vector<ScreenType>& screens) { SubstituteMultipleAndPushMultiple({screenOf<T>}, screens); }
    BaseContext& ReplaceTop(ScreenType screen);
    void SubstituteMultipleAndPushMultiple(const std::vector<ScreenType>& old, const std::vector<ScreenType>& screens);   // these close together
    void DbgLogContextStack() const;

private:
    enum class Kind : uint8_t
    {
        Context,
        MultipleContexts,              // were shown together
        Substitution,                  // its context waits for what lies above to close
        VisibilityBreaker,             // what lies below is hidden
        UnescapableBreaker,            // and this is what back does not close
    };
    struct ShownItem
    {
        Kind kind = Kind::Context;
        std::vector<Ref<BaseContext>> contexts;         // they go with the scene of their canvas
    };

    BaseContext& GetOrInitContext(ScreenType screen);
    BaseContext& InitializeContext(ScreenType screen);
    BaseContext& MakeScreen(ScreenType screen);
    void DoActivateContext(BaseContext& context);
    void DoDeactivateContext(BaseContext& context);
    void CheckAndRearrangeContexts();
    void SetActiveTopStackGroup(bool active);
    void HideTopGroup();
    void Substitute(BaseContext* context);
    void PopContext();
    size_t FirstOfTopGroup() const;
    BaseContext* GetContextForBack() const;
    bool IsSubstituted(const BaseContext& context) const;
    bool IsTop(Kind kind) const { return !m_shownOrderStack.empty() && m_shownOrderStack.back().kind == kind; }
    void AddToShownOrderStack(ShownItem item);
    void RemoveContextFromShownStack(const BaseContext& context);
    void TopContextDidChange();

    static inline ContextOwner* s_current = nullptr;
    std::vector<ScreenType> m_creationStack;
    std::vector<std::pair<ScreenType, Ref<BaseContext>>> m_ownedContexts;
    std::vector<ShownItem> m_shownOrderStack;
};

template<class T>
T* ContextOwner::Get() const
{
    for (const auto& [type, context] : m_ownedContexts)
        if (T* found = dynamic_cast<T*>(context.get()))
            return found;
    return nullptr;
}

template<class T>
T& ContextOwner::SubstituteTopAndPush()
{
    BaseContext* top = GetTopContextItem(false);
    if (!top)
        throw std::out_of_range("There is no screen to stand in for");
    Substitute(top);
    return Push<T>();
}

template<class T>
T& ContextOwner::SubstituteMultipleAndPush(const std::vector<ScreenType>& old)
{
    for (const ScreenType screen : old)
        Substitute(GetContextByType(screen));
    return Push<T>();
}

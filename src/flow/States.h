#pragma once
// The game is always in one state. States form a tree, and all above the current one are entered and paused:
//
//     States::Change<GarageState>();        // leaves what does not lie above the garage, then enters it
//     States::Push<LoadSceneState>();       // pop-up states come on top of any other, and go with Pop
//
// Who is being entered or left may not change the state: he starts a task that waits for the next frame. Whoever hears that a screen
// opens or closes may: the change itself waits then (flow/ScreenChange.h).
#include "engine/Object.h"
#include "foundation/TypeNames.h"

struct SceneLoad;

class BaseState : public Component
{
public:
    bool disableAllocActions = false;                  // a race: nothing that could cost a frame
    bool belongsToWorldMap = false;                    // the map, the garage and whatever else is reached without a race
    std::string stateScene;                            // is loaded on the way to it; empty: any

    BaseState* parent() const;
    bool isCurrent() const;
    bool isPopupState() const { return m_isPopupState; }
    std::string ToString() const;

    virtual void OnInit() {}                           // once, when the tree is made
    virtual void OnEnter() {}
    virtual void OnPostEnter() {}                      // when all have heard of it
    virtual void OnExit() {}
    virtual void OnPaused() {}                         // another one comes on top
    virtual void OnResume() {}                         // and has gone
    virtual void OnUpdate() {}                         // only while it is current
    virtual void OnFixedUpdate() {}

private:
    friend class States;
    bool m_isPopupState = false;
};

// The root of the tree: current until the game begins.
class RootState : public BaseState
{
    void OnUpdate() override;
};

class States : public Component
{
public:
    static inline States* instance = nullptr;
    static inline BaseState* current = nullptr;        // null until the game has begun
    static inline Signal<> SceneLoadingEvent;          // everything in the scene is about to go
    static inline Signal<BaseState&> EnterToNewStateEvent;

    // Once, before the game begins. A state without a parent hangs below the root.
    template<class T> T& AddState(BaseState* parent = nullptr, const std::string& scene = {});
    template<class T> T& AddPopupState();

    static void Change(BaseState& state);              // also forgets the services of the race scene
    template<class T> static void Change() { Instance().ChangeState(typeid(T)); }
    template<class T> static void TryChange();         // not while another change is under way
    template<class T> static void Push() { Instance().PushState(typeid(T)); }
    static void Pop() { Instance().PopState(); }

    template<class T> static T* State();               // null: the game has no such state
    template<class... T> static bool IsCurrent() { return current && ((dynamic_cast<T*>(current) != nullptr) || ...); }
    template<class... T> static bool IsCurrentOneOf() { return current && ((typeid(*current) == typeid(T)) || ...); }   // exactly
    static bool canChangeState() { return instance && !instance->m_stateChanging; }

    // Loads a scene and tells who must clear up before.
    static std::shared_ptr<const SceneLoad> InitiateSceneLoading(const std::string& sceneName);

    void Awake() override;
    void Update() override;
    void FixedUpdate() override;
    void OnDestroy() override;

private:
    class Changing;
    static States& Instance();
    void Add(BaseState& state, bool isPopup);
    BaseState* Find(const std::type_info& type, bool isPopup) const;
    void ChangeState(const std::type_info& type);
    void ChangeStackTo(BaseState& target);
    void PushState(const std::type_info& type);
    void PopState();
    void PutOnTop(BaseState& state, bool pausesCurrent);
    void FlushTopState();
    void Resume(BaseState& state);
    void EnterToState(BaseState& state);

    std::vector<BaseState*> m_states;                  // pop-ups too
    bool m_stateChanging = false;
};

template<class T>
T& States::AddState(BaseState* parent, const std::string& scene)
{
    T& state = NewObject(ShortNameOf(typeid(T)), parent ? &parent->object() : &object()).Add<T>();
    state.stateScene = scene;
    Add(state, false);
    return state;
}

template<class T>
T& States::AddPopupState()
{
    T& state = NewObject(ShortNameOf(typeid(T)), &object()).Add<T>();
    Add(state, true);
    return state;
}

template<class T>
void States::TryChange()
{
    if (canChangeState())
        Change<T>();
}

template<class T>
T* States::State()
{
    if (instance)
        for (const bool isPopup : {false, true})
            if (BaseState* state = instance->Find(typeid(T), isPopup))
                return static_cast<T*>(state);
    return nullptr;
}

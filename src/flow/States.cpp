/*
 * Keeps the tree of states and moves between them. The tree is the hierarchy of the states'
 * objects, and current marks the top of the entered branch. ChangeState may wait for the frame's
 * end or load a scene first; ChangeStackTo then leaves states down to a common one and enters or
 * resumes the target. Changes, pushes and pops share one guard, so a nested one throws.
 */
#include "flow/States.h"
#include "core/DependencyInjector.h"
#include "engine/Scene.h"
#include "flow/LoadSceneState.h"
#include "flow/ScreenChange.h"
#include "foundation/SafeCall.h"
#include "foundation/TypeNames.h"

BaseState* BaseState::parent() const
{
    // Follows the objects, so moving a pop-up's object changes its parent.
    return object().parent() ? object().parent()->Get<BaseState>() : nullptr;
}

bool BaseState::isCurrent() const
{
    return States::current == this;
}

std::string BaseState::ToString() const
{
    return fmt::format("{} ({})", object().name, ShortNameOf(typeid(*this)));
}

void RootState::OnUpdate()
{
    throw std::logic_error("Root not allowed to be current!");
}

// One change at a time; over on every way out.
class States::Changing
{
public:
    explicit Changing(States& states) : m_states(states)
    {
        if (states.m_stateChanging)
            throw std::logic_error("[States] Nested call in state changing!");
        states.m_stateChanging = true;
    }
    Changing(const Changing&) = delete;
    ~Changing() { m_states.m_stateChanging = false; }

private:
    States& m_states;
};

States& States::Instance()
{
    if (!instance)
        throw std::logic_error("[States] The game has no states yet");
    return *instance;
}

void States::Awake()
{
    if (instance)
        throw std::logic_error("States already inited!");
    instance = this;
    KeepAcrossLoads(object());
    // The root sits on the same object as States, so a state whose object hangs directly below it
    // has the root as parent.
    RootState& root = object().Add<RootState>();
    Add(root, false);
    PutOnTop(root, false);
}

void States::OnDestroy()
{
    // A second States, refused in Awake, must not clear the pointers of the first.
    if (instance != this)
        return;
    instance = nullptr;
    current = nullptr;
}

void States::Update()
{
    if (current)
        current->OnUpdate();
}

void States::FixedUpdate()
{
    if (current)
        current->OnFixedUpdate();
}

void States::Add(BaseState& state, bool isPopup)
{
    if (Find(typeid(state), isPopup))
        throw std::logic_error("Dublicates states with Type: " + ShortNameOf(typeid(state)) + ". Use State with parameters or Popup state.");
    state.m_isPopupState = isPopup;
    state.SetEnabled(false);
    // The root shares this object, and switching that off would stop States itself.
    if (&state.object() != &object())
        state.object().SetActive(false);
    m_states.push_back(&state);
    state.OnInit();
}

BaseState* States::Find(const std::type_info& type, bool isPopup) const
{
    const auto found = std::ranges::find_if(m_states, [&](const BaseState* state) { return typeid(*state) == type && state->m_isPopupState == isPopup; });
    return found == m_states.end() ? nullptr : *found;
}

void States::Change(BaseState& state)
{
    DependencyInjector::ForgetTransientEntities();
    Instance().ChangeState(typeid(state));
}

static Task ChangeAfterFrame(TaskOwner&, Ref<BaseState> target)
{
    co_await EndOfFrame();
    // The state may have been destroyed while the task waited.
    if (target)
        States::Change(*target);
}

void States::ChangeState(const std::type_info& type)
{
    BaseState* target = Find(type, false);
    if (!target)
        throw std::logic_error("[States] State < " + ShortNameOf(type) + " > not found");
    if (ScreenChange::isUnderWay() && !m_stateChanging)
    {
        ChangeAfterFrame(*this, *target);
        return;
    }
    // Even the right scene does not count while another is loading, since it is about to be
    // replaced.
    if (!target->stateScene.empty() && (target->stateScene != ActiveScene().name || IsSceneLoading()))
        return State<LoadSceneState>()->LoadSceneAndSetState(*target);      // which comes back here when it is loaded
    const Changing change(*this);
    if (target != current)
        ChangeStackTo(*target);
}

void States::ChangeStackTo(BaseState& target)
{
    BaseState* anchor = current;                       // the lowest one that stays
    // Climbs to the target or its parent. From RacePlayState to RaceResultState it stops at
    // RaceRootState, so the race stays. From the map to RacePlayState it finds neither and throws
    // before anything is left.
    while (anchor && target.parent() != anchor && anchor != &target)
        anchor = anchor->parent();
    if (!anchor)
        throw std::logic_error("[States] Cannot Change state from " + current->ToString() + " to " + target.ToString());
    // Noted before the loop, after which current equals anchor in any case. An anchor that had
    // states above it is already paused and must not be paused twice.
    const bool comesOverCurrent = anchor == current;
    while (current != anchor)
        FlushTopState();
    if (current == &target)
        Resume(target);
    else
        PutOnTop(target, comesOverCurrent);
}

void States::PushState(const std::type_info& type)
{
    const Changing change(*this);
    BaseState* state = Find(type, true);
    if (!state)
        throw std::logic_error("[States] Popup State < " + ShortNameOf(type) + " > not found");
    if (state == current)
        return;
    // Hung below the current state, so that parent() leads back to it on the way out.
    state->object().SetParent(&current->object());
    PutOnTop(*state, true);
}

void States::PopState()
{
    const Changing change(*this);
    if (!current->parent())
        return;
    FlushTopState();
    Resume(*current);
}

void States::PutOnTop(BaseState& state, bool pausesCurrent)
{
    if (current && pausesCurrent)
    {
        current->OnPaused();
        current->SetEnabled(false);
    }
    // Set before OnEnter, so that the state already counts as current there.
    current = &state;
    state.object().SetActive(true);
    state.SetEnabled(true);
    EnterToState(state);
}

void States::FlushTopState()
{
    BaseState& top = *current;
    top.OnExit();
    // The parent is read before a pop-up goes back under States. It is not resumed here, since
    // ChangeStackTo may leave several states in a row.
    current = top.parent();
    top.SetEnabled(false);
    top.object().SetActive(false);
    if (top.m_isPopupState)
        top.object().SetParent(&object());
}

void States::Resume(BaseState& state)
{
    state.SetEnabled(true);
    state.OnResume();
}

void States::EnterToState(BaseState& state)
{
    state.OnEnter();
    EnterToNewStateEvent.Raise(state);
    state.OnPostEnter();
}

std::shared_ptr<const SceneLoad> States::InitiateSceneLoading(const std::string& sceneName)
{
    // A listener that throws does not prevent the load.
    TryCatchCall([] { SceneLoadingEvent.Raise(); });
    return LoadScene(sceneName);
}

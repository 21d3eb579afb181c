#pragma once
// The frame and the fixed step are each one written list, so nobody has to guess what runs before what.
// The game's lists are in app/Loop.cpp.
#include "engine/Object.h"

enum class CallbackKind : uint8_t
{
    None,
    FixedUpdate,
    Update,
    LateUpdate,
};

struct LoopEntry
{
    const char* name;
    void (*run)() = nullptr;                                     // a plain function,
    CallbackKind callback = CallbackKind::None;                  // or this callback
    bool (*takes)(const Component&) = nullptr;                   // of these components; null: of all that no other entry takes
};

template<class T>
bool IsA(const Component& component)
{
    return dynamic_cast<const T*>(&component) != nullptr;
}

template<class T> LoopEntry FixedUpdatesOf(const char* name) { return {name, nullptr, CallbackKind::FixedUpdate, IsA<T>}; }
template<class T> LoopEntry UpdatesOf(const char* name) { return {name, nullptr, CallbackKind::Update, IsA<T>}; }
inline LoopEntry OtherFixedUpdates() { return {"other fixed updates", nullptr, CallbackKind::FixedUpdate}; }
inline LoopEntry OtherUpdates() { return {"other updates", nullptr, CallbackKind::Update}; }
inline LoopEntry OtherLateUpdates() { return {"other late updates", nullptr, CallbackKind::LateUpdate}; }

// Components of one entry run in the order of their creation. The frame's list names RunFixedSteps where they belong.
void SetLoop(std::vector<LoopEntry> fixedStep, std::vector<LoopEntry> frame);
void RunFixedSteps();       // as many as the clock asks for, at most 10
void RunFrame();

struct LoopTime
{
    const char* name;
    float milliseconds;     // in the last frame
};
std::vector<LoopTime> LoopTimes();

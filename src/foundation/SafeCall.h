#pragma once
// Calls into other code whose failure must not break the caller: it is logged, and the caller goes on. An empty callback is
// no failure. A signal is raised as SafeCall([&] { changed.Raise(value); }).
#include "foundation/Console.h"
#include <utility>

template<class Callback, class... Args>
void CallIfSet(Callback&& callback, Args&&... args)
{
    if constexpr (std::is_pointer_v<std::remove_cvref_t<Callback>> || requires { callback.operator bool(); })
        if (!callback)
            return;
    callback(std::forward<Args>(args)...);
}

template<class Callback, class... Args>
void SafeCall(Callback&& callback, Args&&... args)
{
    try
    {
        CallIfSet(callback, std::forward<Args>(args)...);
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("Exception in callback: {}", error.what()));
    }
}

template<class Callback, class... Args>
void TryCatchCall(Callback&& callback, Args&&... args)         // logs the kind of the error instead of a heading
{
    try
    {
        CallIfSet(callback, std::forward<Args>(args)...);
    }
    catch (const std::exception& error)
    {
        Trace::LogException(error);
    }
}

/*
 * Exchanges screens and writes the stack of shown items to the console. Several new screens can be
 * opened together and are then pushed as a single item, after the old ones have been substituted.
 */
#include "flow/ContextOwner.h"
#include "foundation/spare/Console.h"

BaseContext& ContextOwner::ReplaceTop(ScreenType screen)
{
    PopContext();
    return HideStackAndPush(screen);
}

void ContextOwner::SubstituteMultipleAndPushMultiple(const std::vector<ScreenType>& old, const std::vector<ScreenType>& screens)
{
    for (const ScreenType screen : old)
        Substitute(GetContextByType(screen));
    ShownItem together{Kind::MultipleContexts, {}};
    for (const ScreenType screen : screens)
    {
        BaseContext& context = GetOrInitContext(screen);
        // The list is empty only for the first screen, so three screens get true, false, false.
        context.Open(together.contexts.empty());       // none of them shields the others
        DoActivateContext(context);
        together.contexts.emplace_back(context);
    }
    AddToShownOrderStack(std::move(together));
}

void ContextOwner::DbgLogContextStack() const
{
    // Indexed by the number of the kind, so the order must follow the enum and a new kind needs a
    // name here.
    static constexpr const char* names[] = {"ContextStackItem", "MultipleContextsAsOneStackItem", "SubstitutionContextStackItem",
                                            "VisibilityBreakerStackItem", "UnescapableBreakerStackItem"};
    std::string lines;
    for (size_t i = m_shownOrderStack.size(); i-- > 0;)
    {
        lines += fmt::format(" << [{}]", names[size_t(m_shownOrderStack[i].kind)]);
        for (const Ref<BaseContext>& context : m_shownOrderStack[i].contexts)
            lines += " " + (context ? context->object().name : "null");
        lines += "\n";
    }
    // An empty stack logs nothing.
    if (!lines.empty())
        Console::Log(fmt::format("[UI] Stack[{}]: (below)\n{}", m_shownOrderStack.size(), lines), "UI");
}

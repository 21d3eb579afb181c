#include "driving/input/InputUtils.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/Touches.h"
#include "foundation/Console.h"

bool InputUtils::IsTouch(FingerPhase phase, bool shouldCheckUi)
{
    return std::ranges::any_of(Input::Fingers(), [=](const Finger& finger)
    {
        return finger.phase == phase && (!shouldCheckUi || IsFingerOnWidget(finger.id));
    });
}

bool InputUtils::IsTouch(FingerPhase phase, const SceneObject* target)
{
    return IsTouch(phase, false) && IsPointerOverUIObject(target);
}

bool InputUtils::IsPointerOverUIObject()
{
    return GraphicAt(Input::PointerPosition()) != nullptr;
}

bool InputUtils::IsPointerOverUIObject(const SceneObject* target)
{
    const Canvas* canvas = target && target->activeInHierarchy() ? target->GetInParents<Canvas>() : nullptr;
    const RectTransform* rect = target ? target->Get<RectTransform>() : nullptr;
    return canvas && rect && rect->ContainsWorldPoint(Vector2(canvas->FromPixels(Input::PointerPosition())));
}

void TimeToDragIntegrator::AddTimedDrag(float time, float sqrDrag)
{
    m_drags.push_back({time, sqrDrag});
    const auto sum = [this](float TimedDrag::*part)
    {
        float total = 0;
        for (const TimedDrag& drag : m_drags)
            total += drag.*part;
        return total;
    };
    while (!m_drags.empty() && sum(&TimedDrag::time) > m_triggeringTimeThreshold)
        m_drags.pop_front();
    if (sum(&TimedDrag::sqrDrag) <= m_triggeringSqrDragDistanceThreshold)
        return;
    m_drags.clear();
    try
    {
        DragTriggerEvent.Raise();
    }
    catch (const std::exception& error)
    {
        Console::LogException(error);
    }
}

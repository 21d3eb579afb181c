/*
 * Passes the first CopActivatedEvent to the running BasicTutorsFSM, if there is one.
 */
#include "guidance/screens/UITutorialEventListenerContext.h"
#include "driving/DrivingEvents.h"
#include "flow/ScreenSample.h"
#include "guidance/tutorials/BasicTutorsFSM.h"

void UITutorialEventListenerContext::Awake()
{
    m_copActivated = GlobalEventSystem<CopActivatedEvent>::Subscribe([this](auto&)
    {
        // Ended before the check, so later events go unheard even when no tutorial was running.
        m_copActivated.End();
        if (BasicTutorsFSM* running = TutorialHelper::GetFSM())
            running->ProcessMeetPolice(owner);
    });
}

SCREEN_SAMPLE(UITutorialEventListenerContext, Unseen)
{
    sample.Screens().Push<UITutorialEventListenerContext>();
}

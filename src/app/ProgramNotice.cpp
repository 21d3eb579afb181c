/*
 * Shows a notice on a screen of its own when the game cannot start as usual. One component serves
 * both cases: TellRunning and TellCrashed differ only in the text keys they give it. The public
 * functions put it on a new root canvas, while the samples use the canvas that is already there.
 */
#include "app/ProgramNotice.h"
#include "data/texts/LocalizedText.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"

// Drawn by the game itself, since not every desktop has a message box for it.
class ProgramNotice : public Component
{
    DESCRIBED;
public:
    void Tell(const std::string& title, const std::string& message)        // keys
    {
        m_title->SetTag(title);
        m_message->SetTag(message);
    }

private:
    void Quit() { RequestQuit(); }

    void Update() override
    {
        // No screen lies behind this one, so going back means quitting.
        if (Input::BackPressed())
            Quit();
    }

    Ref<LocalizedText> m_title{this, "title"}, m_message{this, "message"};
};

HANDLERS(ProgramNotice, HANDLER(Quit));

static void TellRunning(SceneObject& canvas)
{
    NewScreen<ProgramNotice>(canvas).Tell("#game_is_running_title", "#game_is_running_message");
}

static void TellCrashed(SceneObject& canvas)
{
    NewScreen<ProgramNotice>(canvas).Tell("#game_has_crashed_title", "#game_has_crashed_message");
}

void TellGameIsRunning(const ProgramOptions&)
{
    // The log names the folder, which the notice does not, so whoever started the game from a
    // terminal can tell which one is in use.
    LogError(fmt::format("The game is already running on {}: close that one first", GetFolders().data.string()));
    TellRunning(NewRootCanvas().object());
}

void TellGameHasCrashed(const ProgramOptions&)
{
    TellCrashed(NewRootCanvas().object());
}

SCREEN_SAMPLE(ProgramNotice, Running)
{
    TellRunning(RootCanvas::instance->object());
    // Back ends the program here instead of leading to another screen.
    sample.hasWayBack = false;
}

SCREEN_SAMPLE(ProgramNotice, Crashed)
{
    TellCrashed(RootCanvas::instance->object());
    sample.hasWayBack = false;
}

// Goes through the whole game as a player does, the AI at the wheel, and saves a picture of each stop:
//     pictures_game <folder>
#include "Staging.h"
#include "app/Loop.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "engine/sound/Sound.h"
#include "engine/ui/controls/Button.h"
#include "raceui/RaceStates.h"

namespace
{
// Walks through the real game by clicking buttons found by name, and saves the screen at each
// stop. main prepares the window, clocks and layers, hands the car to the AI and starts the game;
// Play then follows one fixed path from the race list through a race, its result and a second race
// back to the list. Each step needs the one before it to have brought up its screen, because Press
// throws when it finds no such button.
std::string folder = ".";

void Save(const char* name)
{
    if (!WriteFileWhole(fmt::format("{}/{}.png", folder, name), EncodePng(ReadScreen())))
        LogError(fmt::format("Cannot write to {}", folder));
}

void Press(const char* name)
{
    for (Button* button : FindComponents<Button>())
        if (button->object().name == name)
            return button->Click();
    throw std::runtime_error(std::string("There is no button ") + name);
}

// Runs in steps of one second and gives up quietly after 300, so returning does not prove that the
// result is on screen.
void RunUntilResult()
{
    for (int second = 0; second < 300 && !States::IsCurrent<RaceResultState>(); ++second)
        Run(1);
}

void Play()
{
    Run(0.5f);
    Save("1_races");
    Press("next");
    Run(0.5f);
    Save("2_next_car");
    Press("start");
    Run(0.04f);
    Save("3_loading");
    Run(2);
    Save("4_intro");
    Run(12);
    Save("5_race");
    for (const char* view : {"5b_far", "5c_cockpit", "5d_bonnet"})
    {
        Press("cameraButton");
        Run(0.5f);
        Save(view);
    }
    Press("cameraButton");
    RunUntilResult();
    Run(0.5f);
    Save("6_result");
    Press("again");
    Run(8);
    Save("7_again");
    RunUntilResult();
    Press("leave");
    Run(0.5f);
    Save("8_races");
}
}

int main(int argc, char** argv)
{
    if (argc > 1)
        folder = argv[1];
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    StartSound(SoundBackend::None);
    Time::UseClocks(&clocks);
    SetGameLoop();
    SetCollisionLayers();
    PlayerCar::isDrivenByAI = true;
    StartGame({});
    Play();
    EndGame({});
    UnloadAllScenes();
    StopSound();
    StopGraphics();
    CloseWindow();
}

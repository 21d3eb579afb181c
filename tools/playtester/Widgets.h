#pragma once
// What a person can see on the screen.
#include "engine/Math.h"
#include <string>
#include <vector>

class BaseContext;
class SceneObject;

std::vector<BaseContext*> OpenScreens();               // the one in front last
std::string Whereabouts();                             // "RacePlayState: UIRaceWindowContext UIInGameMenuWindowContext"

// The shown widgets of that name. "buttons/exit" is an exit somewhere below a buttons, "row#3" the third of the rows.
std::vector<SceneObject*> FindWidgets(std::string_view name);
std::string NameOf(SceneObject& widget);               // by which FindWidgets finds only this one

std::string WordsOn(const SceneObject& widget);        // all that can be read on it and below, with spaces between
std::string WithoutTags(std::string_view text);
bool IsVisible(const SceneObject& widget);             // shown, and not faded away
Rect PixelsOf(SceneObject& widget);
bool IsInWindow(const Rect& pixels);                   // all of it
SceneObject* CoverOf(SceneObject& widget);             // what a click on its middle would meet instead; null: nothing
bool IsScrolledAway(SceneObject& widget);              // its middle lies outside its list

// Why the pointer could not press it now: "is greyed", "is covered by dim". Empty when it could.
std::string ObstacleTo(SceneObject& widget);

bool CanBePressed(std::string_view widget);            // one of that name
std::vector<SceneObject*> PressableControls();         // all that the pointer could press now

std::string DescribeScreens();                         // the open screens with their controls, texts and focus, in lines

#pragma once
#include <SDL_scancode.h>
#include <string>

std::string KeyName(SDL_Scancode key);            // "leftShift"; empty for keys that nobody needs
SDL_Scancode KeyCalled(std::string_view name);

/*
 * Keeps a copy of each text that is set, beside handing it to SDL while video is running. The copy
 * is read only when video is not running.
 */
#include "engine/device/Clipboard.h"
#include <SDL.h>

static std::string& OwnText()                // without a window there is no clipboard but ours
{
    static std::string text;
    return text;
}

std::string ClipboardText()
{
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        return OwnText();
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void SetClipboardText(const std::string& text)
{
    OwnText() = text;
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(text.c_str());
}

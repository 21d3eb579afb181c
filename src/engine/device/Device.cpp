/*
 * Answers what the game asks about its machine from SDL, OpenGL and the system's own files, and
 * keeps no state between calls. What depends on the screen first asks SDL_WasInit whether video is
 * running, so a run without a window gets a fallback, such as the window's size, 0 or an empty
 * text, and not an error. OpenLink and KeepScreenAwake act on the desktop instead of reporting on
 * it.
 */
#include "engine/device/Device.h"
#include "Version.h"
#include "engine/Log.h"
#include "engine/device/Window.h"
#include <GLES3/gl3.h>
#include <SDL.h>
#include <fmt/ranges.h>
#include <fstream>
#include <sodium.h>

std::string DeviceLanguage()
{
    struct Language { std::string_view code, name; };
    static constexpr Language languages[] = {
        {"en", "English"}, {"de", "German"}, {"pt", "Portuguese"}, {"ru", "Russian"}, {"tr", "Turkish"}, {"es", "Spanish"},
        {"ja", "Japanese"}, {"zh", "Chinese"}, {"fr", "French"}, {"it", "Italian"}, {"pl", "Polish"}, {"uk", "Ukrainian"},
        {"be", "Belarusian"}, {"bg", "Bulgarian"}, {"cs", "Czech"}, {"da", "Danish"}, {"nl", "Dutch"}, {"fi", "Finnish"},
        {"el", "Greek"}, {"he", "Hebrew"}, {"hu", "Hungarian"}, {"id", "Indonesian"}, {"ko", "Korean"}, {"nb", "Norwegian"},
        {"ro", "Romanian"}, {"sk", "Slovak"}, {"sv", "Swedish"}, {"th", "Thai"}, {"vi", "Vietnamese"}, {"ar", "Arabic"},
    };
    SDL_Locale* preferred = SDL_GetPreferredLocales();
    // The first entry is the language the player likes best. The code is copied into a string
    // because the list is freed on the next line. A code that is not in the table, or no list at
    // all, ends as "Unknown".
    const std::string code = preferred && preferred->language ? preferred->language : "";
    SDL_free(preferred);
    for (const Language& language : languages)
        if (language.code == code)
            return std::string(language.name);
    return "Unknown";
}

std::string PlatformName()
{
    return SDL_GetPlatform();
}

std::string DeviceMark()
{
    char name[256] = {};
    // One byte less than the zeroed buffer, so that a name that is cut short still ends in a zero.
    gethostname(name, sizeof name - 1);
    std::string id;                                    // of this installation of the system, so nobody finds the name by trying
    std::getline(std::ifstream("/etc/machine-id"), id);
    const std::string text = id + ' ' + name;
    unsigned char mark[16];
    // 16 bytes become 32 hexadecimal digits. Without the machine-id file the id stays empty and
    // the mark rests on the name alone.
    crypto_generichash(mark, sizeof mark, reinterpret_cast<const unsigned char*>(text.data()), text.size(), nullptr, 0);
    return fmt::format("{:02x}", fmt::join(mark, ""));
}

std::string VersionText()
{
    return GAME_VERSION;
}

Vector2 ScreenSize()
{
    SDL_DisplayMode mode;
    if (SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetDesktopDisplayMode(0, &mode) == 0)
        return Vector2(mode.w, mode.h);
    return WindowSize();
}

float ScreenDensity()
{
    float density = 0;
    if (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_GetDisplayDPI(0, &density, nullptr, nullptr) != 0)
        return 0;
    return density;
}

std::string GpuName()
{
    if (!SDL_WasInit(SDL_INIT_VIDEO) || !SDL_GL_GetCurrentContext())
        return {};
    // glGetString gives null on an error, and a std::string must not be made from null.
    const auto name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name ? name : "";
}

bool OpenLink(const std::string& link)
{
    constexpr std::string_view allowed[] = {"https://", "http://", "mailto:"};
    const bool isAllowed = std::ranges::any_of(allowed, [&](std::string_view scheme) { return link.starts_with(scheme); });
    const size_t longest = link.starts_with("mailto:") ? 100'000 : 2000;       // a mail brings its text along, as one argument
    // As unsigned char, the bytes of UTF-8 letters count as 128 and more and pass, while spaces,
    // line breaks and other control characters do not.
    const bool isPlain = link.size() < longest && std::ranges::all_of(link, [](unsigned char c) { return c > 32 && c != 127; });
    if (!isAllowed || !isPlain)
    {
        LogWarning(fmt::format("Refused to open the link '{:.80}'", link));
        return false;
    }
    return SDL_OpenURL(link.c_str()) == 0;       // starts xdg-open itself, without a shell
}

void KeepScreenAwake(bool awake)
{
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        return;
    if (awake)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

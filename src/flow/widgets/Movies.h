#pragma once
// What lies over a film that a ClipPlayer plays.
#include "engine/ui/ClipPlayer.h"
#include "engine/ui/text/Text.h"

class MovieUIController : public Component
{
public:
    Ref<ClipPlayer> moviePlayer;

    void Skip();
};

// The film's events choose the line: {"time": 2, "call": "OnSubtitlesEvent(0)"}.
class SubtitlesSwitcher : public Component
{
public:
    std::vector<std::string> lines;                    // keys of texts
    Ref<Text> subtitlesText;

    void OnSubtitlesEvent(int idOrTurnoff);            // outside the list: none

    void Awake() override { OnSubtitlesEvent(-1); }
};

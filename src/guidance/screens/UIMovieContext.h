#pragma once
// What lies over the film at the first start: its bars, its words, and the button that skips it.
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"

class UIMovieContext : public BaseContext
{
public:
    void HideTexts() { m_textCanvas->SetActive(false); }

    bool TryGoBack() override;

private:
    DESCRIBED;
    void SkipMovie();

    Ref<SceneObject> m_textCanvas{this, "TextCanvas"};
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

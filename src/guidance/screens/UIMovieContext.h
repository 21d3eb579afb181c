#pragma once
// What lies over the film at the first start: its bars, its words, and the button that skips it.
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

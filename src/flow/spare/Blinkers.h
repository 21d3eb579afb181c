#pragma once
// Widgets that pulse or blink by themselves. They stand still in a pause.
#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "flow/UIUtils.h"

// An image that comes and goes evenly.
class SmoothAlphaFader : public Component
{
public:
    Ref<Image> fadingImage;                            // empty: the one beside it
    float fadeRate = 1;                                // alpha a second

    void EnableFading(bool isEnabled, Color defaultColor);
    void EnableFading(bool isEnabled) { EnableFading(isEnabled, {1, 1, 1, 0}); }
    void InitTimer() { m_timeToFade = 1 / fadeRate; }

    void Update() override;

private:
    Image* image() const { return fadingImage ? fadingImage.get() : Get<Image>(); }

    bool m_isFading = false, m_isRising = true;
    float m_timeToFade = 0;                            // seconds until it turns round
};

// An image that swings between two colours.
class SmoothColorFader : public Component
{
public:
    float fadeRate = 1;                                // swings a second
    Ref<Image> targetImage;
    Color firstColor = UIUtils::successColor, secondColor = UIUtils::failColor;

    void EnableFading(bool isEnabled);                 // false leaves the colour as it is

    void Update() override;

private:
    float m_currentRatio = 0;
    bool m_isOnWayBack = false;
};

// Fades the text beside it in and out.
class TextAlphaChanger : public Component
{
public:
    float hideTime = 0.25f, showTime = 0.5f;           // seconds

    void SetAlpha(float alpha);
    void SetVisible(bool visible);

private:
    Fresh<Tween> m_change;
    bool m_changesToVisible = false;
};

// The image beside it takes another colour every other half second.
class ColorBlinker : public Component
{
public:
    Color targetColor;

    void StartBlinking();                              // not while it is hidden
    void StopBlinking();                               // also needed after it was hidden while blinking

    void Awake() override;

private:
    Task Blink();

    Ref<Image> m_blinkingButton;
    Color m_srcColor;
    Fresh<bool> m_isAlreadyBlinking;
};

// The engine's warning light: it flashes, flickers, and stays on.
class CheckEngineAnimator : public Component
{
public:
    Ref<CanvasGroup> canvasGroup;
    float fadeTime = 0.6f;                             // seconds for each of its eight steps

    void PlaySequence();

private:
    Fresh<Tween> m_sequence;
};

// Turns by itself, clockwise.
class Spinner : public Component
{
public:
    void Update() override;
};

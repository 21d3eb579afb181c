/*
 * Animates images and texts in three ways: the two faders and the spinner take a step in Update,
 * the text changer and the warning light run tweens, and the colour blinker runs a task that waits
 * between colours. Steps are scaled by the time since the last frame, so their pace does not hang
 * on the frame rate. Layouts start and stop the effects through the handlers registered here,
 * while the spinner needs no start.
 */
#include "flow/spare/Blinkers.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/Handlers.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(SmoothAlphaFader, FIELD(fadingImage), FIELD(fadeRate));
TEMPLATE_COMPONENT(SmoothAlphaFader);
// EnableFading has two overloads, so the entry is written out to pick the one that takes the bool
// alone.
HANDLERS(SmoothAlphaFader, HandlerEntry{"EnableFading", [](Component& fader, std::string_view on)
{
    static_cast<SmoothAlphaFader&>(fader).EnableFading(ArgumentAs<bool>(on));
}});
DESCRIBE(SmoothColorFader, FIELD(fadeRate), FIELD(targetImage), FIELD(firstColor), FIELD(secondColor));
TEMPLATE_COMPONENT(SmoothColorFader);
HANDLERS(SmoothColorFader, HANDLER(EnableFading));
DESCRIBE(TextAlphaChanger, FIELD(hideTime), FIELD(showTime));
TEMPLATE_COMPONENT(TextAlphaChanger);
HANDLERS(TextAlphaChanger, HANDLER(SetAlpha), HANDLER(SetVisible));
DESCRIBE(ColorBlinker, FIELD(targetColor));
TEMPLATE_COMPONENT(ColorBlinker);
HANDLERS(ColorBlinker, HANDLER(StartBlinking), HANDLER(StopBlinking));
DESCRIBE(CheckEngineAnimator, FIELD(canvasGroup), FIELD(fadeTime));
TEMPLATE_COMPONENT(CheckEngineAnimator);
HANDLERS(CheckEngineAnimator, HANDLER(PlaySequence));
DESCRIBE(Spinner, STORED_AS("Spinner"));
TEMPLATE_COMPONENT(Spinner);

void SmoothAlphaFader::EnableFading(bool isEnabled, Color defaultColor)
{
    // Turning it off resets the image as well: with the default colour, white at alpha 0, the
    // image disappears.
    m_isFading = isEnabled;
    m_isRising = true;
    InitTimer();
    if (Image* shown = image())
        shown->SetColor(defaultColor);
}

void SmoothAlphaFader::Update()
{
    Image* shown = m_isFading ? image() : nullptr;
    if (!shown)
        return;
    // The timer lasts 1 / fadeRate seconds, just what the alpha needs from one end to the other.
    // At a rate of 2 a way takes half a second. The timer decides when to turn, not the alpha, so
    // fadeRate must be above 0.
    shown->SetAlpha(MoveTowards(shown->color().a, m_isRising ? 1 : 0, fadeRate * Time::Delta()));
    m_timeToFade -= Time::Delta();
    if (m_timeToFade >= 0)
        return;
    m_isRising = !m_isRising;
    InitTimer();
}

void SmoothColorFader::EnableFading(bool isEnabled)
{
    SetEnabled(isEnabled);
    if (!isEnabled)
        return;
    m_currentRatio = 0;
    m_isOnWayBack = false;
    if (targetImage)
        targetImage->SetColor(firstColor);
}

void SmoothColorFader::Update()
{
    // The ratio runs from 0 to 1 both ways and is mirrored on the way back: 0.25 then means 0.75
    // of the second colour. Drawing before the ratio moves on keeps it from passing 1 here.
    if (targetImage)
        targetImage->SetColor(Lerp(firstColor, secondColor, m_isOnWayBack ? 1 - m_currentRatio : m_currentRatio));
    m_currentRatio += Time::Delta() * fadeRate;
    if (m_currentRatio <= 1)
        return;
    m_currentRatio = 0;
    m_isOnWayBack = !m_isOnWayBack;
}

void TextAlphaChanger::SetAlpha(float alpha)
{
    if (Text* text = Get<Text>())
        text->SetAlpha(alpha);
}

void TextAlphaChanger::SetVisible(bool visible)
{
    Text* text = Get<Text>();
    // A change that already goes the right way is left alone, or repeated calls would start its
    // time anew. The flag counts only while the tween runs.
    if (!text || (m_change.IsRunning() && m_changesToVisible == visible))
        return;
    m_change.Kill();
    m_changesToVisible = visible;
    if (const float alpha = visible ? 1 : 0; text->color().a != alpha)
        m_change = TweenAlpha(*text, alpha, visible ? showTime : hideTime);
}

void ColorBlinker::Awake()
{
    m_blinkingButton = GetExistingComponent<Image>(object());
    if (m_blinkingButton)
        m_srcColor = m_blinkingButton->color();
}

void ColorBlinker::StartBlinking()
{
    if (m_isAlreadyBlinking || !m_blinkingButton || !object().activeInHierarchy())
        return;
    m_isAlreadyBlinking = true;
    Blink();
}

void ColorBlinker::StopBlinking()
{
    if (!m_isAlreadyBlinking)
        return;
    m_isAlreadyBlinking = false;
    StopTasks();
    // The task may have been stopped in its lit half, so the first colour is put back.
    m_blinkingButton->SetColor(m_srcColor);
}

Task ColorBlinker::Blink()
{
    // Has no end of its own and runs until StopTasks. It begins with the lit half, so the change
    // shows at once.
    for (bool lit = true;; lit = !lit)
    {
        m_blinkingButton->SetColor(lit ? targetColor : m_srcColor);
        co_await Seconds(0.5);
    }
}

void CheckEngineAnimator::PlaySequence()
{
    object().SetActive(true);
    m_sequence.Kill();
    // The first fade has to start from nothing, also when an earlier sequence was cut off halfway.
    canvasGroup->alpha = 0;
    const auto fade = [this](float alpha) { return TweenAlpha(*canvasGroup, alpha, fadeTime).Ease(Ease::OutCubic); };
    TweenSequence sequence;
    // Three yoyo loops go up, down and up again, so both groups end at 1. Three fades, one down to
    // half, three more and the wait make eight steps, 4.8 seconds at the default time.
    sequence.Append(fade(1).Loops(3, LoopKind::Yoyo)).Append(fade(0.5f)).Append(fade(1).Loops(3, LoopKind::Yoyo)).Wait(fadeTime);
    m_sequence = sequence.BelongsTo(*this);
}

void Spinner::Update()
{
    constexpr float speed = 100;                       // degrees a second
    constexpr float longestStep = 0.1f;                // seconds: after a slow frame it does not jump
    // A frame of half a second turns it by 10 degrees and not by 50.
    transform().SetLocalRotation(transform().localRotation() * Euler(0, 0, -speed * std::min(Time::Delta(), longestStep)));
}

#pragma once
// How far something has come: a fill with a slanted edge, and rows of segments.
#include "engine/ui/Image.h"
#include "foundation/ResourcesUtils.h"

// A picture that fills from left to right. Its leading edge turns like a needle about a point below it.
class ImageCustomFill : public Graphic
{
public:
    float yOffset = 100;                               // units from the lower edge down to that point
    SpriteRef sprite;                                  // keeps its shape; null: a plain rectangle, always whole

    float fillAmount() const { return m_fillAmount; }  // 0 to 1
    void SetFillAmount(float amount);
    void SetNativeSize();                              // one unit for each pixel of the sprite

    void Draw(Painter& painter) override;

private:
    bool HasChanged() override { return m_drawnSprite != sprite || m_drawnOffset != yOffset; }
    Rect DrawingRect() const;

    float m_fillAmount = 0;
    SpriteRef m_drawnSprite;
    float m_drawnOffset = 0;
};

// The first segments have a colour, the others are clear.
class DiscreteProgressBar : public Component
{
public:
    std::vector<Ref<Image>> foregroundBars;            // left to right
    Color setToColor;

    int value() const { return m_value; }
    void SetValue(int filledSegments);
    void SetValueByRatio(float ratio);

private:
    int m_value = 0;
};

// Segments that are done, then some that are pending (what an upgrade would add or take), then empty ones.
// They are the children of its child "segments", or UpdateSegments makes them.
class DiscreteProgressBarExt : public Component
{
public:
    int segmentsCount = 10;                            // for UpdateSegments, like the next two
    float segmentWidth = 4;                            // units
    Ref<SceneObject> barContainer;
    int mainValue = 5;                                 // done segments
    int secondaryValue = 7;                            // where the pending ones end
    bool fillWhenFull = true;
    bool lastSegmentFill = false;
    SpriteRef progressInactive, progressActive, progressSecondaryActive;
    SpriteRef progressSecondaryNoGoodActive, progressFull;     // only with them are the bad and the full colour used
    Color colorInactive, colorActive, colorFull, colorSecondaryGood, colorSecondaryBad;

    int segments() const { return m_segments; }        // of the last UpdateSegments
    int value() const { return m_value; }              // as last painted
    int secValue() const { return m_secValue; }

    void UpdateSegments();
    void UpdateValue();
    void SetValueByRatio(float ratio);
    void SetSecValueByRatio(float ratio, bool nogood);
    void SetValueByRatioLastFilled(float ratio, bool nogood);  // the last filled segment shows as pending

    void Awake() override;

private:
    Color ColorOf(int segment) const;

    std::vector<Ref<Image>> m_barSegments;
    int m_segments = 0, m_value = 0, m_secValue = 0;
    bool m_redbar = false;
};

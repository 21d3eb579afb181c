/*
 * Shows small marks on widgets: a text that can fade away, a picture, or a row of pictures. The
 * badges switch their container, or their own object when none is set, and look up a missing text
 * or image below themselves at first use. The pool uses its own children as slots: Set calls
 * Allocate to get enough of them, then fills them through GetImage.
 */
#include "flow/widgets/Badges.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "foundation/Lists.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(TextBadge, FIELD(container), FIELD(valueText), FIELD(autoHideTime));
TEMPLATE_COMPONENT(TextBadge);
DESCRIBE(ImageBadge, FIELD(container), FIELD(image));
TEMPLATE_COMPONENT(ImageBadge);
DESCRIBE(SpriteArrayComponent, FIELD(sprites));
TEMPLATE_COMPONENT(SpriteArrayComponent);
DESCRIBE(ImagesPool, STORED_AS("ImagesPool"));
TEMPLATE_COMPONENT(ImagesPool);

Text* TextBadge::Value()
{
    if (!valueText)
        valueText = object().GetInChildren<Text>(true);
    return valueText.get();
}

void TextBadge::Set(std::string_view value, bool forceSetActive)
{
    if (forceSetActive)
        SetActive(true);
    if (Text* text = Value())
        text->SetText(value);
    // A badge that does not hide itself needs no group, so none is added. If there is one, it goes
    // on to be made opaque again.
    if (autoHideTime <= 0 && !Get<CanvasGroup>())
        return;
    CanvasGroup& fading = GetOrAddComponent<CanvasGroup>(object());
    // An earlier fade would go on lowering the alpha of the new value. The new fade starts at once
    // and takes the whole autoHideTime; at its end the badge is transparent but still active.
    KillTweens(fading);
    fading.alpha = 1;
    if (autoHideTime > 0)
        TweenAlpha(fading, 0, autoHideTime);
}

void TextBadge::SetActive(bool active)
{
    (container ? *container : object()).SetActive(active);
}

void TextBadge::SetColor(Color color)
{
    if (Text* text = Value())
        text->SetColor(color);
}

void ImageBadge::Set(SpriteRef sprite)
{
    SetActive(true);
    if (!image)
        image = object().GetInChildren<Image>(true);
    // Without a sprite the badge is still shown, with the picture that it had before.
    if (image && sprite)
        image->sprite = std::move(sprite);
}

void ImageBadge::SetActive(bool active)
{
    (container ? *container : object()).SetActive(active);
}

void SpriteArrayComponent::SetImage(SpriteRef sprite)
{
    if (Image* shown = image())
    {
        // Has to come before the move, which may leave the pointer empty. Without a sprite the
        // image is turned off, as it would otherwise draw a plain rectangle.
        shown->SetEnabled(sprite != nullptr);
        shown->sprite = std::move(sprite);
    }
}

SpriteRef SpriteArrayComponent::GetImageByIndex(int index) const
{
    return SafeAt(sprites, index);
}

void ImagesPool::Awake()
{
    if (!GetImage(0))
        LogError("Pool need minimum one image container!");
}

Image* ImagesPool::GetImage(int index) const
{
    const SceneObject* slot = SafeAt(object().children(), index);
    return slot ? slot->GetInChildren<Image>(true) : nullptr;
}

void ImagesPool::Allocate(int count)
{
    // This must stay a reference: the copies become children of this object, so the size grows and
    // the loop ends. With 2 slots and a count of 5, three copies of the first are made. Without
    // any slot there is nothing to copy.
    const std::vector<SceneObject*>& slots = object().children();
    while (!slots.empty() && int(slots.size()) < count)
        Instantiate(*slots.front(), &object());
    // Surplus slots are hidden and not destroyed, so a later, larger count uses them again.
    for (size_t i = 0; i < slots.size(); ++i)
        slots[i]->SetActive(int(i) < count);
}

void ImagesPool::Set(std::span<const SpriteRef> sprites)
{
    Allocate(int(sprites.size()));
    // When the pool has no slots, GetImage finds nothing and the sprites are dropped.
    for (size_t i = 0; i < sprites.size(); ++i)
        if (Image* image = GetImage(int(i)))
            image->sprite = sprites[i];
}

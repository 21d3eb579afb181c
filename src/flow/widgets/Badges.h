#pragma once
// Small things that most screens are made of.
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "foundation/ResourcesUtils.h"

// A text that is shown when there is something to say.
class TextBadge : public Component
{
public:
    Ref<SceneObject> container;                        // what is shown and hidden; empty: its own object
    Ref<Text> valueText;                               // empty: the first one on or below its object
    float autoHideTime = 0;                            // seconds in which it fades after each change; 0: it stays

    void Set(std::string_view value, bool forceSetActive = true);
    void SetActive(bool active);
    void SetColor(Color color);

private:
    Text* Value();
};

// The same for a picture.
class ImageBadge : public Component
{
public:
    Ref<SceneObject> container;                        // empty: its own object
    Ref<Image> image;                                  // empty: the first one on or below its object

    void Set(SpriteRef sprite);                        // and shows it; null keeps the picture that it has
    void SetActive(bool active);
};

// Shows one of several pictures on the image beside it. Images by kind of race, booster or boss derive from it.
class SpriteArrayComponent : public Component
{
public:
    std::vector<SpriteRef> sprites;

    Image* image() const { return Get<Image>(); }
    virtual void SetImageByIndex(int index) { UnsafeSetImageByIndex(index); }
    virtual void SetImage(SpriteRef sprite);           // null hides the image
    virtual SpriteRef GetImageByIndex(int index) const;    // null outside the list
    void UnsafeSetImageByIndex(int index) { SetImage(GetImageByIndex(index)); }

    // Spare
    void SetAlpha(float alpha) { if (image()) image()->SetAlpha(alpha); }
};

// A row of pictures of any length. Each child is a slot with an image in it; new ones are copies of the first.
class ImagesPool : public Component
{
public:
    void Set(std::span<const SpriteRef> sprites);
    void Allocate(int count);                          // the slots beyond it rest
    Image* GetImage(int index) const;                  // null without such a slot

    void Awake() override;
};

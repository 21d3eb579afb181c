#pragma once
// What the rest of the game may ask about the look of cars.
#include "engine/Object.h"
#include <memory>

class Image;

class CarPopExhaust : public Component                 // back-fire
{
};

// Cars as pictures, for lists and rewards.
class IPreviewImageProvider
{
public:
    virtual ~IPreviewImageProvider() = default;
    virtual void Setup(Image& image) = 0;
    virtual void Free(Image& image) = 0;
};

struct CarPreviews
{
    static std::shared_ptr<IPreviewImageProvider> ProvideCarPreviewImage(int carId, bool policeVisual) { return nullptr; }   // null: none
};

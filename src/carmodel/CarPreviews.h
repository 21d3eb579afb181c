#pragma once
// Cars as pictures, for lists and rewards.
#include <memory>

class Image;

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

#pragma once
#include "carmodel/CarModel.h"
#include "core/Service.h"

// For designers, while the garage is open: photographs one car after the other, and goes when it is done.
class CarPreviewsMaker : public Component
{
    void Start() override { MakeAll(); }

    Task MakeAll()
    {
        const Task making = Service<CarPreviews>().MakePreviews();
        co_await making;
        Destroy(*this);
    }
};

#pragma once
#include "engine/render/MeshRenderer.h"
#include <functional>

// Beside a renderer: its own copies of its materials, made when first asked for. Each costs a draw call from then on.
class MaterialAccessor : public Component
{
public:
    int Count() const;
    Material* Get(int index);                  // null for an empty slot
    void ForEach(const std::function<void(Material&)>& action);
};

/*
 * Keeps a car's layers in order by index and lets a layer take over a placement or another layer's
 * look. Inserting and moving both end in AddLayer, which checks for room and marks the livery for
 * baking.
 */
#include "carmodel/spare/VinylWrapEditor.h"
#include "carmodel/vinyls/Livery.h"

void LiveryLayer::SetProjectionMatrix(const Matrix4& matrix)
{
    position = VinylWrapEditor::GetPosition(matrix);
    rotation = VinylWrapEditor::GetRotation(matrix);
    scale = Vector2(VinylWrapEditor::GetScale(matrix));
}

void LiveryLayer::CopyFrom(const VinylLayer& source)
{
    // The own placement is laid over a copy, and assigning just the base part leaves the record of
    // the last bake alone, so IsDirty still sees the change.
    VinylLayer taken = source;
    taken.position = position;
    taken.rotation = rotation;
    taken.scale = scale;
    VinylLayer::operator=(std::move(taken));
}

int Livery::GetIndexOfLayer(const LiveryLayer* layer) const
{
    const auto found = std::ranges::find(m_layers, layer, &std::shared_ptr<LiveryLayer>::get);
    return found == m_layers.end() ? -1 : int(found - m_layers.begin());
}

void Livery::InsertLayer(int index, std::shared_ptr<LiveryLayer> layer)
{
    if (index < 0 || index > int(m_layers.size()))
        throw std::out_of_range("index is out of range.");
    AddLayer(std::move(layer));
    // The new layer went to the end and is turned into place: A, B, C and X at index 1 become A,
    // X, B, C.
    std::rotate(m_layers.begin() + index, m_layers.end() - 1, m_layers.end());
}

void Livery::ReplaceLayer(std::shared_ptr<LiveryLayer> layer, int index)
{
    m_layers.at(size_t(index)) = std::move(layer);
    Invalidate();
}

void Livery::MoveLayer(int index, int newIndex)
{
    if (size_t(index) >= m_layers.size() || size_t(newIndex) >= m_layers.size())
        return;
    // Holds the layer through the erase, which also frees a place for InsertLayer in a full stack.
    // The new index counts without the moved layer: A from 0 to 2 in A, B, C gives B, C, A.
    const std::shared_ptr<LiveryLayer> layer = m_layers[size_t(index)];
    m_layers.erase(m_layers.begin() + index);
    InsertLayer(newIndex, layer);
}

void Livery::RemoveLayer(const LiveryLayer* layer)
{
    const int index = GetIndexOfLayer(layer);
    if (index < 0)
        return;
    m_layers.erase(m_layers.begin() + index);
    Invalidate();
}

/*
 * Opens and closes the editing of one registered car, which gets a last update before it is let
 * go.
 */
#include "carmodel/vinyls/VinylWorker.h"

void VinylWorker::StartEditMode(CarModel& car)
{
    if (std::ranges::count(m_cars, &car) == 0)
        throw std::logic_error("This car was not registered.");
    m_editingCar = &car;
    m_editingMeshes.clear();
}

void VinylWorker::CompleteEditMode()
{
    if (m_editingCar)
        Update(*m_editingCar);
    m_editingCar = nullptr;
    m_editingMeshes.clear();
}

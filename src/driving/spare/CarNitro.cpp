/*
 * Sets how much nitro a car can hold; zero or less throws and leaves the old limit in place.
 */
#include "driving/nitro/CarNitro.h"

void CarNitro::SetNitroMax(float nitro)
{
    if (nitro <= 0)
        throw std::invalid_argument("A car needs room for nitro");
    m_nitroMax = nitro;
}

#pragma once
#include "carmodel/CarBody.h"

// Who sits at the wheel, seen through the windows. He is as flat as the seats, but they are painted on, and he lies on the glass:
// cars in the garage wear the same skin, and are empty. He is merged with the body, and costs it 40 to 105 triangles.
CarFaces BuildDriver(const CarShape& shape, CarDetail detail);

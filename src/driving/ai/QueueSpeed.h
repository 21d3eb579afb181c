#pragma once

class BaseCar;

// m/s at which the car can still be held behind whoever is in its way. The AI itself brakes gently, seconds ahead: that is not
// enough where a queue stands behind a bend.
float GetQueueSpeed(const BaseCar& car);

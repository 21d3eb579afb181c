#pragma once
// Game cars and who drives them. What the rest of the game may ask for:
//
//     BaseCar         any car: where it is, how fast, its place on the road, its events               BaseCar.h
//     CarUtils        who drives it, how exactly it is simulated                                      CarUtils.h
//     PlayerCar       takes the player's steering and pedals                                          PlayerCar.h
//     RacerCar        starts with the race, has nitro and perks; RivalCar and CopCar drive by themselves
//     RezoAIManager   drives all AI cars of a race                                                    RezoAIManager.h
//
// What a racing car may carry besides: TrickDetector and CarNitroRecovery (risky driving pays nitro), CarResetToTrack (puts
// it back on the road), CarHealth, CollisionResponses.h, and for the player PlayerCarExtras.h.
//
// A car is put together in this order: RigidBody, Car, BaseCar, RacerCar, then its role. Then, whoever spawned it:
//
//     car.object().Send(&ISpawned::OnSpawn);             // finds its role, and a driver for it
//     car.SetSpawnPosition(place, rotation, velocity);
//     CarUtils::SetControlAsTraffic(car);                // traffic has no role that would do it
#include "driving/BaseCar.h"
#include "driving/CarUtils.h"
#include "driving/CopCar.h"
#include "driving/PlayerCar.h"
#include "driving/RacerCar.h"
#include "driving/ai/RezoAIManager.h"

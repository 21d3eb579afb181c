#pragma once
// Gus's workshop, where the garage's car stands. There is one for the whole run, hidden until a state shows it by
// GarageEnvironment::SetActive.

void BuildWorkshop();                                  // nothing when it is there already

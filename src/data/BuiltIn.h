#pragma once
// What the game itself brought, also while the tables and tuning of a server stand in its place.
class ISchema;
struct GlobalParams;

const GlobalParams& BuiltInTuning();
bool ReadBuiltIn(ISchema& table);                      // names what is wrong with its file

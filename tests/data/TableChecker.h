#pragma once
#include <string>
#include <vector>

// What is wrong with the tables as they are loaded: references that lead nowhere, by table, record and field.
std::vector<std::string> FindBrokenReferences();

// What the files in content/DB say and no record takes in: misspelt fields, values and enumerations.
std::vector<std::string> FindUnreadValues();

#pragma once
#include <string>

struct HuaweiProduct                                   // a row of that store's list of products
{
    std::string productID;
    bool isConsumable = false;
};

#pragma once
#include <string>

struct ContainerIDs
{
    static std::string GetContainerPrePack_1_52(int number);           // 1 to 12
};

/*
 * Keeps the prefix and the number range, 1 to 12, from which prepack container ids are made.
 */
#pragma once
#include <string>

struct ContainerIDs
{
    static constexpr const char* CONTAINER_PRE_PACK_152_PREFIX = "container_prepack_1.52_";
    static constexpr int CONTAINER_PRE_PACK_152_MIN = 1, CONTAINER_PRE_PACK_152_MAX = 12;

    static std::string GetContainerPrePack_1_52(int number);
};

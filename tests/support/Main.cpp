#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include <doctest/doctest.h>

#ifdef __SANITIZE_ADDRESS__
// Graphics drivers keep some memory. Once they are unloaded the leak checker takes it for lost, so they stay.
extern "C" int dlclose(void*) noexcept
{
    return 0;
}
#endif

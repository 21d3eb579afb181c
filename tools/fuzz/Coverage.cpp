// GCC calls this at each branch. The search for bytes goes by counters, so each place in the code counts in one of them.
#include <cstdint>

__attribute__((section("__libfuzzer_extra_counters"))) static uint8_t counters[1 << 17];

extern "C" void __sanitizer_cov_trace_pc()
{
    const auto place = reinterpret_cast<uintptr_t>(__builtin_return_address(0));
    ++counters[(place * 0x9E3779B97F4A7C15u) >> 47];
}

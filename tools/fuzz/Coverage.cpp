// GCC marks branches and comparisons by calls, of which clang's fuzzer knows only some. So each place in the code counts in
// one of the counters that the fuzzer watches (the linker sends the calls of __sanitizer_cov_trace_pc here).
#include <cstdint>

__attribute__((section("__libfuzzer_extra_counters"))) static uint8_t counters[1 << 16];

extern "C" void __wrap___sanitizer_cov_trace_pc()
{
    const auto place = reinterpret_cast<uintptr_t>(__builtin_return_address(0));
    ++counters[(place * 0x9E3779B97F4A7C15u) >> 48];
}

extern "C" void __sanitizer_cov_trace_cmpf(float, float) {}
extern "C" void __sanitizer_cov_trace_cmpd(double, double) {}

#pragma once

// Before a function whose loops are worth eight lanes: compiled for AVX2 as well, and chosen when the program
// starts. Its results are the same to the last bit, for nothing is fused. Empty where compiler or system
// can't.
#if defined(__x86_64__) && defined(__gnu_linux__) && defined(__GNUC__) && !defined(__clang__)                \
    && !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
#define WIDE_REGISTERS __attribute__((target_clones("avx2", "default")))
#else
#define WIDE_REGISTERS
#endif

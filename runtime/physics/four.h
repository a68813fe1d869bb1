#pragma once

// Four numbers at a time. The compiler turns these into SSE2, NEON or plain arithmetic, with equal results.
using Four = float __attribute__((vector_size(16)));
using FourFlags = int __attribute__((vector_size(16)));

inline Four four(float value) { return Four{value, value, value, value}; }
inline Four lower(Four a, Four b) { return a < b ? a : b; }
inline Four higher(Four a, Four b) { return a > b ? a : b; }

// Bit 0 for the first flag, to bit 3 for the last.
inline int bits(FourFlags flags)
{
#ifdef __SSE2__
    return __builtin_ia32_movmskps(reinterpret_cast<Four>(flags));
#else
    return (flags[0] & 1) | (flags[1] & 2) | (flags[2] & 4) | (flags[3] & 8);
#endif
}

// Counts the memory that each thread allocates and frees. Exactly one source file of a program includes this.
//
// With a sanitizer, which has an allocator of its own, nothing is counted.
#pragma once

#include <cstdlib>

inline thread_local int allocatorCalls = 0;

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr bool allocatorCounts = false;
#else
constexpr bool allocatorCounts = true;

// All of the program allocates through these, operator new too.
extern "C" {
void* __libc_malloc(size_t size);
void* __libc_calloc(size_t count, size_t size);
void* __libc_realloc(void* block, size_t size);
void __libc_free(void* block);

void* malloc(size_t size)
{
    ++allocatorCalls;
    return __libc_malloc(size);
}

void* calloc(size_t count, size_t size)
{
    ++allocatorCalls;
    return __libc_calloc(count, size);
}

void* realloc(void* block, size_t size)
{
    ++allocatorCalls;
    return __libc_realloc(block, size);
}

void free(void* block)
{
    if (block) ++allocatorCalls;
    __libc_free(block);
}
}
#endif

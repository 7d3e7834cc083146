#include "tests/engine/allocations.h"
#include <cstdlib>
#include <new>

static thread_local long count = 0;

long allocations()
{
    return count;
}

#ifndef __SANITIZE_ADDRESS__  // it counts and checks by itself, and drivers mix the two kinds
void* operator new(size_t size)
{
    ++count;
    if (void* p = std::malloc(size)) return p;
    throw std::bad_alloc();
}

void operator delete(void* p) noexcept
{
    std::free(p);
}

void operator delete(void* p, size_t) noexcept
{
    std::free(p);
}
#endif

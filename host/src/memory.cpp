// Memory that the host and externals hand to each other.

#include <cstdlib>

#include <max/atoms.h>

void* sysmem_newptr(long size)
{
    return size < 0 ? nullptr : std::malloc(size > 0 ? size : 1);
}

void* sysmem_newptrclear(long size)
{
    return size < 0 ? nullptr : std::calloc(size > 0 ? size : 1, 1);
}

void* sysmem_resizeptr(void* ptr, long newsize)
{
    return newsize < 0 ? nullptr : std::realloc(ptr, newsize > 0 ? newsize : 1);
}

void sysmem_freeptr(void* ptr)
{
    std::free(ptr);
}

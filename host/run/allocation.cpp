// Makes `new` throw under the address sanitizer, whose own ends the program when there is no memory. With its
// option allocator_may_return_null, a script can then ask for too much and see the same error as without.

#ifdef __SANITIZE_ADDRESS__

#include <new>

void* operator new(std::size_t size)
{
    if (void* block = operator new(size, std::nothrow)) return block;
    throw std::bad_alloc();
}

void* operator new[](std::size_t size)
{
    if (void* block = operator new[](size, std::nothrow)) return block;
    throw std::bad_alloc();
}

#endif

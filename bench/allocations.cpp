#include "allocations.h"
#include <cstdlib>
#include <new>

static std::size_t taken = 0;
std::size_t Allocations() { return taken; }

void* operator new(std::size_t size) {
    ++taken;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
// Not inlined: otherwise the compiler warns that free() gets memory from operator new.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

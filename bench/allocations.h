// Number of memory allocations since the start of the program, by all of its parts.
#pragma once
#include <cstddef>

std::size_t Allocations();

// How often memory was taken since the start, by any part of the program.
#pragma once
#include <cstddef>

std::size_t Allocations();

// All kinds of records that files may name (core/record.h), for who looks through them.
#pragma once
#include <string>
#include <vector>

std::vector<std::string> RecordKindNames();  // in the order of their letters

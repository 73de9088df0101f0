// A contact sheet: pictures side by side on their cells, one row a chain, to look at and compare.
#pragma once
#include <string>

// `names` are beginnings of picture names, as "A B PR_".
void WriteSheet(const std::string& art, const std::string& names, const std::string& png);

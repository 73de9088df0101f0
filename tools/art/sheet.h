// A contact sheet: pictures side by side on their cells, one row a chain, to look at and compare.
#pragma once
#include <string>

// `names` is a regular expression, as "PR_.*".
void WriteSheet(const std::string& art, const std::string& names, const std::string& png);

// Paints a contact sheet: one image with many pictures side by side, one row for each chain.
#pragma once
#include <string>

// `names` is a regular expression, such as "PR_.*".
void WriteSheet(const std::string& art, const std::string& names, const std::string& png);

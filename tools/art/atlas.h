// Lays finished pictures onto the pages of an atlas and writes it, in the form that the game loads.
#pragma once
#include "painter.h"

struct Item {
    std::vector<std::string> names;  // pieces may look the same
    Painted painted;
    std::vector<double> border;  // left, right, top, bottom, in reference pixels
    bool tile = false;           // meets others edge to edge: its rim is repeated outside; all tiles share the first page
};

// Answers the number of pages. Throws when a picture is too large or a file can't be written.
int WriteAtlas(const std::string& folder, const std::vector<Item>& items);

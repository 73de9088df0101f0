// Finished pictures, and how they become the picture book that the game loads.
#pragma once
#include "painter.h"

struct Place {
    std::string name;
    double x = 0, y = 0;  // of the foot, in reference pixels, to the right and up; for scenery that knows its place
};

struct Item {
    std::vector<Place> places;  // pieces may look the same, scenery stands in many places
    Painted painted;
    std::vector<double> border = {};  // left, right, top, bottom, in reference pixels
    bool seamless = false;            // meets others edge to edge: its rim is repeated outside
};

// Throws when a picture is too large or a file can't be written.
void WriteBook(const std::string& folder, const std::vector<Item>& items);

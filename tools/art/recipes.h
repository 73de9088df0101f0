// Reads art/: which pictures there are and what each is made of (art/README.md tells how to write them).
#pragma once
#include "parts.h"

struct Recipe {
    std::string name;
    Wishes layers;               // what the painter paints, or:
    std::string svg;             // a drawing that is taken whole, as frames of the interface are
    std::vector<double> border;  // left, right, top, bottom: what keeps its size when the picture is stretched
    bool seamless = false;       // meets others edge to edge
    int row = 0;                 // pictures of one line of a file share a row of the contact sheet

    std::string Text() const;  // all that the picture depends on
};

// In the order of the files. Throws, naming the picture, when something is amiss.
std::vector<Recipe> ReadRecipes(const std::string& folder);

std::string ReadFile(const std::string& file);
Wishes ReadJson(const std::string& file);
// "A{1..3} AM" are A1, A2, A3 and AM.
std::vector<std::string> Names(const std::string& text);

// Paints the pictures of many recipes in parallel, on all cores. Finished pictures are cached: a picture is painted
// again only if its recipe, a drawing in it or this tool has changed.
#pragma once
#include "painter.h"
#include "recipes.h"

#include <functional>
#include <mutex>
#include <set>

// A cache of finished pictures, in a folder. A file's name is a hash of everything that the picture depends on.
class Shelf {
public:
    Shelf() = default;  // No cache: Get() always paints.
    // `tool`: the tool's source code. If it has changed, all pictures are painted again.
    Shelf(const std::string& folder, std::string tool);
    // Returns the picture from the cache, or paints it. Thread-safe.
    Painted Get(const std::string& recipe, const std::function<Painted()>& paint);
    void Tidy();  // Deletes all pictures that Get() hasn't returned.

private:
    std::string folder_, tool_;
    std::mutex lock_;
    std::set<std::string> used_;
};

// If pictures fail, throws an error with one line for each of them.
std::vector<Painted> PaintAll(const std::vector<Recipe>& recipes, Shelf& shelf);

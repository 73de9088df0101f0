// Paints many recipes at once, on all cores, and keeps what it painted: a picture is painted again only when its
// recipe, a drawing that it uses or this tool has changed.
#pragma once
#include "painter.h"
#include "recipes.h"

#include <functional>
#include <mutex>
#include <set>

// A folder of finished pictures, known by what they were painted from.
class Shelf {
public:
    Shelf() = default;                                   // keeps nothing
    Shelf(const std::string& folder, std::string tool);  // `tool` stands for the tool's own state
    Painted Get(const std::string& recipe, const std::function<Painted()>& paint);  // from several threads at once
    void Tidy();                                                                    // throws away what nobody asked for

private:
    std::string folder_, tool_;
    std::mutex lock_;
    std::set<std::string> used_;
};

// Throws with one line for each picture that failed.
std::vector<Painted> PaintAll(const std::vector<Recipe>& recipes, Shelf& shelf);

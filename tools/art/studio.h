// Paints many recipes at once, on all cores, and keeps what it painted: a picture is painted again only when its
// recipe, a drawing that it uses or this tool has changed.
#pragma once
#include "painter.h"
#include "recipes.h"

// `shelf` is the folder of finished pictures; `tool` stands for the tool's own state. Without a shelf all are painted.
// Throws with one line for each picture that failed.
std::vector<Painted> PaintAll(const std::vector<Recipe>& recipes, const std::string& shelf = "",
                              const std::string& tool = "");

// A screen made from a template, over a board.
#pragma once
#include <string>

class SceneObject;

SceneObject* ShowScreen(const std::string& name);

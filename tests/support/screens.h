#pragma once
#include "engine/ui/box.h"

// A template given as text, shown and settled. It ends with the test.
class Shown {
public:
    explicit Shown(const char* json);
    ~Shown() {
        if (root) root->Destroy();
    }
    Box& operator[](std::string_view name) const;  // anywhere below
    Box& box() const { return *root->box; }
    Handle<SceneObject> root;
};

#pragma once
#include "engine/ui/box.h"

// Shows a template that is given as JSON, with its layout done. Removed at the end of the scope.
class Shown {
public:
    explicit Shown(const char* json);
    ~Shown() {
        if (root) root->Destroy();
    }
    // The part of this name, at any depth. Throws an error if there is none.
    Box& operator[](std::string_view name) const;
    Box& box() const { return *root->box; }
    Handle<SceneObject> root;
};

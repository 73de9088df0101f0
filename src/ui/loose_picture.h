// Adds a picture to a window at the world position `at`, for example to let it fly to another place. The caller must
// destroy the picture afterwards.
#pragma once
#include "engine/ui/graphic.h"

inline SceneObject* AddPicture(SceneObject& below, const std::string& sprite, Vec2 size, Vec3 at) {
    auto* object = below.AddChild(sprite);
    object->Add<Box>()->SetSize(size);
    auto* image = object->Add<Image>();
    image->SetShape(Image::Shape::Fitted);
    image->SetSprite(sprite);
    object->SetWorldPosition(at);
    return object;
}

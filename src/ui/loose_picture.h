// A picture that is free to fly about in a window, at a point of the world. Whoever adds it ends it.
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

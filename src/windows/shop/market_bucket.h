// A balloon in a window: what the player buys or earns there flies into it. As the window closes it sets off for the
// island, where the pieces wait in an air ship; the balloon only shows them.
#pragma once
#include "engine/ui/graphic.h"

class MarketBucket : public Behaviour {
public:
    static void Describe(Fields<MarketBucket>& f);
    void Empty();                                   // and out of sight
    void Add(const std::string& piece, Vec3 from);  // a point of the world
    void Add(const std::string& piece, const Box& from) { Add(piece, from.InWorld({0.5F, 0.5F})); }
    void SetOff();

private:
    Vec3 Basket() const;
    void Land(const std::string& piece);
    void Spark(Vec3 at);
    Handle<SceneObject> ship_, flying_;
    Handle<Box> landing_;
    Handle<Image> piece1_, piece2_, piece3_;
    std::vector<std::string> cargo_;
};

// A balloon in a window, such as the market's: pieces that the player buys or earns there fly into it. When the window
// closes, the balloon flies off to the island. This is only an animation: the pieces themselves wait in an air ship
// (world/sky/air_ships.h).
#pragma once
#include "engine/ui/graphic.h"

class MarketBucket : public Behaviour {
public:
    static void Describe(Fields<MarketBucket>& f);
    void Empty();                                   // Removes all pieces and hides the balloon.
    void Add(const std::string& piece, Vec3 from);  // `from`: in world coordinates.
    void Add(const std::string& piece, const Box& from) { Add(piece, from.InWorld({0.5F, 0.5F})); }
    // Call when the window closes. Does nothing if the balloon is empty.
    void FlyOff();

private:
    Vec3 Basket() const;
    void Land(const std::string& piece);
    void Spark(Vec3 at);
    Handle<SceneObject> ship_, flying_;
    Handle<Box> landing_;
    Handle<Image> piece1_, piece2_, piece3_;
    std::vector<std::string> cargo_;
};

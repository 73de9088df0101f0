// Darkens the island for a moment while a fog is cleared. The cells under the fog become bright again as soon as the
// light reaches them.
#pragma once
#include <functional>
#include "core/board_position.h"
#include "engine/draw/renderers.h"

class BoardDefinitionComponent;

class Dusk : public Behaviour {  // Removes itself when the effect is over.
public:
    // `cells`: the cells of the fog. `lit`: returns when the light reaches a point in the world, in seconds from now.
    static void Fall(const BoardDefinitionComponent& board, const std::vector<BoardPosition>& cells,
                     const std::function<double(Vec2)>& lit);
    void Update() override;

private:
    struct Point {
        float light;  // Brightness from `lit_at` on, 0 to 1.
        double lit_at;
    };
    std::vector<Point> points_;
    std::shared_ptr<Mesh> mesh_;
    double seconds_ = 0;
};

// Dusk falls over the island while a fog rolls off, and the light that pushes the fog shows what lay there.
#pragma once
#include <functional>
#include "core/board_position.h"
#include "engine/draw/renderers.h"

class BoardDefinitionComponent;

class Dusk : public Behaviour {  // goes by itself
public:
    // `lit`: seconds until the light reaches that point of the world.
    static void Fall(const BoardDefinitionComponent& board, const std::vector<BoardPosition>& cells,
                     const std::function<double(Vec2)>& lit);
    void Update() override;

private:
    struct Point {
        float light;  // 0 to 1, once it is there
        double since;
    };
    std::vector<Point> points_;
    std::shared_ptr<Mesh> mesh_;
    double seconds_ = 0;
};

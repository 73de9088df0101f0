// Creates the mesh for the ground of an island. `tile`: returns the tile id of a cell, see board_tiles.h.
#pragma once
#include <functional>
#include <memory>
#include <string>

class BoardDefinitionComponent;
class Mesh;

struct GroundLook {
    float tile_scale = 1;
    bool has_connectors = false;  // Draws an extra tile between neighbours.
};
std::shared_ptr<Mesh> GroundMesh(const std::string& field, const BoardDefinitionComponent& board,
                                 const std::function<int(int x, int y)>& tile, const GroundLook& look = {});

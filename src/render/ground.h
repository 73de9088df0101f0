// The ground of a field as one mesh, with the pictures of its tiles. `tile`: its number in each cell, as board_tiles.h
// knows them.
#pragma once
#include <functional>
#include <memory>
#include <string>

class BoardDefinitionComponent;
class Mesh;

struct GroundLook {
    float tile_scale = 1;
    bool has_connectors = false;  // between neighbours lies another tile
};
std::shared_ptr<Mesh> GroundMesh(const std::string& field, const BoardDefinitionComponent& board,
                                 const std::function<int(int x, int y)>& tile, const GroundLook& look = {});

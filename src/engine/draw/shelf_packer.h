// Finds places for pictures on square texture pages. A page is divided into shelves, one above the other, and a picture
// is placed on a shelf of about its own height. Places can be freed again. Lengths are in texels.
#pragma once
#include <map>
#include <optional>
#include <vector>

class ShelfPacker {
public:
    explicit ShelfPacker(int side) : side_(side) {}
    struct Spot {
        int page = 0, x = 0, y = 0, width = 0, height = 0;
    };
    void AddPage(int page) { pages_.push_back({page}); }
    std::optional<Spot> Place(int width, int height);  // Null if there is no room.
    void Free(const Spot& spot);

private:
    struct Shelf {
        int y, height;
        std::map<int, int> gaps;  // Free places on the shelf, as x and width.
    };
    struct Page {
        int number;
        int top = 0;  // Where the next new shelf begins.
        std::vector<Shelf> shelves = {};
    };
    std::vector<Page> pages_;
    int side_;
};

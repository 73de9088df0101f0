// Room for pictures on square pages. They come and go: each stands on a shelf of about its height, and gives its place
// back. Lengths are texels.
#pragma once
#include <map>
#include <optional>
#include <vector>

class Shelves {
public:
    explicit Shelves(int side) : side_(side) {}
    struct Spot {
        int page = 0, x = 0, y = 0, width = 0, height = 0;
    };
    void AddPage(int page) { pages_.push_back({page}); }
    std::optional<Spot> Place(int width, int height);  // none: there is no room
    void Free(const Spot& spot);

private:
    struct Shelf {
        int y, height;
        std::map<int, int> gaps;  // where -> how wide
    };
    struct Page {
        int number;
        int top = 0;  // where the next shelf begins
        std::vector<Shelf> shelves = {};
    };
    std::vector<Page> pages_;
    int side_;
};

#include "sheet.h"

#include "studio.h"

#include <algorithm>
#include <regex>

void WriteSheet(const std::string& art, const std::string& names, const std::string& png) {
    std::vector<Recipe> recipes = ReadRecipes(art);
    const std::regex wanted(names);
    std::erase_if(recipes, [&](const Recipe& r) { return !std::regex_match(r.name, wanted); });
    Shelf none;
    const auto pictures = PaintAll(recipes, none);

    constexpr double kWidth = 150, kPage = 2100, kLabel = 56;
    struct Cell {
        double x, y, size;
    };
    std::vector<Cell> cells;
    double x = 0, top = 0, height = 0, width = 0;
    size_t first = 0;
    auto end_row = [&] {
        for (; first < cells.size(); ++first) cells[first].y = top + height;
        width = std::max(width, x);
        top += height + kLabel, x = height = 0;
    };
    for (size_t k = 0; k < recipes.size(); ++k) {
        const Painted& p = pictures[k];
        const double size = p.picture.width > 170 * p.detail ? 2 : 1;
        const auto same =
            std::count_if(recipes.begin(), recipes.end(), [&](const Recipe& r) { return r.row == recipes[k].row; });
        const bool opens = k > 0 && recipes[k].row != recipes[k - 1].row;
        if (x + size * kWidth > kPage || (opens && x + double(same) * kWidth > kPage)) end_row();
        cells.push_back({x + size * kWidth / 2, 0, size});
        x += size * kWidth;
        height = std::max(height, std::max(p.y / p.detail, 42 * size) + 8 + (size > 1 ? 42 : 0));
    }
    end_row();

    Picture sheet{int(width), int(top)};
    {
        const Surface surface = SurfaceOf(sheet);
        const Cairo cairo = PaintOn(surface);
        cairo_t* on = cairo.get();
        cairo_set_source_rgb(on, 1, 0.96, 0.86), cairo_paint(on);
        for (size_t k = 0; k < recipes.size(); ++k) {
            const auto [cx, cy, size] = cells[k];
            const double foot = cy - (size > 1 ? 42 : 0);
            cairo_move_to(on, cx, foot - 42 * size), cairo_line_to(on, cx + 70 * size, foot),
                cairo_line_to(on, cx, foot + 42 * size), cairo_line_to(on, cx - 70 * size, foot);
            cairo_set_source_rgb(on, 0.66, 0.83, 0.35), cairo_fill(on);
            Picture picture = pictures[k].picture;
            const Surface source = SurfaceOf(picture);
            cairo_save(on);
            cairo_translate(on, cx, foot), cairo_scale(on, 1 / pictures[k].detail, 1 / pictures[k].detail);
            cairo_set_source_surface(on, source.get(), -pictures[k].x, -pictures[k].y), cairo_paint(on);
            cairo_restore(on);
            cairo_set_source_rgb(on, 0.29, 0.16, 0.1), cairo_set_font_size(on, 14), cairo_move_to(on, cx - 66, cy + 50),
                cairo_show_text(on, recipes[k].name.c_str());
        }
    }
    sheet.SavePng(png);
}

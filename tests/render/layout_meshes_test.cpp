#include "render/layout_meshes.h"
#include <gmock/gmock.h>

// Each tile has a sprite with its own name, so the test can see which tile was drawn where.
TEST(LayoutMeshes, DrawTheRightTileAtEachEdgeAndCorner) {
    LayoutMeshes::Skin skin;
    for (const char* end :
         {"full_0", "full_1", "00", "01", "02", "03", "10", "20", "30", "40", "11", "12", "13", "14"}) {
        const auto name = std::string("cell_tile_") + end;
        auto sprite = std::make_shared<Sprite>();
        sprite->name = name;
        Sprites::Add(sprite);
        skin[name] = name;
    }
    const auto build = [&](std::vector<std::pair<int, int>> cells, LayoutMeshes::Look look) {
        const auto made = LayoutMeshes::Build(
            3, 3, [&](int x, int y) { return std::ranges::find(cells, std::pair(x, y)) != cells.end(); }, skin, look);
        std::map<std::string, std::vector<Rect>> drawn;
        for (const auto& mesh : {made->Fill, made->Border})
            for (std::size_t i = 0; i < mesh->points.size(); i += 4)
                drawn[mesh->sprites[i]->name.substr(10)].push_back(
                    Rect::Of(mesh->points[i + 2].Flat(), mesh->points[i + 1].Flat()));
        return drawn;
    };
    const auto is = [](const Rect& box, float l, float b, float r, float t) {
        constexpr float kNear = 1e-4F;
        return std::abs(box.left - l) < kNear && std::abs(box.bottom - b) < kNear && std::abs(box.right - r) < kNear &&
               std::abs(box.top - t) < kNear;
    };

    auto one = build({{1, 1}}, LayoutMeshes::kBoard);
    EXPECT_EQ(one.size(), 9U) << "itself, four strips, four corners";
    EXPECT_TRUE(is(one["00"][0], 0.8F, 1.2F, 1, 1.8F));
    one = build({{1, 1}}, LayoutMeshes::kCustom);
    EXPECT_TRUE(is(one["00"][0], 0.85F, 1.25F, 1.05F, 1.75F));

    auto bent = build({{0, 0}, {1, 0}, {0, 1}}, LayoutMeshes::kBoard);
    ASSERT_EQ(bent["30"].size(), 1U);
    EXPECT_TRUE(is(bent["30"][0], 1, 1, 1.2F, 1.2F));
    EXPECT_TRUE(bent["full_1"].size() == 1 && bent["full_0"].size() == 2);

    auto touching = build({{0, 0}, {1, 1}}, LayoutMeshes::kBoard);
    EXPECT_TRUE(touching["20"].size() == 1 && touching["40"].size() == 1 && touching["11"].size() == 1);

    skin.erase("cell_tile_13");
    EXPECT_FALSE(LayoutMeshes::Build(1, 1, [](int x, int y) { return x == 0 && y == 0; }, skin));
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
}

// Tests the sizes and positions of boxes after Box::LayOutAll(), in arrangements that windows use.
#include "engine/ui/layout.h"
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "support/screens.h"

namespace {
float Left(const Box& b) { return b.Owner()->Position().x + b.Inside().left; }
float Top(const Box& b) { return b.Owner()->Position().y + b.Inside().top; }
}  // namespace

TEST(Layout, RowsPlaceShrinkAndGrowTheirChildren) {
    Shown w(
        R"({"Box": {"size": [500, 100], "pivot": [0, 0]}, "Row": {"gap": [10, 0], "left": 5, "align": [1, 1]}, "children": {
        "a": {"Box": {"size": [100, 40]}}, "b": {"Box": {"size": [50, 60]}, "Wants": {"least": [20, -1]}}, "c": {"Box": {"size": [100, 40]}}}})");
    EXPECT_EQ(Left(w["c"]), 400);
    EXPECT_EQ(Left(w["b"]), 340);
    EXPECT_EQ(Left(w["a"]), 230);
    EXPECT_EQ(Top(w["a"]), 100);
    w.box().SetSize({260, 100});  // Too narrow: only "b" may shrink.
    Box::LayOutAll();
    EXPECT_EQ(w["b"].Size().x, 35);
    EXPECT_EQ(w["a"].Size().x, 100);
    EXPECT_EQ(Left(w["a"]), 5);
    w.box().SetSize({500, 100});  // Wide again: "b" will fill the free space.
    w["b"].Owner()->Get<Wants>()->grow = {1, -1};
    w["b"].Changed();
    Box::LayOutAll();
    EXPECT_EQ(w["b"].Size().x, 500 - 5 - 220);
}

TEST(Layout, WidthsAreCalculatedBeforeHeights) {
    Shown w(
        R"({"Box": {"size": [300, 10]}, "Column": {"left": 20, "right": 20, "top": 10, "bottom": 10, "stretch": true},
        "FitContent": {"width": false}, "children": {
        "#flow": {"Box": {}, "Grid": {"cell": [50, 30]}, "children": {"1": {"Box": {}}, "2": {"Box": {}}, "3": {"Box": {}}, "4": {"Box": {}}, "5": {"Box": {}}, "6": {"Box": {}}}},
        "gap": {"Box": {"size": [10, 7]}}}})");
    EXPECT_EQ(w.box().Size().y, 20 + 60 + 7);  // Five cells per row.
    w.box().SetSize({200, 0});
    EXPECT_EQ(w.box().Size().x, 200);  // Set at once. The height follows in LayOutAll().
    Box::LayOutAll();
    EXPECT_EQ(w.box().Size().y, 20 + 60 + 7);  // Three cells per row.
    w["gap"].Owner()->SetActive(false);
    w.box().SetSize({100, 0});
    Box::LayOutAll();
    EXPECT_EQ(w.box().Size().y, 20 + 180);
}

TEST(Layout, BoxesAdaptToTheSizeOfTheirParent) {
    Shown w(R"({"Box": {"size": [1000, 800]}, "children": {
        "parent": {"Box": {"size": [400, 300]}, "children": {"cover": {"Box": {}, "CoverParent": {"ratio": 2}, "children": {
            "inner": {"Box": {"low": [0, 0], "high": [1, 1], "size": [-10, -10]}}}}}},
        "column": {"Box": {"size": [300, 300]}, "Column": {"stretch": true}, "children": {"moves": {"Box": {"size": [50, 50]}}}},
        "corner": {"Box": {"low": [1, 1], "high": [1, 1], "pivot": [1, 1], "at": [-10, -20], "size": [10, 10]}},
        "grid": {"Box": {"size": [330, 0]}, "Grid": {"gap": [10, 10], "top": 5}, "FitContent": {"width": false}, "children": {
            "1": {"Box": {}}, "2": {"Box": {}}, "3": {"Box": {}}, "4": {"Box": {}}}}}})");
    EXPECT_EQ(w["inner"].Size(), (Vec2{590, 290}));
    EXPECT_EQ(w["grid"].Size().y, 215);
    EXPECT_EQ(w["4"].Owner()->Position().y, w["1"].Owner()->Position().y - 110);
    EXPECT_EQ(w["corner"].Owner()->Position(), (Vec3{490, 380}));
    w.box().SetSize({800, 600});
    Box::LayOutAll();
    EXPECT_EQ(w["corner"].Owner()->Position(), (Vec3{390, 280}));

    // Stretched by the column. Outside the column, the box gets its own width back.
    EXPECT_EQ(w["moves"].Size().x, 300);
    w["moves"].Owner()->SetParent(*w["parent"].Owner(), Keep::Local);
    Box::LayOutAll();
    EXPECT_EQ(w["moves"].Size().x, 50);
}

TEST(Layout, ABoxStaysWhereItWasMoved) {
    Shown w(
        R"({"Box": {"size": [1000, 800]}, "children": {"a": {"Box": {"low": [1, 0], "high": [1, 0], "at": [-100, 50]}},
        "b": {"Box": {"size": [200, 200], "at": [-300, 0]}}}})");
    Box& a = w["a"];
    a.Owner()->SetPosition({300, -300});  // Moves the object instead of the box, as tweens do.
    EXPECT_EQ(a.At(), (Vec2{-200, 100}));
    w.box().SetSize({1200, 800});
    Box::LayOutAll();
    EXPECT_EQ(a.Owner()->Position(), (Vec3{400, -300}));
    a.Owner()->SetParent(*w["b"].Owner(), Keep::World);
    Box::LayOutAll();
    EXPECT_EQ(a.Owner()->WorldPosition(), (Vec3{400, -300}));
    a.Owner()->SetParent(*w["b"].Owner(), Keep::Nothing);
    Box::LayOutAll();
    EXPECT_EQ(a.Owner()->Position(), Vec3{});
}

TEST(Layout, ABoxKeepsItsScreenPositionWhenMovedToAnotherWindow) {
    Shown home(R"({"layer": 30, "position": [100, 0], "scale": [0.5, 0.5, 1], "Box": {"size": [400, 300]}, "children": {
        "list": {"Box": {"low": [0, 0], "high": [1, 1], "size": [-20, 0]}, "children": {"item": {"Box": {}}}}}})");
    Shown away(R"({"layer": 31, "Box": {"size": [1000, 800]}})");
    Box& list = home["list"];
    const auto corners = [&] { return std::pair(list.InWorld({0, 0}), list.InWorld({1, 1})); };
    const auto before = corners();
    EXPECT_EQ(before, std::pair(Vec3(5, -75), Vec3(195, 75)));
    for (SceneObject* window : {&*away.root, &*home.root}) {
        list.Owner()->SetParent(*window, Keep::World);
        Box::LayOutAll();
        EXPECT_EQ(corners(), before);
        EXPECT_EQ(home.root->Layer(), 30);
        EXPECT_EQ(list.Owner()->Find("item")->Layer(), window->Layer());
    }
    home.box().SetSize({500, 300});
    EXPECT_EQ(list.Size(), (Vec2{480, 300}));
}

TEST(Layout, AnObjectAddedToAHiddenPartGetsTheWindowsLayer) {
    Shown w(R"({"layer": 30, "Box": {"size": [400, 300]}, "children": {"cards": {"on": false, "Box": {}}}})");
    SceneObject* card = w["cards"].Owner()->AddChild(New<SceneObject>("card"));
    w["cards"].Owner()->SetActive(true);
    EXPECT_EQ(card->Layer(), 30);
}

TEST(Layout, InsetsMoveEachEdgeOfABoxSeparately) {
    Shown w(R"({"Box": {"size": [400, 300]}, "children": {
        "view": {"Box": {"low": [0, 0], "high": [1, 1], "pivot": [0.25, 0.5], "size": [-10, -10]}}}})");
    Rect insets = w["view"].Insets();
    EXPECT_EQ(insets.left + insets.right, 10);
    insets = {0, 5, 0, 200};
    w["view"].SetInsets(insets);
    EXPECT_EQ(w["view"].Insets(), insets);
    EXPECT_EQ(w["view"].InWorld({0, 0}), Vec3(-200, -145));
    EXPECT_EQ(w["view"].InWorld({1, 1}), Vec3(200, -50));
    w["view"].SetAnchors({0, 0}, {0.5F, 1});  // The insets now refer to the left half of the parent.
    EXPECT_EQ(w["view"].Insets(), insets);
    EXPECT_EQ(w["view"].InWorld({1, 1}), Vec3(0, -50));
}

TEST(Layout, ARowNoLongerMovesABoxThatHasLeftIt) {
    Shown w(R"({"Box": {"size": [400, 300]}, "children": {
        "row": {"Box": {"size": [400, 100]}, "Row": {}, "children": {"icon": {"Box": {"size": [50, 50]}}}},
        "anchor": {"Box": {}}}})");
    Box& icon = w["icon"];
    icon.Owner()->SetParent(*w["anchor"].Owner(), Keep::Nothing);
    w["anchor"].SetSize({300, 300});
    Box::LayOutAll();
    EXPECT_EQ(icon.Owner()->Position(), Vec3{});  // Still in the middle: the row has no effect any more.
}

TEST(Layout, AlphaInteractivityAndClippingApplyToChildBoxes) {
    Shown w(R"({"Box": {"alpha": 0.5, "interactive": false, "clips": true, "size": [100, 100]}, "children": {
        "a": {"Box": {"alpha": 0.5}, "children": {"b": {"Box": {"alone": true, "alpha": 0.8, "at": [60, 0]}}}}}})");
    EXPECT_EQ(w["a"].SeenAlpha(), 0.25F);
    EXPECT_EQ(w["b"].SeenAlpha(), 0.8F);
    EXPECT_FALSE(w["a"].Interactive());
    EXPECT_TRUE(w["b"].Interactive());
    EXPECT_EQ(w["b"].Clip(), (Rect{-50, -50, 50, 50}));

    Shown held(R"({"Box": {"alpha": 0.5, "interactive": false, "clips": true}, "children": {
        "no box": {"children": {"a": {"Box": {}}}}}})");
    EXPECT_EQ(held["a"].SeenAlpha(), 0.5F);
    EXPECT_FALSE(held["a"].Interactive());
    EXPECT_TRUE(held["a"].Clip());
}

TEST(Layout, ACopyHasTheCurrentPositionOfTheOriginal) {
    Shown w(
        R"({"Box": {"size": [1000, 800]}, "children": {"a": {"scale": [2, 2, 1], "Box": {"at": [-100, 50]}}, "b": {"on": false, "Box": {}}}})");
    w["a"].Owner()->SetPosition({300, -300});
    auto* copy = Scene::Add(Templates::Copy(*w.root));
    copy->Get<Box>()->SetSize({1200, 800});
    Box::LayOutAll();
    EXPECT_EQ(copy->Find("a")->Position(), (Vec3{300, -300}));
    EXPECT_EQ(copy->Find("a")->Scale(), (Vec3{2, 2, 1}));
    EXPECT_FALSE(copy->Find("b")->IsActive());
}

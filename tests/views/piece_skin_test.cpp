// Tests how the look of a piece is chosen. Here, the looks differ in their position, so that Shown() can tell them
// apart.
#include "views/piece_skin.h"
#include <gtest/gtest.h>
#include "engine/base/json.h"

namespace {
struct Skinned {
    explicit Skinned(const std::string& kind, const std::string& weights) {
        templates.read = [=](const std::string&) {
            Json skins = Json::array();
            for (const char weight : weights)
                skins.push_back({{"Weight", weight - '0'}, {"Offset", {static_cast<float>(skins.size()), 0}}});
            return Json{{kind, {{"skins", skins}}},
                        {"children", {{"View", {{"children", {{"body", {{"SpriteRenderer", Json::object()}}}}}}}}}};
        };
        object = Scene::Add(templates.Copy("piece"));
        skin = object->Get<PieceSkin>();
    }
    ~Skinned() { object->Destroy(); }
    int Shown() const { return static_cast<int>(object->Find("View/body")->Position().x); }
    Templates templates;
    SceneObject* object;
    PieceSkin* skin;
};
}  // namespace

TEST(PieceSkins, DependOnTheNumberOfStepsThatAreLeft) {
    const Skinned tree("OrdinalPieceSkin", "111");
    tree.skin->Init(3);
    EXPECT_EQ(tree.Shown(), 2);
    for (const int look : {1, 0, 0}) {
        tree.skin->UpdateView();
        EXPECT_EQ(tree.Shown(), look);
    }
    tree.skin->Init(7);
    EXPECT_EQ(tree.Shown(), 2) << "more steps than looks";
}

TEST(PieceSkins, AreChosenAtRandomByTheirWeights) {
    const auto choose = [](const std::string& weights, int draw) {
        return dynamic_cast<RandomPieceSkin&>(*Skinned("RandomPieceSkin", weights).skin).Choose(draw);
    };
    EXPECT_TRUE(choose("009", 0) == 0 && choose("009", 1) == 2 && choose("009", 9) == 2);
    EXPECT_TRUE(choose("11", 0) == 0 && choose("11", 1) == 0 && choose("11", 2) == 1);
}

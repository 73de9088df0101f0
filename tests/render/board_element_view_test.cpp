// Tests views on the board: their z-order, how they fall, and how their materials change.
#include "render/board_element_view.h"
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/draw/renderers.h"
#include "engine/scene/frame.h"
#include "render/board_materials.h"
#include "render/board_renderer.h"
#include "render/falling_view.h"
#include "support/test_board.h"

namespace {
using namespace BoardElementMaterialType;

struct ViewTest : testing::Test, TestBoard {
    BoardRenderer& renderer = *board->GetComponent<BoardRenderer>();
    BoardElementView* view = Make();
    SpriteRenderer* body = view->Owner()->Find("body")->Get<SpriteRenderer>();
    SpriteRenderer* shadow = view->Owner()->Find("shadow")->Get<SpriteRenderer>();

    BoardElementView* Make() const {
        Templates templates;
        templates.read = [](const std::string&) {
            return Json::parse(R"({"BoardElementView": {}, "children": {
                "body": {"SpriteRenderer": {"material": "UiSepia"}},
                "shadow": {"SpriteRenderer": {"material": "UiSepia"}, "RendererLayerParams": {}},
                "crown": {"SortingGroup": {}, "OverrideSortingGroup": {"targetLayer": 4}}}})");
        };
        auto* made = Scene::Add(templates.Copy("view"))->Get<BoardElementView>();
        made->Init(*board->GetComponent<BoardRenderer>());
        return made;
    }
    static float AlphaOf(const Renderer& r) { return r.SharedMaterial()->Alpha(); }
};

TEST_F(ViewTest, ZOrderDependsOnCellAndLayer) {
    constexpr struct {
        BoardPosition at;
        int order;
    } kCases[] = {{{0, 0, 0}, -32727}, {{0, 39, 0}, -32766}, {{39, 0, 0}, -31167},
                  {{0, 0, 1}, -31127}, {{12, 7, 1}, -30654}, {{39, 0, 6}, -21567}};
    for (const auto& [at, order] : kCases) EXPECT_EQ(view->GetLayerIndexBy(at), order);
    view->SyncRendererLayers({5, 6, 3});
    EXPECT_FLOAT_EQ(view->Owner()->Position().z, -0.3F);
    view->SyncRendererLayers({5, 6, 1});
    EXPECT_EQ(view->Owner()->Get<SortingGroup>()->SortingOrder(), view->GetLayerIndexBy({5, 6, 1}));
    const auto* crown = view->Owner()->Find("crown")->Get<SortingGroup>();
    EXPECT_TRUE(crown->SortingOrder() == -26133 && crown->LeavesGroup()) << "as if it stood on a layer of its own";
}

TEST_F(ViewTest, FallsFasterAndFasterButStopsAboveTheViewBelow) {
    const auto fall = [](BoardElementView& v, float to, Handle<BoardElementView> before) {
        v.Owner()->SetPosition({0, 100});
        auto* falling = v.Owner()->GetOrAdd<FallingView>();
        falling->FallTo({{0, to}, 50, 100, 100, before, 10});
        return falling;
    };
    const auto pass = [](double seconds) {
        for (; seconds > 0; seconds -= 0.01) Frame::Step(0.01);
    };
    const auto* first = fall(*view, 0, nullptr);
    pass(0.4);
    EXPECT_EQ(first->FallingTime(), 0);
    pass(0.4);
    EXPECT_GT(first->FallingTime(), 0.2F);
    EXPECT_LT(view->Owner()->Position().y, 19) << "at a steady 100 it would be at 20";
    pass(1);
    EXPECT_TRUE(first->IsReachedPosition());
    EXPECT_EQ(view->Owner()->Position().y, 0);
    auto* second = Make();
    const auto* follows = fall(*second, 0, view);
    pass(3);
    EXPECT_GE(second->Owner()->Position().y, 10);
    EXPECT_FALSE(follows->IsReachedPosition());
}

TEST_F(ViewTest, ReturnsToItsSavedMaterialAfterAHighlight) {
    const auto own = Material::Named("UiSepia"), locked = Material::Named(PiecesLockedMaterial);
    view->SetCustomMaterial(PiecesLockedMaterial, true);
    EXPECT_TRUE(body->SharedMaterial() == locked && shadow->SharedMaterial() == own);
    view->SaveCurrentMaterialAsDefault();
    view->SetHighlight(true);
    EXPECT_EQ(body->SharedMaterial(), Material::Named(PiecesHighlightMaterial));
    view->SetHighlight(false);
    EXPECT_EQ(body->SharedMaterial(), locked);
    view->ClearCurrentMaterialAsDefault();
    view->ResetDefaultMaterial();
    EXPECT_EQ(body->SharedMaterial(), own);

    auto& materials = *renderer.MaterialsCache();
    EXPECT_FALSE(materials.GetMaterialForGroup(FogDefaultMaterial, *view, false));
    view->SetCustomMaterial(FogDefaultMaterial, true, *view);
    const auto group = materials.GetMaterialForGroup(FogDefaultMaterial, *view, false);
    EXPECT_TRUE(group && body->SharedMaterial() == group && group != materials.GetMaterial(FogDefaultMaterial));
}

TEST_F(ViewTest, DoesNotChangeEffectsThatMovedToAnotherView) {
    const auto hang = [&](BoardElementView& on) {
        const auto effect = renderer.CreateBoardElement<BoardElementView>("GodRayView2");
        effect->Init(renderer);
        effect->Owner()->SetParent(*on.Owner(), Keep::Nothing);
        return effect;
    };
    const auto glow = hang(*view)->Owner()->Find("glow")->Get<SpriteRenderer>();
    const auto own = glow->SharedMaterial();
    view->SetCustomMaterial(PiecesSepiaDefaultMaterial, true);
    view->SaveCurrentMaterialAsDefault();
    EXPECT_NE(glow->SharedMaterial(), own);
    renderer.DestroyElement(*glow->Owner()->GetAbove<BoardElementView>());
    auto& other = *Make();
    ASSERT_EQ(hang(other)->Owner()->Find("glow")->Get<SpriteRenderer>(), glow);
    EXPECT_EQ(glow->SharedMaterial(), own);
    view->SetHighlight(true);
    EXPECT_EQ(glow->SharedMaterial(), own);
    view->SetHighlight(false);
    EXPECT_EQ(glow->SharedMaterial(), own);
}

TEST_F(ViewTest, FadesWithoutChangingOthersAndGetsItsMaterialBack) {
    const auto own = body->SharedMaterial();
    view->SetFade(0.5F, 0);
    EXPECT_TRUE(AlphaOf(*body) == 0.5F && own->Alpha() == 1) << "others look as before";
    view->SetFade(1, 0.3F);
    Frame::Step(0.15);
    EXPECT_TRUE(AlphaOf(*body) > 0.5F && AlphaOf(*body) < 1);
    view->SetFade(0.5F, 0.3F);
    for (int i = 0; i < 5; ++i) Frame::Step(0.1);
    EXPECT_EQ(AlphaOf(*body), 0.5F) << "the first fade doesn't bring the look back";
    view->SetFade(1, 0.3F);
    for (int i = 0; i < 5; ++i) Frame::Step(0.1);
    EXPECT_EQ(body->SharedMaterial(), own);
}
}  // namespace

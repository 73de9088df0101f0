#include "render/board_element_view.h"
#include "board/board_definition.h"
#include "board/first_board.h"
#include "engine/base/holds.h"
#include "engine/draw/renderers.h"
#include "engine/scene/animator.h"
#include "engine/scene/fields.h"
#include "engine/scene/moves.h"
#include "render/board_materials.h"
#include "render/board_renderer.h"

namespace {
const InTemplates<BoardElementView> registered("BoardElementView");
const InTemplates<RendererLayerParams> params_in_templates("RendererLayerParams");
const InTemplates<OverrideSortingGroup> override_in_templates("OverrideSortingGroup");
const InTemplates<AnimatedBoardElementView, BoardElementView> animated_in_templates("AnimatedBoardElementView");
const InTemplates<TileBoardElementView, BoardElementView> tile_in_templates("TileBoardElementView");
const InTemplates<ParticleView, BoardElementView> particles_in_templates("ParticleView");

bool IsBelow(const SceneObject* part, const SceneObject* whole) {
    while (part && part != whole) part = part->Parent();
    return part;
}
}  // namespace

void BoardElementView::Init(BoardRenderer& context) { renderer_ = &context; }

std::vector<BoardElementView::Layer>& BoardElementView::Layers() {
    if (!std::exchange(cached_, true))
        for (auto* renderer : Owner()->AllBelow<Renderer>(true))
            if (!renderer->Owner()->Get<RendererLayerParams>())
                layers_.push_back({renderer, renderer->SharedMaterial(), nullptr, false});
    // Forget renderers that are no longer in this view: effects from a pool may belong to another view by now.
    for (auto& layer : layers_)
        if (layer.renderer && !IsBelow(layer.renderer->Owner(), Owner())) layer.renderer = nullptr;
    return layers_;
}
void BoardElementView::ClearCacheLayers() {
    layers_.clear();
    cached_ = false;
}

// Shows a renderer of the view with this material. Particles don't get the material; they stop emitting instead.
void BoardElementView::Show(const Layer& layer, const std::shared_ptr<Material>& material) {
    if (!layer.renderer) return;
    if (auto* particles = dynamic_cast<Particles*>(layer.renderer.Get())) particles->SetEmitting(false);
    else layer.renderer->SetMaterial(material);
}
void BoardElementView::Reset(const Layer& layer) {
    if (!layer.renderer) return;
    if (!layer.has_saved)
        if (auto* particles = dynamic_cast<Particles*>(layer.renderer.Get())) particles->SetEmitting(true);
    layer.renderer->SetMaterial(layer.has_saved ? layer.saved : layer.normal);
}

void BoardElementView::SetMaterial(const std::shared_ptr<Material>& material, bool state) {
    for (const auto& layer : Layers()) state ? Show(layer, material) : Reset(layer);
}
void BoardElementView::SetCustomMaterial(std::string_view customMaterialId, bool state) {
    if (renderer_) SetMaterial(renderer_->MaterialsCache()->GetMaterial(customMaterialId), state);
}
void BoardElementView::SetCustomMaterial(std::string_view customMaterialId, bool state, const Object& groupTag) {
    if (renderer_)
        SetMaterial(renderer_->MaterialsCache()->GetMaterialForGroup(customMaterialId, groupTag, state), state);
}
void BoardElementView::SetGrayscale() { SetCustomMaterial(BoardElementMaterialType::PiecesGrayscaleMaterial, true); }
void BoardElementView::SetHighlight(bool state, const std::vector<const SceneObject*>& ignoredObjects) {
    if (!renderer_) return;
    const auto lit = renderer_->MaterialsCache()->GetMaterial(BoardElementMaterialType::PiecesHighlightMaterial);
    for (const auto& layer : Layers())
        if (layer.renderer && !Holds(ignoredObjects, layer.renderer->Owner())) state ? Show(layer, lit) : Reset(layer);
}
void BoardElementView::ResetDefaultMaterial() { SetMaterial(nullptr, false); }
void BoardElementView::SaveCurrentMaterialAsDefault() {
    for (auto& layer : Layers())
        if (layer.renderer) layer.saved = layer.renderer->SharedMaterial(), layer.has_saved = true;
}
void BoardElementView::ClearCurrentMaterialAsDefault() {
    for (auto& layer : Layers()) layer.saved = nullptr, layer.has_saved = false;
}

void BoardElementView::SetFade(float alpha, float duration) {
    for (std::size_t i = 0; i < Layers().size(); ++i) {
        auto* renderer = layers_[i].renderer.Get();
        if (!renderer) continue;
        Tween::Kill(renderer);
        Material& own = renderer->OwnMaterial();
        const auto end = [this, i, alpha] {
            if (alpha >= 1 && i < layers_.size()) Reset(layers_[i]);
        };
        if (duration <= 0) own.SetAlpha(alpha), end();
        else Tween(this).Tagged(renderer).Append(FadeTo(&own, alpha, duration)).OnComplete(end);
    }
}

int BoardElementView::GetLayerIndexBy(BoardPosition position) const {
    if (!renderer_) return 0;
    const auto definition = renderer_->Board()->BoardDef();
    return BoardLayer::GetDefaultLayerIndexBy(position, definition->Width, definition->Height);
}

void BoardElementView::SyncRendererLayers(BoardPosition position) {
    Owner()->GetOrAdd<SortingGroup>()->SetSortingOrder(GetLayerIndexBy(position));
    const auto at = Owner()->Position();
    Owner()->SetPosition({at.x, at.y, static_cast<float>(-position.Z) * 0.1F});
    for (auto* part : Owner()->AllBelow<OverrideSortingGroup>(true))
        if (auto* group = part->Owner()->Get<SortingGroup>()) {
            group->SetLeavesGroup(true);
            group->SetSortingOrder(GetLayerIndexBy(position.SetZ(part->targetLayer)));
        }
}

void BoardElementView::DestroyOnBoard(float delay) {
    if (delay > 0) {
        Tween(this).Wait(delay).Call([this] {
            if (renderer_) renderer_->DestroyElement(*this);
        });
    } else if (renderer_) {
        renderer_->DestroyElement(*this);
    }
}

void BoardElementView::OnTaken() {
    Owner()->SetPosition({});
    Owner()->SetTurn({});
    Owner()->SetScale({1, 1, 1});
}
void BoardElementView::ResetViewOnDestroy() {
    Owner()->SetLayer(0);
    ClearCurrentMaterialAsDefault();
    ResetDefaultMaterial();
    Tween::Kill(this);
}

void AnimatedBoardElementView::Play(std::string_view trigger) {
    if (auto* motion = Owner()->GetBelow<Animator>(true)) motion->SetTrigger(trigger);
}

void OverrideSortingGroup::Describe(Fields<OverrideSortingGroup>& f) {
    f.Field("targetLayer", &OverrideSortingGroup::targetLayer);
}

void ParticleView::Describe(Fields<ParticleView>& f) { f.Field("duration", &ParticleView::duration); }
void ParticleView::Init(BoardRenderer& context) {
    BoardElementView::Init(context);
    // Saves the effect's own materials now, because the view to which it is attached may change them later.
    Layers();
}

Handle<ParticleView> ParticleView::Show(std::string_view particleResourceName, BoardPosition position) {
    const auto renderer = BoardPart<BoardRenderer>();
    if (!renderer) return nullptr;
    const auto view = renderer->CreateBoardElementAt<ParticleView>(particleResourceName, position);
    if (view) view->Show();
    return view;
}

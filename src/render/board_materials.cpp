#include "render/board_materials.h"

namespace {
using namespace BoardElementMaterialType;
constexpr Color kWarm{1, 0.93F, 0.62F, 0};

const std::pair<std::string_view, Look> kLooks[] = {
    {PiecesDefaultMaterial, {}},
    {PiecesFadeMaterial, {.tint = {1, 1, 1, 0.5F}}},
    {PiecesGrayscaleMaterial, {.tint = {0.86F, 0.88F, 0.96F, 1}, .saturation = 0.12F}},
    {PiecesHighlightMaterial, {.light = kWarm * 0.05, .pulse_light = 0.08F, .pulse_speed = 1.1F}},
    {PiecesHaloMaterial, {.tint = {0, 0, 0, 1}, .light = {1, 0.98F, 0.8F, 0}}},
    {PiecesLowHighlightMaterial, {.light = kWarm * 0.06, .pulse_light = 0.1F, .pulse_speed = 1.1F}},
    {FogDefaultMaterial, {}},
    {PiecesUnderFogMaterial, {.tint = {0.8F, 0.85F, 1, 0.55F}, .saturation = 0.3F}},
    {PiecesLockedMaterial, {.tint = {0.7F, 0.72F, 0.84F, 1}, .saturation = 0.2F}},
    {PiecesFogHighlightMaterial, {.light = kWarm * 0.1, .pulse_light = 0.18F, .pulse_speed = 0.9F}},
    {PiecesSepiaDefaultMaterial, {.sepia = 0.85F}},
    {SelectionMaterial, {.pulse_alpha = 0.25F, .pulse_speed = 1.3F}},
    {SelectionErrorMaterial, {.pulse_alpha = 0.15F, .pulse_speed = 2}},
};
}  // namespace

RendererCachedMaterialsComponent::RendererCachedMaterialsComponent() {
    for (const auto& [name, look] : kLooks) materials_.emplace(name, New<Material>(look));
}

std::shared_ptr<Material> RendererCachedMaterialsComponent::GetMaterial(std::string_view uid) const {
    const auto found = materials_.find(uid);
    return found == materials_.end() ? nullptr : found->second;
}

std::shared_ptr<Material> RendererCachedMaterialsComponent::GetMaterialForGroup(std::string_view uid,
                                                                                const Object& groupTag,
                                                                                bool isCreateIfNotExist) {
    if (const auto group = groups_.find(groupTag.Id()); group != groups_.end())
        if (const auto found = group->second.find(uid); found != group->second.end()) return found->second;
    const auto common = isCreateIfNotExist ? GetMaterial(uid) : nullptr;
    if (!common) return nullptr;
    return groups_[groupTag.Id()][std::string(uid)] = New<Material>(common->Get());
}

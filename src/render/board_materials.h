// How things on the board can look, by name: grey out of reach, lit by a hint, sepia while they are built. One material
// serves all that look so; a group of views can have one of its own, to be changed together. The looks themselves stand
// in resources/materials.json.
#pragma once
#include <map>
#include "core/entity.h"
#include "engine/draw/material.h"

namespace BoardElementMaterialType {
// clang-format off
#define MATERIAL(name) inline constexpr std::string_view name = #name;
MATERIAL(PiecesDefaultMaterial) MATERIAL(PiecesFadeMaterial) MATERIAL(PiecesGrayscaleMaterial)
MATERIAL(PiecesHighlightMaterial) MATERIAL(PiecesLowHighlightMaterial) MATERIAL(FogDefaultMaterial)
MATERIAL(PiecesUnderFogMaterial) MATERIAL(PiecesLockedMaterial) MATERIAL(PiecesFogHighlightMaterial)
MATERIAL(PiecesSepiaDefaultMaterial) MATERIAL(PiecesHaloMaterial)
MATERIAL(SelectionMaterial) MATERIAL(SelectionErrorMaterial)
#undef MATERIAL
// clang-format on
}  // namespace BoardElementMaterialType

class RendererCachedMaterialsComponent : public Component<RendererCachedMaterialsComponent> {
public:
    std::shared_ptr<Material> GetMaterial(std::string_view uid) const { return Material::Named(uid); }
    // The copy that this group shares, made on demand.
    std::shared_ptr<Material> GetMaterialForGroup(std::string_view uid, const Object& groupTag,
                                                  bool isCreateIfNotExist);

private:
    using Named = std::map<std::string, std::shared_ptr<Material>, std::less<>>;
    std::map<ObjectId, Named> groups_;
};

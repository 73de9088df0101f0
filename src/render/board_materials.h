// Materials for views on the board, by name: grey for pieces out of reach, bright for hints, sepia for wonders that
// can't be used again yet. All views with the same look share a material. A group of views can have its own copy, which
// can be changed without affecting the others. The looks are defined in resources/materials.json.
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
    // Returns the group's own copy of the material. `groupTag`: the object that identifies the group. If there is no
    // copy yet, creates one or returns null, depending on `isCreateIfNotExist`.
    std::shared_ptr<Material> GetMaterialForGroup(std::string_view uid, const Object& groupTag,
                                                  bool isCreateIfNotExist);

private:
    using Named = std::map<std::string, std::shared_ptr<Material>, std::less<>>;
    std::map<ObjectId, Named> groups_;
};

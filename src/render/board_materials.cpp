#include "render/board_materials.h"

std::shared_ptr<Material> RendererCachedMaterialsComponent::GetMaterialForGroup(std::string_view uid,
                                                                                const Object& groupTag,
                                                                                bool isCreateIfNotExist) {
    if (const auto group = groups_.find(groupTag.Id()); group != groups_.end())
        if (const auto found = group->second.find(uid); found != group->second.end()) return found->second;
    const auto common = isCreateIfNotExist ? Material::Named(uid) : nullptr;
    if (!common) return nullptr;
    return groups_[groupTag.Id()][std::string(uid)] = New<Material>(common->Get());
}

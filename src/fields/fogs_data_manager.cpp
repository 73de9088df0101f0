#include "fields/fogs_data_manager.h"
#include "fields/field_table.h"
#include "fields/fog_save.h"
#include "profile/user_profile.h"

namespace {
struct FogsFile {
    std::vector<FogDef> Fogs;
    void Describe(Members& m) { m("Fogs", Fogs); }
};
}  // namespace

void FogsDataManager::Reload() {
    fogs_.clear(), visible_.clear(), cleared_.clear(), last_open_.reset();
    FogsFile file;
    loaded_ = ReadFieldTable(*Hub(), "fogs", file);
    if (!loaded_) return;
    const auto save = Hub()->Profile ? Hub()->Profile->Field()->GetComponent<FogSaveComponent>() : nullptr;
    const auto done = save ? save->CompleteFogIds() : std::vector<std::string>();
    for (auto& def : file.Fogs) {
        const auto fog = fogs_.emplace_back(std::make_shared<const FogDef>(std::move(def)));
        const bool cleared = std::ranges::find(done, fog->Uid) != done.end();
        (cleared ? cleared_ : visible_).emplace(fog->GetCenter(), fog);
        if (cleared && fog->Uid == done.back()) last_open_ = fog;
    }
}

FogsDataManager::Fog FogsDataManager::GetDef(BoardPosition center) const {
    const auto fog = visible_.find(center);
    return fog == visible_.end() ? nullptr : fog->second;
}
std::optional<BoardPosition> FogsDataManager::GetFogPositionByUid(std::string_view uid) const {
    for (const auto& [center, fog] : visible_)
        if (fog->Uid == uid) return center;
    return std::nullopt;
}

void FogsDataManager::RemoveFog(BoardPosition center) {
    const auto fog = GetDef(center);
    if (!fog) return;
    last_open_ = fog;
    cleared_.emplace(center, fog);
    visible_.erase(visible_.find(center));
}

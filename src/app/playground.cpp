#include "app/playground.h"
#include "board/piece_type.h"
#include "core/data_mapper.h"
#include "fields/field_def.h"
#include "profile/fresh_profile.h"
#include "profile/profile_slots.h"

namespace {
struct PlaygroundData {
    std::vector<std::string> CompleteFogs;
    OrderedMap<std::string, std::vector<BoardPosition>> Pieces;
    void Describe(Members& m) { m("CompleteFogs", CompleteFogs)("Pieces", Pieces); }
};
}  // namespace

void Playground::Enter() {
    Files::SetDataFolder(Files::DataFolder() / "playground");
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID);
    if (slot->IsDataExists()) return;
    auto data = ResourceConfigDataMapper("configs/playground.data").LoadData<PlaygroundData>();
    if (!data || !PieceType::Init()) return LogBook::Error("There is no playground");
    const auto profile = DefaultProfileBuilder::Create();
    profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds(std::move(data->CompleteFogs));
    auto& pieces = profile->Field()->GetComponent<FieldDefComponent>()->Pieces.emplace();
    for (auto& [name, cells] : data->Pieces) pieces.push_back({{}, PieceType::Parse(name), cells});
    New<ProfileManager>(slot, profile)->UploadCurrentProfile(BackendUploadMode::NoUpload);
}

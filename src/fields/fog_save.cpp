#include "fields/fog_save.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "fields/fogs_data_manager.h"

namespace {
const InRecords<FogSaveComponent> registered("FogSaveComponent");
}

void FogSaveComponent::Collect() {
    const auto fogs = GameData<FogsDataManager>();
    if (!fogs || !fogs->IsLoaded()) return;
    InProgress.clear();
    const auto uid = [](auto& fog) { return std::string_view(fog->Uid); };
    std::erase_if(complete_, [&](auto& cleared) { return Holds(fogs->Fogs(), cleared, uid); });
    for (const auto& [center, fog] : fogs->ClearedFogPositions()) complete_.push_back(fog->Uid);
}
void FogSaveComponent::Describe(Members& m) {
    std::string ids;
    for (const auto& id : complete_) (ids.empty() ? ids : ids += ';') += id;
    m("CompleteFogs", ids)("InprogressFogs", InProgress);
    if (!m.Reading()) return;
    complete_.clear();
    for (const auto id : Split(ids, ';', Empty::Drop)) complete_.emplace_back(id);
}

std::string FogSaveItem::Serialize() const { return std::to_string(AlreadyPaid) + "," + Uid; }
bool FogSaveItem::Deserialize(std::string_view text) {
    const auto comma = text.find(',');
    const auto paid = ReadInt(text.substr(0, comma));
    if (!paid || comma == text.npos) return false;
    AlreadyPaid = *paid;
    Uid = text.substr(std::min(text.find_first_not_of(',', comma), text.size()));
    return true;
}

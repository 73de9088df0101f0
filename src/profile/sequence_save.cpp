#include "profile/sequence_save.h"
#include "engine/base/holds.h"

namespace {
const InRecords<SequenceSaveComponent> registered("SequenceSaveComponent");

// Adds the sequences of `holder`, after those of its nested entities.
void AddSequences(std::vector<SequenceSaveItem>& all, ECSEntity& holder) {
    for (auto& part : holder.GetComponentsBy<ECSEntity>()) AddSequences(all, *part);
    if (const auto* data = dynamic_cast<const SequenceData*>(&holder))
        for (auto& save : data->GetSaveSequences()) {
            // After loading, each sequence is found by its key, so two sequences can't have the same one.
            if (save.Uid.empty() || Holds(all, save.Uid, &SequenceSaveItem::Uid))
                LogBook::Error("A sequence isn't saved, as its key is empty or already used: " + save.Uid);
            else all.push_back(std::move(save));
        }
}
}  // namespace

std::optional<SequenceSaveItem> SequenceSaveComponent::GetSave(const std::string& uid) {
    const auto found = left_.find(uid);
    if (found == left_.end()) return {};
    auto save = std::move(found->second);
    left_.erase(found);
    return save;
}

void SequenceSaveComponent::Collect() {
    const auto data = GameDataService::Current();
    if (!data) return;
    sequences_.clear();
    AddSequences(sequences_, *data);
    for (const auto& [uid, save] : left_)  // Keep sequences that exist only on other islands.
        if (!Holds(sequences_, uid, &SequenceSaveItem::Uid)) sequences_.push_back(save);
}
void SequenceSaveComponent::Describe(Members& m) {
    m("Sequences", sequences_);
    if (m.Reading()) MakeAllAvailable();
}
void SequenceSaveComponent::MakeAllAvailable() {
    left_.clear();
    for (auto& save : sequences_)
        if (!left_.emplace(save.Uid, save).second) LogBook::Warning("Two saved sequences have the key " + save.Uid);
}

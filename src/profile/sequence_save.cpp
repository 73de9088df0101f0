#include "profile/sequence_save.h"
#include "engine/base/holds.h"

namespace {
const InRecords<SequenceSaveComponent> registered("SequenceSaveComponent");

// A holder's nested holders come before it.
void AddSequences(std::vector<SequenceSaveItem>& all, ECSEntity& holder) {
    for (auto& part : holder.GetComponentsBy<ECSEntity>()) AddSequences(all, *part);
    if (const auto* data = dynamic_cast<const SequenceData*>(&holder))
        for (auto& save : data->GetSaveSequences()) {
            // Without a key of its own it could not be told apart when it is read.
            if (save.Uid.empty() || Holds(all, save.Uid, &SequenceSaveItem::Uid))
                LogBook::Error("A sequence isn't saved, its key is empty or taken: " + save.Uid);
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
    for (const auto& [uid, save] : left_)  // of what other islands have
        if (!Holds(sequences_, uid, &SequenceSaveItem::Uid)) sequences_.push_back(save);
}
void SequenceSaveComponent::Describe(Members& m) {
    m("Sequences", sequences_);
    if (m.Reading()) TakeBack();
}
void SequenceSaveComponent::TakeBack() {
    left_.clear();
    for (auto& save : sequences_)
        if (!left_.emplace(save.Uid, save).second) LogBook::Warning("Two saved sequences have the key " + save.Uid);
}

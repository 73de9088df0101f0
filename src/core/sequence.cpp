#include "core/sequence.h"
#include <algorithm>
#include <limits>
#include "engine/system/random.h"

namespace {
constexpr int kSeeds = 10000;
}

void SequenceSaveItem::Describe(Packed& p) {
    std::u16string uid = ToUtf16(Uid);
    auto length = static_cast<std::int16_t>(uid.size());
    p(length)(uid, static_cast<std::uint16_t>(length))(Seed)(Count)(IsUsed);
    if (p.Reading()) {
        Uid = ToUtf8(uid);
        Hard.reset();
        if (!p.AtEnd())
            for (Hard.emplace(); !p.AtEnd();) p(Hard->emplace_back());
    } else if (Hard) {
        for (auto& index : *Hard) p(index);
    }
}

void SequenceComponent::Init(std::vector<ItemWeight> weights, ISequenceSaves* saves) {
    const auto save = saves ? saves->GetSave(Key) : std::nullopt;
    if (!save) return Reinit(std::move(weights));
    weights_ = std::move(weights);
    Restore(*save);
}
void SequenceComponent::Reinit(std::vector<ItemWeight> weights) {
    weights_ = std::move(weights);
    seed_ = Random::Shared().Below(kSeeds);
    Fill();
}
void SequenceComponent::Restore(const SequenceSaveItem& save) {
    seed_ = save.Seed;
    Fill();
    sequence_.resize(std::min<std::size_t>(sequence_.size(), std::max(0, save.Count)));
}
SequenceSaveItem SequenceComponent::Save() const {
    SequenceSaveItem save;
    save.Uid = Key;
    save.Seed = seed_;
    save.Count = static_cast<int>(sequence_.size());
    return save;
}

void SequenceComponent::Fill() {
    sequence_ = ItemWeight::GetRandomSequence(weights_, seed_);
    std::ranges::reverse(sequence_);  // Next() takes entries from the end.
}
const ItemWeight* SequenceComponent::Next() {
    if (sequence_.empty()) {
        seed_ = (seed_ + 1) % std::numeric_limits<int>::max();
        Fill();
    }
    if (sequence_.empty()) return nullptr;
    const std::size_t place = sequence_.back();
    sequence_.pop_back();
    return &weights_[place];
}
std::optional<ItemWeight> SequenceComponent::GetNext() {
    const auto* next = Next();
    return next ? std::optional(*next) : std::nullopt;
}
void SequenceComponent::GetNextDict(int amount, OrderedMap<int, int>& counts) {
    GetNextDictAndCheckIgnore(amount, counts, {});
}
void SequenceComponent::GetNextDictAndCheckIgnore(int amount, OrderedMap<int, int>& counts,
                                                  const std::function<bool(int)>& check) {
    // This many pieces would fill several boards, so a larger `amount` is a mistake in a table.
    constexpr int kMost = 10'000;
    std::size_t missed = 0, enough = 0;
    amount = std::min(amount, kMost);
    while (amount > 0) {
        const auto* next = Next();
        if (!next) return;
        const int piece = next->Piece();
        if (!check || check(piece)) {
            ++counts[piece];
            --amount;
            missed = 0;
        } else {
            if (enough == 0) enough = 2 * ItemWeight::GetRandomSequence(weights_, 0).size();
            if (++missed > enough) return;  // Give up: no entry of a whole bag has passed `check`.
        }
    }
}

void SequenceHardComponent::AddHard(std::vector<ItemWeight> list) {
    if (!std::exchange(is_used_, true)) hard_ = std::move(list);
}
void SequenceHardComponent::RemoveHardItem(const ItemWeight& item) {
    const auto found = std::ranges::find(hard_, item);
    if (found != hard_.end()) hard_.erase(found);
}
SequenceSaveItem SequenceHardComponent::Save() const {
    auto save = SequenceComponent::Save();
    for (auto& item : hard_) {
        const auto place = std::ranges::find(weights_, item.Uid, &ItemWeight::Uid);
        if (place == weights_.end()) continue;  // Skip entries that are no longer in the table.
        if (!save.Hard) save.Hard.emplace();
        save.Hard->push_back(static_cast<std::uint8_t>(place - weights_.begin()));
    }
    // If no entry of the fixed list could be saved, the save says that the list was never set. After loading, the owner
    // then sets it again.
    save.IsUsed = is_used_ && (hard_.empty() || save.Hard);
    return save;
}
void SequenceHardComponent::Restore(const SequenceSaveItem& save) {
    SequenceComponent::Restore(save);
    is_used_ = save.IsUsed;
    hard_.clear();
    for (const std::size_t place : save.Hard.value_or(std::vector<std::uint8_t>()))
        if (place < weights_.size()) hard_.push_back(weights_[place]);
}

std::vector<SequenceSaveItem> SequenceData::GetSaveSequences() const {
    std::vector<SequenceSaveItem> saves;
    for (auto& sequence : GetCollection<SequenceComponent>()) saves.push_back(sequence->Save());
    return saves;
}
void SequenceData::UnRegisterSequences() {
    for (auto& sequence : GetCollection<SequenceComponent>()) UnRegisterComponent(*sequence);
}

Handle<SequenceComponent> FindSequence(std::string_view key) {
    if (const auto hub = GameDataService::Current())
        for (const auto& manager : hub->GetComponentsBy<SequenceData>())
            if (auto sequence = manager->GetSequence(key)) return sequence;
    return nullptr;
}

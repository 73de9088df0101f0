// What the profile keeps of an island's board: where the pieces stand, and what each of them was about to do.
//
// Pieces save themselves: a component that is an ISavedPart adds its record when the profile is written, and takes it
// back when its piece comes to stand in the same cell again.
#pragma once
#include "core/entity.h"
#include "fields/fog_save.h"
#include "fields/save_items.h"
#include "profile/save_component.h"

class FieldDefComponent;
class PiecePositionsCacheComponent;

class ISavedPart {
public:
    virtual ~ISavedPart() = default;
    virtual void SaveTo(FieldDefComponent& save) const = 0;
};

// Records by the cells that they belong to.
template <class Item>
class SavedByCell {
public:
    void Add(Item item) {
        if (!items_) items_.emplace();
        items_->push_back(std::move(item));
    }
    std::optional<Item> Take(BoardPosition at) {  // what was read for that cell; once
        const auto found = left_.find(at);
        if (found == left_.end()) return std::nullopt;
        std::optional<Item> item(std::move(found->second));
        left_.erase(found);
        return item;
    }
    const std::vector<Item>& All() const {  // as last read or written
        static const std::vector<Item> none;
        return items_ ? *items_ : none;
    }
    template <class Call>
    void Change(const Call& change) {  // all of them, as they were read
        if (!items_) return;
        change(*items_);
        Index();
    }
    void Clear() { items_.emplace(); }
    void Forget() { left_.clear(); }  // what nobody took
    void Describe(std::string_view name, Members& m) {
        m(name, items_);
        if (m.Reading()) Index();
    }

private:
    void Index() {
        left_.clear();
        if (items_)
            for (const auto& item : *items_) left_.emplace(item.Position, item);
    }
    std::optional<std::vector<Item>> items_;
    OrderedMap<BoardPosition, Item> left_;
};

class FieldDefComponent : public Component<FieldDefComponent>, public IECSSerializeable, public IProfileSaveComponent {
public:
    std::optional<std::vector<PieceSaveItem>> Pieces;  // none: the island was never played
    std::vector<PieceSaveItem> Aside;                  // that this game can't build: the next save keeps them too
    SavedByCell<RewardsSaveItem> Rewards;
    SavedByCell<LifeSaveItem> Lives;
    SavedByCell<BuildingSaveItem> Buildings;
    SavedByCell<UpgradeablePieceSaveItem> UpgradeablePieces;
    SavedByCell<WorkerSaveItem> Workers;             // red-cap helpers
    std::optional<std::vector<LoopSaveItem>> Loops;  // kept by the mines themselves
    std::optional<std::vector<FogSaveItem>> Mists;   // partly paid ones
    std::optional<std::string> VIPIslandState;

    bool IsPieceBuilt(int id) const;                            // ever, on this island
    bool IsAnyPieceBuilt() const { return built_.size() > 1; }  // besides the first, which everybody gets
    const std::vector<int>& GetAllPieceBuilt() const { return built_; }
    void BuildPiece(int id) { AddOnce(id, built_); }
    void OpenExtraBranch(int id) { AddOnce(id, extra_); }
    int GetCurrentExtraBranch() const { return extra_.empty() ? -1 : extra_.back(); }

    void ForgetUntaken();  // all pieces stand: records that are left belonged to pieces that are gone

    void Describe(Members& m) override;
    void Collect() override;  // from the board

private:
    static void AddOnce(int id, std::vector<int>& list);
    std::vector<int> built_, extra_;  // in the order in which they came
};

Handle<FieldDefComponent> PlayedFieldDef();  // of the island that is played; none without a profile

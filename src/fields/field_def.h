// The saved state of an island's board: the position of each piece, and the state of its work, rewards and timers.
//
// Pieces save themselves. A component that implements ISavedPart adds its record before the profile is saved. After
// loading, when the piece is added to the same cell again, the component reads its record.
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

// Records of one kind, found by the cell of their piece.
template <class Item>
class SavedByCell {
public:
    void Add(Item item) {
        if (!items_) items_.emplace();
        items_->push_back(std::move(item));
    }
    // Returns the loaded record of this cell, but only once. Empty if there is none.
    std::optional<Item> Take(BoardPosition at) {
        const auto found = not_taken_.find(at);
        if (found == not_taken_.end()) return std::nullopt;
        std::optional<Item> item(std::move(found->second));
        not_taken_.erase(found);
        return item;
    }
    const std::vector<Item>& All() const {  // All records, as last loaded or saved.
        static const std::vector<Item> none;
        return items_ ? *items_ : none;
    }
    // Edits all records. Take() then returns the edited ones.
    template <class Call>
    void Change(const Call& change) {
        if (!items_) return;
        change(*items_);
        Index();
    }
    void Clear() { items_.emplace(); }
    void Forget() { not_taken_.clear(); }  // Discards records that no piece has taken.
    void Describe(std::string_view name, Members& m) {
        m(name, items_);
        if (m.Reading()) Index();
    }

private:
    void Index() {
        not_taken_.clear();
        if (items_)
            for (const auto& item : *items_) not_taken_.emplace(item.Position, item);
    }
    std::optional<std::vector<Item>> items_;
    OrderedMap<BoardPosition, Item> not_taken_;
};

class FieldDefComponent : public Component<FieldDefComponent>, public IECSSerializeable, public IProfileSaveComponent {
public:
    // No value: the island was never played.
    std::optional<std::vector<PieceSaveItem>> Pieces;
    // Pieces of types that this version doesn't know. They are saved again unchanged.
    std::vector<PieceSaveItem> UnknownPieces;
    SavedByCell<RewardsSaveItem> Rewards;
    SavedByCell<LifeSaveItem> Lives;
    SavedByCell<BuildingSaveItem> Buildings;
    SavedByCell<UpgradeablePieceSaveItem> UpgradeablePieces;
    SavedByCell<WorkerSaveItem> Workers;  // Red-cap helpers.
    // How many rounds of work each type of mine has left until its next level. The mines change this list themselves.
    std::optional<std::vector<LoopSaveItem>> Loops;
    std::optional<std::vector<FogSaveItem>> Mists;  // Payments for silver mists that are still on the board.
    // IslandState of each island for sale, such as "Isle_Berry:1,".
    std::optional<std::string> VIPIslandState;

    bool IsPieceBuilt(int id) const;                            // True if the player ever had this type on this island.
    bool IsAnyPieceBuilt() const { return built_.size() > 1; }  // True if the player has had more than one type.
    const std::vector<int>& GetAllPieceBuilt() const { return built_; }
    void BuildPiece(int id) { AddOnce(id, built_); }
    void OpenExtraBranch(int id) { AddOnce(id, extra_); }
    // First piece of the toy set that was started last. -1 if none.
    int GetCurrentExtraBranch() const { return extra_.empty() ? -1 : extra_.back(); }

    // Call when all pieces are on the board: discards records whose pieces no longer exist.
    void ForgetUntaken();

    void Describe(Members& m) override;
    void Collect() override;  // Copies the state of the board.

private:
    static void AddOnce(int id, std::vector<int>& list);
    // `built_`: types that the player has had. `extra_`: first pieces of toy sets. Both lists begin with the oldest
    // entry.
    std::vector<int> built_, extra_;
};

// The saved board of the played island. Null if there is no profile.
Handle<FieldDefComponent> PlayedFieldDef();

// Sequences: rewards drawn from a shuffled bag, so that players gain nothing by starting the game again. The bag
// contains every entry of a table as often as the entry's weight says. An empty bag is refilled with the next seed. The
// profile saves the key, the seed and the number of remaining entries of each sequence, so the same entries follow
// after a restart.
#pragma once
#include "core/game_data.h"
#include "core/item_weight.h"
#include "core/packed.h"

struct SequenceSaveItem : PackedRecord<SequenceSaveItem> {  // Saved state of one sequence.
    std::string Uid;                                        // The sequence's key. Never empty.
    int Seed = 0;
    int Count = 0;  // Entries left in the bag.
    // True if the fixed list was set, see SequenceHardComponent.
    bool IsUsed = false;
    std::optional<std::vector<std::uint8_t>> Hard;  // The rest of the fixed list, as indices in the table.
    void Describe(Packed& p);
};

// Source of saved sequences, implemented by the profile. GetSave returns each sequence only once: the saved state is
// outdated as soon as the sequence is used.
class ISequenceSaves {
public:
    virtual ~ISequenceSaves() = default;
    virtual std::optional<SequenceSaveItem> GetSave(const std::string& uid) = 0;
};

class SequenceComponent : public Component<SequenceComponent> {
public:
    std::string Key;  // Unique in the whole game: identifies the sequence in saves.

    void Init(std::vector<ItemWeight> weights, ISequenceSaves* saves);
    void Reinit(std::vector<ItemWeight> weights);  // Starts again with a new table and a new seed.
    virtual SequenceSaveItem Save() const;

    bool IsValid() const { return !weights_.empty(); }
    std::optional<ItemWeight> GetNext();  // Null if all weights are 0.
    // Draws `amount` entries and adds them to `counts`, by piece type.
    void GetNextDict(int amount, OrderedMap<int, int>& counts);
    // Like GetNextDict, but draws another entry if `check` returns false. Stops early if `check` returns false for all
    // entries of a whole bag.
    void GetNextDictAndCheckIgnore(int amount, OrderedMap<int, int>& counts,
                                   const std::function<bool(int piece)>& check);
    const std::vector<ItemWeight>& GetLine() const { return weights_; }

protected:
    virtual void Restore(const SequenceSaveItem& save);
    std::vector<ItemWeight> weights_;

private:
    const ItemWeight* Next();
    void Fill();
    int seed_ = -1;
    // The bag, as indices in the table. Entries are drawn from the end.
    std::vector<std::uint8_t> sequence_;
};

// A sequence with a fixed list of entries. The owner uses up this list before it draws from the bag.
class SequenceHardComponent : public SequenceComponent {
public:
    // Sets the fixed list. Only the first call has an effect, even if the game was restarted since.
    void AddHard(std::vector<ItemWeight> list);
    const std::vector<ItemWeight>& GetHardLine() const { return hard_; }
    void RemoveHardItem(const ItemWeight& item);
    SequenceSaveItem Save() const override;

protected:
    void Restore(const SequenceSaveItem& save) override;

private:
    std::vector<ItemWeight> hard_;
    bool is_used_ = false;
};

// Base class of data managers with sequences. Their Reload() must begin with SequenceData::Reload(), which removes all
// sequences.
class SequenceData : public DataManager {
public:
    void Reload() override { UnRegisterSequences(); }

    template <class T = SequenceComponent>
    T* AddSequence(std::string key, std::vector<ItemWeight> weights) {
        auto sequence = New<T>();
        sequence->Key = std::move(key);
        T* added = AddToCollection(std::move(sequence));
        added->Init(std::move(weights), Hub() ? Hub()->SavedSequences.Get() : nullptr);
        return added;
    }
    template <class T = SequenceComponent>
    Handle<T> GetSequence(std::string_view key) const {
        for (auto& sequence : GetCollection<SequenceComponent>())
            if (sequence->Key == key)
                if (auto* t = dynamic_cast<T*>(sequence.Get())) return t;
        return nullptr;
    }
    std::vector<SequenceSaveItem> GetSaveSequences() const;
    void UnRegisterSequences();
};

// Searches all data managers. Null if there is no sequence with this key.
Handle<SequenceComponent> FindSequence(std::string_view key);

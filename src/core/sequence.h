// Sequences: rewards dealt from a shuffled bag, so that nobody wins by starting the game again.
// Every entry of a table lies in the bag as often as its weight; an empty bag is filled anew with the next seed.
// The profile keeps key, seed and count of each sequence, and the same entries follow after a restart.
#pragma once
#include "core/game_data.h"
#include "core/item_weight.h"
#include "core/packed.h"

struct SequenceSaveItem : PackedRecord<SequenceSaveItem> {  // where a seeded draw stopped
    std::string Uid;                                        // never empty
    int Seed = 0;
    int Count = 0;  // draws left
    bool IsUsed = false;
    std::optional<std::vector<std::uint8_t>> Hard;  // indices in the list of weights, still to be drawn
    void Describe(Packed& p);
};

// Where saved sequences come from; the profile has one. Each key is handed out once.
class ISequenceSaves {
public:
    virtual ~ISequenceSaves() = default;
    virtual std::optional<SequenceSaveItem> GetSave(const std::string& uid) = 0;
};

class SequenceComponent : public Component<SequenceComponent> {
public:
    std::string Key;  // one for all managers together: saves know sequences by nothing else

    void Init(std::vector<ItemWeight> weights, ISequenceSaves* saves);
    void Reinit(std::vector<ItemWeight> weights);  // a new table, a new bag
    virtual SequenceSaveItem Save() const;

    bool IsValid() const { return !weights_.empty(); }
    std::optional<ItemWeight> GetNext();  // none when nothing in the table has a weight
    // Draws `amount` entries and adds them to the counts by piece type.
    void GetNextDict(int amount, OrderedMap<int, int>& counts);
    // Draws on in place of what fails the check, until a whole bag had nothing that passes.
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
    std::vector<std::uint8_t> sequence_;  // places in the table, the next one last
};

// With a fixed list, which its owner uses up before drawing from the bag.
class SequenceHardComponent : public SequenceComponent {
public:
    void AddHard(std::vector<ItemWeight> list);  // only the first one counts, for ever
    const std::vector<ItemWeight>& GetHardLine() const { return hard_; }
    void RemoveHardItem(const ItemWeight& item);
    SequenceSaveItem Save() const override;

protected:
    void Restore(const SequenceSaveItem& save) override;

private:
    std::vector<ItemWeight> hard_;
    bool is_used_ = false;
};

// The base of data managers that deal from sequences. Their Reload begins with the base's, which drops them all.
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

// A sequence of the game's design data by its key, whichever manager deals from it.
Handle<SequenceComponent> FindSequence(std::string_view key);

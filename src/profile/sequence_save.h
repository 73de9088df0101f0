// Saves the state of all sequences of random rewards (core/sequence.h), so that the same rewards follow after a
// restart.
#pragma once
#include "core/sequence.h"
#include "profile/save_component.h"

class SequenceSaveComponent : public Component<SequenceSaveComponent>,
                              public ISequenceSaves,
                              public IECSSerializeable,
                              public IProfileSaveComponent {
public:
    std::optional<SequenceSaveItem> GetSave(const std::string& uid) override;
    // Makes GetSave() return all sequences again. Call before the game data is loaded a second time.
    void MakeAllAvailable();
    void Describe(Members& m) override;
    void Collect() override;

private:
    std::vector<SequenceSaveItem> sequences_;         // As last loaded or collected.
    OrderedMap<std::string, SequenceSaveItem> left_;  // Sequences that GetSave() hasn't returned yet.
};

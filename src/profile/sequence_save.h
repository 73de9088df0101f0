// Keeps where every seeded sequence of the design data stands, so that rewards go on after a restart as they would
// have.
#pragma once
#include "core/sequence.h"
#include "profile/save_component.h"

class SequenceSaveComponent : public Component<SequenceSaveComponent>,
                              public ISequenceSaves,
                              public IECSSerializeable,
                              public IProfileSaveComponent {
public:
    std::optional<SequenceSaveItem> GetSave(const std::string& uid) override;
    void TakeBack();  // all that were handed out since it was read
    void Describe(Members& m) override;
    void Collect() override;

private:
    std::vector<SequenceSaveItem> sequences_;         // as read, or as last collected
    OrderedMap<std::string, SequenceSaveItem> left_;  // to be handed out
};

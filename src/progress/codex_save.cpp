#include "progress/codex_save.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "progress/codex.h"

namespace {
const InRecords<CodexSaveComponent> registered("CodexSaveComponent");
}

std::string CodexChainState::Serialize() const {
    std::string text;
    for (const int id : Unlocked) text += std::to_string(id) + (Holds(PendingReward, id) ? ":1;" : ":0;");
    return text;
}
bool CodexChainState::Deserialize(std::string_view text) {
    for (const auto entry : Split(text, ';', Empty::Drop)) {
        const auto colon = entry.find(':');
        const auto id = ReadInt(entry.substr(0, colon));
        if (!id || colon == entry.npos) return false;
        if (Holds(Unlocked, *id)) continue;
        Unlocked.push_back(*id);
        if (entry.substr(colon + 1) != "0") PendingReward.push_back(*id);
    }
    return true;
}

void CodexSaveComponent::Collect() {
    const auto codex = GameData<CodexDataManager>();
    if (!codex || !codex->IsLoaded()) return;
    Data = CodexStates(codex->Items());
    State = codex->State();
}

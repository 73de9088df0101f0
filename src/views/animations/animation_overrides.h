// Effects for pieces that appear on the board or leave it, by piece type. Types without an effect use a plain
// animation.
#pragma once
#include <string>
#include <unordered_map>
#include <vector>
#include "core/service.h"

struct AnimationDef {          // Names of effect templates. Empty: no effect.
    std::string OnMultiSpawn;  // For pieces that another piece throws out, and for rewards.
    std::string OnMergeSpawn;
    std::string OnSuperSpawn;  // Announces a merge of 5, 10 or 15 pieces.
    std::string OnPurchaseSpawn;
    std::string OnDestroyFromBoard;
    // For pieces that are replaced because the player no longer grows their crop.
    std::string OnReplace;
};

// Create this after loading the table of piece types, which the constructor reads.
class AnimationOverrideDataManager : public Object {
public:
    AnimationOverrideDataManager();
    // Empty if the type has no effect for this occasion.
    const std::string& FindAnimation(int pieceType, std::string AnimationDef::* occasion) const;
    std::string FindSuperSpawnAnimation(int pieceType, int amount) const;  // `amount`: number of merged pieces.

private:
    void Add(std::string AnimationDef::* occasion, const std::string& effect, const std::vector<int>& types);
    std::unordered_map<int, AnimationDef> defs_;
};

class AnimationOverrideDataService : public QvService<AnimationOverrideDataManager> {
public:
    // As FindAnimation(). Also empty if there is no AnimationOverrideDataManager yet.
    static std::string Find(int pieceType, std::string AnimationDef::* occasion) {
        const auto table = Current();
        return table ? table->FindAnimation(pieceType, occasion) : std::string();
    }
    static std::string OnDestroyFromBoard(int pieceType) { return Find(pieceType, &AnimationDef::OnDestroyFromBoard); }
};

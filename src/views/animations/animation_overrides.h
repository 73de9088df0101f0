// Which effect shows a piece of some type when it appears or leaves. Where there is none, the plain animation plays.
#pragma once
#include <string>
#include <unordered_map>
#include <vector>
#include "core/service.h"

struct AnimationDef {          // names of effect templates, by occasion
    std::string OnMultiSpawn;  // thrown out by another piece, or given as a reward
    std::string OnMergeSpawn;
    std::string OnSuperSpawn;  // announces a merge of five, ten ...
    std::string OnPurchaseSpawn;
    std::string OnDestroyFromBoard;
    std::string OnReplace;  // its production is over, and what is left of it comes out
};

// Made when the table of piece types is known.
class AnimationOverrideDataManager : public Object {
public:
    AnimationOverrideDataManager();
    const std::string& FindAnimation(int pieceType, std::string AnimationDef::*occasion) const;  // may be empty
    std::string FindSuperSpawnAnimation(int pieceType, int amount) const;                        // of merged pieces

private:
    void Add(std::string AnimationDef::*occasion, const std::string& effect, const std::vector<int>& types);
    std::unordered_map<int, AnimationDef> defs_;
};

class AnimationOverrideDataService : public QvService<AnimationOverrideDataManager> {
public:
    // Empty also while there is no table.
    static std::string Find(int pieceType, std::string AnimationDef::*occasion) {
        const auto table = Current();
        return table ? table->FindAnimation(pieceType, occasion) : std::string();
    }
    static std::string OnDestroyFromBoard(int pieceType) { return Find(pieceType, &AnimationDef::OnDestroyFromBoard); }
};

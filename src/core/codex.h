// The Book of Things: which piece types the player has found so far. Until a manager is installed, IsPieceUnlocked
// returns false.
#pragma once
#include "core/service.h"

class ICodex : public Object {
public:
    virtual bool IsPieceUnlocked(int pieceType) const = 0;
};
class CodexService : public QvService<ICodex> {
public:
    static bool IsPieceUnlocked(int pieceType) {
        const auto codex = Current();
        return codex && codex->IsPieceUnlocked(pieceType);
    }
};

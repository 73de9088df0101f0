// The Book of Things: which pieces the player has seen. Until it is installed nothing was.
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

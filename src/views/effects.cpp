#include "views/effects.h"

void Effects::Announce(BoardController&, BoardPosition, int, int) {}

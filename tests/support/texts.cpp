#include "support/texts.h"
#include <stdexcept>
#include "engine/text/text_book.h"

void LoadTexts() {
    static const bool loaded = Texts().Load();
    if (!loaded) throw std::runtime_error("text.json or its fonts can't be loaded, see the log");
}

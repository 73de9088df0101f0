#include "support/texts.h"
#include <stdexcept>
#include "engine/text/text_book.h"

void LoadTexts() {
    static const bool loaded = Texts().Load();
    if (!loaded) throw std::runtime_error("the texts' styles or fonts are broken");
}

#include "support/texts.h"
#include <fstream>
#include "engine/base/json.h"
#include "engine/text/text_book.h"

void LoadTexts() {
    static const bool loaded = Texts().Load(Json::parse(std::ifstream("resources/text.json")), "build/resources/fonts");
    if (!loaded) throw std::runtime_error("the texts' styles or fonts are broken");
}

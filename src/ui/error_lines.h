// A ready text on the line of errors; hint_line.h takes it by its key.
#pragma once
#include "ui/hint_line.h"

struct ErrorLinesService {
    static void AddError(std::string text) { HintLine::AddErrorWithoutPreprocessing(std::move(text)); }
};

// Lines of text that tell the player for two seconds why something can't be done. Nobody shows them yet.
#pragma once
#include <string>
#include "core/service.h"

class IErrorLines : public Object {
public:
    virtual void AddError(std::string text) = 0;
};
class ErrorLinesService : public QvService<IErrorLines> {
public:
    static void AddError(std::string text) {
        if (const auto lines = Current()) lines->AddError(std::move(text));
    }
};

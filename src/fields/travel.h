// The way to another island. The app knows it: the game is loaded anew there.
#pragma once
#include <string>
#include "core/service.h"
#include "profile/field_names.h"

class ITravel : public Object {
public:
    virtual void To(const std::string& field) = 0;
    virtual void ChangeLanguage() = 0;  // the texts are there; all that is drawn follows
};
class TravelService : public QvService<ITravel> {
public:
    static void GoHome() {
        if (const auto travel = Current()) travel->To(std::string(GameFieldNames::MAIN_FIELD_NAME));
    }
};

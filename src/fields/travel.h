// Takes the player to another island: reloads the game with that island's board. Implemented by the app module.
#pragma once
#include <string>
#include "core/service.h"
#include "profile/field_names.h"

class ITravel : public Object {
public:
    virtual void To(const std::string& field) = 0;
    // Call when the new texts are loaded: reloads the scene in the new language.
    virtual void ChangeLanguage() = 0;
};
class TravelService : public QvService<ITravel> {
public:
    static void GoHome() {
        if (const auto travel = Current()) travel->To(std::string(GameFieldNames::MAIN_FIELD_NAME));
    }
};

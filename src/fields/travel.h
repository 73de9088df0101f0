// The way to another island. The app knows it: the game is loaded anew there.
#pragma once
#include <string>
#include "core/service.h"

class ITravel : public Object {
public:
    virtual void To(const std::string& field) = 0;
};
class TravelService : public QvService<ITravel> {};

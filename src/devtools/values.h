// A list of numbers that a sheet lets one change. What was changed counts once the sheet is closed.
#pragma once
#include <functional>
#include "engine/ui/text_field.h"
#include "ui/icon.h"
#include "ui/list.h"

struct Value {
    std::string Icon, Name, Id;
    float Now = 0;
    std::function<void(float)> Set;
    bool IsWhole = true;
    float Least = 0;
};

class ValueRow : public ListItem<Value> {
public:
    static void Describe(Fields<ValueRow>& f);
    void OnCreated() override;
    void OnFill() override;
    void Write(float value);
    static void SetAll(const List& rows);  // those that were changed

private:
    float Written() const;
    Handle<::Icon> icon_;
    Handle<Label> name_, id_;
    Handle<TextField> field_;
};

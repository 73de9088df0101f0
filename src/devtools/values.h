// List rows for tool windows, each with a number that developers can edit. The changes take effect when the window
// closes and calls ValueRow::SetAll().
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
    static void SetAll(const List& rows);  // Calls Value::Set for each changed number.

private:
    float TypedValue() const;
    Handle<::Icon> icon_;
    Handle<Label> name_, id_;
    Handle<TextField> field_;
};

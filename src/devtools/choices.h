// List rows for tool windows: a text with buttons, for choices or actions. `IsTaken` highlights a button.
//     rows_->Fill<ChoicesRow>({{"Test: gnomeless", {{"A", true, [] { ... }}, {"B", false, [] { ... }}}}});
#pragma once
#include <functional>
#include "ui/list.h"

class Label;

struct Choice {
    std::string Name;
    bool IsTaken = false;
    std::function<void()> Take;
};
struct Choices {
    std::string Text;
    std::vector<Choice> All;
};

class ChoicesRow : public ListItem<Choices> {
public:
    static void Describe(Fields<ChoicesRow>& f);
    void OnFill() override;
    void OnReturned() override { choices_->Clear(); }

private:
    Handle<Label> text_;
    Handle<List> choices_;
};

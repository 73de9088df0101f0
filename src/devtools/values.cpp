#include "devtools/values.h"
#include "engine/system/plain_text.h"

static const InTemplates<ValueRow, AnyListItem> registered("ValueRow");

void ValueRow::Describe(Fields<ValueRow>& f) {
    f.Bind("#Icon", &ValueRow::icon_).Bind("#Label", &ValueRow::name_).Bind("#Id", &ValueRow::id_);
    f.Bind("#Input", &ValueRow::field_);
}
void ValueRow::OnCreated() {
    field_->OnEnd.Connect(this, [this] { Write(TypedValue()); });
}
void ValueRow::OnFill() {
    icon_->Show(Item().Icon);
    name_->SetText(Item().Name);
    id_->SetText(Item().Id);
    field_->accepts = Item().IsWhole ? TextField::Accepts::WholeNumbers : TextField::Accepts::Numbers;
    Write(Item().Now);
}
// Returns the current value if the text is no number or below Value::Least.
float ValueRow::TypedValue() const {
    const auto typed = ReadFloat(field_->Text());
    return typed && *typed >= Item().Least ? *typed : Item().Now;
}
void ValueRow::Write(float value) {
    field_->SetText(Item().IsWhole ? std::to_string(std::lround(value)) : FloatText(value));
    field_->label->SetInk(value == Item().Now ? std::nullopt : Color::From("#C2410C"));
}
void ValueRow::SetAll(const List& rows) {
    for (int i = 0; i < rows.Size(); ++i)
        if (const auto row = rows.At<ValueRow>(i); row->TypedValue() != row->Item().Now)
            row->Item().Set(row->TypedValue());
}

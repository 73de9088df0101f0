#include "core/localization_text.h"
#include "core/localization.h"
#include "engine/base/log.h"
#include "engine/ui/label.h"

static const InTemplates<JxLocalizationText> registered("JxLocalizationText");

void JxLocalizationText::OnStart() {
    UpdateText();
    if (const auto texts = LocalizationService::Current())
        texts->OnLocalizationChangedEvent.Connect(this, &JxLocalizationText::UpdateText);
}
void JxLocalizationText::UpdateText() {
    auto* label = Owner()->Get<Label>();
    if (!label) return;
    label->SetText(LocalizationService::Get(uid_, label->Text()));
    if (label->Text().empty()) LogBook::Warning("no text named " + uid_);
}

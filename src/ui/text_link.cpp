#include "ui/text_link.h"
#include "engine/system/native.h"
#include "engine/ui/label.h"

static const InTemplates<TextLink, TouchPart> registered("TextLink");

void TextLink::Describe(Fields<TextLink>& f) { f.Field("OnDown", &TextLink::OnDown); }
void TextLink::Click(const Finger& finger) {
    auto* label = Owner()->Get<Label>();
    const auto* link = label ? label->LinkAt(finger.at) : nullptr;
    if (!link) return;
    // Texts may come from a server, so only web and mail addresses are opened.
    for (const std::string_view kind : {"https://", "http://", "mailto:"})
        if (link->starts_with(kind)) Native::Side().OpenUrl(*link);
}

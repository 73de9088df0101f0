// Shows the icon of a piece, a currency, a dish and so on, by its id. If qv/content.data lists a template with this id,
// the icon is a copy of the template; else it is a picture. Templates can set a fixed icon with the field "id".
#pragma once
#include "engine/scene/fields.h"
#include "engine/ui/graphic.h"

class Icon : public Behaviour {
public:
    static void Describe(Fields<Icon>& f) { f.Field("id", &Icon::id_); }

    void Show(std::string_view id);  // "": no icon.
    void SetSepia(bool on);          // Brown tones, for things that are no longer available.
    // The copy of the template. Null if the icon is a picture.
    SceneObject* Content() const { return content_ ? content_.Get() : nullptr; }

    void OnRead() override { BoxPart::NeedsBox(*this); }
    void OnCreated() override;
    void OnReturned() override { Show(id_); }

private:
    void Clear();
    std::string id_, shown_;
    Handle<Image> picture_;
    Handle<SceneObject> content_;
    bool sepia_ = false;
};

// Shows whatever an id stands for in its box: a template of its own, where content.data names one, else the picture of
// a piece, a currency, a dish ... Templates give a fixed one by "id".
#pragma once
#include "engine/scene/fields.h"
#include "engine/ui/graphic.h"

class Icon : public Behaviour {
public:
    static void Describe(Fields<Icon>& f) { f.Field("id", &Icon::id_); }

    void Show(std::string_view id);                                               // "": nothing
    void SetSepia(bool on);                                                       // as what is still locked
    SceneObject* Content() const { return content_ ? content_.Get() : nullptr; }  // the template's copy, if it has one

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

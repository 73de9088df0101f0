#include "ui/same_text_size.h"
#include "engine/scene/frame.h"
#include "engine/ui/label.h"

static const InTemplates<SameTextSize> registered("SameTextSize");

void SameTextSize::OnEnabled() {
    Frame::AtEnd({this, [this] {
                      const auto labels = Owner()->AllBelow<Label>();
                      float size = size_;
                      for (auto* label : labels) {
                          label->SetSize(size_);
                          // Turns off the label's own shrinking, which could give each label a different size.
                          label->SetLeastSize(0);
                          size = std::min(size, label->FittingSize(least_));
                      }
                      for (auto* label : labels) label->SetSize(size);
                  }});
}

#include "ui/burst.h"
#include "ui/ui_manager.h"

void Burst(SceneObject& at, std::string_view effect) {
    constexpr double kSeconds = 1.8;
    auto& pool = UIService::Current()->PoolContainer();
    auto* sparks = pool.Take(effect);
    if (!sparks) return;
    at.AddChild(Share(sparks), Keep::Local);  // Keeps the effect's own size.
    pool.Return(*sparks, kSeconds);
}

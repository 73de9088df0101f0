#include "core/pool_container.h"
#include "engine/scene/tween.h"

SceneObject* JxPoolContainer::Take(std::string_view name) {
    const auto content = ContentService::Current();
    auto& pool = pools_[std::string(name)];
    if (!pool) {
        auto* model = content ? content->GetObjectByName(name) : nullptr;
        if (!model) return nullptr;
        pool = std::make_unique<Pool>([model = Share(model)] { return Templates::Copy(*model); });
    }
    auto object = pool->Take();
    pools_of_[object->Id()] = pool.get();
    return object.get();
}

void JxPoolContainer::Return(SceneObject& object) {
    const auto pool = pools_of_.find(object.Id());
    if (pool == pools_of_.end()) object.Destroy();
    else pool->second->Return(object);  // refuses one that was given back already
}
void JxPoolContainer::Return(SceneObject& object, double seconds) {
    Tween(this).Wait(seconds).Call([this, late = Handle(&object)] {
        if (late) Return(*late);
    });
}

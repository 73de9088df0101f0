#include "core/system_processor.h"
#include <algorithm>

void ECSSystemProcessor::RegisterSystem(IECSSystem& system) {
    if (!IsRegistered(system)) systems_.emplace_back(&system);
}
void ECSSystemProcessor::UnRegisterSystem(const IECSSystem& system) {
    // Emptied, not erased: the pass that may be running goes on with the next one.
    for (auto& s : systems_)
        if (s == &system) s = nullptr;
}
bool ECSSystemProcessor::IsRegistered(const IECSSystem& system) const {
    return std::ranges::any_of(systems_, [&](auto& s) { return s == &system; });
}
void ECSSystemProcessor::Update() {
    for (std::size_t i = 0; i < systems_.size(); ++i)
        if (auto* system = systems_[i].Get())
            Guarded(*system, [&] {
                if (system->IsExecuteable()) system->Execute();
            });
    std::erase_if(systems_, [](auto& s) { return !s; });
}

ECSSystemProcessor& ECSService::SystemProcessor() {
    static Handle<ECSSystemProcessor> processor;
    if (!processor) {
        auto* object = Scene::Add("_ECSProcessor");
        object->stays = true;
        processor = object->Add<ECSSystemProcessor>();
    }
    return *processor;
}

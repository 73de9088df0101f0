#include "core/entity.h"
#include <algorithm>
#include "core/system_processor.h"

bool ECSEntity::Store(std::shared_ptr<IECSComponent> c) {
    const ComponentKey key = c->Guid();
    if (parts_.contains(key)) return false;
    IECSComponent& component = *c;
    parts_.emplace(key, Part{std::move(c), nullptr});
    Welcome(component);
    return true;
}

bool ECSEntity::StoreInCollection(std::shared_ptr<IECSComponent> c) {
    auto& part = parts_[c->Guid()];
    if (part.one) throw std::logic_error(ClassName(typeid(*c)) + " is registered as a single component already");
    if (!part.collection) part.collection = std::make_shared<std::vector<std::shared_ptr<IECSComponent>>>();
    IECSComponent& component = *c;
    part.collection->push_back(std::move(c));
    Welcome(component);
    return true;
}

void ECSEntity::Welcome(IECSComponent& c) {
    c.entity_ = this;
    if (auto* system = dynamic_cast<IECSSystem*>(&c)) ECSService::SystemProcessor().RegisterSystem(*system);
    c.OnRegisterEntity(*this);
}

void ECSEntity::UnRegisterComponent(IECSComponent& component) {
    const auto part = parts_.find(component.Guid());
    if (part == parts_.end()) return;
    const auto keep = Share(&component);
    if (auto& members = part->second.collection) {
        const auto member = std::ranges::find(*members, keep);
        if (member == members->end()) return;
        members->erase(member);
    } else if (part->second.one == keep) {
        parts_.erase(part);
    } else {
        return;
    }
    component.OnUnRegisterEntity(*this);
    component.entity_ = nullptr;
    if (auto* system = dynamic_cast<IECSSystem*>(&component)) ECSService::SystemProcessor().UnRegisterSystem(*system);
}

void ECSEntity::UnregisterRecursive(IECSComponent& item, ECSEntity* parent) {
    const auto keep = Share(&item);
    if (auto* entity = dynamic_cast<ECSEntity*>(&item)) {
        std::vector<Part> parts;
        for (auto& [key, part] : entity->parts_) parts.push_back(part);
        for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
            if (part->one) UnregisterRecursive(*part->one, entity);
            else for (const auto& member : std::vector(*part->collection)) {
                UnregisterRecursive(*member, nullptr);
                member->Retire();
            }
        }
    }
    if (parent) return parent->UnRegisterComponent(item);
    if (auto* system = dynamic_cast<IECSSystem*>(&item)) ECSService::SystemProcessor().UnRegisterSystem(*system);
}

void ECSEntity::RegisterComponentDeserializedInternal(IECSComponent& component) { Welcome(component); }

void ECSEntity::DescribeComponents(Members& m) {
    if (!m.Enter("ComponentsCache")) return;
    m.OpenObject();
    if (m.Reading()) {
        for (std::size_t i = 0, size = m.Size(); i < size; ++i) {
            const std::string name = m.EnterItem(i);
            auto record = RecordKinds::New(name);
            auto component = std::dynamic_pointer_cast<IECSComponent>(record);
            if (!component) m.Fail("no such component");
            else if (parts_.contains(component->Guid())) m.Fail("two components of one kind");
            else {
                parts_.emplace(component->Guid(), Part{component, nullptr});
                m.OpenObject();
                record->Describe(m);
                m.Close();
            }
            m.Leave();
        }
        for (auto& part : std::vector(parts_.begin(), parts_.end()))
            if (part.second.one) RegisterComponentDeserializedInternal(*part.second.one);
    } else {
        for (auto& [key, part] : parts_) {
            auto* record = dynamic_cast<IECSSerializeable*>(part.one.get());
            if (!record) continue;
            const auto name = RecordKinds::NameOf(*record);
            if (name.empty()) m.Fail(ClassName(typeid(*record)) + " is not among the kinds of records");
            if (m.Enter(name)) { m.OpenObject(); record->Describe(m); m.Close(); m.Leave(); }
        }
    }
    m.Close();
    m.Leave();
}

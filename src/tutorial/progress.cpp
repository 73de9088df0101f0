#include "tutorial/progress.h"
#include <algorithm>
#include "engine/base/holds.h"
#include "fields/field_def.h"

namespace {
const InRecords<TutorialSaveComponent> registered("TutorialSaveComponent");

using StepList = std::optional<std::vector<int>> TutorialSaveComponent::*;
bool Has(StepList steps, int step) {
    const auto save = Saved<TutorialSaveComponent>();
    return save && save.Get()->*steps && Holds(*(save.Get()->*steps), step);
}
bool Add(StepList steps, int step) {
    const auto save = Saved<TutorialSaveComponent>();
    if (!save || Has(steps, step)) return false;
    auto& list = save.Get()->*steps;
    if (!list) list.emplace();
    list->push_back(step);
    MarkUnsaved();
    return true;
}
}  // namespace

TutorialDataManager::TutorialDataManager() {
    const auto save = Saved<TutorialSaveComponent>();
    if (!save || save->Complete) return;
    const auto field = Saved<FieldDefComponent>();
    save->Complete.emplace();
    if (!field || !field->Pieces) return;
    save->Complete->push_back(-4);
    for (int step = 1; step <= 24; ++step) save->Complete->push_back(step);
}
Handle<TutorialDataManager> TutorialDataManager::Current() {
    return dynamic_cast<TutorialDataManager*>(TutorialProgressService::Current().Get());
}

bool TutorialDataManager::IsCompeted(int step) const { return Has(&TutorialSaveComponent::Complete, step); }
bool TutorialDataManager::IsStarted(int step) const { return Has(&TutorialSaveComponent::Started, step); }
void TutorialDataManager::SetCompleted(int step) {
    if (Add(&TutorialSaveComponent::Complete, step)) OnCompleted(step);
}
void TutorialDataManager::SetStarted(int step) {
    if (Add(&TutorialSaveComponent::Started, step)) OnStarted(step);
}
void TutorialDataManager::Forget(int step) {
    const auto save = Saved<TutorialSaveComponent>();
    if (!save) return;
    for (auto* list : {&save->Complete, &save->Started})
        if (*list) std::erase(**list, step);
    MarkUnsaved();
}

bool TutorialConditionProcessorComponent::IsMet(const TutorialQueueConditionComponent& condition) const {
    using enum TutorialQueueConditionComponent::TutorialState;
    const auto progress = TutorialDataManager::Current();
    return std::ranges::all_of(condition.TutorialIds, [&](int step) {
        if (condition.TargetState == Unknown) return false;
        return !progress || progress->IsCompeted(step) ||
               (condition.TargetState == NotStartedOrCompleted && !progress->IsStarted(step));
    });
}

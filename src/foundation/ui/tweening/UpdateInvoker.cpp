#include "UpdateInvoker.h"

#include "foundation/util/PersistentHost.h"

namespace Tweening {

static bool Holds(const std::vector<Engine::Ref<AnyTweener>>& list, const AnyTweener* tweener) {
    return std::find(list.begin(), list.end(), tweener) != list.end();
}

UpdateInvoker& UpdateInvoker::GetDefault(Edition edition) {
    static std::map<Edition, Engine::Ref<UpdateInvoker>> instances;
    return Common::PersistentHost(instances[edition], "RuntimeUpdater");
}

void UpdateInvoker::Add(AnyTweener& tweener) {
    if (!Holds(addQueue, &tweener))
        addQueue.emplace_back(tweener);
}

void UpdateInvoker::Remove(AnyTweener& tweener) {
    std::erase(addQueue, &tweener);
}

void UpdateInvoker::Update() {
    std::erase_if(updatables, [](auto& tweener) { return !tweener || !tweener->IsRunning(); });
    for (auto& tweener : addQueue)
        if (tweener && !Holds(updatables, tweener.Get()))
            updatables.push_back(tweener);
    addQueue.clear();

    float deltaTime = static_cast<float>(stopwatch.ElapsedMilliseconds()) * 0.001f;
    stopwatch.Restart();
    for (auto& tweener : updatables)
        if (tweener && tweener->IsRunning())
            tweener->Update(deltaTime);
}

void UpdateInvoker::Destroyed() {
    // Stops all tweeners, because this releases their callbacks. Some tweeners are only kept alive by their own
    // callbacks and would never be destroyed otherwise.
    for (auto& list : {updatables, addQueue})
        for (auto& tweener : list)
            if (tweener)
                tweener->Stop();
}

} // namespace Tweening

#pragma once

#include "BigLib.h"
#include "foundation/managers/IManager.h"

#include <map>

namespace Programming {

// The signs by which people know variables, which programs only number.
class VariableIconLibrary final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<VariableIconLibrary> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    // The unknown picture for a number without a sign.
    Engine::SpritePtr GetIconForIndex(int variable) const;
    // Items stand for the numbers.
    std::shared_ptr<const ITypedBigLib<int>> BigLibrary() const { return library; }

private:
    void LoadIcon(int variable, const std::string& path);

    std::map<int, Engine::SpritePtr> variableIcons;
    std::shared_ptr<const ITypedBigLib<int>> library;
};

} // namespace Programming

#pragma once

#include "BigLib.h"
#include "foundation/managers/IManager.h"

#include <map>

namespace Programming {

// The symbols of variables. Users see these symbols, while programs refer to variables by number.
class VariableIconLibrary final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<VariableIconLibrary> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    // Returns a placeholder picture for a number without a symbol.
    Engine::SpritePtr GetIconForIndex(int variable) const;
    // The value of an item is the number of the variable.
    std::shared_ptr<const ITypedBigLib<int>> BigLibrary() const { return library; }

private:
    void LoadIcon(int variable, const std::string& path);

    std::map<int, Engine::SpritePtr> variableIcons;
    std::shared_ptr<const ITypedBigLib<int>> library;
};

} // namespace Programming

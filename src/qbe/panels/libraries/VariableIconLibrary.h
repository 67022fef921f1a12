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

    // Returns the symbol of a variable, or a placeholder picture if the variable has no symbol.
    Engine::SpritePtr GetIconForIndex(int variable) const;
    // Returns the library with all symbols. Its `ValueForItem` returns the number of the variable.
    std::shared_ptr<const ITypedBigLib<int>> BigLibrary() const { return library; }

private:
    void LoadIcon(int variable, const std::string& path);

    std::map<int, Engine::SpritePtr> variableIcons;
    std::shared_ptr<const ITypedBigLib<int>> library;
};

} // namespace Programming

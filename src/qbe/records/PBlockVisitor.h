#pragma once

#include <set>
#include <string>
#include <string_view>

namespace Programming {

struct PBlock;

// Visits all stored blocks of a program, including those inside custom blocks. The inside of each custom block is
// visited only once, however often the block is used.
class PBlockVisitor {
public:
    virtual ~PBlockVisitor() = default;

    virtual void OnVisitingBegins() {}
    virtual void OnVisitingEnded() {}
    virtual void VisitBlock(PBlock& block) = 0;

    void BeforeVisitingAllBlocks() {
        compositeCanvasesVisited.clear();
        OnVisitingBegins();
    }
    void AfterVisitingAllBlocks() { OnVisitingEnded(); }

    bool IsCompositeBlockCanvasVisited(std::string_view typeName) const {
        return compositeCanvasesVisited.contains(typeName);
    }
    void PrepareCompositeCanvasForVisit(std::string_view typeName) { compositeCanvasesVisited.emplace(typeName); }

private:
    std::set<std::string, std::less<>> compositeCanvasesVisited;
};

} // namespace Programming

#include "engine/world/light.h"

namespace hearthvale {

void light_blocks(const std::vector<std::unique_ptr<Block>>& blocks, const Registry&, const std::function<bool(Pos)>&) {
    for (const auto& block : blocks) block->lit = true;
}

void Light::settle() {}

}  // namespace hearthvale

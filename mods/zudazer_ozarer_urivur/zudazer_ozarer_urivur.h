#pragma once

#include "mods/townweave/townweave.h"

namespace hearthvale {

// Villages of modern houses, with wide black roads.
class ZudazerOzarerUrivur {
public:
    ZudazerOzarerUrivur(Engine& engine, TownWeave& townweave);

    // Picks the wood of which a village is built at random, and adds it to `list`.
    void replacements_modern_houses(Random& random, ReplacementList& list) const;

private:
    TownWeave& townweave_;
};

}  // namespace hearthvale

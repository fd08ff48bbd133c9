#pragma once

#include "engine/engine.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/houses.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// Writes on beds and workplaces to whom they belong.
class Labels {
public:
    Labels(Engine& engine, const VillageStore& villages, const Buildings& buildings, const Houses& houses);

    // Labels all beds and workplaces of a village that lie in `part`. Loads stored land for this, but makes no new
    // land.
    void prepare_metadata(const Village& village, const Box& part = EVERYWHERE) const;

private:
    void label_beds(const Village& village, const Box& part) const;
    void label_workplaces(const Village& village, const Box& part) const;
    // Returns the metadata of a node if it is one of `nodes`, else nullptr: players may have replaced it.
    NodeMeta* meta_of(Pos pos, const NodeSet& nodes) const;

    Engine& engine_;
    const Buildings& buildings_;
    const Houses& houses_;
    const NodeSet beds_;
};

}  // namespace hearthvale

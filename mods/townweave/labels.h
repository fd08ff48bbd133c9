#pragma once

#include "engine/engine.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/houses.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// Beds and workplaces tell whose they are.
class Labels {
public:
    Labels(Engine& engine, const VillageStore& villages, const Buildings& buildings, const Houses& houses);

    // All of a village that lie in a box. Stored land is loaded for it, and land that isn't made yet stays so.
    void prepare_metadata(const Village& village, const Box& part = EVERYWHERE) const;

private:
    void label_beds(const Village& village, const Box& part) const;
    void label_workplaces(const Village& village, const Box& part) const;
    // The metadata of a node, if it is one of these: players may have put something else in its place.
    NodeMeta* meta_of(Pos pos, const NodeSet& nodes) const;

    Engine& engine_;
    const Buildings& buildings_;
    const Houses& houses_;
    const NodeSet beds_;
};

}  // namespace hearthvale

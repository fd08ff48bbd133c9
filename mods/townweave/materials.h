#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "mods/buildplan/replacements.h"
#include "mods/townweave/config.h"
#include "mods/townweave/village_types.h"

namespace hearthvale {

// What a village is built of. Its type draws woods, stones and roofs with the village's own random numbers, so that
// villages of one type are related but not alike.
class Materials {
public:
    using Names = std::vector<std::string>;

    Materials(Registry& content, Replacements& replacements, const VillageConfig& config, const VillageTypes& types);

    // What replaces what in a new village. Without a type, only what is the same in all.
    ReplacementList get_replacement_list(const std::string& village_type, Random& random) const;

    // Draws one of `candidates` that is registered behind one of the prefixes; one that exists in several shapes is
    // drawn more often. All of `nodes` become it, each with its own prefix. Answers what is in use now: `old_material`
    // when that was drawn, nothing when there is no candidate.
    std::optional<std::string> replace_materials(ReplacementList& list, Random& random, const Names& nodes,
                                                 const Names& prefixes, const Names& candidates,
                                                 const std::string& old_material) const;
    // One of the families that are there.
    std::string get_group_replacement(const MaterialGroup& group, Random& random) const;

    // Names of materials without the shape, for drawing from.
    Names stonebrick_stair_replacements, wood_stair_replacements, brick_stair_replacements;

    // Those of the types that the game brings.
    void replacements_orvel(Random& random, ReplacementList& list) const;
    void replacements_quessant(Random& random, ReplacementList& list) const;
    void replacements_medieval(Random& random, ReplacementList& list) const;
    void replacements_charachoal(Random& random, ReplacementList& list) const;
    void replacements_lumberjack(Random& random, ReplacementList& list) const;
    void replacements_claytrader(Random& random, ReplacementList& list) const;
    void replacements_logcabin(Random& random, ReplacementList& list) const;
    void replacements_tent(Random& random, ReplacementList& list) const;
    void replacements_tower(Random& random, ReplacementList& list) const;
    void replacements_chateau(Random& random, ReplacementList& list) const;

private:
    void draw_wood(Random& random, ReplacementList& list) const;
    void draw_roof(Random& random, ReplacementList& list) const;
    // The stair, the slab and the block of a stone.
    std::optional<std::string> draw_stone(Random& random, ReplacementList& list, const std::string& stone,
                                          const Names& candidates) const;

    Registry& content_;
    Replacements& replacements_;
    const VillageConfig& config_;
    const VillageTypes& types_;
};

}  // namespace hearthvale

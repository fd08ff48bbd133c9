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

// Chooses the materials of a village. The village's type draws woods, stones and roofs with the village's own random
// numbers, so that villages of one type resemble each other without being the same.
class Materials {
public:
    using Names = std::vector<std::string>;

    Materials(Registry& content, Replacements& replacements, const VillageConfig& config, const VillageTypes& types);

    // Returns which nodes replace which others in a new village. For an unknown type, these are only the replacements
    // that all villages have.
    ReplacementList get_replacement_list(const std::string& village_type, Random& random) const;

    // Draws one of those `candidates` that are registered with one of the `prefixes` before their name. One that is
    // registered with several prefixes is drawn more often. Unless `old_material` was drawn, adds a replacement for
    // each of the `nodes`: the drawn material with the prefix of the same index. Returns the drawn material, or nullopt
    // when no candidate is registered.
    std::optional<std::string> replace_materials(ReplacementList& list, Random& random, const Names& nodes,
                                                 const Names& prefixes, const Names& candidates,
                                                 const std::string& old_material) const;
    // Draws one of the registered families of a group, such as one of the woods. Returns the group's usual one when
    // none is registered.
    std::string get_group_replacement(const MaterialGroup& group, Random& random) const;

    // Candidates for `replace_materials`, without the prefixes that name a shape, such as "stairs:stair_".
    Names stonebrick_stair_replacements, wood_stair_replacements, brick_stair_replacements;

    // The `replacement_function`s of the game's own village types.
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
    // Replaces the stair, the slab and the full block of `stone` by those of one of the candidates.
    std::optional<std::string> draw_stone(Random& random, ReplacementList& list, const std::string& stone,
                                          const Names& candidates) const;

    Registry& content_;
    Replacements& replacements_;
    const VillageConfig& config_;
    const VillageTypes& types_;
};

}  // namespace hearthvale

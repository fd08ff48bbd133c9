// Ground that can be tilled, and how fields get wet, dry out and turn back into plain ground.
#include "engine/engine.h"
#include "engine/world/block_actions.h"
#include "mods/default/sounds.h"
#include "mods/farming/farming.h"

namespace hearthvale {
namespace {

// A kind of ground that can be tilled, with the names of its dry and its wet field.
struct Ground {
    const char* base;
    const char* dry;
    const char* wet;
};
// Several grounds share one field, so tilling loses the difference between them: grassy dirt
// becomes "farming:soil", which later turns back into plain "default:dirt".
constexpr Ground GROUNDS[] = {
    {"default:dirt", "farming:soil", "farming:soil_wet"},
    {"default:dirt_with_grass", "farming:soil", "farming:soil_wet"},
    {"default:dirt_with_dry_grass", "farming:soil", "farming:soil_wet"},
    {"default:dirt_with_rainforest_litter", "farming:soil", "farming:soil_wet"},
    {"default:dirt_with_coniferous_litter", "farming:soil", "farming:soil_wet"},
    {"default:dry_dirt", "farming:dry_soil", "farming:dry_soil_wet"},
    {"default:dry_dirt_with_dry_grass", "farming:dry_soil", "farming:dry_soil_wet"},
    {"default:desert_sand", "farming:desert_sand_soil", "farming:desert_sand_soil_wet"},
};

// What sets one field node apart from the others. Properties that all fields share are added in
// register_soils.
struct Field {
    const char* name;
    const char* description;
    const char* top;
    const char* side;
    const char* base;  // the ground that the field turns back into, and what it drops
    const char* groups;
    SoundBuilder sounds = node_sound_dirt_defaults;
};
constexpr Field FIELDS[] = {
    {"farming:soil", "Soil", "default_dirt.png^farming_soil.png", "default_dirt.png", "default:dirt",
     "soil 2, grassland 1"},
    {"farming:soil_wet", "Wet Soil", "default_dirt.png^farming_soil_wet.png",
     "default_dirt.png^farming_soil_wet_side.png", "default:dirt", "soil 3, wet 1, grassland 1"},
    {"farming:dry_soil", "Savanna Soil", "default_dry_dirt.png^farming_soil.png", "default_dry_dirt.png",
     "default:dry_dirt", "soil 2, grassland 1"},
    {"farming:dry_soil_wet", "Wet Savanna Soil", "default_dry_dirt.png^farming_soil_wet.png",
     "default_dry_dirt.png^farming_soil_wet_side.png", "default:dry_dirt", "soil 3, wet 1, grassland 1"},
    {"farming:desert_sand_soil", "Desert Sand Soil", "farming_desert_sand_soil.png", "default_desert_sand.png",
     "default:desert_sand", "falling_node 1, sand 1, soil 2, desert 1", node_sound_sand_defaults},
    {"farming:desert_sand_soil_wet", "Wet Desert Sand Soil", "farming_desert_sand_soil_wet.png",
     "farming_desert_sand_soil_wet_side.png", "default:desert_sand", "falling_node 1, sand 1, soil 3, wet 1, desert 1",
     node_sound_sand_defaults},
};

}  // namespace

// Links every ground to its fields, then registers the fields themselves. The order matters,
// because each field copies the link of its base ground, which the first loop has to set
// beforehand.
void Farming::register_soils() {
    Registry& content = engine_.content;
    for (const Ground& ground : GROUNDS) soil.set(ground.base, Soil{ground.base, ground.dry, ground.wet});
    // Replaces all groups of desert sand in order to give it soil 1. That is still too little for
    // place_seed, which asks for 2.
    content.override_item("default:desert_sand",
                          [](ItemDef& def) { def.groups = parse_groups("crumbly 3, falling_node 1, sand 1, soil 1"); });

    for (const Field& field : FIELDS) {
        ItemDef def;
        def.description = translate(field.description);
        def.tiles = {field.top, field.side};
        def.drop = field.base;
        def.groups = parse_groups(field.groups);
        // The group "field" is what the periodic action below looks for, so a field without it
        // would neither get wet nor dry out.
        def.groups.insert({{"crumbly", 3}, {"not_in_creative_inventory", 1}, {"field", 1}});
        def.sounds = field.sounds({});
        // Both the dry and the wet field carry the same three names as their base, so wet_or_dry
        // can go from any state to any other.
        soil.set(def, soil[content.item(field.base)]);
        content.register_node(field.name, def);
    }

    engine_.actions.add(PeriodicAction{
        .label = "Farming soil",
        .nodenames = {"group:field"},
        .interval = 15,
        .chance = 4,
        .action = [this](Pos pos, Node node, int) { wet_or_dry(pos, node); },
    });
}

// Moves a field by at most one state per turn. Without water, a wet field first becomes dry and
// only at a later turn plain ground, and a dry field that bears a plant or a seed stays as it is.
void Farming::wet_or_dry(Pos pos, Node node) {
    Map& map = engine_.map;
    const ItemDef& def = engine_.content.node(node.id);
    const Node above = map.get(pos.above());
    const std::optional<Soil>& field = soil[def];
    // If the node above isn't loaded, nobody can tell whether the field is covered or planted, so
    // it is left for a later turn.
    if (!field || above.id == IGNORE) return;
    const auto become = [&](const std::string& name) { map.set(pos, engine_.content.id(name)); };

    const ItemDef& on_top = engine_.content.node(above.id);
    const bool planted = on_top.group("plant") != 0;
    // A solid node on top turns even a wet field straight back into its base. Nodes of the group
    // "plant" are exempt, and so are nodes that aren't registered, as their properties say nothing
    // reliable.
    if (engine_.content.traits(above.id).registered && on_top.walkable && !planted) return become(field->base);

    const bool wet = def.group("wet") != 0;
    // Water up to 3 nodes away keeps a field wet. The node is only set when its state really
    // changes.
    if (map.find_near(pos, 3, water_)) {
        if (!wet) become(field->wet);
    } else if (!map.find_near(pos, 3, unknown_)) {
        // Fields only dry out when all land around them is loaded, since the rest may hold water.
        if (wet)
            become(field->dry);
        else if (!planted && on_top.group("seed") == 0)
            become(field->base);
    }
}

}  // namespace hearthvale

/*
 * Builds the mod's own doors, trapdoors and fence gates from three tables while Doors is
 * constructed, and sets the behaviour that locked and unlocked nodes share or differ in. common()
 * turns a row into a definition; complete() later fills in missing sounds and adds the callbacks
 * for explosions and, on locked nodes, for owners, digging and keys. These callbacks hold `this`,
 * so the Doors object has to live as long as the registered definitions are in use. The owner is
 * kept in the node's metadata.
 */
#include "engine/play/rules.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"

namespace hearthvale {
namespace {

constexpr SoundBuilder WOOD = node_sound_wood_defaults;
constexpr SoundBuilder METAL = node_sound_metal_defaults;
constexpr SoundBuilder GLASS = node_sound_glass_defaults;

struct DoorRow {
    const char* name;
    const char* description;
    bool culled;  // whether its faces are only seen from outside
    bool locked;
    const char* groups;
    SoundBuilder sounds;
    // Kept apart from the name because rows may share it: both glass doors have the sounds of
    // "glass_door".
    const char* material;  // as it is called in the names of its sounds
};
constexpr DoorRow DOORS[] = {
    {"door_wood", "Wooden Door", true, false, "node 1, choppy 2, oddly_breakable_by_hand 2, flammable 2", WOOD, "door"},
    {"door_steel", "Steel Door", true, true, "node 1, cracky 1, level 2", METAL, "steel_door"},
    {"door_glass", "Glass Door", false, false, "node 1, cracky 3, oddly_breakable_by_hand 3", GLASS, "glass_door"},
    {"door_obsidian_glass", "Obsidian Glass Door", false, false, "node 1, cracky 3", GLASS, "glass_door"},
};

struct TrapdoorRow {
    const char* name;
    const char* description;
    bool locked;
    const char* groups;
    SoundBuilder sounds;
    const char* material;
};
// These rows list the group door themselves, while register_() adds it for doors.
constexpr TrapdoorRow TRAPDOORS[] = {
    {"trapdoor", "Wooden Trapdoor", false, "choppy 2, oddly_breakable_by_hand 2, flammable 2, door 1", WOOD, "door"},
    {"trapdoor_steel", "Steel Trapdoor", true, "cracky 1, level 2, door 1", METAL, "steel_door"},
};

struct GateRow {
    // Used twice: "pine_wood" gives the node name "doors:gate_pine_wood" and the picture
    // "default_pine_wood.png".
    const char* wood;
    const char* description;
    const char* groups;
};
constexpr GateRow GATES[] = {
    {"wood", "Apple Wood Fence Gate", "choppy 2, oddly_breakable_by_hand 2, flammable 2"},
    {"acacia_wood", "Acacia Wood Fence Gate", "choppy 2, oddly_breakable_by_hand 2, flammable 2"},
    {"junglewood", "Jungle Wood Fence Gate", "choppy 2, oddly_breakable_by_hand 2, flammable 2"},
    {"pine_wood", "Pine Wood Fence Gate", "choppy 3, oddly_breakable_by_hand 2, flammable 3"},
    {"aspen_wood", "Aspen Wood Fence Gate", "choppy 3, oddly_breakable_by_hand 2, flammable 3"},
};

template <class Row>
ItemDef common(const Doors& doors, const Row& row) {
    ItemDef def;
    def.description = translate(row.description);
    def.groups = parse_groups(row.groups);
    // Has to be set before complete() sees the definition, which adds the callbacks of locked
    // nodes by it.
    doors.protected_.set(def, row.locked);
    def.sounds = row.sounds({});
    doors.sound_open.set(def, std::string("doors_") + row.material + "_open");
    doors.sound_close.set(def, std::string("doors_") + row.material + "_close");
    return def;
}

}  // namespace

Doors::Doors(Engine& engine, Default& default_)
    : door(engine.content, "door"),
      gate(engine.content, "gate"),
      protected_(engine.content, "protected"),
      sound_open(engine.content, "sound_open"),
      sound_close(engine.content, "sound_close"),
      engine_(engine),
      default_(default_) {
    // Comes first, so that hidden_ has its id before the first door type exists.
    register_hidden();
    for (const DoorRow& row : DOORS) {
        ItemDef def = common(*this, row);
        Tile tile(std::string("doors_") + row.name + ".png");
        if (row.culled) tile.backface_culling = true;
        def.tiles = {tile};
        // Cuts off the 4 letters of "door": "door_wood" gives "doors_item_wood.png". The names in
        // DOORS have to start that way.
        def.inventory_image = "doors_item" + std::string(row.name).substr(4) + ".png";
        register_(row.name, def);
    }
    for (const TrapdoorRow& row : TRAPDOORS) {
        ItemDef def = common(*this, row);
        const std::string picture = std::string("doors_") + row.name;
        def.inventory_image = def.wield_image = picture + ".png";
        register_trapdoor(row.name, def, picture + ".png", picture + "_side.png");
    }
    for (const GateRow& row : GATES) {
        ItemDef def;
        def.description = translate(row.description);
        def.groups = parse_groups(row.groups);
        register_fencegate(std::string("doors:gate_") + row.wood, def, std::string("default_") + row.wood + ".png");
    }
}

void Doors::complete(ItemDef& def, const std::string& item, const std::string& refusal) {
    if (!def.sounds) def.sounds = node_sound_wood_defaults();
    if (sound_open[def].empty()) sound_open.set(def, "doors_door_open");
    if (sound_close[def].empty()) sound_close.set(def, "doors_door_close");
    if (!protected_[def]) {
        // `item` is copied, as the callback outlives this call. For a door, remove() also leads to
        // on_destruct, which takes the upper half away.
        def.on_blast = [this, item](Pos pos, double) {
            engine_.map.remove(pos);
            return std::vector<ItemStack>{item};
        };
        return;
    }

    // The node opens for its placer, for whoever holds a key that he has made for it, and for players with the
    // privilege "protection_bypass".
    def.after_place_node = [this](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
        set_owner(pos, placer);
        return engine_.rules.is_creative(placer.name());
    };
    def.can_dig = [this](Pos pos, Actor digger) {
        // Without this step first, a door from an older world would have no `owner` to compare the
        // digger with.
        replace_old_owner_information(pos);
        return default_.can_interact_with_node(digger, pos);
    };
    def.on_blast = [](Pos, double) { return std::vector<ItemStack>(); };
    default_.on_key_use.set(def, [this](Pos pos, Actor player) {
        // Toggles in the player's name, so a door still checks whether this player may open it. A
        // position without a door or trapdoor is left alone.
        if (const auto here = get(pos)) here->toggle(player);
    });
    default_.on_skeleton_key_use.set(def, [this, refusal](Pos pos, Actor player, const std::string& new_secret) {
        replace_old_owner_information(pos);
        return default_.lock_secret(pos, player, new_secret, refusal);
    });
    def.node_dig_prediction = "";
}

void Doors::set_owner(Pos pos, Actor placer) {
    NodeMeta& meta = engine_.map.meta(pos);
    meta.set("owner", placer.name());
    // The description comes from the map, so the node has to stand there already. A steel door of
    // alice shows "Steel Door" and, on the next line, "Owned by alice".
    meta.set("infotext", engine_.map.def(pos).description + "\n" + translate("Owned by @1", {placer.name()}));
}

// Doors of older worlds store their owner in the metadata as `doors_owner`.
void Doors::replace_old_owner_information(Pos pos) {
    const NodeMeta* old = engine_.map.find_meta(pos);
    // Also ends here once the old field has been emptied, so callers can run this before each
    // check.
    if (!old || old->text("doors_owner").empty()) return;
    NodeMeta& meta = engine_.map.meta(pos);
    meta.set("owner", meta.text("doors_owner"));
    meta.set("doors_owner", "");
}

}  // namespace hearthvale

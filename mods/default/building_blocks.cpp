// Building materials: ladders, fences, glass, brick and lamps.
#include "engine/content/registry.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr const char* WOOD = "choppy 2, oddly_breakable_by_hand 2, flammable 2";
constexpr const char* SOFT_WOOD = "choppy 3, oddly_breakable_by_hand 2, flammable 3";

// Plain pointers let the table below be a constexpr array. The groups default to `WOOD`, so three
// of the five rows need just a name and a description.
struct Wood {
    const char* name;  // of the planks' node and texture
    const char* description;
    const char* fence_groups = WOOD;
    const char* rail_groups = WOOD;
};

// Aspen differs from pine in its rail, which has choppy 3 like its fence but flammable 2 instead
// of 3.
constexpr Wood WOODS[] = {
    {"wood", "Apple Wood"},
    {"acacia_wood", "Acacia Wood"},
    {"junglewood", "Jungle Wood"},
    {"pine_wood", "Pine Wood", SOFT_WOOD, SOFT_WOOD},
    {"aspen_wood", "Aspen Wood", SOFT_WOOD, "choppy 3, oddly_breakable_by_hand 2, flammable 2"},
};

void register_fences(Default& default_, const Wood& wood) {
    const std::string name = wood.name, description = wood.description;
    const std::string planks = "default_" + name + ".png", fence = "default_fence_" + name + ".png";
    // The text in `what` starts with a space because it is appended directly, as in "Pine Wood"
    // and " Fence". The joined text is what gets translated, so translations need it whole.
    const auto made_of = [&](const std::string& what, const char* overlay, const char* groups) {
        ItemDef def;
        def.description = translate(description + what);
        def.inventory_image = def.wield_image = Default::framed(overlay, planks);
        def.groups = parse_groups(groups);
        def.sounds = node_sound_wood_defaults();
        return def;
    };
    default_.register_fence("default:fence_" + name, made_of(" Fence", "default_fence_overlay.png", wood.fence_groups),
                            fence);
    default_.register_fence_rail("default:fence_rail_" + name,
                                 made_of(" Fence Rail", "default_fence_rail_overlay.png", wood.rail_groups),
                                 "default_fence_rail_" + name + ".png");
    ItemDef post;
    post.description = translate(description + " Mese Post Light");
    // Plain `wood` gets no suffix, so its post is default:mese_post_light. The parentheses are
    // needed, as + binds tighter than the condition.
    default_.register_mesepost("default:mese_post_light" + (name == "wood" ? "" : "_" + name), post, fence);
}

// Takes the sounds as a function and calls it with an empty argument, so that wood and metal go
// through the same steps.
ItemDef ladder(const char* description, const std::string& texture, const char* groups, SoundBuilder sounds) {
    ItemDef def;
    def.description = translate(description);
    def.drawtype = DrawType::signlike;
    def.tiles = {texture};
    def.inventory_image = def.wield_image = texture;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::wallmounted;
    def.sunlight_propagates = def.climbable = true;
    // A climber has to be inside the node, so it must not be solid.
    def.walkable = def.is_ground_content = false;
    def.selection_box = NodeBox{.type = BoxType::wallmounted};
    def.groups = parse_groups(groups);
    def.sounds = sounds({});
    return def;
}

// `name` is the stem of both textures: default_glass gives default_glass.png and
// default_glass_detail.png.
ItemDef glass(const char* description, const std::string& name, const char* groups) {
    ItemDef def;
    def.description = translate(description);
    def.drawtype = DrawType::glasslike_framed_optional;
    def.tiles = {name + ".png", name + "_detail.png"};
    def.use_texture_alpha = "clip";  // for stairs made of glass
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::glasslikeliquidlevel;
    def.sunlight_propagates = true;
    def.is_ground_content = false;
    def.groups = parse_groups(groups);
    def.sounds = node_sound_glass_defaults();
    return def;
}

}  // namespace

void register_building_blocks(Default& default_) {
    Registry& content = default_.engine.content;

    ItemDef wooden = ladder("Wooden Ladder", "default_ladder_wood.png",
                            "choppy 2, oddly_breakable_by_hand 3, flammable 2", node_sound_wood_defaults);
    // Set before the node is registered; it concerns maps that stored the direction of attached
    // nodes in an older way. The steel ladder leaves it at its default.
    wooden.legacy_wallmounted = true;
    content.register_node("default:ladder_wood", wooden);
    content.register_node("default:ladder_steel",
                          ladder("Steel Ladder", "default_ladder_steel.png", "cracky 2", node_sound_metal_defaults));

    for (const Wood& wood : WOODS) register_fences(default_, wood);

    content.register_node("default:glass", glass("Glass", "default_glass", "cracky 3, oddly_breakable_by_hand 3"));
    content.register_node("default:obsidian_glass", glass("Obsidian Glass", "default_obsidian_glass", "cracky 3"));

    ItemDef brick;
    brick.description = translate("Brick Block");
    brick.tiles = {"default_brick.png^[transformFX", "default_brick.png"};
    brick.paramtype2 = ParamType2::facedir;
    // Bricks can be turned, but a placed one starts at rotation 0 whichever way the player looks,
    // so that walls get an even pattern.
    brick.place_param2 = 0;
    brick.is_ground_content = false;
    brick.groups = {{"cracky", 3}};
    brick.sounds = node_sound_stone_defaults();
    content.register_node("default:brick", brick);

    ItemDef lamp;
    lamp.description = translate("Mese Lamp");
    lamp.drawtype = DrawType::glasslike;
    lamp.tiles = {"default_meselamp.png"};
    lamp.paramtype = ParamType::light;
    lamp.sunlight_propagates = true;
    lamp.is_ground_content = false;
    lamp.light_source = Default::LIGHT_MAX;
    lamp.groups = parse_groups("cracky 3, oddly_breakable_by_hand 3");
    lamp.sounds = node_sound_glass_defaults();
    content.register_node("default:meselamp", lamp);

    ItemDef cloud;
    cloud.description = translate("Cloud");
    cloud.tiles = {"default_cloud.png"};
    cloud.is_ground_content = false;
    // No digging group such as `cracky` is given here, just the one that hides the node from the
    // creative inventory.
    cloud.groups = {{"not_in_creative_inventory", 1}};
    cloud.sounds = node_sound_defaults();
    content.register_node("default:cloud", cloud);
}

}  // namespace hearthvale

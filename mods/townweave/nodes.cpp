// The nodes that only occur in villages.
#include "engine/content/registry.h"
#include "engine/play/chat.h"
#include "mods/default/sounds.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

// Fills in the definitions of the village nodes and registers them with the engine's content
// registry under the townweave prefix. Small helpers each build one kind of definition, and
// register_nodes adds the click and dig handlers before passing it on. It takes sounds and whole
// definitions from gravel, wet soil and lava, so those nodes have to be registered before it runs.
// The handlers keep a pointer to the TownWeave object, which must therefore live as long as the
// nodes are in use.
constexpr const char* ROAD = "townweave:road";

// The box is measured in nodes from the centre, so a full node reaches from -0.5 to 0.5 on each
// axis.
ItemDef flat_node(const char* description, std::vector<Tile> tiles, const char* groups, Cuboid box) {
    ItemDef def;
    def.description = translate(description);
    def.tiles = std::move(tiles);
    def.groups = parse_groups(groups);
    def.drawtype = DrawType::nodebox;
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.is_ground_content = false;
    def.node_box = NodeBox::of({box});
    return def;
}

// A wet soil that needs no water near it.
ItemDef field(const char* description, const std::string& ground, const std::string& texture, const char* groups,
              const ItemDef& soil) {
    ItemDef def;
    def.description = translate(description);
    // Digging a field gives back the plain ground, not the field itself.
    def.drop = ground;
    // The first tile has the wet overlay on top of the ground texture, the second is the bare
    // ground.
    def.tiles = {texture + "^farming_soil_wet.png", texture};
    def.groups = parse_groups(groups);
    def.paramtype = ParamType::light;
    def.sounds = soil.sounds;
    return def;
}

// Registers a kind of lava that sets nothing on fire.
void tame(Registry& content, const std::string& name, const char* description) {
    const ItemDef* wild = content.find("default:" + name);
    if (wild == nullptr) return;
    // Works on a copy, so the default lava keeps its groups and goes on setting things alight.
    ItemDef def = *wild;
    def.description = translate(description);
    for (const char* group : {"lava", "hot", "igniter"}) def.groups.erase(group);
    def.groups["lava_tamed"] = 3;
    // Both alternatives have to name tame nodes, or a tame source would flow as wild lava. They
    // match the names built below: "lava_source" becomes "townweave:lava_source_tamed".
    def.liquid_alternative_source = "townweave:lava_source_tamed";
    def.liquid_alternative_flowing = "townweave:lava_flowing_tamed";
    content.register_node("townweave:" + name + "_tamed", def);
}

// A torch that gives the usual light, but doesn't melt snow.
ItemDef cold_torch() {
    const auto burning = [](const char* texture) {
        Tile tile(texture);
        tile.animation = {16, 16, 3.0};
        return tile;
    };
    ItemDef def;
    def.description = translate("Torch");
    def.drawtype = DrawType::torchlike;
    def.tiles = {burning("default_torch_on_floor_animated.png"), burning("default_torch_on_ceiling_animated.png"),
                 burning("default_torch_animated.png")};
    def.inventory_image = def.wield_image = "default_torch_on_floor.png";
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::wallmounted;
    def.legacy_wallmounted = true;
    def.sunlight_propagates = true;
    def.is_ground_content = def.walkable = false;
    // One step below the brightest light.
    def.light_source = Default::LIGHT_MAX - 1;
    def.groups = parse_groups("choppy 2, dig_immediate 3, flammable 1, attached_node 1");
    // Once dug it turns into the default torch, so players don't collect a second kind.
    def.drop = "default:torch";
    def.selection_box = NodeBox{.type = BoxType::wallmounted,
                                .wall_top = {{-0.1, -0.1, -0.1, 0.1, 0.5, 0.1}},
                                .wall_bottom = {{-0.1, -0.5, -0.1, 0.1, 0.1, 0.1}},
                                .wall_side = {{-0.5, -0.3, -0.1, -0.2, 0.3, 0.1}}};
    return def;
}

}  // namespace

void TownWeave::register_nodes() {
    Registry& content = engine_.content;
    // The top lies at 0.5 - 2/16 = 0.375, so a road is two sixteenths lower than a full node.
    ItemDef road = flat_node("Village Road", {"default_gravel.png", "default_dirt.png"}, "crumbly 2",
                             {-0.5, -0.5, -0.5, 0.5, 0.5 - 2.0 / 16, 0.5});
    road.sounds = content.item("default:gravel").sounds;
    content.register_node(ROAD, road);
    // The id exists only once the node is registered, so this has to follow register_node.
    road_node = content.id(ROAD);

    const ItemDef& soil = content.item("farming:soil_wet");
    content.register_node("townweave:soil",
                          field("Soil found on a field", "default:dirt", "default_dirt.png",
                                "crumbly 3, not_in_creative_inventory 1, grassland 1, soil 3, wet 1", soil));
    content.register_node("townweave:desert_sand_soil",
                          field("Desert Sand", "default:desert_sand", "default_desert_sand.png",
                                "crumbly 3, not_in_creative_inventory 1, sand 1, desert 1, soil 3, wet 1", soil));
    if (!config.USE_DEFAULT_3D_TORCHES) content.register_node("townweave:torch", cold_torch());

    // A plate 12/16 wide and 3/16 high, from -8/16 up to -5/16.
    ItemDef marker = flat_node("Plot marker", {"default_stone_brick.png"}, "cracky 3, stone 2",
                               {-6.0 / 16, -0.5, -6.0 / 16, 6.0 / 16, -5.0 / 16, 6.0 / 16});
    marker.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        plot_marker.plotmarker_formspec(pos, {}, clicker);
        return {};
    };
    // A marker with both a village and a plot number above 0 can't be dug. One without metadata,
    // with an empty village_id or with plot_nr 0 belongs to no plot and can be removed.
    marker.can_dig = [this](Pos pos, Actor) {
        const NodeMeta* meta = engine_.map.find_meta(pos);
        return meta == nullptr || meta->text("village_id").empty() || meta->integer("plot_nr") <= 0;
    };
    content.register_node("townweave:plotmarker", marker);

    ItemDef workplace = flat_node("Place where a mob ought to work", {"workplace_marker.png"}, "crumbly 3",
                                  {-0.5, -0.5, -0.5, 0.5, -0.5 + 1.0 / 16, 0.5});
    // Mobs and players can stand inside the thin plate instead of being stopped by it.
    workplace.walkable = false;
    content.register_node("townweave:mob_workplace_marker", workplace);

    ItemDef spawner;
    spawner.description = translate("Mob spawner");
    spawner.tiles = {"wool_cyan.png^beds_bed_fancy.png", "wool_blue.png^doors_door_wood.png"};
    spawner.paramtype = ParamType::light;
    spawner.is_ground_content = false;
    spawner.groups = {{"not_in_creative_inventory", 1}};
    spawner.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack,
                                   const Pointed&) -> std::optional<ItemStack> {
        mob_spanwer_on_rightclick(pos, clicker);
        return {};
    };
    content.register_node("townweave:mob_spawner", spawner);

    // This return ends the whole registration when normal lava is wanted, so nodes that don't
    // depend on that setting have to be registered above it.
    if (config.use_normal_unsafe_lava) return;
    tame(content, "lava_source", "Lava Source (tame)");
    tame(content, "lava_flowing", "Flowing Lava (tame)");
}

void TownWeave::mob_spanwer_on_rightclick(Pos pos, Actor clicker) const {
    const NodeMeta* meta = engine_.map.find_meta(pos);
    // Without metadata there is nobody to look up. A spawner with no known inhabitant still
    // answers the click, with an empty Value in place of the person's data.
    const Inhabitant* found = meta == nullptr ? nullptr
                                              : houses.get_mob_data(meta->text("village_id"), meta->integer("plot_nr"),
                                                                    meta->integer("bed_nr"));
    engine_.chat.send(clicker.name(),
                      "Found: Mob data: " + (found == nullptr ? Value() : to_value(*found)).serialize());
}

}  // namespace hearthvale

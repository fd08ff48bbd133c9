/*
 * Makes one sheep species for each colour and handles shearing, dyeing and the arrival of a herd.
 * The colour of a sheep is held in its type name alone: registration appends the colour id to a
 * common prefix, shearing cuts it off again to find the wool, and dyeing builds the name of
 * another type and swaps the animal. The ids must therefore match those of the wool and dye items.
 */
#include "engine/objects/dropped_item.h"
#include "mods/mobs_animal/behaviour.h"

namespace hearthvale {
namespace {

struct Colour {
    const char* id;
    const char* name;
    const char* tint;  // red, green, blue and strength
};
constexpr Colour ALL_COLOURS[] = {
    {"black", "Black", "#000000b0"},
    {"blue", "Blue", "#015dbb70"},
    {"brown", "Brown", "#663300a0"},
    {"cyan", "Cyan", "#01ffd870"},
    {"dark_green", "Dark Green", "#005b0770"},
    {"dark_grey", "Dark Grey", "#303030b0"},
    {"green", "Green", "#61ff0170"},
    {"grey", "Grey", "#5b5b5bb0"},
    {"magenta", "Magenta", "#ff05bb70"},
    {"orange", "Orange", "#ff840170"},
    {"pink", "Pink", "#ff65b570"},
    {"red", "Red", "#ff0000a0"},
    {"violet", "Violet", "#2000c970"},
    {"white", "White", "#abababc0"},
    {"yellow", "Yellow", "#e3ff0070"},
};

const std::string SHEEP = "mobs_animal:sheep_";

// Guards both shearing and dyeing, so a shorn sheep can't be dyed either. Only the owner passes.
bool is_woolly_adult_of(const Creature& sheep, Actor clicker) {
    return !sheep.gotten && !sheep.child && sheep.owner == clicker.name();
}

void shear(Creature& sheep, Actor clicker) {
    if (!is_woolly_adult_of(sheep, clicker)) return;
    Engine& engine = sheep.mobs.engine;
    Random& random = engine.random;
    sheep.gotten = true;
    // The wool is handed out below, so it must leave the drops as well, or the sheep would yield
    // it a second time on death.
    std::erase_if(sheep.drops, [](const MobDrop& drop) { return drop.name.starts_with("wool:"); });
    sheep.update_look();
    // The type "mobs_animal:sheep_dark_green" gives "wool:dark_green".
    const ItemStack wool("wool:" + sheep.type().substr(SHEEP.size()), random.between(1, 3));
    if (DroppedItem* item = engine.objects.drop(sheep.position(), wool))
        item->velocity = Pos{random.between(-1, 1), 5, random.between(-1, 1)};
    ItemStack shears = clicker.wielded();
    shears.add_wear(650);
    clicker.set_wielded(shears);
}

// Replaces the sheep with one of the type that has the colour.
void dye(Creature& sheep, Actor clicker, const std::string& colour) {
    const std::string type = SHEEP + colour;
    // Dyes without a sheep of their colour end here, before the dye is used up.
    if (!sheep.tamed || !is_woolly_adult_of(sheep, clicker) || sheep.mobs.def(type) == nullptr) return;
    // The new sheep is told only these four values of the old one; a further trait that should
    // survive dyeing has to be added here.
    Value kept = Value::table();
    kept.set("owner", sheep.owner);
    kept.set("tamed", true);
    kept.set("protected", sheep.protected_);
    kept.set("fire_damage", sheep.fire_damage);
    // The new sheep comes first: if it can't be added, the old one stays and no dye is spent.
    if (sheep.mobs.engine.objects.add(type, sheep.position(), kept.serialize()) == nullptr) return;
    sheep.remove();
    sheep.mobs.use_up(clicker);
}

}  // namespace

std::vector<Species> sheep_of_all_colours(const Species& sheep) {
    std::vector<Species> species;
    for (const Colour& colour : ALL_COLOURS) {
        const std::string id = colour.id;
        // This reference holds only until the next emplace_back, which may move the elements.
        Species& made = species.emplace_back(sheep);
        made.name = SHEEP + id;
        made.former_name = "mobs:sheep_" + id;
        made.description = translate("@1 Sheep", {translate(colour.name)});
        made.image = "wool_" + id + ".png^mobs_sheep_inv.png";
        // The parentheses keep the tint on the wool layer, so the base below keeps its own
        // colours.
        made.def.textures = {{"mobs_sheep_base.png^(mobs_sheep_wool.png^[colorize:" + std::string(colour.tint) + ")"}};
        made.def.traits.drops.push_back({"wool:" + id, 1, 1, 1});
        // Only white sheep keep the spawn rule.
        if (id != "white") made.spawn.reset();
    }
    return species;
}

void shear_or_dye(Creature& sheep, Actor clicker) {
    constexpr std::string_view DYE = "dye:";
    const std::string held = clicker.wielded().name;
    if (held == "mobs:shears")
        shear(sheep, clicker);
    else if (held.starts_with(DYE))
        dye(sheep, clicker, held.substr(DYE.size()));
}

void bring_herd(Creature& first, const Vec& at) {
    Engine& engine = first.mobs.engine;
    // Reaches 4 nodes to each side and 3 up and down, a box of 9 by 7 by 9.
    const Vec reach{4, 3, 4};
    const std::vector<Pos> meadow =
        engine.map.find_under_air({node_at(at - reach), node_at(at + reach)}, {"default:dirt_with_grass"});
    // Three tries at most, and none on an empty meadow, so pick never gets an empty list. The same
    // spot may be picked twice.
    for (std::size_t i = 0; i < std::min<std::size_t>(3, meadow.size()); ++i) {
        const Pos place = engine.random.pick(meadow).above(2);
        const char* colour = engine.random.one_in(8) ? "black" : "white";
        const bool lamb = engine.random.one_in(4);
        // The search vouches only for air right above the grass, while the sheep is placed two
        // above it. A blocked place uses up its try, so the herd may be smaller.
        if (engine.map.get(place).id == AIR) first.mobs.add_mob(place, {.name = SHEEP + colour, .child = lamb});
    }
}

}  // namespace hearthvale

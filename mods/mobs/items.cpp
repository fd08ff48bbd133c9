// Items and nodes for players who keep creatures, and tools for those who run a world.
#include <fmt/format.h>

#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/default/default.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

struct ItemRow {
    const char* name;
    const char* description;
    const char* groups;
    int eat = 0;  // hit points; 0: it can't be eaten
};
// The name serves twice: "leather" gives the item mobs:leather and the picture mobs_leather.png.
constexpr ItemRow ITEMS[] = {
    {"nametag", "Name Tag", "flammable 2, nametag 1"},
    {"leather", "Leather", "flammable 2, leather 1"},
    {"meat_raw", "Raw Meat", "food_meat_raw 1, flammable 2", 3},
    {"meat", "Meat", "food_meat 1, flammable 2", 8},
    {"protector", "Mob Protection Rune", "flammable 2"},
    {"protector2", "Mob Protection Rune (Level 2)", "flammable 2"},
};

// The texture is a stem to which _top, _bottom and _side are added, since it differs from the
// node's name.
struct MeatBlockRow {
    const char* name;
    const char* description;
    const char* texture;
};
constexpr MeatBlockRow MEAT_BLOCKS[] = {
    {"meatblock", "Meat Block", "mobs_meat"},
    {"meatblock_raw", "Raw Meat Block", "mobs_meat_raw"},
};
constexpr int MEAT_BLOCK_FEEDS = 20;

// Used for registering the tool and again when a form is answered, to see whether the player still
// holds it.
constexpr const char* RESET_STICK = "mobs:mob_reset_stick";
constexpr std::size_t LONGEST_TEXTURE = 64;
constexpr double CLEARS_WITHIN = 28;

}  // namespace

void Mobs::register_items() {
    Registry& content = engine.content;
    for (const ItemRow& row : ITEMS) {
        ItemDef def;
        def.description = translate(row.description);
        def.inventory_image = std::string("mobs_") + row.name + ".png";
        def.groups = parse_groups(row.groups);
        // Items that can't be eaten keep the default on_use.
        if (row.eat != 0) def.on_use = engine.rules.eating(row.eat);
        content.register_craftitem(std::string("mobs:") + row.name, def);
    }
    for (const MeatBlockRow& row : MEAT_BLOCKS) {
        const std::string texture = row.texture;
        ItemDef def;
        def.description = translate(row.description);
        def.tiles = {texture + "_top.png", texture + "_bottom.png", texture + "_side.png"};
        // Lets the node store the direction that place_rotated chooses.
        def.paramtype2 = ParamType2::facedir;
        def.groups = parse_groups("choppy 1, oddly_breakable_by_hand 1, flammable 2");
        def.sounds = node_sound_leaves_defaults();
        def.on_place = std::bind_front(&Building::place_rotated, &engine.building);
        def.on_use = engine.rules.eating(MEAT_BLOCK_FEEDS);
        content.register_node(std::string("mobs:") + row.name, def);
    }

    ItemDef fence;
    fence.description = translate("Mob Fence");
    fence.groups = parse_groups("choppy 2, oddly_breakable_by_hand 2, flammable 2");
    fence.sounds = node_sound_wood_defaults();
    // The box is higher than the fence, to keep creatures from jumping over it.
    fence.collision_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, 1.9, 0.5}});
    default_.register_fence("mobs:fence_wood", fence, "default_wood.png");

    ItemDef top;
    top.description = translate("Mob Fence Top");
    top.drawtype = DrawType::nodebox;
    top.tiles = {"default_wood.png"};
    top.paramtype = ParamType::light;
    top.is_ground_content = false;
    top.node_box = NodeBox::of({{-0.2, -0.5, -0.2, 0.2, 0, 0.2}});
    // Both boxes reach down through the whole node below, from -1.5 to -0.5, so they also enclose
    // the post on which the top stands. They are 0.8 wide, twice the visible part.
    top.collision_box = top.selection_box = NodeBox::of({{-0.4, -1.5, -0.4, 0.4, 0, 0.4}});
    top.groups = fence.groups;
    top.sounds = fence.sounds;
    content.register_node("mobs:fence_top", top);

    ItemDef stick;
    stick.description = translate("Mob Reset Stick");
    stick.inventory_image = "default_stick.png^[colorize:#ff000050";
    stick.stack_max = 1;
    stick.groups = {{"not_in_creative_inventory", 1}};
    stick.on_use = [this](ItemStack, Actor user, const Pointed& pointed) -> std::optional<ItemStack> {
        Creature* mob = creature(engine.objects.find(pointed.object));
        // A dying creature is left alone. Otherwise reset would make a new one with the same spent
        // health, which would die and drop its items again.
        if (mob == nullptr || mob->state == "die") return {};
        // Sneaking opens the texture form, and a plain use replaces the creature.
        if (user.sneaking())
            show_texture_form(*mob, user.name());
        else
            reset(*mob);
        return {};
    };
    content.register_tool(RESET_STICK, stick);
}

// Replaces a creature with a new one of its type, which keeps the owner, the name tag, the health and the like.
void Mobs::reset(Creature& old) {
    // The new creature starts without stored data, so whatever isn't copied below begins afresh,
    // including its texture and the records that packages keep with the old one.
    Creature* mob = creature(engine.objects.add(old.type(), old.position()));
    // The old creature is still untouched here, so it isn't lost if no new one could be made.
    if (mob == nullptr) return;
    mob->protected_ = old.protected_;
    mob->owner = old.owner;
    mob->nametag = old.nametag;
    mob->gotten = old.gotten;
    mob->tamed = old.tamed;
    mob->health = old.health;
    mob->order = old.order;
    // The look and the tag were first made from the new creature's own values, so they have to be
    // made again after the copying.
    mob->update_look();
    mob->update_tag();
    // `child` isn't copied, so a young creature comes back grown, with a jump upwards.
    if (old.child) mob->velocity = {0, old.jump_height, 0};
    // Comes last because the fields above are read from `old`.
    old.remove();
}

void Mobs::show_texture_form(const Creature& mob, const std::string& player) {
    // Only the first texture is shown, and a creature without one gets an empty field.
    const std::string texture = mob.base_texture.empty() ? "" : mob.base_texture.front();
    // The texture is escaped because texture names may contain brackets, as in "a.png^[colorize",
    // which would otherwise be read as parts of the form.
    engine.forms.show(
        player, "mobs_texture",
        fmt::format("size[8,4]field[0.5,1;7.5,0;name;{};{}]exit_button[2.5,3.5;3,1;mob_texture_change;{}]",
                    translate("Enter texture:"), escape_form(texture), translate("Change")),
        [this, id = mob.id()](Player& sender, const Fields& fields) {
            // The answer may come long after the form was opened, so the creature is looked up by
            // id again, and its state, its distance and the held stick are tested anew. If one of
            // these fails, or the name is empty, nothing changes.
            Creature* changed = within_reach(id, sender);
            const auto name = fields.find("name");
            if (changed == nullptr || name == fields.end() || name->second.empty() ||
                sender.wielded().name != RESET_STICK)
                return;
            // Replaces the whole list, so a creature with several textures is left with this one.
            // The list is what the form shows next time, and the properties in the next line
            // change the visible object.
            changed->base_texture = {std::string(cut_utf8(name->second, LONGEST_TEXTURE))};
            changed->change([&](ObjectProperties& p) { p.textures = changed->base_texture; });
        });
}

void Mobs::register_clearing() {
    engine.chat.add({.name = "clear_mobs",
                     .params = "<text>",
                     .description = "Remove untamed mobs from around players.",
                     .privs = {"server"},
                     .func = [this](const std::string&, const std::string&) {
                         int removed = 0;
                         // Searches around each connected player in turn, so creatures far from
                         // everyone stay, and with nobody connected the answer is 0.
                         for (const Player* player : engine.players.connected())
                             for (Object* near : engine.objects.within(player->position(), CLEARS_WITHIN))
                                 if (Creature* mob = creature(near); mob != nullptr && !mob->tamed) {
                                     // Removes directly instead of through die(), so there are no
                                     // drops and no death sound.
                                     mob->remove();
                                     ++removed;
                                 }
                         return translate("@1 mobs removed.", {std::to_string(removed)});
                     }});
}

}  // namespace hearthvale

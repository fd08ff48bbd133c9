/*
 * Registers an item with which a player creates one villager at a chosen spot. Placing it opens a
 * form; submitting that form scans the nodes around the spot, draws a job and hands both to the
 * spawner. The house lives only as long as that call, so what lasts is what the spawner writes
 * into the world. The callbacks hold `this`, so the object must stay at its address while the item
 * is in use.
 */
#include "mods/townweave_folk/homes/spawn_egg.h"

#include <fmt/format.h>

#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "mods/townweave_folk/homes/surroundings.h"

namespace hearthvale {
namespace {

// Each name is escaped by itself, because a bare comma inside a name would split it into two
// choices.
std::string choices(const auto& names) {
    std::string list;
    for (const auto& name : names) list += (list.empty() ? "" : ",") + escape_form(name);
    return list;
}

}  // namespace

SpawnEgg::SpawnEgg(FolkMind& folkmind, Spawner& spawner, std::string type)
    : folkmind_(folkmind), spawner_(spawner), type_(std::move(type)) {
    ItemDef egg;
    egg.description = "NPC Spawner";
    egg.inventory_image = "mobs_chicken_egg.png^(default_brick.png^[mask:mobs_chicken_egg_overlay.png)";
    egg.on_place = [this](ItemStack stack, Actor player, const Pointed& pointed) {
        // The clicked node goes first: if it handles the right-click, no form opens.
        if (!folkmind_.engine.building.right_click(stack, player, pointed) && pointed.is_node() &&
            !folkmind_.engine.rules.refuses(pointed.above, player.name()))
            show_form(player, pointed.above);
        return stack;
    };
    folkmind_.engine.content.register_craftitem(type_ + "_spawn_egg", egg);
}

void SpawnEgg::show_form(Actor player, Pos pos) {
    std::vector<std::string> names;
    for (const auto& [name, occupation] : folkmind_.occupations.registered_occupations()) names.push_back(name);
    folkmind_.engine.forms.show(
        player.name(), "folkmind:spawn_egg_main",
        fmt::format("size[7,6]label[0.5,0.2;Building type]drop_down[0.5,0.7;6,0.8;building_type;{};1]"
                    "label[0.5,1.6;Occupation]drop_down[0.5,2.1;6,0.8;occupation_name;{};1]"
                    "field[0.8,3.8;3,0.8;radius;Search radius;20]field[3.8,3.8;3,0.8;height;Search height;2]"
                    "exit_button[2.5,5;2,0.8;exit;Spawn]",
                    choices(Spawner::BUILDING_TYPES), choices(names)),
        [this, pos](Player& sender, const Fields& fields) {
            // Protection is checked again, because it may have changed while the form was open.
            // Closing the form without the button sends no `exit` and creates nobody.
            if (!fields.contains("exit") || folkmind_.engine.rules.refuses(pos, sender.name())) return;
            if (!use(pos, fields))
                folkmind_.engine.chat.send(sender.name(), "The search radius and height have to be numbers.");
        });
}

bool SpawnEgg::use(Pos pos, Fields fields) {
    fields.insert({{"radius", "20"}, {"height", "2"}});  // defaults for fields that weren't sent
    const auto far = read_reach(fields["radius"], fields["height"]);
    if (!far) return false;
    Home home{.building_type = "custom", .node_data = usable_nodes(folkmind_, Vec(pos) - *far, Vec(pos) + *far)};
    // The guest gets the first free bed, so the nearest one comes first.
    std::ranges::stable_sort(home.node_data.bed_type, {},
                             [&](const NodeEntry& bed) { return distance(Vec(bed.node_pos), Vec(pos)); });
    Spawner::Settler settler{.npc_info = {.occupation_name = field_text(fields, "occupation_name")}};
    const Spawner::Job job =
        spawner_.determine_npc_occupation(field_text(fields, "building_type"), home.node_data.workplace_type, {});
    // The form has fixed the occupation, and the draw only supplies a workplace. If it gives
    // another occupation, the villager keeps the chosen one and goes without a workplace.
    if (job.name == settler.npc_info.occupation_name) settler.workplace = job.workplace;
    spawner_.spawn_npc(type_, pos, home, settler);
    return true;
}

}  // namespace hearthvale

// What players settle villagers with: spawn eggs, workplace markers and a command.
#include <fmt/format.h>

#include <algorithm>

#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/terrain/terrain.h"
#include "mods/folkmind/folkmind.h"

namespace hearthvale {
namespace {

// Work data is read from a node's metadata under this name, so the marker is registered,
// recognised and configured by the same constant.
constexpr const char* WORKPLACE_MARKER = "folkmind:workplace_marker";
constexpr const char* UNCONFIGURED = "Unconfigured workplace marker";
constexpr double LOOKS_FAR = 100;  // nodes in which one looks for a house

// So far one looks to the sides and up and down; nothing when one of them is no number.
std::optional<Vec> reach(const std::string& radius, const std::string& height) {
    // Both texts have to parse before a box is given, and the limits bound how much land one
    // request can ask for. So "250" and "-3" give (100, 0, 100): a negative height leaves a flat
    // box at the level of its middle.
    const auto wide = parse_number(radius), high = parse_number(height);
    if (!wide || !high) return {};
    const double side = std::clamp(*wide, 0.0, LOOKS_FAR);
    return Vec{side, std::clamp(*high, 0.0, LOOKS_FAR), side};
}

// Escaping each name keeps a comma inside it from splitting the entry, as only the commas added
// here may part the list. No names give an empty list.
std::string choices(const auto& names) {
    std::string list;
    for (const auto& name : names) list += (list.empty() ? "" : ",") + escape_form(name);
    return list;
}

}  // namespace

// ---- Spawn eggs

void Spawner::register_spawn_egg(const std::string& type) {
    ItemDef egg;
    egg.description = "NPC Spawner";
    egg.inventory_image = "mobs_chicken_egg.png^(default_brick.png^[mask:mobs_chicken_egg_overlay.png)";
    egg.on_place = [this, type](ItemStack stack, Actor player, const Pointed& pointed) {
        // The form opens only when `clicked` answers false and a node was pointed at. Neither this
        // handler nor the form's answer takes an egg from the stack.
        if (!folkmind_.engine.building.clicked(stack, player, pointed) && pointed.is_node())
            show_egg_form(player, type, pointed.above);
        return stack;
    };
    folkmind_.engine.content.register_craftitem(type + "_spawn_egg", egg);
}

void Spawner::show_egg_form(Actor player, const std::string& type, Pos pos) {
    std::vector<std::string> names;
    for (const auto& [name, occupation] : folkmind_.occupations.registered_occupations()) names.push_back(name);
    folkmind_.engine.forms.show(
        player.name(), "folkmind:spawn_egg_main",
        fmt::format("size[7,6]label[0.5,0.2;Building type]drop_down[0.5,0.7;6,0.8;building_type;{};1]"
                    "label[0.5,1.6;Occupation]drop_down[0.5,2.1;6,0.8;occupation_name;{};1]"
                    "field[0.8,3.8;3,0.8;radius;Search radius;20]field[3.8,3.8;3,0.8;height;Search height;2]"
                    "exit_button[2.5,5;2,0.8;exit;Spawn]",
                    choices(BUILDING_TYPES), choices(names)),
        [this, type, pos](Player& sender, const Fields& fields) {
            // The answer may come long after this method has returned, which is why the lambda
            // keeps its own copies of the type and the position. Fields without the button, as
            // when the form is just closed, bring nobody.
            if (!fields.contains("exit")) return;
            if (!use_egg(type, pos, fields))
                folkmind_.engine.chat.send(sender.name(), "The search radius and height have to be numbers.");
        });
}

bool Spawner::use_egg(const std::string& type, Pos pos, Fields fields) {
    fields.insert({{"radius", "20"}, {"height", "2"}});  // unless they were sent
    const auto far = reach(fields["radius"], fields["height"]);
    if (!far) return false;
    // The building that the player chose only steers the search for work; the home itself is
    // "custom". With the defaults at (0, 10, 0) the corners are (-20, 8, -20) and (20, 12, 20).
    Home home{.building_type = "custom", .node_data = scan(Vec(pos) - *far, Vec(pos) + *far)};
    NpcInfo npc_info{.occupation_name = field_text(fields, "occupation_name")};
    // The empty list of inhabitants makes him count as the first in the house. The workplace found
    // is kept only if it belongs to the occupation that the player chose; otherwise he gets that
    // occupation with no place set here.
    const Job job = determine_npc_occupation(field_text(fields, "building_type"), home.node_data.workplace_type, {});
    if (job.name == npc_info.occupation_name) npc_info.occupation_workplace_pos = job.workplace;
    spawn_npc(type, pos, home, npc_info);
    return true;
}

// All that villagers can use between two corners; the land is made for it.
NodeData Spawner::scan(const Vec& from, const Vec& to) {
    const Box area{node_at(from), node_at(to)};
    // This has to come before the search, which needs the land to be there. A margin of NEAR_WORK
    // is made around the box, though the search is given the box alone. When it returns nothing,
    // the caller goes on with empty data.
    folkmind_.engine.terrain.emerge(area.grown(Locations::NEAR_WORK));
    return folkmind_.locations.scan_area_for_usable_nodes(area.min, area.max).value_or(NodeData{});
}

// ---- Workplace markers

void Spawner::register_workplace_marker() {
    ItemDef marker;
    marker.description = "NPC Workplace Marker";
    marker.tiles = {"default_stone.png"};
    marker.drawtype = DrawType::nodebox;
    marker.paramtype = ParamType::light;
    marker.paramtype2 = ParamType2::facedir;
    // In sixteenths of a node, the box is 12 wide and deep and 3 high, from -8 at the bottom up to
    // -5.
    marker.node_box = NodeBox::of({{-6.0 / 16, -0.5, -6.0 / 16, 6.0 / 16, -5.0 / 16, 6.0 / 16}});
    marker.groups = {{"cracky", 1}};
    marker.after_place_node = [this](Pos pos, Actor, const ItemStack&, const Pointed&) {
        folkmind_.engine.map.meta(pos).set("infotext", UNCONFIGURED);
        return false;
    };
    marker.on_rightclick = [this](Pos pos, Node, Actor player, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        show_marker_form(pos, player);
        return {};
    };
    folkmind_.engine.content.register_node(WORKPLACE_MARKER, marker);
}

void Spawner::show_marker_form(Pos pos, Actor player) {
    const NodeMeta& meta = folkmind_.engine.map.meta(pos);
    // The form opens with what the marker has stored. fmt writes the comparison as true or false,
    // so a marker that was never configured shows an empty checkbox.
    folkmind_.engine.forms.show(
        player.name(), "folkmind:workplace_marker_formspec",
        fmt::format("size[7,4]label[0.5,0.2;Building type]"
                    "field[0.8,1.3;6,0.8;text;(farm_tiny, farm_full, house, church, etc.);{}]"
                    "checkbox[0.5,1.8;is_surrounding;Is surrounding building;{}]"
                    "exit_button[0.5,3;2.5,0.8;exit_btn;Proceed]exit_button[4,3;2.5,0.8;reset_btn;Reset]",
                    escape_form(meta.text("building_type")), meta.text("surrounding_workplace") == "true"),
        [this, pos](Player&, const Fields& fields) { configure_marker(pos, fields); });
}

void Spawner::configure_marker(Pos pos, const Fields& fields) {
    if (folkmind_.engine.map.name(pos) != WORKPLACE_MARKER) return;  // it was dug meanwhile
    NodeMeta& meta = folkmind_.engine.map.meta(pos);
    // The checkbox is stored whichever button came with it, or none. This stands before the reset,
    // which would otherwise be undone by a checkbox sent in the same answer.
    if (fields.contains("is_surrounding")) meta.set("surrounding_workplace", field_text(fields, "is_surrounding"));
    if (fields.contains("reset_btn")) {
        for (const char* key : {"building_type", "surrounding_workplace", Locations::WORK_DATA}) meta.set(key, "");
        meta.set("infotext", UNCONFIGURED);
    } else if (fields.contains("text") && (fields.contains("exit_btn") || field_text(fields, "enter") == "text")) {
        // A reset wins over the text, and text that comes with neither the button nor Enter in its
        // field is dropped. "house" then shows as "house (workplace)".
        meta.set("building_type", field_text(fields, "text"));
        meta.set("infotext", field_text(fields, "text") + " (workplace)");
    }
}

// ---- A command

void Spawner::register_restore_area() {
    folkmind_.engine.chat.add({.name = "restore_area",
                               .params = "<horizontal radius> <vertical radius>",
                               .privs = {"server"},
                               .func = [this](const std::string& player, const std::string& parameters) {
                                   return restore_area(folkmind_.engine.players.find(player)->position(), parameters);
                               }});
}

std::string Spawner::restore_area(const Vec& around, const std::string& parameters) {
    std::vector<std::string> words = split(parameters, ' ');
    // Repeated spaces would leave empty words between the numbers, and the second radius would be
    // read from one of them.
    std::erase(words, "");
    // The count is checked before either word is read. Words after the second are ignored.
    const auto far = words.size() < 2 ? std::nullopt : reach(words[0], words[1]);
    if (!far) return "Please specify horizontal and vertical radius.";
    // Around (0, 10, 0), "10 5" gives the corners (-10, 5, -10) and (10, 15, 10). The answer names
    // these corners, so a radius of 500 is reported as the 100 that was really searched.
    const Vec from = around - *far, to = around + *far;
    const int restored = folkmind_.locations.clear_metadata_usable_nodes_in_area(scan(from, to));
    return fmt::format("Restored {} nodes in area from {} to {}", restored, position_text(from), position_text(to));
}

}  // namespace hearthvale

/*
 * Decides which node stands in for each node name of a plan. The constructor fills the tables of
 * fixed replacements and then the families of wood, roofs and crops, in which the same position
 * means the same role. A choice of material becomes a list of name pairs by walking two families
 * in parallel, and the fixed replacements are appended afterwards for names that the list doesn't
 * cover. The list is then turned into a table, through which names are resolved to node ids. The
 * fixed replacements have to be in place before the families are built, because the check whether
 * a node is defined consults them.
 */
#include "mods/buildplan/replacements.h"

#include <algorithm>

namespace hearthvale {
namespace {

// The last three fields are needed because names aren't formed alike: pine has the stair
// "stairs:stair_pinewood" but the fence "default:fence_pine_wood".
struct Wood {
    const char* wood;
    const char* trunk;
    const char* leaves;
    const char* sapling;
    const char* shapes;  // the name that stairs and slabs use for the wood
    const char* fence;
    const char* gate;
};
constexpr Wood WOODS[] = {
    {"default:wood", "default:tree", "default:leaves", "default:sapling", "wood", "wood", "wood"},
    {"default:junglewood", "default:jungletree", "default:jungleleaves", "default:junglesapling", "junglewood",
     "junglewood", "junglewood"},
    {"default:pine_wood", "default:pine_tree", "default:pine_needles", "default:pine_sapling", "pinewood", "pine_wood",
     "pine_wood"},
    {"default:acacia_wood", "default:acacia_tree", "default:acacia_leaves", "default:acacia_sapling", "acacia_wood",
     "acacia_wood", "acacia_wood"},
    {"default:aspen_wood", "default:aspen_tree", "default:aspen_leaves", "default:aspen_sapling", "aspen_wood",
     "aspen_wood", "aspen_wood"},
};

// Nodes that only exist in the common wood. Another wood doesn't replace them, but as members of the family they are
// marked as nodes on which no village may stand.
constexpr const char* OF_COMMON_WOOD[] = {
    "default:ladder",
    "doors:door_wood_t_1",
    "doors:door_wood_t_2",
    "doors:door_wood_b_1",
    "doors:door_wood_b_2",
    "default:bookshelf",
    "default:chest",
    "default:chest_locked",
    "stairs:stair_woodupside_down",
    "stairs:slab_woodupside_down",
    "doors:trapdoor_open",
    "doors:trapdoor",
    "doors:door_wood_a",
    "doors:door_wood_b",
    "doors:hidden",
};

constexpr const char* ROOFS[] = {"straw", "reet", "wood", "slate", "red", "brown", "black"};
constexpr const char* CROPS[] = {"wheat", "cotton", "pumpkin"};
constexpr int CROP_STAGES = 8;

constexpr const char* DOORS[] = {"wood", "steel", "glass", "obsidian_glass"};

// This prefix marks stairs and slabs in plans from worlds that have more such shapes than this game.
constexpr const char* OTHER_SHAPES = "shapes:";
constexpr const char* SHAPED[] = {
    "stone",
    "stone_block",
    "cobble",
    "mossycobble",
    "brick",
    "sandstone",
    "steelblock",
    "goldblock",
    "copperblock",
    "bronzeblock",
    "diamondblock",
    "tinblock",
    "desert_stone",
    "desert_stone_block",
    "desert_cobble",
    "meselamp",
    "glass",
    "tree",
    "wood",
    "jungletree",
    "junglewood",
    "pine_tree",
    "pine_wood",
    "acacia_tree",
    "acacia_wood",
    "aspen_tree",
    "aspen_wood",
    "obsidian",
    "obsidian_block",
    "obsidianbrick",
    "obsidian_glass",
    "stonebrick",
    "desert_stonebrick",
    "sandstonebrick",
    "silver_sandstone",
    "silver_sandstone_brick",
    "silver_sandstone_block",
    "desert_sandstone",
    "desert_sandstone_brick",
    "desert_sandstone_block",
    "sandstone_block",
    "coral_skeleton",
    "ice",
    "straw",
};

// Ties a field of `CidTable` to a node name, so that one loop can fill the whole table. A field
// without a row in `CIDS` keeps its initial value.
struct CidRow {
    NodeId CidTable::*entry;
    const char* name;
};
constexpr CidRow CIDS[] = {
    {&CidTable::c_dirt, "default:dirt"},
    {&CidTable::c_dirt_with_grass, "default:dirt_with_grass"},
    {&CidTable::c_dirt_with_snow, "default:dirt_with_snow"},
    {&CidTable::c_stone, "default:stone"},
    {&CidTable::c_stone_with_coal, "default:stone_with_coal"},
    {&CidTable::c_desert_stone, "default:desert_stone"},
    {&CidTable::c_gravel, "default:gravel"},
    {&CidTable::c_sand, "default:sand"},
    {&CidTable::c_desert_sand, "default:desert_sand"},
    {&CidTable::c_silver_sand, "default:silver_sand"},
    {&CidTable::c_sandstone, "default:sandstone"},
    {&CidTable::c_silver_sandstone, "default:silver_sandstone"},
    {&CidTable::c_snow, "default:snow"},
    {&CidTable::c_snowblock, "default:snowblock"},
    {&CidTable::c_ice, "default:ice"},
    {&CidTable::c_water, "default:water_source"},
    {&CidTable::c_tree, "default:tree"},
    {&CidTable::c_jtree, "default:jungletree"},
    {&CidTable::c_ptree, "default:pine_tree"},
    {&CidTable::c_atree, "default:acacia_tree"},
    {&CidTable::c_asptree, "default:aspen_tree"},
    {&CidTable::c_chest, "default:chest"},
    {&CidTable::c_chest_locked, "default:chest_locked"},
    {&CidTable::c_chest_shelf, "cottages:shelf"},
    {&CidTable::c_bookshelf, "default:bookshelf"},
    {&CidTable::c_torch, "default:torch"},
    {&CidTable::c_torch_ceiling, "default:torch_ceiling"},
    {&CidTable::c_torch_wall, "default:torch_wall"},
    {&CidTable::c_plotmarker, "townweave:plotmarker"},
    {&CidTable::c_mob_spawner, "townweave:mob_spawner"},
};

// Changes each pair that already exists for the old name and appends one only if there is none, so
// a later choice overrides an earlier one. The comma puts both assignments under the condition.
void set_pair(ReplacementList& list, const std::string& old_name, const std::string& new_name) {
    bool known = false;
    for (auto& [from, to] : list)
        if (from == old_name) to = new_name, known = true;
    if (!known) list.emplace_back(old_name, new_name);
}

}  // namespace

// `node_is_ground` is indexed by node id and has 65536 entries, which start as unknown until a
// family or other code marks them.
Replacements::Replacements(Registry& content, Random& random)
    : node_is_ground(1 << 16, Ground::unknown), content_(content), random_(random) {
    global_replacement_table["townweave:torch"] = "default:torch";
    // Plans from older versions contain doors with two visible halves.
    for (const std::string kind : DOORS) {
        const std::string door = "doors:door_" + kind;
        // Both "_t_" halves become the same hidden node, and only the "_b_" halves turn into a
        // door: "doors:door_wood_b_1" becomes "doors:door_wood_a".
        global_replacement_table[door + "_t_1"] = global_replacement_table[door + "_t_2"] = "doors:hidden";
        global_replacement_table[door + "_b_1"] = door + "_a";
        global_replacement_table[door + "_b_2"] = door + "_b";
    }
    for (const std::string material : SHAPED) {
        // The inner brackets are needed: they make a std::string first, whereas the prefix and
        // "stair_" alone would be two pointers that can't be added.
        after_read_file[OTHER_SHAPES + ("stair_" + material)] = "stairs:stair_" + material;
        // The order of the words changes here: "shapes:stair_ice_outer" becomes
        // "stairs:stair_outer_ice".
        after_read_file[OTHER_SHAPES + ("stair_" + material + "_outer")] = "stairs:stair_outer_" + material;
        after_read_file[OTHER_SHAPES + ("stair_" + material + "_inner")] = "stairs:stair_inner_" + material;
        after_read_file[OTHER_SHAPES + ("slab_" + material)] = "stairs:slab_" + material;
    }

    add_woods();
    roof.usual = "cottages:roof_connector_straw";
    for (const std::string kind : ROOFS) {
        // The connector is both the key of the roof and its first member.
        const std::string connector = "cottages:roof_connector_" + kind;
        add_material(roof, connector, node_defined(connector) != nullptr,
                     {connector, "cottages:roof_flat_" + kind, "cottages:roof_" + kind});
    }
    add_crops();
}

// ---- Families of materials

void Replacements::add_material(MaterialGroup& group, const std::string& key, bool installed,
                                std::vector<std::string> members) {
    // `all` lists each material, `found` only the installed ones, from which a random choice is
    // made. The members of a missing material are still stored, so that plans built with it can be
    // converted to another one.
    group.all.push_back(key);
    if (installed) group.found.push_back(key);
    // The group is recognised by its address. Members of the roof family are not marked here.
    if (&group != &roof)
        for (const std::string& member : members)
            if (is_node(member)) node_is_ground[content_.id(member)] = Ground::no;
    // The members are moved away, so this has to come after the loop that reads them.
    group.data[key] = std::move(members);
}

void Replacements::add_woods() {
    wood.usual = "default:wood";
    for (const Wood& w : WOODS) {
        const std::string gate = std::string("doors:gate_") + w.gate;
        // The position in this list is the role: `replace_material` pairs the third member of one
        // wood with the third of another. A new shape must therefore be added at the same position
        // for every wood, and before the extra nodes of the common wood.
        std::vector<std::string> members{w.wood,
                                         w.trunk,
                                         w.leaves,
                                         w.sapling,
                                         std::string("stairs:stair_") + w.shapes,
                                         std::string("stairs:slab_") + w.shapes,
                                         std::string("default:fence_") + w.fence,
                                         gate + "_open",
                                         gate + "_closed",
                                         std::string("stairs:stair_inner_") + w.shapes,
                                         std::string("stairs:stair_outer_") + w.shapes};
        // These nodes follow the 11 shared roles, so they shift none of them and have no
        // counterpart in the other woods.
        if (w.wood == wood.usual) members.insert(members.end(), std::begin(OF_COMMON_WOOD), std::end(OF_COMMON_WOOD));
        if (is_node(w.sapling)) saplings_.insert(content_.id(w.sapling));
        add_material(wood, w.wood, node_defined(w.wood) != nullptr, std::move(members));
    }
}

void Replacements::add_crops() {
    farming.usual = "farming:cotton";
    // Crops can have different numbers of stages. The surplus stages of the old crop then become
    // the last member of the new one.
    farming.last_repeats = true;
    for (const std::string crop : CROPS) {
        const std::string harvest = "farming:" + crop;
        // The harvest may be a plain item, so it is only looked up, while the first stage must be
        // a node.
        const bool installed = content_.find(harvest) != nullptr && node_defined(harvest + "_1") != nullptr;
        std::vector<std::string> members{harvest};
        for (int stage = 1; stage <= CROP_STAGES; ++stage) members.push_back(harvest + "_" + std::to_string(stage));
        members.push_back(harvest);  // the ripe plant, for crops where that is a node of its own
        // Drops stages that this game lacks, but keeps the harvest in front, which needn't be a
        // node. A crop with four stages shrinks to the harvest and "_1" to "_4", plus the final
        // entry if the harvest is a node. A crop that isn't installed keeps its full list for
        // converting old plans.
        if (installed)
            members.erase(std::remove_if(members.begin() + 1, members.end(),
                                         [&](const std::string& stage) { return !node_defined(stage); }),
                          members.end());
        add_material(farming, harvest, installed, std::move(members));
    }
}

std::string Replacements::replace_material(ReplacementList& list, const MaterialGroup& group,
                                           const std::optional<std::string>& old_material,
                                           const std::optional<std::string>& new_material) const {
    // The second test is needed for crops, whose key can be an item that isn't a node.
    const auto known = [&](const std::string& key) {
        return is_node(key) || std::find(group.found.begin(), group.found.end(), key) != group.found.end();
    };
    std::string chosen = new_material.value_or("");
    // An empty new material means that nothing is to change, while nullopt leads to a random
    // choice below. The test for an empty `found` also protects that choice, which needs at least
    // one entry.
    if (new_material == "" || group.found.empty()) return old_material.value_or("");
    // An unknown name isn't refused but replaced by a random installed material. `between` counts
    // from 1 here, hence the subtraction.
    if (!known(chosen))
        chosen = group.found[static_cast<std::size_t>(random_.between(1, static_cast<int>(group.found.size())) - 1)];

    // Without an old material, the usual one of the group is replaced.
    const auto from = group.data.find(old_material.value_or(group.usual)), to = group.data.find(chosen);
    // A node outside the family can be chosen too. It is returned, but adds no pairs.
    if (from == group.data.end() || to == group.data.end() || from == to) return chosen;
    const auto& olds = from->second;
    const auto& news = to->second;
    // Where the new material has no defined node for a role, the old node stays. If the usual
    // cotton is replaced by a crop with five members, the harvest and stages 1 to 4, then index 5,
    // "farming:cotton_5", gets that crop's stage 4, and so do the later ones.
    for (std::size_t i = 0; i < olds.size(); ++i) {
        if (i < news.size() && node_defined(news[i]))
            set_pair(list, olds[i], news[i]);
        else if (i >= news.size() && group.last_repeats && node_defined(news.back()))
            list.emplace_back(olds[i], news.back());
    }
    return chosen;
}

void Replacements::replace_randomized(ReplacementList& list, const std::optional<std::string>& new_wood) const {
    for (const char* chest : {"cottages:chest_private", "cottages:chest_work", "cottages:chest_storage"})
        list.emplace_back(chest, "default:chest");
    // An empty `new_wood` keeps the common wood, and nullopt picks one at random. Each of these
    // three calls may draw a random number, so changing their order changes the outcome for a
    // given seed.
    replace_material(list, wood, {}, new_wood);
    replace_material(list, roof, {}, {});
    replace_material(list, farming, {}, {});
    // Has to come last, because it looks at the pairs chosen above.
    apply_global_replacements(list);
}

// ---- Node names

bool Replacements::is_node(const std::string& name) const {
    const ItemDef* def = content_.find(name);
    return def != nullptr && def->type == ItemKind::node;
}

// Unlike `is_node`, this follows the global replacements first, so "doors:door_wood_t_1" yields
// the definition of "doors:hidden". Returns null for empty names and for items that aren't nodes.
const ItemDef* Replacements::node_defined(const std::string& name) const {
    if (name.empty()) return nullptr;
    const auto global = global_replacement_table.find(name);
    const ItemDef* def = content_.find(global == global_replacement_table.end() ? name : global->second);
    return def != nullptr && def->type == ItemKind::node ? def : nullptr;
}

// Goes from the given replacement through `resolve` to the global replacement. An empty name gives
// IGNORE, but a name that leads to no node gives AIR, so unknown nodes leave a gap.
NodeId Replacements::get_content_id_replaced(const std::string& name, const ReplacementTable& replacements) const {
    if (name.empty()) return IGNORE;
    const auto replaced = replacements.find(name);
    const std::string* current = replaced == replacements.end() ? &name : &replaced->second;
    // A replacement that isn't a node is dropped if the original is one.
    if (!is_node(*current) && is_node(name)) current = &name;
    current = &content_.resolve(*current);
    if (const auto global = global_replacement_table.find(*current); global != global_replacement_table.end())
        current = &global->second;
    return is_node(*current) ? content_.id(*current) : AIR;
}

CidTable Replacements::get_cid_table(const ReplacementTable& replacements) const {
    CidTable cid;
    for (const auto& [entry, name] : CIDS) cid.*entry = get_content_id_replaced(name, replacements);
    return cid;
}

ReplacementTable Replacements::get_replacement_table(const ReplacementList& list) const {
    ReplacementTable table;
    // The last pair for a name counts, as in `apply_global_replacements`.
    for (const auto& [from, to] : list) table[from] = to;
    // Set after the loop, so it overrides any pair for the torch in the list.
    if (is_node("townweave:torch")) table["default:torch"] = "townweave:torch";
    return table;
}

void Replacements::apply_global_replacements(ReplacementList& list) const {
    const ReplacementTable before(list.rbegin(), list.rend());  // reversed, so that the last pair for a name counts
    for (const auto& [from, to] : global_replacement_table) {
        // Pairs of the list take precedence over the global ones.
        if (before.contains(from)) continue;
        // Follows the list one step further. If the list turns "doors:door_wood_a" into
        // "doors:door_steel_a", the old half "doors:door_wood_b_1" goes straight to the steel
        // door. `before` is a copy, so the pairs appended here don't affect later steps.
        const auto further = before.find(to);
        list.emplace_back(from, further == before.end() ? to : further->second);
    }
}

}  // namespace hearthvale

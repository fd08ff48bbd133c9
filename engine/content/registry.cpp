/*
 * Keeps the definitions of items by name and gives node names numbers, under which definitions and
 * traits can be read without a look-up by name. Registering or overriding a node ends in
 * `refresh`, which points the number at the current definition and copies its traits. Each change
 * to definitions or aliases raises `revision_`, by which a `NodeSet` notices that its table is out
 * of date. `restore_ids` has to run before packages register, so that stored numbers keep their
 * names, and `close` runs last.
 */
#include "engine/content/registry.h"

#include <algorithm>

#include "engine/base/errors.h"

namespace hearthvale {
namespace {

// The vectors by number are allocated at this size and never grow; `id` throws when the numbers
// run out, and `restore_ids` ignores names beyond them.
constexpr std::size_t NODE_NUMBERS = 1 << 16;
constexpr std::string_view GROUP = "group:";

bool oversized(const NodeBox& box) {
    const auto reaches_out = [](const Cuboid& c) {
        // A unit cube reaches from -0.5 to 0.5 around its centre. A box that just touches the
        // border isn't oversized.
        return std::min({c.min.x, c.min.y, c.min.z}) < -0.5 || std::max({c.max.x, c.max.y, c.max.z}) > 0.5;
    };
    for (const auto* boxes : {&box.fixed, &box.connect_front, &box.connect_left, &box.connect_back, &box.connect_right,
                              &box.wall_top, &box.wall_bottom, &box.wall_side})
        if (std::any_of(boxes->begin(), boxes->end(), reaches_out)) return true;
    return false;
}

NodeTraits traits_of(const ItemDef& def) {
    NodeTraits t;
    t.registered = def.type == ItemKind::node;
    t.walkable = def.walkable;
    t.buildable_to = def.buildable_to;
    t.floodable = def.floodable;
    t.light_passes = def.paramtype == ParamType::light || def.sunlight_propagates;
    t.sunlight_propagates = def.sunlight_propagates;
    // Values outside 0 to 14 are clamped before the cast, so 20 becomes 14 and -1 becomes 0
    // instead of wrapping round to 255.
    t.light_source = static_cast<std::uint8_t>(std::clamp(def.light_source, 0, 14));
    t.liquid = def.liquidtype;
    t.falling = def.group("falling_node") != 0;
    t.attached = def.group("attached_node") != 0;
    t.full_body = def.body().type == BoxType::regular;
    t.oversized = oversized(def.body()) || oversized(def.outline());
    return t;
}

}  // namespace

// This changes the mutable members although it is const, so threads that share a set need a lock.
// The returned table may change with the next call.
const std::vector<char>& NodeSet::table(const Registry& content) const {
    // The exchange stores the new revision and compares the old one in a single step. An emptied
    // table makes `known` 0, so that all numbers are checked again below.
    if (std::exchange(revision_, content.revision()) != content.revision()) table_.clear();
    // Unless the revision has changed, the entries in the table stay valid. The table only lacks the numbers that were
    // given out since, to names that nobody has registered.
    const std::size_t known = table_.size();
    if (known == content.node_count()) return table_;
    table_.resize(content.node_count(), 0);
    const auto add = [&](const std::string& name) {
        const NodeId id = content.known_id(name);
        // `known_id` returns IGNORE both for "ignore" and for a name without a number. Without the
        // second test, an unknown name would put "ignore" into the set.
        if (id != IGNORE || name == "ignore") table_[id] = 1;
    };
    for (const std::string& name : names_) {
        if (!name.starts_with(GROUP)) {
            // When `name` is an alias, stored nodes may still have its number.
            add(name);
            add(content.resolve(name));
            continue;
        }
        const std::string_view group = std::string_view(name).substr(GROUP.size());
        // Only numbers that were added since the last call are checked. Number 0 is left out, so
        // it is never in a set.
        for (std::size_t id = std::max<std::size_t>(1, known); id < table_.size(); ++id)
            if (content.node(static_cast<NodeId>(id)).group(group) != 0) table_[id] = 1;
    }
    if (fits_)
        for (std::size_t id = std::max<std::size_t>(1, known); id < table_.size(); ++id)
            if (fits_(content.node(static_cast<NodeId>(id)))) table_[id] = 1;
    return table_;
}

Registry::Registry(Log& log) : log_(log), node_names_(NODE_NUMBERS), node_defs_(NODE_NUMBERS), traits_(NODE_NUMBERS) {
    // Number 0 is taken by a default definition and has no entry in `node_ids_`. The order of the
    // next calls then makes "ignore" 1 and "air" 2, in every registry.
    node_count_ = 1;
    node_defs_[0] = &item("unknown");
    id("ignore");
    id("air");

    ItemDef ignore;
    ignore.description = "Ignore";
    ignore.groups = {{"not_in_creative_inventory", 1}};
    ignore.drawtype = DrawType::airlike;
    ignore.drop = "";
    ignore.pointable = ignore.diggable = false;
    ignore.paramtype = ParamType::light;
    ignore.sunlight_propagates = true;  // sunlight comes in from beyond the end of the world
    register_node("ignore", ignore);    // walkable, so that nothing falls out of the world

    ItemDef air = ignore;
    air.description = "Air";
    air.walkable = false;
    air.buildable_to = air.floodable = true;
    register_node("air", air);

    // `add` would refuse the empty name, so this entry is made directly.
    items_.emplace("", std::make_unique<ItemDef>());  // the bare hand
    order_.push_back("");
}

bool Registry::is_name(const std::string& name) {
    return !name.empty() && std::all_of(name.begin(), name.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == ':' ||
               c == '.' || c == '-';
    });
}

void Registry::add(const std::string& given, ItemDef def, ItemKind type) {
    // With a leading colon, a package says that it uses the prefix of another one on purpose.
    const std::string name = given.starts_with(':') ? given.substr(1) : given;
    if (!is_name(name)) throw LoadError("No item can be named " + quote(name));
    if (closed_) throw LoadError("Too late to register " + name);
    def.name = name;
    def.type = type;
    // Without this, `resolve` would still lead from the name to the alias's target, and the new
    // definition could not be found.
    aliases_.erase(name);
    // An existing definition is overwritten in place. Pointers in `node_defs_` stay valid that
    // way, and the name keeps its first position in `order_`.
    auto& slot = items_[name];
    if (!slot) {
        slot = std::make_unique<ItemDef>();
        order_.push_back(name);
    }
    *slot = std::move(def);
    // `id` refreshes only a number that it has just given out. For a known name, the traits are
    // still those of the old definition, so they are refreshed here.
    if (type == ItemKind::node) refresh(id(name));
    ++revision_;
}

void Registry::register_node(const std::string& name, ItemDef def) { add(name, std::move(def), ItemKind::node); }
void Registry::register_tool(const std::string& name, ItemDef def) {
    def.stack_max = 1;
    add(name, std::move(def), ItemKind::tool);
}
void Registry::register_craftitem(const std::string& name, ItemDef def) {
    add(name, std::move(def), ItemKind::craftitem);
}

void Registry::register_alias(const std::string& old_name, const std::string& name) {
    if (items_.contains(old_name)) {
        log_.warning("The alias " + old_name + " is the name of a registered item");
        return;
    }
    aliases_[old_name] = name;
    ++revision_;
}

void Registry::override_item(const std::string& name, const std::function<void(ItemDef&)>& change) {
    const auto it = items_.find(resolve(name));
    if (it == items_.end()) throw LoadError("Can't change " + quote(name) + ": nobody registered it");
    ItemDef& def = *it->second;
    // `change` gets the whole definition and might replace it, so the name and type are put back
    // afterwards. The name comes from the map, since `name` may be an alias.
    const ItemKind type = def.type;
    if (closed_ && type == ItemKind::node) throw LoadError("Too late to change " + name);
    change(def);
    def.name = it->first;
    def.type = type;
    if (type == ItemKind::node) refresh(id(it->first));
    ++revision_;
}

int Registry::add_field(const AddedField& field) {
    const auto known = std::find_if(added_fields_.begin(), added_fields_.end(),
                                    [&](const AddedField& other) { return other.name == field.name; });
    if (known == added_fields_.end()) {
        added_fields_.push_back(field);
        // The number is the index of the new entry: the first field gets 0, the second 1.
        return static_cast<int>(added_fields_.size()) - 1;
    }
    if (known->type != field.type) throw LoadError("Two packages add different fields " + quote(field.name));
    return static_cast<int>(known - added_fields_.begin());
}

void Registry::close() {
    // The callbacks run before `closed_` is set, so they can still register and override types.
    on_packages_loaded();
    // An alias may have been registered after its old name got a number. Refreshing all numbers
    // gives such a number the definition of the alias's target.
    for (std::size_t i = 1; i < node_count_; ++i) refresh(static_cast<NodeId>(i));
    closed_ = true;
    ++revision_;
}

// The result refers either to `name` itself or to an entry in `aliases_`, so it must not outlive
// the argument.
const std::string& Registry::resolve(const std::string& name) const {
    const std::string* current = &name;
    // Following more aliases than there are means that they form a circle.
    for (std::size_t i = 0; i <= aliases_.size(); ++i) {
        const auto it = aliases_.find(*current);
        if (it == aliases_.end()) break;
        current = &it->second;
    }
    return *current;
}

const ItemDef* Registry::find(const std::string& name) const {
    const auto it = items_.find(resolve(name));
    return it == items_.end() ? nullptr : it->second.get();
}

const ItemDef& Registry::item(const std::string& name) const {
    if (const ItemDef* def = find(name)) return *def;
    // The default definition is kept, so the reference stays valid and a number can point to it.
    // This means that a const look-up by name can change `unknown_`, unlike a look-up by number.
    auto& def = unknown_[name];
    if (!def) {
        def = std::make_unique<ItemDef>();
        def->name = name;
    }
    return *def;
}

bool Registry::is_node(const std::string& name) const {
    const auto it = items_.find(name);
    return it != items_.end() && it->second->type == ItemKind::node;
}

NodeId Registry::id(const std::string& given) {
    const std::string& name = resolve(given);
    if (const auto it = node_ids_.find(name); it != node_ids_.end()) return it->second;
    if (node_count_ == NODE_NUMBERS) throw LoadError("No number is left for the node " + name);
    const auto id = static_cast<NodeId>(node_count_);
    node_names_[id] = name;
    node_ids_.emplace(name, id);
    // The entry is filled in before the count includes it. The revision stays the same, as no
    // existing entry changes; a `NodeSet` extends its table when it sees the higher count.
    refresh(id);
    ++node_count_;
    return id;
}

NodeId Registry::known_id(const std::string& name) const {
    const auto it = node_ids_.find(name);
    return it == node_ids_.end() ? IGNORE : it->second;
}

void Registry::refresh(NodeId id) {
    // If the name has become an alias, the number gets the definition that the alias stands for.
    const ItemDef& def = item(node_names_[id]);
    node_defs_[id] = &def;
    // The traits are a copy, so a change to a definition shows in them only after another refresh.
    traits_[id] = traits_of(def);
}

void Registry::restore_ids(std::vector<std::string> names) {
    // Numbers that the constructor gave out are skipped, whatever the list says about them. The
    // restored names have default definitions until a package registers them.
    for (std::size_t i = node_count_; i < names.size() && i < NODE_NUMBERS; ++i) {
        node_names_[i] = std::move(names[i]);
        node_ids_.emplace(node_names_[i], static_cast<NodeId>(i));
        refresh(static_cast<NodeId>(i));
        node_count_ = i + 1;
    }
    ++revision_;
}

}  // namespace hearthvale

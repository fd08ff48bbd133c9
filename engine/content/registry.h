#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/base/hook.h"
#include "engine/base/log.h"
#include "engine/content/item_def.h"

namespace hearthvale {

class Registry;

// Some node types, by name or as "group:soil" (any rating but 0), worked out once into a table by
// node number. Keep one where a rule asks often; a rule that asks seldom writes the names in place.
class NodeSet {
public:
    NodeSet() = default;
    NodeSet(std::initializer_list<std::string_view> names) : names_(names.begin(), names.end()) {}
    NodeSet(std::vector<std::string> names) : names_(std::move(names)) {}
    // All registered nodes whose definition answers true.
    explicit NodeSet(std::function<bool(const ItemDef&)> fits) : fits_(std::move(fits)) {}

    const std::vector<std::string>& names() const { return names_; }
    bool empty() const { return names_.empty() && !fits_; }
    // 1 for each node number that belongs to the set, as long as there are numbers now.
    const std::vector<char>& table(const Registry& content) const;
    std::string to_shown() const { return shown(names_); }

private:
    std::vector<std::string> names_;
    std::function<bool(const ItemDef&)> fits_;
    mutable std::vector<char> table_;
    mutable std::uint64_t revision_ = 0;
};

// What rules that run for every node read of a node type, by its number.
struct NodeTraits {
    bool registered = false;
    bool walkable = true;
    bool buildable_to = false;
    bool floodable = false;
    bool light_passes = false;
    bool sunlight_propagates = false;
    std::uint8_t light_source = 0;
    LiquidType liquid = LiquidType::none;
    bool falling = false;
    bool attached = false;
    bool full_body = true;   // collides as the whole cube, or not at all
    bool oversized = false;  // its boxes reach out of its cell

    bool same_light(const NodeTraits& o) const {
        return light_passes == o.light_passes && sunlight_propagates == o.sunlight_propagates &&
               light_source == o.light_source;
    }
};

// All types of nodes, tools and craft items, and the numbers of node names. Packages register
// while they load; then it is closed, and other cores may read it.
class Registry {
public:
    explicit Registry(Log& log);

    // Whether a node, tool or craft item can have that name.
    static bool is_name(const std::string& name);

    // A name registered again is replaced whole. Throws LoadError for a name that is none.
    void register_node(const std::string& name, ItemDef def);
    void register_tool(const std::string& name, ItemDef def);
    void register_craftitem(const std::string& name, ItemDef def);
    // Stored nodes, stacks and look-ups of the old name mean the other one, which may itself be an
    // alias, come later, or never.
    void register_alias(const std::string& old_name, const std::string& name);
    // Changes a registered type; throws LoadError when there is none of that name. Once the game runs, nodes stay as
    // they are.
    void override_item(const std::string& name, const std::function<void(ItemDef&)>& change);
    Callbacks<void()> on_packages_loaded;

    // The fields that packages add to definitions, each in the place of its number. ItemField calls
    // this; the same name means the same field, and throws LoadError for another type.
    struct AddedField {
        std::string name;
        std::type_index type;
        std::string (*text)(const void* value);  // as a definition is shown; null: of one that doesn't have it
    };
    int add_field(const AddedField& field);
    const std::vector<AddedField>& added_fields() const { return added_fields_; }

    // Runs "all packages loaded" and works out the look-ups. Definitions stay as they are after it.
    void close();

    // Aliases count in every look-up by name, except in `is_node`.
    const std::string& resolve(const std::string& name) const;
    const ItemDef* find(const std::string& name) const;
    // The definition of a name that nobody registered is an empty one with that name.
    const ItemDef& item(const std::string& name) const;
    bool is_node(const std::string& name) const;
    int group(const std::string& name, std::string_view group) const { return item(name).group(group); }
    int stack_max(const std::string& name) const { return item(name).stack_max; }
    // In order of registration, aliases left out.
    const std::vector<std::string>& names() const { return order_; }
    const std::map<std::string, std::string>& aliases() const { return aliases_; }

    // The number of a node name. One that has none yet gets it, registered or not, since worlds may
    // hold any name.
    NodeId id(const std::string& name);
    // The same for readers: IGNORE for a name without a number.
    NodeId known_id(const std::string& name) const;
    const std::string& name(NodeId id) const { return node_names_[id]; }
    const ItemDef& node(NodeId id) const { return *node_defs_[id]; }
    const NodeTraits& traits(NodeId id) const { return traits_[id]; }
    std::size_t node_count() const { return node_count_; }

    // The numbers that the world already knows, before any package loads. Index: the number.
    void restore_ids(std::vector<std::string> names);

    // Grows whenever a look-up made from definitions is out of date. One by number also grows with `node_count`.
    std::uint64_t revision() const { return revision_; }

private:
    void add(const std::string& name, ItemDef def, ItemKind type);
    void refresh(NodeId id);

    Log& log_;
    bool closed_ = false;
    std::uint64_t revision_ = 1;
    std::unordered_map<std::string, std::unique_ptr<ItemDef>> items_;
    std::vector<std::string> order_;
    std::map<std::string, std::string> aliases_;
    std::vector<AddedField> added_fields_;
    mutable std::unordered_map<std::string, std::unique_ptr<ItemDef>> unknown_;

    std::unordered_map<std::string, NodeId> node_ids_;
    // As long as there are numbers, so that they never move under a reader on another core.
    std::size_t node_count_ = 0;
    std::vector<std::string> node_names_;
    std::vector<const ItemDef*> node_defs_;
    std::vector<NodeTraits> traits_;
};

}  // namespace hearthvale

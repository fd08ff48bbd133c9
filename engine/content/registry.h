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

// A set of node types, given by name or by group: "group:soil" stands for all nodes whose rating in the group "soil"
// isn't 0. A set keeps its table by node number for the next time, so code that asks often should keep the set.
class NodeSet {
public:
    NodeSet() = default;
    NodeSet(std::initializer_list<std::string_view> names) : names_(names.begin(), names.end()) {}
    NodeSet(std::vector<std::string> names) : names_(std::move(names)) {}
    // All node types for whose definition `fits` returns true.
    explicit NodeSet(std::function<bool(const ItemDef&)> fits) : fits_(std::move(fits)) {}

    const std::vector<std::string>& names() const { return names_; }
    bool empty() const { return names_.empty() && !fits_; }
    // Returns a table by node number, with a 1 for each type in the set. It covers all numbers that exist at the time.
    const std::vector<char>& table(const Registry& content) const;
    std::string to_shown() const { return shown(names_); }

private:
    std::vector<std::string> names_;
    std::function<bool(const ItemDef&)> fits_;
    mutable std::vector<char> table_;
    mutable std::uint64_t revision_ = 0;
};

// The properties of a node type that are read for large numbers of nodes.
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
    bool full_body = true;   // if it is walkable, it collides as a full cube
    bool oversized = false;  // a collision or selection box reaches out of its unit cube

    bool same_light(const NodeTraits& o) const {
        return light_passes == o.light_passes && sunlight_propagates == o.sunlight_propagates &&
               light_source == o.light_source;
    }
};

// All types of nodes, tools and craft items, and the numbers of node names. Packages register their types while they
// load. Then the registry is closed, and other threads may look up node types by number.
class Registry {
public:
    explicit Registry(Log& log);

    // Whether a node, tool or craft item can have this name.
    static bool is_name(const std::string& name);

    // Registering a name again replaces its whole definition. An invalid name or a closed registry throws LoadError.
    void register_node(const std::string& name, ItemDef def);
    void register_tool(const std::string& name, ItemDef def);
    void register_craftitem(const std::string& name, ItemDef def);
    // Makes `old_name` stand for `name` in stored nodes, in stacks and in look-ups. `name` may be an alias itself, and
    // it may be registered later or never. When `old_name` is registered itself, there is only a warning. A closed
    // registry still takes aliases, but node numbers that exist by then keep their definitions.
    void register_alias(const std::string& old_name, const std::string& name);
    // Changes a registered definition. Throws LoadError when there is none of that name, and for a node once the
    // registry is closed.
    void override_item(const std::string& name, const std::function<void(ItemDef&)>& change);
    Callbacks<void()> on_packages_loaded;

    // A field that packages add to definitions. ItemField calls `add_field`, which returns the field's number: its
    // index in `added_fields`. Adding the same name again gives the same field, and throws LoadError if the type is
    // another one.
    struct AddedField {
        std::string name;
        std::type_index type;
        // Returns the text with which the field is shown. `value` is null when the definition has none.
        std::string (*text)(const void* value);
    };
    int add_field(const AddedField& field);
    const std::vector<AddedField>& added_fields() const { return added_fields_; }

    // To be called when all packages have registered. Runs `on_packages_loaded` and builds the look-ups. From then on,
    // no type can be registered, and node definitions stay as they are.
    void close();

    // These look-ups by name follow aliases, except `is_node`.
    const std::string& resolve(const std::string& name) const;
    const ItemDef* find(const std::string& name) const;
    // For a name that nobody has registered, returns a default definition with that name.
    const ItemDef& item(const std::string& name) const;
    bool is_node(const std::string& name) const;
    int group(const std::string& name, std::string_view group) const { return item(name).group(group); }
    int stack_max(const std::string& name) const { return item(name).stack_max; }
    // Returns all registered names in order of registration, without aliases.
    const std::vector<std::string>& names() const { return order_; }
    const std::map<std::string, std::string>& aliases() const { return aliases_; }

    // Returns the number of a node name. A name that has none gets one, even if nobody has registered it, since worlds
    // may hold any name.
    NodeId id(const std::string& name);
    // Returns the number of a node name, or IGNORE when it has none. This look-up doesn't follow aliases.
    NodeId known_id(const std::string& name) const;
    const std::string& name(NodeId id) const { return node_names_[id]; }
    const ItemDef& node(NodeId id) const { return *node_defs_[id]; }
    const NodeTraits& traits(NodeId id) const { return traits_[id]; }
    std::size_t node_count() const { return node_count_; }

    // Restores the node numbers of a stored world, before any package registers. The index of a name is its number.
    void restore_ids(std::vector<std::string> names);

    // Grows whenever tables that were built from definitions are out of date. A table by node number also has to be
    // extended when `node_count` grows.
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
    // The vectors have their full size from the start, so that they never move while another thread reads them.
    std::size_t node_count_ = 0;
    std::vector<std::string> node_names_;
    std::vector<const ItemDef*> node_defs_;
    std::vector<NodeTraits> traits_;
};

}  // namespace hearthvale

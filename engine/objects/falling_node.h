#pragma once

#include <map>
#include <string>

#include "engine/content/inventory.h"
#include "engine/objects/record_entity.h"
#include "engine/world/node_meta.h"

namespace hearthvale {

struct FallingNodeRecord {
    std::string name;
    int param2 = 0;
    std::map<std::string, std::string> texts;
    std::map<std::string, Inventory::List> lists;

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("param2", r.param2);
        field("texts", r.texts);
        field("lists", r.lists);
    }
};

// A node that is falling. Where it comes to rest, it becomes a node again, with its metadata. If a node that it can't
// replace stands there, it becomes items instead.
class FallingNode : public RecordEntity<FallingNodeRecord> {
public:
    static constexpr const char* TYPE = "__builtin:falling_node";
    static EntityDef def();
    // Returns the text with which `Objects::add` makes such an entity.
    static std::string data(const std::string& name, Node node, const NodeMeta& meta);

    explicit FallingNode(Objects& objects);

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Contacts& contacts) override;

private:
    void give_back(NodeMeta& meta) const;  // writes the metadata that the node had into `meta`
};

}  // namespace hearthvale

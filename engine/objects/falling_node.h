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

// A node on its way down. It becomes a node again where it comes to rest, with its metadata, or an
// item where something stands that it can't replace.
class FallingNode : public RecordEntity<FallingNodeRecord> {
public:
    static constexpr const char* TYPE = "__builtin:falling_node";
    static EntityDef def();
    // The text with which one is made.
    static std::string data(const std::string& name, Node node, const NodeMeta& meta);

    explicit FallingNode(Objects& objects);

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Moved& moved) override;

private:
    void give_back(NodeMeta& meta) const;  // what it carried as a node
};

}  // namespace hearthvale

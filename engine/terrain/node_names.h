#pragma once

#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/content/registry.h"

namespace hearthvale {

// Looks up the nodes that one registered record names, and remembers whether any of them is unknown. Such a record is
// reported and left out.
class NodeNames {
public:
    explicit NodeNames(Registry& content) : content_(content) {}

    // Returns IGNORE when the name is empty or unknown.
    NodeId id(const std::string& name) {
        if (name.empty() || !check(name)) return IGNORE;
        return content_.id(name);
    }
    std::vector<NodeId> ids(const std::vector<std::string>& names) {
        std::vector<NodeId> ids;
        for (const std::string& name : names) ids.push_back(id(name));
        return ids;
    }
    // Returns a table by node number, with 1 for each node that belongs to the names or groups.
    std::vector<char> table(const std::vector<std::string>& names) {
        for (const std::string& name : names)
            if (!name.starts_with("group:")) id(name);
        return NodeSet(names).table(content_);
    }

    // Whether all names were known. If not, logs an error that says that `record` is left out.
    bool known(const std::string& record, Log& log) const {
        if (unknown_.empty()) return true;
        log.error("The " + record + " is left out, since it names the unknown node " + quote(unknown_));
        return false;
    }

private:
    bool check(const std::string& name) {
        const bool known = content_.is_node(content_.resolve(name));
        if (!known && unknown_.empty()) unknown_ = name;
        return known;
    }

    Registry& content_;
    std::string unknown_;
};

}  // namespace hearthvale

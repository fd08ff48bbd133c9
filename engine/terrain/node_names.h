#pragma once

#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/content/registry.h"

namespace hearthvale {

// Looks up the nodes that one registered record names. If it names an unknown one, the record is to be
// reported and left out.
class NodeNames {
public:
    explicit NodeNames(Registry& content) : content_(content) {}

    // IGNORE for no name.
    NodeId id(const std::string& name) {
        if (name.empty() || !check(name)) return IGNORE;
        return content_.id(name);
    }
    std::vector<NodeId> ids(const std::vector<std::string>& names) {
        std::vector<NodeId> ids;
        for (const std::string& name : names) ids.push_back(id(name));
        return ids;
    }
    // 1 for each node number that belongs to the names or groups.
    std::vector<char> table(const std::vector<std::string>& names) {
        for (const std::string& name : names)
            if (!name.starts_with("group:")) id(name);
        return NodeSet(names).table(content_);
    }

    // Whether all names were known; `record` says whose they are.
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

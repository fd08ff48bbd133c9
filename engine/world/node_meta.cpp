#include "engine/world/node_meta.h"

#include "engine/base/text.h"

namespace hearthvale {

const std::string& NodeMeta::text(const std::string& key) const {
    static const std::string none;
    const auto it = texts_.find(key);
    return it == texts_.end() ? none : it->second;
}

int NodeMeta::integer(const std::string& key) const { return static_cast<int>(number(key)); }

double NodeMeta::number(const std::string& key) const { return parse_number(text(key)).value_or(0); }

void NodeMeta::set(const std::string& key, std::string text) {
    if (text.empty())
        texts_.erase(key);
    else
        texts_[key] = std::move(text);
    changed_ = true;
}

void NodeMeta::set(const std::string& key, double number) { set(key, number_text(number)); }

}  // namespace hearthvale

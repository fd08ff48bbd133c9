/*
 * Reads and changes a node's texts. Numbers are kept as texts too, and parsed on each read.
 */
#include "engine/world/node_meta.h"

#include "engine/base/describe.h"

namespace hearthvale {

const Texts& NodeMeta::texts() const {
    static const Texts none;
    return texts_ ? *texts_ : none;
}

int NodeMeta::integer(const std::string& key) const {
    const double n = number(key);
    return fits<int>(n) ? static_cast<int>(n) : 0;
}

double NodeMeta::number(const std::string& key) const { return parse_number(text(key)).value_or(0); }

// The count is 0 before the first text and above 1 while copies share the texts. Either way this
// object first gets its own, so the other copies don't change.
void NodeMeta::set(const std::string& key, std::string text) {
    if (texts_.use_count() != 1) texts_ = std::make_shared<Texts>(texts());
    texts_->set(key, std::move(text));
    changed_ = true;
}

void NodeMeta::set(const std::string& key, double number) { set(key, number_text(number)); }

}  // namespace hearthvale

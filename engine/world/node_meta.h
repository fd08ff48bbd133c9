#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/content/inventory.h"

namespace hearthvale {

// The metadata of a node: texts by key, and an inventory. The text "infotext" is meant for players who point at the
// node. "formspec" is a form that opens on a right click, unless the player sneaks or the node's type has an
// `on_rightclick`.
class NodeMeta {
public:
    explicit NodeMeta(const Registry& content) : inventory_(content) {}

    const Texts& texts() const;
    const std::string& text(const std::string& key) const { return texts().text(key); }
    // These return 0 when the text is missing or isn't a number that fits.
    int integer(const std::string& key) const;
    double number(const std::string& key) const;

    void set(const std::string& key, std::string text);  // "" removes the key
    void set(const std::string& key, const char* text) { set(key, std::string(text)); }
    void set(const std::string& key, double number);

    Inventory& inventory() { return inventory_; }
    const Inventory& inventory() const { return inventory_; }

    bool empty() const { return texts().empty() && inventory_.lists().empty(); }
    // Whether anything has changed since `set_changed(false)`, which is called when the node's block has been stored or
    // loaded.
    bool changed() const { return changed_ || inventory_.changed(); }
    void set_changed(bool changed) {
        changed_ = changed;
        inventory_.set_changed(changed);
    }

private:
    // Null as long as there has been no text. Copies share their texts until one of them changes, since the scaffolding
    // of a large building has a million nodes with few different texts.
    std::shared_ptr<Texts> texts_;
    Inventory inventory_;
    bool changed_ = false;
};

}  // namespace hearthvale

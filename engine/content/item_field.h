#pragma once

#include <typeinfo>

#include "engine/base/describe.h"
#include "engine/content/registry.h"

namespace hearthvale {

// A field that a package adds to item definitions. The package has the ItemField as a member. The values lie in the
// definitions: they are copied, replaced and shown with them.
//
//     ItemField<std::string> next_plant{engine.content, "next_plant"};
//
//     next_plant.set(def, "farming:wheat_2");                // before the definition is registered
//     next_plant.set("default:grass_1", "default:grass_2");  // for a registered definition
//     if (!next_plant[node.id].empty()) ...                  // a default-constructed T when it isn't set
//
// Packages that don't know each other can share a field by giving it the same name and type.
template <class T>
class ItemField {
public:
    ItemField(Registry& content, const std::string& name)
        : content_(content), number_(content.add_field({name, typeid(T), text})) {}

    const T& operator[](const ItemDef& def) const {
        for (const auto& [number, value] : def.added)
            if (number == number_) return *static_cast<const T*>(value.get());
        return fresh();
    }
    const T& operator[](NodeId id) const { return (*this)[content_.node(id)]; }

    void set(ItemDef& def, T value) const {
        std::erase_if(def.added, [&](const auto& entry) { return entry.first == number_; });
        def.added.emplace_back(number_, std::make_shared<const T>(std::move(value)));
    }
    void set(const std::string& item, const T& value) const {
        content_.override_item(item, [&](ItemDef& def) { set(def, value); });
    }

private:
    static const T& fresh() {
        static const T value{};
        return value;
    }
    static std::string text(const void* value) { return value_text(value ? *static_cast<const T*>(value) : fresh()); }

    Registry& content_;
    int number_;
};

}  // namespace hearthvale

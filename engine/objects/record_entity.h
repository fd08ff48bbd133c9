#pragma once

#include "engine/base/serialized.h"
#include "engine/objects/entity.h"

namespace hearthvale {

// An entity whose state is one described record. The record's list of fields serves to store, load and show it.
template <Described Record>
class RecordEntity : public Entity {
public:
    using Entity::Entity;

    Record record;

    void on_activate(const std::string& data, double /*seconds_away*/) override {
        if (const auto stored = Value::parse(data)) from_value(*stored, record);
    }
    std::string static_data() const override { return serialized(record); }
    std::map<std::string, std::string> own() const override { return shown_fields(record); }
};

}  // namespace hearthvale

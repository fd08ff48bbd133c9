#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/serialized.h"

namespace hearthvale {

// A record of any type that a package keeps with a creature.
class KeptRecord {
public:
    // The function that makes an empty record. Each record type has its own one, which identifies the type.
    using Type = std::unique_ptr<KeptRecord> (*)();

    explicit KeptRecord(Type type_) : type(type_) {}
    virtual ~KeptRecord() = default;

    const Type type;

    // `table` has all stored fields of the creature, not only those of this record.
    virtual void load(const Value& table) = 0;
    virtual void store(Value& table) const = 0;

    // Returns the record as a text such as "return {egg_timer = 3}". The text is kept until `forget_text` is called.
    const std::string& text() const {
        if (!text_) text_ = write();
        return *text_;
    }
    void forget_text() { text_.reset(); }  // has to be called before each change of the record

private:
    virtual std::string write() const = 0;

    mutable std::optional<std::string> text_;
};

template <Described T>
class KeptRecordOf : public KeptRecord {
public:
    KeptRecordOf() : KeptRecord(make) {}
    static std::unique_ptr<KeptRecord> make() { return std::make_unique<KeptRecordOf>(); }

    T record;

    void load(const Value& table) override { from_value(table, record); }
    void store(Value& table) const override {
        StoredRecords shared;
        T::fields(record, [&](const char* name, const auto& field) { table.set(name, to_value(field, shared)); });
    }

private:
    std::string write() const override { return serialized(record); }
};

template <Described T>
std::vector<std::string> field_names() {
    std::vector<std::string> names;
    T record;
    T::fields(record, [&](const char* name, const auto&) { names.emplace_back(name); });
    return names;
}

}  // namespace hearthvale

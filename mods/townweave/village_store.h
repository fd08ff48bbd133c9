#pragma once

#include <functional>
#include <future>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/table_file.h"
#include "mods/townweave/village.h"

namespace hearthvale {

// All villages and lone houses that were found, by their ids, in a file of the world's folder. Of thousands, players
// visit a few: what is built in one is read when somebody asks for it, and the rest while the game starts. A damaged
// one is reported and counts as not found; its text is kept in a file beside.
class VillageStore {
public:
    explicit VillageStore(Files& files);

    // Villages stay where they are.
    const Village* find(const std::string& id) const;
    // The same to change it in this step.
    Village* change(const std::string& id);
    // Gives it the next number, or that of a damaged one in whose place it comes.
    Village& add(Village village);

    int anz_villages() const { return static_cast<int>(known().records.size()); }
    bool any_whole() const { return known().any_whole; }  // more than a lone house
    std::vector<const VillageSummary*> by_number() const;
    // Those that may reach a place, by number.
    std::vector<const Village*> around(Pos pos) const;

    // Hears of each village that was read, by its id.
    std::function<void(const std::string&)> on_read;

    // Hands over what has changed; before each save of the world.
    void save_data();

private:
    struct Record {
        Village village;
        enum { SUMMARY, WHOLE, DAMAGED } state = SUMMARY;  // so much of it is here
        TableFile::Place stored = {};
        bool changed = false;
    };
    struct Known {
        std::map<std::string, Record> records;
        std::unordered_map<std::int64_t, std::vector<Record*>> by_square;  // of the land
        bool any_whole = false;
        int last_nr = 0;

        // Puts it into the squares that it may reach.
        void enter(Record& record);
    };
    static std::optional<Known> read(TableFile& file);  // nothing when it is damaged
    Known& known() const;
    // Null for a damaged one.
    Village* whole(Record& record) const;
    void report_damage(const std::string& id, const Record& record) const;

    Files& files_;
    mutable TableFile file_;
    mutable std::future<std::optional<Known>> reading_;
    mutable Known known_;
    std::vector<Record*> changed_;
};

}  // namespace hearthvale

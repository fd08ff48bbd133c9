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

// Keeps all villages and lone houses that were found, by their ids, in a file of the world. Their summaries are read on
// another thread while the game starts. The plan of a village is read when it is first needed, since players visit only
// a few villages out of thousands. A damaged village is reported and counts as not found; its text is kept in another
// file.
class VillageStore {
public:
    explicit VillageStore(Files& files);

    // Returns nullptr when there is no such village. Pointers to villages stay valid.
    const Village* find(const std::string& id) const;
    // Returns what is known of a village in short, also when it is damaged. Returns nullptr when it was never found.
    const VillageSummary* summary(const std::string& id) const;
    // Like `find`, for changing the village. The next `save_data` saves the change; for changes after that, this has to
    // be called again.
    Village* change(const std::string& id);
    // Adds a village and gives it the next number. In place of a damaged village, it gets the number of that one.
    Village& add(Village village);

    // Returns the number of all villages, with lone houses and damaged ones.
    int anz_villages() const { return static_cast<int>(known().records.size()); }
    bool any_besides_houses() const { return known().any_besides_houses; }  // villages besides lone houses
    std::vector<const VillageSummary*> by_number() const;
    // Returns the villages that may reach a place, in the order of their numbers.
    std::vector<const Village*> around(Pos pos) const;

    // Called with the id of each village that was read in full.
    std::function<void(const std::string&)> on_read;

    // Hands over all changed villages to be written. Has to be called before each save of the world.
    void save_data();

private:
    struct Record {
        Village village;
        enum { SUMMARY, WHOLE, DAMAGED } state = SUMMARY;  // how much of the village was read
        TableFile::Place stored = {};
        bool changed = false;
    };
    struct Known {
        std::map<std::string, Record> records;
        std::unordered_map<std::int64_t, std::vector<Record*>> by_square;  // squares of land are 128 nodes wide
        bool any_besides_houses = false;
        int last_nr = 0;

        // Adds a village to the squares that it may reach.
        void add_to_squares(Record& record);
    };
    static std::optional<Known> read(TableFile& file);  // nullopt when the file is damaged
    Known& known() const;
    // Returns the village, which is read in full if necessary, or nullptr when it is damaged.
    Village* whole(Record& record) const;
    void report_damage(const std::string& id, const Record& record) const;

    Files& files_;
    mutable TableFile file_;
    mutable std::future<std::optional<Known>> reading_;
    mutable Known known_;
    std::vector<Record*> changed_;
};

}  // namespace hearthvale

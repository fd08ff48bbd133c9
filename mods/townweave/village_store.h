#pragma once

#include <deque>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "mods/buildplan/save_restore.h"
#include "mods/townweave/village.h"

namespace hearthvale {

// All villages and lone houses that were found, by their ids, in a file of the world's folder.
class VillageStore {
public:
    VillageStore(SaveRestore& save_restore, Files& files);

    const Village* find(const std::string& id) const;
    // The same to change it in this step. Villages stay where they are.
    Village* change(const std::string& id);
    // Gives it the next number.
    Village& add(Village village);

    int anz_villages() const { return static_cast<int>(records_.size()); }
    bool any_whole() const { return any_whole_; }  // more than a lone house
    std::vector<const Village*> by_number() const;
    // Those that may reach a place, by number.
    const std::vector<const Village*>& around(Pos pos) const;

    // Writes the file anew when something has changed; before each save of the world.
    void save_data();
    // Makes the text of some that have changed, so that little is left for then; at the end of each step.
    void prepare_some();

private:
    struct Record {
        Village village;
        std::string text;  // as it stands in the file; none: to be made anew
    };
    static void make_text(Record& record);
    void enter(const Village& village);

    Files& files_;
    std::map<std::string, Record> records_;
    std::unordered_map<std::int64_t, std::vector<const Village*>> by_square_;  // of the land
    Value unread_;  // what isn't a village is written back as it was
    bool any_whole_ = false;
    bool changed_ = false;
    std::deque<Record*> without_text_;  // some may have got theirs meanwhile
};

}  // namespace hearthvale

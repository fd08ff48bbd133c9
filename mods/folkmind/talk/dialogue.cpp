/*
 * Keeps the lines that villagers can say and deals them out by tags. Registering gives a line its
 * tags and number, and villagers hold only numbers, which `find` turns back into lines. Both the
 * everyday lines and the hints about gifts come from one search over the tags, loose for the
 * former and strict for the latter.
 */
#include "mods/folkmind/talk/dialogue.h"

#include "engine/base/random.h"
#include "engine/engine.h"

namespace hearthvale {
namespace {

constexpr int MIN_DIALOGUES = 2;

}  // namespace

Response::Response(std::string text_, Dialogue dialogue)
    : text(std::move(text_)), action(std::make_shared<const Dialogue>(std::move(dialogue))) {}

Dialogues::Dialogues(Engine& engine) : random_(engine.random), numbers_(engine) {}

int Dialogues::register_dialogue(Dialogue dialogue) {
    if (!dialogue.tags) dialogue.tags = {"unisex", "phase1"};
    // The number has to be set before the line is moved into the list. Tags are filled in by then
    // too, and the search relies on every stored line having them.
    dialogue.number = numbers_.number(dialogue);
    dialogues_.push_back(std::move(dialogue));
    return dialogues_.back().number;
}

const Dialogue* Dialogues::find(int number) const {
    // The result points into the vector, so registering another line may leave it dangling.
    const auto line = std::find_if(dialogues_.begin(), dialogues_.end(),
                                   [&](const Dialogue& dialogue) { return dialogue.number == number; });
    return line == dialogues_.end() ? nullptr : &*line;
}

std::vector<int> Dialogues::search_dialogue_by_tags(const Info::Tags& tags, bool find_all) const {
    std::vector<int> found;
    for (const Dialogue& dialogue : dialogues_) {
        const auto matches = std::count_if(tags.begin(), tags.end(), [&](const std::string& tag) {
            return std::find(dialogue.tags->begin(), dialogue.tags->end(), tag) != dialogue.tags->end();
        });
        // A search for "unisex", "female" and "phase1" finds a line tagged "unisex" and "phase1"
        // by the second test: 2 matches, and the line has 2 tags. With `find_all` it would need
        // all 3.
        if (std::cmp_equal(matches, tags.size()) || (!find_all && std::cmp_equal(matches, dialogue.tags->size())))
            found.push_back(dialogue.number);
    }
    return found;
}

std::vector<int> Dialogues::get_dialogues_for_gift_item(const std::string& item_name, const char* dialogue_type,
                                                        const char* item_type, Gender gender,
                                                        const std::string& phase) const {
    if (item_name.empty()) return {};
    Info::Tags tags{item_name, dialogue_type, item_type, std::string(enum_name(gender))};
    if (!phase.empty()) tags.push_back(phase);
    return search_dialogue_by_tags(tags, true);
}

void Dialogues::select_random_dialogues_for_npc(Villager& self, const std::string& phase) const {
    Info::Tags tags{"unisex", std::string(enum_name(self.gender)), phase};
    if (!self.occupation_name.empty()) tags.push_back(self.occupation_name);
    if (const std::vector<int> fitting = search_dialogue_by_tags(tags); !fitting.empty()) {
        self.dialogues.normal.clear();
        // Each draw is independent, so the same line may come up twice.
        for (int left = random_.between(MIN_DIALOGUES, MAX_DIALOGUES); left > 0; --left)
            self.dialogues.normal.push_back(random_.pick(fitting));
    }

    const auto& [fav1, fav2] = self.gift_data.favorite_items;
    const auto& [dis1, dis2] = self.gift_data.disliked_items;
    self.dialogues.hints.clear();
    int slot = 0;
    for (const std::string& item : {fav1, fav2, dis1, dis2}) {
        // Slots 1 and 2 are the liked items, 3 and 4 the disliked ones. An item without a hint
        // leaves its slot out, and the others keep their numbers.
        const bool liked = ++slot <= 2;
        const std::vector<int> hints = get_dialogues_for_gift_item(
            item, gift_tag::HINT, liked ? gift_tag::LIKED : gift_tag::UNLIKED, self.gender, liked ? phase : "");
        if (!hints.empty()) self.dialogues.hints[slot] = hints.front();
    }
}

}  // namespace hearthvale

/*
 * Names and textures lie in two pools of the same shape, and one search serves both. It counts how
 * many of the wanted tags an entry has and derives all three criteria from that number. Results
 * come sorted by name, as the map keeps them.
 */
#include "mods/folkmind/people/info.h"

#include <algorithm>
#include <utility>

namespace hearthvale {

void Info::register_name(const std::string& name, Tags tags) { names_.try_emplace(name, std::move(tags)); }

void Info::register_texture(const std::string& file, const Tags& tags) {
    Tags& known = textures_[file];
    for (const std::string& tag : tags)
        if (std::find(known.begin(), known.end(), tag) == known.end()) known.push_back(tag);
}

std::vector<std::string> Info::search(const Pool& pool, const Tags& tags, SearchCriteria criteria) {
    std::vector<std::string> found;
    for (const auto& [name, known] : pool) {
        const auto matches = std::count_if(tags.begin(), tags.end(), [&](const std::string& tag) {
            return std::find(known.begin(), known.end(), tag) != known.end();
        });
        // So an empty list of tags finds nothing, whatever the criteria.
        if (matches == 0) continue;
        const bool all = std::cmp_equal(matches, tags.size());
        // Compares numbers, so no tag may occur twice. Wanted male and adult, an entry with male,
        // adult and farmer matches all but not exactly.
        const bool exact = all && std::cmp_equal(matches, known.size());
        if (criteria == SearchCriteria::any_match || (criteria == SearchCriteria::all_match ? all : exact))
            found.push_back(name);
    }
    return found;
}

std::vector<std::string> Info::get_names(const Tags& tags, SearchCriteria criteria) const {
    return search(names_, tags, criteria);
}

std::vector<std::string> Info::get_textures(const Tags& tags, SearchCriteria criteria) const {
    return search(textures_, tags, criteria);
}

}  // namespace hearthvale

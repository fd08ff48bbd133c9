#pragma once

#include <map>
#include <string>
#include <vector>

namespace hearthvale {

// The names and textures that villagers may have. Each has tags, such as "female", "adult" or the name of an
// occupation, by which it is found.
class Info {
public:
    using Tags = std::vector<std::string>;

    // Does nothing when the name is already registered.
    void register_name(const std::string& name, Tags tags);
    // Adds the missing tags when the texture is already registered.
    void register_texture(const std::string& file, const Tags& tags);

    enum class SearchCriteria { any_match, all_match, exact_match };  // exact_match: all these tags and no others
    std::vector<std::string> get_names(const Tags& tags, SearchCriteria criteria = SearchCriteria::all_match) const;
    std::vector<std::string> get_textures(const Tags& tags, SearchCriteria criteria = SearchCriteria::all_match) const;
    bool has_textures() const { return !textures_.empty(); }

private:
    using Pool = std::map<std::string, Tags>;
    static std::vector<std::string> search(const Pool& pool, const Tags& tags, SearchCriteria criteria);

    Pool names_, textures_;
};

}  // namespace hearthvale

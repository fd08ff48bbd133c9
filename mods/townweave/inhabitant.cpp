/*
 * Puts an inhabitant into words. The full name begins with the short name and ends with the
 * person's work, a stay as a guest, or the role in the family. Nothing is stored: the text is
 * built anew from the people passed in.
 */
#include "mods/townweave/inhabitant.h"

namespace hearthvale {

std::string get_family_function_str(const Inhabitant& person) {
    const bool man = person.gender == Inhabitant::Gender::m;
    switch (person.generation) {
        case Inhabitant::CHILD: return man ? "son" : "daughter";
        case Inhabitant::ADULT: return man ? "worker" : "wife";
        case Inhabitant::SENIOR: return man ? "father" : "mother";
        default: return "unkown";
    }
}

std::string mob_get_short_name(const Inhabitant* person) {
    if (person == nullptr || person->first_name.empty()) return "- unkown -";
    return person->first_name + (person->middle_name.empty() ? "" : " " + person->middle_name + ".");
}

std::string mob_get_full_name(const Inhabitant* person, const Inhabitant* worker) {
    const std::string name = mob_get_short_name(person);
    if (person == nullptr || person->first_name.empty()) return name;
    const std::string title = person->title.value_or("");
    const std::string described = name + ", age " + std::to_string(person->age);
    if (worker == nullptr || worker->title.value_or("").empty())
        return described + " (" + get_family_function_str(*person) + ")";

    // For the baker John this is "baker John's ". `worker` has a title here, since the case
    // without one has returned above.
    const std::string family = *worker->title + " " + worker->first_name + "'s ";
    if (title == "guest") return described + ", a guest staying at " + family + "house";
    if (title == "servant" || title == "housemaid" || title == "guard" || title == "soldier")
        return described + ", a " + title;
    // A grown man is described by his own work: "the baker" when `uniq` is unset, "a lumberjack"
    // when it is 99.
    if (person->generation == Inhabitant::ADULT && person->gender == Inhabitant::Gender::m && !title.empty())
        return described + (person->uniq.value_or(0) > 1 ? ", a " : ", the ") + title;
    // With two bakers in the village Ida is "baker John's daughter"; with one, "the baker's
    // daughter" is clear enough.
    if (worker->uniq.value_or(0) > 1) return described + ", " + family + get_family_function_str(*person);
    return described + ", the " + *worker->title + "'s " + get_family_function_str(*person);
}

}  // namespace hearthvale

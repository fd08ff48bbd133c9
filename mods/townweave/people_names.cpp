/*
 * Holds the two lists of first names that villagers can get, one for men and one for women. Each
 * list is built at the first call of its function and then shared by all later calls. Callers
 * receive a constant reference to it, so they can keep it for the rest of the program but can't
 * alter it.
 */
#include "mods/townweave/people_names.h"

namespace hearthvale {

// Names that are listed twice are drawn twice as often.

const std::vector<std::string>& names_male() {
    // There are 69 entries but 68 different names, as John is listed twice. Code that wants
    // different names within a home therefore has to compare the names themselves, not their
    // places in the list.
    static const std::vector<std::string> names{
        "Aaron",    "Adam",      "Albert",   "Alfred",  "Andrew",  "Anthony",     "Arthur",  "Barnaby",  "Benedict",
        "Benjamin", "Bernard",   "Bertram",  "Brian",   "Charles", "Christopher", "Clement", "Colin",    "Conrad",
        "Cuthbert", "Daniel",    "David",    "Dominic", "Edgar",   "Edmund",      "Edward",  "Ernest",   "Felix",
        "Francis",  "Frederick", "Geoffrey", "George",  "Gilbert", "Gregory",     "Harold",  "Henry",    "Herbert",
        "Hubert",   "Hugh",      "Jacob",    "James",   "Jasper",  "John",        "John",    "Jonathan", "Joseph",
        "Leonard",  "Lewis",     "Martin",   "Matthew", "Michael", "Nicholas",    "Oliver",  "Oswald",   "Patrick",
        "Paul",     "Peter",     "Philip",   "Ralph",   "Richard", "Robert",      "Roger",   "Roland",   "Samuel",
        "Simon",    "Stephen",   "Theodore", "Thomas",  "Walter",  "William"};
    return names;
}

const std::vector<std::string>& names_female() {
    // There are 76 entries and 74 different names, as Elizabeth and Mary are each listed twice.
    // Removing a double entry would change how often that name turns up.
    static const std::vector<std::string> names{
        "Abigail", "Adelaide",  "Agatha",    "Agnes",   "Alice",     "Amelia",    "Anne",      "Barbara",   "Beatrice",
        "Bridget", "Caroline",  "Catherine", "Cecily",  "Charlotte", "Christine", "Clara",     "Constance", "Cordelia",
        "Daisy",   "Deborah",   "Diana",     "Dorothy", "Edith",     "Eleanor",   "Elizabeth", "Elizabeth", "Ellen",
        "Emily",   "Emma",      "Esther",    "Evelyn",  "Flora",     "Florence",  "Frances",   "Georgina",  "Gertrude",
        "Grace",   "Gwendolyn", "Hannah",    "Harriet", "Hazel",     "Helen",     "Henrietta", "Hester",    "Ida",
        "Irene",   "Isabel",    "Ivy",       "Jane",    "Janet",     "Joan",      "Josephine", "Judith",    "Julia",
        "Laura",   "Lilian",    "Louisa",    "Lucy",    "Mabel",     "Margaret",  "Marion",    "Martha",    "Mary",
        "Mary",    "Matilda",   "Mildred",   "Miriam",  "Nancy",     "Olive",     "Phoebe",    "Rachel",    "Rebecca",
        "Rose",    "Sarah",     "Susan",     "Winifred"};
    return names;
}

}  // namespace hearthvale

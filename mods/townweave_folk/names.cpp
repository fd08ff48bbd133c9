/*
 * Registers the names that villagers can bear, each with the gender it fits. A further name needs
 * only an entry in one of the two arrays.
 */
#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

constexpr const char* WOMEN[] = {
    "Adela",   "Agnes", "Alma",   "Amalia", "Anneke", "Ava",    "Beatrix", "Berta", "Brida",    "Carla", "Cecily",
    "Clara",   "Dagny", "Delia",  "Dorit",  "Edda",   "Elin",   "Elsbeth", "Emma",  "Erna",     "Fenja", "Flora",
    "Frida",   "Gerda", "Gisela", "Greta",  "Hanna",  "Hedwig", "Helga",   "Hilda", "Ida",      "Imke",  "Ingrid",
    "Isolde",  "Jorid", "Karin",  "Lene",   "Linnea", "Lotte",  "Magda",   "Mara",  "Mathilde", "Merle", "Nora",
    "Ottilie", "Rosa",  "Runa",   "Sigrid", "Thea",   "Ulla",   "Wilma",
};
constexpr const char* MEN[] = {"Albin", "Bertram", "Edgar", "Falk", "Henning", "Jakob", "Konrad", "Lorenz", "Veit"};

}  // namespace

void TownWeaveFolk::register_names() {
    // The gender is spelled as in the tags of the textures, "female" or "male". Another spelling
    // would no longer match them.
    for (const char* name : WOMEN) folkmind_.info.register_name(name, {"female"});
    for (const char* name : MEN) folkmind_.info.register_name(name, {"male"});
}

}  // namespace hearthvale

/*
 * Makes up a village name by joining random syllables, sometimes with a fixed beginning or ending,
 * and capitalizing the result. Everything is drawn from the caller's Random, so the same state
 * gives the same name. Nothing here checks whether a name is already taken.
 */
#include "mods/townweave/namegen.h"

#include <span>

namespace hearthvale {
namespace {

// Parts that are listed several times are drawn more often.
constexpr const char* PREFIXES[] = {"ac", "ast", "lang", "pen", "shep", "ship"};
// Of the 43 entries, "ton" fills 4, "ham" 3 and "by" 2.
constexpr const char* SUFFIXES[] = {
    "beck", "ey",  "ay",    "bury",  "burgh", "brough", "by",    "by",    "caster",  "cester", "cum",
    "den",  "don", "field", "firth", "ford",  "ham",    "ham",   "ham",   "hope",    "ing",    "kirk",
    "hill", "law", "leigh", "mouth", "ness",  "pool",   "shaw",  "stead", "ster",    "tun",    "ton",
    "ton",  "ton", "ton",   "wold",  "worth", "worthy", "ville", "river", "forrest", "lake"};
// Entries must not be empty, since the capital letter relies on a first character. Single letters
// are allowed, so the shortest name has two letters. The longest has 30, from five syllables of
// six letters such as "spring".
constexpr const char* SYLLABLES[] = {
    "a",    "an",   "ab",   "ac",  "am",  "be",  "ba",  "bi",   "bl",  "bm",     "bn",     "bo",   "br",   "bst",
    "bu",   "ca",   "ce",   "ch",  "ci",  "ck",  "cl",  "cm",   "cn",  "co",     "cv",     "da",   "de",   "df",
    "di",   "dl",   "dm",   "dn",  "do",  "dr",  "ds",  "dt",   "du",  "dv",     "do",     "ren",  "nav",  "ben",
    "ada",  "min",  "org",  "san", "pa",  "re",  "ne",  "en",   "er",  "ich",    "the",    "and",  "tha",  "ent",
    "ing",  "ion",  "tio",  "for", "nde", "has", "nce", "edt",  "tis", "oft",    "sth",    "mem",  "ich",  "ein",
    "und",  "der",  "nde",  "sch", "die", "den", "end", "cht",  "the", "and",    "tha",    "ent",  "ing",  "ion",
    "for",  "de",   "has",  "ce",  "ed",  "is",  "ft",  "sth",  "mem", "ch",     "ei",     "un",   "der",  "ie",
    "den",  "end",  "do",   "ren", "nav", "ben", "ada", "min",  "org", "san",    "pa",     "re",   "ne",   "en",
    "er",   "ich",  "ta",   "bek", "nik", "le",  "lan", "nem",  "bal", "cir",    "da",     "en",   "fan",  "fir",
    "fern", "fa",   "oak",  "nut", "gen", "ga",  "hu",  "hi",   "hal", "in",     "ig",     "ir",   "im",   "ja",
    "je",   "jo",   "kla",  "kon", "ker", "log", "lag", "leg",  "lil", "lon",    "las",    "leve", "lere", "mes",
    "mir",  "mon",  "mm",   "mer", "mig", "na",  "nn",  "nerv", "neu", "oto",    "on",     "opt",  "oll",  "ome",
    "ott",  "pen",  "par",  "pi",  "pa",  "po",  "pel", "pig",  "qu",  "ren",    "rig",    "raf",  "res",  "ring",
    "rib",  "rast", "rost", "ru",  "rum", "rem", "sem", "sim",  "su",  "spring", "cotton", "cot",  "wood", "palm",
    "do",   "na",   "ik",   "ke",  "gen", "bra", "bn",  "lla",  "lle", "st",     "aa",     "kir",  "nn",   "en",
    "fo",   "fn",   "gi",   "ja",  "jn",  "ke",  "kr",  "kon",  "lis", "on",     "ok",     "or",   "op",   "pp",
    "p",    "qu",   "re",   "ra",  "rn",  "ri",  "so",  "sn",   "se",  "ti",     "tu",     "a",    "e",    "i",
    "o",    "u",    "re",   "ro",  "pe",  "pn",  "ci",  "co",   "cl",  "no",     "en",     "wi",   "we",   "er",
    "en",   "ba",   "ki",   "nn",  "va",  "wu",  "x",   "tel",  "or",  "so",     "me",     "mi",   "em",   "en",
    "eg",   "ge",   "kn"};

}  // namespace

// The ending is drawn before the syllables because it reduces their number.
std::string generate_village_name(Random& random) {
    std::string beginning, end;
    int syllables = random.between(2, 5);
    // A beginning counts as one syllable and an ending as two, which keeps names with both from
    // growing long.
    if (random.one_in(8)) {
        beginning = random.pick(std::span(PREFIXES));
        syllables -= 1;
    }
    if (random.one_in(4)) {
        end = random.pick(std::span(SUFFIXES));
        syllables -= 2;
    }
    std::string name = beginning;
    // At least two syllables are drawn, whatever was subtracted. With a beginning and an ending, 2
    // - 1 - 2 = -1 is raised to 2, and 5 - 1 - 2 gives 2 as well. An ending alone leaves at most 5
    // - 2 = 3.
    for (int i = std::max(syllables, 2); i > 0; --i) name += random.pick(std::span(SYLLABLES));
    name += end;
    // toupper is undefined for negative values other than EOF, hence the cast to unsigned char.
    name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return name;
}

}  // namespace hearthvale

// The items that villagers like and dislike, with their hints at them and their answers to such gifts.
#include <span>

#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

// One row of the tables below. All three texts are string literals, so the pointers stay valid for
// the whole run and the tables own nothing. The order of the fields matters twice: the rows are
// filled in by position, and register_gifts() takes them apart by position as item, hint and
// response.
struct Gift {
    const char *item, *hint, *response;
};

// How many gifts at the beginning of WOMEN_LIKE and MEN_LIKE are also liked in later phases. In "phase2", women like
// those of WOMEN_LIKE_LATER instead.
constexpr std::size_t LIKED_LATER = 2;

// clang-format off
constexpr Gift WOMEN_LIKE[] = {
    {"default:apple",
     "The trees are full of fruit, and I can't reach any of it. Something red and juicy, that's what I'd love!",
     "An apple! I will bake it with honey tonight. Thank you!"},
    {"farming:bread",
     "My oven has been cold for days, and I keep dreaming of a fresh, crusty loaf.",
     "Mmm, this bread is still warm. Thank you, I'll share it with my neighbours!"},
    {"farming:seed_cotton",
     "I'd love to spin my own yarn next year. If only I had something to sow for it!",
     "Cotton seeds! By autumn there will be a white row behind my house. Thank you!"},
    {"farming:seed_wheat",
     "My little field lies bare. I wish I had some grain to sow.",
     "Wheat seeds, how thoughtful! The first bag of flour will be yours."},
    {"flowers:rose",
     "It's been such a long time since anybody brought me red roses...",
     "What a beautiful rose! I'll put it right in the middle of my table."},
    {"flowers:geranium",
     "My window box is empty. Something blue would suit it so well.",
     "A geranium, as blue as my shutters! Thank you!"},
    {"default:clay_lump",
     "I broke my last jug this morning. With some wet earth from the river bank I could make a new one.",
     "Clay! My fingers are itching to get started. Thank you!"},
    {"mobs:meat_raw",
     "It's cabbage soup again today. What I wouldn't give for a proper roast!",
     "What a fine cut of meat! Straight into the pan with it. Thank you!"},
    {"mobs:leather",
     "My shoes are more hole than sole. If only I had a good hide to mend them with!",
     "Such soft leather! Now I can walk through puddles again. Thank you!"},
    {"default:sapling",
     "It gets so hot in front of my door. I'd love to watch some shade grow there.",
     "A young tree! I'll water it every evening and think of you."},
};
// These two are registered for "phase2" alone, where they stand in for the first two of
// WOMEN_LIKE. The table is passed on whole, so a third row would simply become a third liked item
// of that phase.
constexpr Gift WOMEN_LIKE_LATER[] = {
    {"farming:cotton",
     "My spindle has nothing to do. Something soft from the fields would keep it busy.",
     "So much cotton! I'll spin it as fine as a cobweb. Thank you, my friend!"},
    {"wool:white",
     "The nights are getting cold. I'd like to knit myself a shawl as white as snow.",
     "White wool! And there's enough here for a pair of mittens for you."},
};
// The order of the rows matters as in WOMEN_LIKE: the first LIKED_LATER of them, apple and bread,
// are registered again for "phase2" to "phase6", the other eight for "phase1" alone. A new row at
// the top would push bread out of the later phases, while a new row at the end only adds to
// "phase1".
constexpr Gift MEN_LIKE[] = {
    {"default:apple",
     "After a day's work there's nothing like something crisp, straight off the branch.",
     "A good apple, thanks! I'll keep the pips and plant them."},
    {"farming:bread",
     "I'm good at many things, but whatever I bake comes out like a brick. I do miss a decent loaf.",
     "Real bread! You have saved my supper, thank you."},
    {"farming:seed_cotton",
     "I'd grow my own shirts, if only I had something to plant.",
     "Cotton seeds? I'll fetch my hoe right away!"},
    {"farming:seed_wheat",
     "The field is ploughed, and now I've run out of grain to sow.",
     "Wheat seeds, just in time for sowing! Much obliged."},
    {"default:wood",
     "There's a gap in my floor, and I keep stepping into it. A few boards would fix that.",
     "Straight planks without a single knot! My floor thanks you, and so do my toes."},
    {"default:tree",
     "My axe is sharp, but my woodpile is gone. A good thick log would make me a happy man.",
     "What a trunk! That'll keep my stove going for a week. Thanks!"},
    {"default:clay_lump",
     "The wind whistles through my chimney. I ought to seal it with something from the river bed.",
     "Clay, just what the chimney needs! No more soot in my soup. Thank you!"},
    {"mobs:meat_raw",
     "The hunt was poor this week, and my grill is getting lonely.",
     "Now that's a piece of meat! Come by later, you'll smell where I live."},
    {"mobs:leather",
     "My belt has snapped, and I need both hands for work. A strip of good hide would save my trousers.",
     "Good strong leather! That'll make a belt, and a strap for my axe as well. Thank you!"},
    {"default:sapling",
     "I've felled so many trees in my life. I'd like to plant one for a change.",
     "A sapling! It will still be standing here when we're long gone. Thank you."},
};
constexpr Gift WOMEN_DISLIKE[] = {
    {"default:stone",
     "I can't stand plain grey stone. It's as cold as it looks.",
     "A stone? What did I ever do to you?"},
    {"default:cobble",
     "Don't talk to me about cobble. I trip over it every single day!",
     "Cobble? The road is full of it! You might have brought me something nice."},
};
// The first row is copied from WOMEN_DISLIKE, so men and women say the same about stone, and a
// change to that row changes both. It is taken by index: if another row were put at the top over
// there, men would get that one instead.
constexpr Gift MEN_DISLIKE[] = {
    WOMEN_DISLIKE[0],
    {"default:cobble",
     "I've hauled cobble all my life, and my back hates the sight of it.",
     "More cobble to carry? You must be joking."},
};
// clang-format on

}  // namespace

// Hands the rows of the tables to the relationships of FolkMind. Liked items are registered per
// gender and phase, which makes 10 + 2 + 4 * 2 = 20 entries for women and 10 + 5 * 2 = 20 for men.
// Disliked items have no phase, so there are just two for each gender.
void TownWeaveFolk::register_gifts() {
    Relationships& relationships = folkmind_.relationships;
    // The span lets one helper take tables of different lengths, or only the beginning of one,
    // without copying rows.
    const auto like = [&](Gender gender, const char* phase, std::span<const Gift> gifts) {
        for (const auto& [item, hint, response] : gifts)
            relationships.register_favorite_item(item, phase, gender, {{hint}, {response}});
    };
    const auto dislike = [&](Gender gender, std::span<const Gift> gifts) {
        for (const auto& [item, hint, response] : gifts)
            relationships.register_disliked_item(item, gender, {{hint}, {response}});
    };
    like(Gender::female, "phase1", WOMEN_LIKE);
    like(Gender::female, "phase2", WOMEN_LIKE_LATER);
    // "phase2" is left out because women have their own table for it. first() requires a table of
    // at least LIKED_LATER rows; with fewer, the behaviour is undefined.
    for (const char* phase : {"phase3", "phase4", "phase5", "phase6"})
        like(Gender::female, phase, std::span(WOMEN_LIKE).first(LIKED_LATER));
    like(Gender::male, "phase1", MEN_LIKE);
    // Men have no separate table for "phase2", so their short list starts one phase earlier than
    // that of women.
    for (const char* phase : {"phase2", "phase3", "phase4", "phase5", "phase6"})
        like(Gender::male, phase, std::span(MEN_LIKE).first(LIKED_LATER));
    dislike(Gender::female, WOMEN_DISLIKE);
    dislike(Gender::male, MEN_DISLIKE);
}

}  // namespace hearthvale

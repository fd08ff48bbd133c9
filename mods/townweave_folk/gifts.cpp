// What villagers wish for, and how they thank for it.
#include <span>

#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

struct Gift {
    const char *item, *hint, *response;
};

constexpr std::size_t AT_ALL_TIMES = 2;  // the first of each list are liked in every phase

// clang-format off
constexpr Gift WOMEN_LIKE[] = {
    {"default:apple",
     "The trees are full of fruit, and I can't reach a single one. I could bite into something red and juicy!",
     "An apple! I will bake it with honey tonight. Thank you!"},
    {"farming:bread",
     "My oven has been cold for days, and I dream of a fresh, crusty loaf.",
     "Mmm, this bread is still warm. Thank you, I'll share it with my neighbours!"},
    {"farming:seed_cotton",
     "If I had something to sow, I would spin my own yarn next year.",
     "Cotton seeds! By autumn there will be a white row behind my house. Thank you!"},
    {"farming:seed_wheat",
     "My little field lies bare. I wish I had some grain to put into the ground.",
     "Wheat seeds, how thoughtful! The first flour from them is yours."},
    {"flowers:rose",
     "Nobody has brought me red roses for such a long time...",
     "What a beautiful rose! It gets the best place on my table."},
    {"flowers:geranium",
     "My window box is empty. Something blue would suit it so well.",
     "A geranium, and just the blue of my shutters! Thank you!"},
    {"default:clay_lump",
     "I broke my last jug this morning. With wet earth from the river bank I could shape a new one.",
     "Clay! My hands are itching already. This will be a fine jug."},
    {"mobs:meat_raw",
     "It's cabbage soup again today. What would I give for a proper roast!",
     "That is a good piece of meat! Into the pan with it, and thank you."},
    {"mobs:leather",
     "My shoes have more holes than soles. If only I had a good hide to mend them!",
     "Such soft leather! Now I can walk through puddles again. Thank you!"},
    {"default:sapling",
     "It gets so hot in front of my door. I'd love to watch some shade grow there.",
     "A young tree! I'll water it every evening and think of you."},
};
constexpr Gift WOMEN_LIKE_LATER[] = {
    {"farming:cotton",
     "My spindle has nothing to do. Something soft from the fields would keep it busy.",
     "So much cotton! I'll spin it as fine as a cobweb. Thank you, my friend!"},
    {"wool:white",
     "The nights are getting cold, and I'd like to knit a blanket as white as snow.",
     "White wool! You will get the first pair of mittens from it."},
};
constexpr Gift MEN_LIKE[] = {
    {"default:apple",
     "After a day's work I like something crisp that grew on a branch.",
     "A good apple, thanks! I'll keep the pips and plant them."},
    {"farming:bread",
     "I can do a lot of things, but whatever I bake turns into a brick. A decent loaf would be something!",
     "Real bread! You have saved my supper, thank you."},
    {"farming:seed_cotton",
     "I'd like to grow my own shirts, if somebody gave me a start.",
     "Cotton seeds? Then I'll get the hoe right away. Thank you!"},
    {"farming:seed_wheat",
     "The soil is ploughed, and I've got nothing to scatter on it.",
     "Wheat seeds, just in time for sowing! Much obliged."},
    {"default:wood",
     "There's a gap in my floor, and I keep stepping into it. A few boards would do.",
     "Straight planks without a single knot! My floor thanks you, and so do my toes."},
    {"default:tree",
     "My axe is sharp and my wood pile is gone. A thick log would make me a happy man.",
     "What a trunk! That keeps my stove going for a week. Thanks!"},
    {"default:clay_lump",
     "The wind whistles through my chimney. I ought to seal it with something from the river bed.",
     "Clay, that's what the chimney needs! No more smoke in my soup. Thank you!"},
    {"mobs:meat_raw",
     "The hunt was poor this week, and my grill is getting lonely.",
     "Now that's a piece of meat! Come by later, you'll smell where I live."},
    {"mobs:leather",
     "My belt has torn, and I need both hands to work. Do you know anybody with a tanned hide?",
     "Strong leather! That makes a belt, and a strap for my axe besides. Thank you!"},
    {"default:sapling",
     "I've felled so many trees in my life. I'd like to put one back.",
     "A sapling! It will stand here long after the two of us. Thank you."},
};
constexpr Gift WOMEN_DISLIKE[] = {
    {"default:stone",
     "I can't stand smooth grey stone. It's as cold as it looks.",
     "A stone? What have I done to you?"},
    {"default:cobble",
     "Don't talk to me about cobble. I stumble over it every single day!",
     "Cobble? The street is full of it! You might have brought me something nice."},
};
constexpr Gift MEN_DISLIKE[] = {
    WOMEN_DISLIKE[0],
    {"default:cobble",
     "I've hauled cobble all my life, and my back hates the sight of it.",
     "More cobble to carry? You must be joking."},
};
// clang-format on

}  // namespace

void TownWeaveFolk::register_gifts() {
    Relationships& relationships = folkmind_.relationships;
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
    for (const char* phase : {"phase3", "phase4", "phase5", "phase6"})
        like(Gender::female, phase, std::span(WOMEN_LIKE).first(AT_ALL_TIMES));
    like(Gender::male, "phase1", MEN_LIKE);
    for (const char* phase : {"phase2", "phase3", "phase4", "phase5", "phase6"})
        like(Gender::male, phase, std::span(MEN_LIKE).first(AT_ALL_TIMES));
    dislike(Gender::female, WOMEN_DISLIKE);
    dislike(Gender::male, MEN_DISLIKE);
}

}  // namespace hearthvale

#pragma once

namespace hearthvale {

class Dye;
class Engine;

// A block of wool in each colour of the dyes.
class Wool {
public:
    Wool(Engine& engine, const Dye& dye);
};

}  // namespace hearthvale

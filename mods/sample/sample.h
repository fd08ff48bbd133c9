#pragma once

namespace hearthvale {

class Engine;

// A chest with a guard and a sign with a form, for scripts to try the ground with until the real
// ones are there.
class Sample {
public:
    explicit Sample(Engine& engine);
};

}  // namespace hearthvale

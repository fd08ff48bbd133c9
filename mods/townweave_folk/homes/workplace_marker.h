#pragma once

#include "engine/base/actor.h"
#include "engine/play/forms.h"

namespace hearthvale {

class Engine;

// A node with which players mark a workplace, and say to which type of buildings it belongs.
class WorkplaceMarker {
public:
    explicit WorkplaceMarker(Engine& engine);

private:
    void show_form(Pos pos, Actor player);
    void configure(Pos pos, const Fields& fields);

    Engine& engine_;
};

}  // namespace hearthvale

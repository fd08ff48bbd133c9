// Turns the drawings in a folder into the plan files that the game places:
//     make_plans mods/default/schematics build/mods/default/schematics
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/terrain/drawing.h"

// Parses each .txt drawing directly inside the first folder into named plans and writes each plan
// to the second folder as its name plus .vxp. An exception ends the run with status 1, and plans
// written before it stay on disk.
int main(int count, char** arguments) try {
    // The program's own name counts too, so two folders make three.
    if (count != 3) {
        fmt::print(stderr, "make_plans DRAWINGS PLANS\n");
        return 2;
    }
    const std::filesystem::path drawings = arguments[1], plans = arguments[2];
    // An existing folder is no error, so the tool can run again over earlier output.
    std::filesystem::create_directories(plans);
    for (const auto& entry : std::filesystem::directory_iterator(drawings)) {
        if (entry.path().extension() != ".txt") continue;
        std::ifstream in(entry.path());
        const std::string text(std::istreambuf_iterator<char>(in), {});
        // One drawing can give several plans, whose file names come from the plans and not from
        // the drawing.
        for (const auto& [name, plan] : hearthvale::read_drawing(text, entry.path().string()))
            plan.write(plans / (name + ".vxp"));
    }
} catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
}

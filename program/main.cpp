/*
 * Turns the command line into options, builds a game with a console on top, and feeds the console
 * from a script or a terminal. main reads the options first and hands them to play, which picks
 * the source of the commands and returns the exit status. Wrong options and failures in starting
 * or playing reach main as exceptions, which it prints as one error line before it returns 1.
 */
#include <fcntl.h>
#include <getopt.h>
#include <unistd.h>

#include <filesystem>
#include <iostream>
#include <optional>
#include <random>

#include "engine/base/text.h"
#include "program/console/console.h"
#include "program/console/words.h"

namespace {

using namespace hearthvale;

constexpr const char* USAGE =
    "hearthvale [--world DIR] [--seed N] [--generator NAME] [--set KEY=VALUE]... [--multiplayer] [--run FILE] [--help]";

// The lines are short enough for a narrow terminal.
constexpr const char* HELP = R"(hearthvale [OPTION]...

--world DIR        The folder of the world, "world" when
                   left out. It is made when missing. To
                   back a world up, end the game first,
                   and then copy the whole folder.
--seed N           What a new world grows from: the same
                   number gives the same land.
--generator NAME   The land of a new world: hills (when
                   left out), flat, v6 or bare.
--set KEY=VALUE    Changes a setting; "list settings" in
                   the game shows them all. At a terminal
                   it stays so, in the world's settings.txt.
--multiplayer      For several players: nobody joins by
                   himself.
--run FILE         Runs the commands of a file, and ends.
--help             Shows this.
)";

struct CommandLine {
    EngineOptions engine;
    std::optional<std::uint64_t> seed;
    std::optional<std::string> script;
    bool help = false;
};

CommandLine read_command_line(int count, char** words) {
    constexpr option options[] = {
        {"world", required_argument, nullptr, 'w'},
        {"seed", required_argument, nullptr, 's'},
        {"generator", required_argument, nullptr, 'g'},
        {"set", required_argument, nullptr, 'k'},
        {"multiplayer", no_argument, nullptr, 'm'},
        {"run", required_argument, nullptr, 'r'},
        {"help", no_argument, nullptr, 'h'},
        {},
    };
    CommandLine line;
    opterr = 0;  // no messages by getopt: the usage text is enough
    for (int found; (found = getopt_long(count, words, "", options, nullptr)) != -1;) {
        const std::string value = optarg != nullptr ? optarg : "";
        switch (found) {
            case 'w': line.engine.world = value; break;
            case 's': line.seed = whole_number<std::uint64_t>(value); break;
            case 'g': line.engine.generator = value; break;
            case 'm': line.engine.singleplayer = false; break;
            case 'r': line.script = value; break;
            case 'h': line.help = true; break;
            case 'k':
                // Splits at the first equals sign, so a=b=c sets a to b=c. A key given twice keeps
                // the later value. A word without the sign falls through to the usage error.
                if (const std::size_t equals = value.find('='); equals != std::string::npos) {
                    line.engine.settings[value.substr(0, equals)] = value.substr(equals + 1);
                    break;
                }
                [[fallthrough]];
            default: throw CommandError(USAGE);
        }
    }
    // Words that belong to no option are refused too, so a setting typed without its --set isn't
    // silently passed over.
    if (optind < count) throw CommandError(USAGE);
    return line;
}

// If a standard file is closed, the next file that is opened would take its number. /dev/null is opened instead.
void open_standard_files() {
    // open returns the lowest free number. If just number 0 is closed, the first call gives 0 and
    // the second gives 3, which ends the loop; that surplus file is closed afterwards.
    int file = STDIN_FILENO;
    while (file >= 0 && file <= STDERR_FILENO) file = open("/dev/null", O_RDWR);
    close(file);
}

std::uint64_t random_seed() {
    std::random_device device;
    return std::uniform_int_distribution<std::uint64_t>()(device);
}

int play(const CommandLine& line) {
    // Declared before the game and the inputs that are handed it, and so destroyed after them.
    const EndSignal end;
    const int file = line.script ? open(line.script->c_str(), O_RDONLY | O_CLOEXEC) : STDIN_FILENO;
    // A folder can be opened for reading, so it needs a test of its own. Standard input is number
    // 0, so a negative number means that a script was named, and the message can use its path.
    if (file < 0 || (line.script && std::filesystem::is_directory(*line.script)))
        throw CommandError("can't read " + word(std::filesystem::current_path() / *line.script));

    EngineOptions options = line.engine;
    // Piped input counts as a script as well. Such runs take seed 0 unless one is given, so they
    // start from the same number, while a game at a terminal draws a new one.
    options.scripted = line.script || !isatty(STDIN_FILENO);
    options.seed = line.seed.value_or(options.scripted ? 0 : random_seed());
    options.creative = !options.scripted;
    Game game(options, end);
    Console console(game);
    if (options.scripted) {
        Input script(file, end);
        console.perform(script);
    } else {
        Terminal terminal(end);
        console.talk(terminal);
    }
    // The game may have ended by now, so it is stopped only while it still runs.
    if (game.running()) game.stop();
    return console.failed() ? 1 : 0;
}

}  // namespace

int main(int count, char** words) {
    open_standard_files();
    try {
        const CommandLine line = read_command_line(count, words);
        // The whole line has been read before this, so a wrong option beside --help gives the
        // error and not the help.
        if (!line.help) return play(line);
        std::cout << HELP;
        return 0;
    } catch (const std::exception& e) {
        std::cout << "error: " << escape_log(e.what()) << std::endl;
        return 1;
    }
}

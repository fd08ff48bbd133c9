/*
 * Checks the log against the files it leaves on the disk: how it continues, when it changes to a
 * new file, and how it recovers from a full disk.
 */
#include "program/console/log_file.h"

#include <gtest/gtest.h>

#include <regex>

#include "engine/base/files_test.h"
#include "engine/base/temporary_folder.h"

namespace hearthvale {

TEST(LogFile, GoesOnWhereItEndedAndGivesWayWhenItIsFull) {
    const TemporaryFolder folder;
    Log log;
    const Files files(folder.path, log);
    // This `LogFile` is gone after the line, so the next one has to append to what it finds.
    LogFile(folder.path).add({"action", "alice digs\n\"it\""});
    LogFile file(folder.path);
    // The text alone reaches the limit. The size is checked before a line is written, so this line
    // still goes into the old file, and the next one begins a new file.
    file.add({"error", std::string(LogFile::FULL_SIZE, 'x')});
    const std::string text = files.read("log.txt").value();
    EXPECT_TRUE(std::regex_match(text.substr(0, text.find('\n')),
                                 std::regex(R"(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d action "alice digs\\n\\"it\\"")")));
    file.add({"warning", "new"});
    EXPECT_EQ(files.read("log.old.txt"), text);
    EXPECT_TRUE(files.read("log.txt")->ends_with(" warning \"new\"\n"));
}

TEST(LogFile, GoesOnAsSoonAsTheDiskHasRoom) {
    const TemporaryFolder folder;
    Log log;
    const Files files(folder.path, log);
    LogFile file(folder.path);
    EXPECT_FALSE(file.add({"action", "before"}));
    const std::string before = files.read("log.txt").value();
    {
        const FullDisk full(before.size() + 5);  // a part of the next line still fits
        EXPECT_TRUE(file.add({"action", "meanwhile"}));
        EXPECT_FALSE(file.add({"action", "meanwhile"})) << "it is told once";
    }
    // The 5 bytes that fitted have been cut off again.
    EXPECT_EQ(files.read("log.txt"), before);
    EXPECT_FALSE(file.add({"action", "after"}));
    EXPECT_TRUE(
        std::regex_match(files.read("log.txt")->substr(before.size()), std::regex(R"(\S+ \S+ action "after"\n)")));
}

}  // namespace hearthvale

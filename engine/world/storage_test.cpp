/*
 * Writes worlds through Storage, closes it, and checks what a second Storage finds in the same
 * folder. Inner scopes end the first Storage before the next one begins, because a world that is
 * still open can't be opened again. Some tests go around Storage: they encode and decode block
 * records directly, or change the closed file with SQL or raw bytes. Others take away the room on
 * the disk, the permission to write or a folder of text files. The last one forks a child that
 * saves round after round, kills it, and compares what the world holds with what the child
 * reported.
 */
#include "engine/world/storage.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "engine/base/errors.h"
#include "engine/base/files_test.h"
#include "engine/base/random.h"
#include "engine/world/block_record.h"
#include "engine/world/database.h"

namespace hearthvale {

// Gives each test an empty folder of its own and a registry with three kinds of nodes. Log and
// registry outlive the Storage objects of a test, so node numbers stay the same when a world is
// opened again.
class StorageTest : public testing::Test {
protected:
    // A run that was killed may have left a folder under the same process number, so it is removed
    // first. The order of the names matters: OldNamesBecomeNewOnes lists them in the same order to
    // get the same numbers.
    StorageTest() {
        std::filesystem::remove_all(folder);
        for (const char* name : {"stone", "dirt", "chest"}) content.register_node(name, {});
    }
    ~StorageTest() override { std::filesystem::remove_all(folder); }

    NodeId id(const std::string& name) { return content.id(name); }

    // Returns a block with stone below and air above. `house` adds a chest with everything that a node can have.
    Block land(BlockPos pos = {}) {
        Block block;
        block.pos = pos;
        for (int i = 0; i < BLOCK_NODES; ++i)
            block.nodes.edit()[static_cast<std::size_t>(i)] = block_offset(i).y < 8 ? id("stone") : AIR;
        // Counting has to follow the loop, since it goes by the nodes that are there. For the same
        // reason house() counts again after it has placed its chest.
        block.count_all();
        block.made = true;
        return block;
    }
    Block house() {
        Block block = land({-1, 2, -3});
        block.nodes.edit()[100] = Node(id("chest"), 3);
        block.nodes.edit()[100].param1 = 0x7f;
        auto meta = std::make_unique<NodeMeta>(content);
        // The length is given because the text has a zero byte inside. Without it, the string
        // would end after "a", and the test wouldn't notice a record that cuts texts at zero
        // bytes.
        meta->set("owner", std::string("a\0b", 3));
        // The empty slot in the middle has to keep its place, and the quotes and the line break in
        // the book's text have to survive being escaped.
        meta->inventory().set_list("main", {ItemStack("stone 99"), {}, ItemStack(R"(book wear=3 {text="\"x\"\n"})")});
        block.metas[100] = std::move(meta);
        block.metas[7] = std::make_unique<NodeMeta>(content);  // empty, as after somebody has only read it
        block.timers[100] = {5, 70'000'000};
        block.acted_until = 11;
        block.lit = true;
        block.new_to_actions = false;
        block.count_all();
        return block;
    }
    const std::vector<StoredObject> cow{{"cow", {1.5, 2, -0.25}, {0, -1, 0}, {0, 3, 0}, 7, "return {}"}};

    // Returns the bytes of the file and of SQLite's write-ahead log.
    std::string bytes() const {
        // A file that doesn't exist gives an empty stream and so adds nothing, which lets this
        // work with or without a write-ahead log.
        std::ifstream in(file, std::ios::binary), log(file + "-wal", std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {}) +
               std::string(std::istreambuf_iterator<char>(log), {});
    }

    // The process number keeps test programs that run at the same time apart. A forked child still
    // uses its parent's folder, since the name was made before the fork. The order of these
    // members counts too: `file` is made from `folder`, and `content` needs `log`.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("storage_test" + std::to_string(getpid()));
    const std::string file = (folder / "world.sqlite").string();
    Log log;
    Registry content{log};
};

TEST_F(StorageTest, KeepsAllOfAWorld) {
    {
        Storage storage(folder, log);
        storage.save_block(house(), cow);
        storage.save_node_names(content);
        storage.set_value("seed", "1");
        storage.set_value("seed", "2");
        storage.save_player("alice", "return {hp = 3}");
        storage.commit();
        // Reading has to return this value at once, although closing the world without a commit
        // drops it. So the second Storage finds "2", the last value that was committed.
        storage.set_value("seed", "3");  // never committed
        EXPECT_EQ(storage.value("seed"), "3");
    }
    Storage storage(folder, log);
    EXPECT_EQ(storage.value("seed"), "2");
    EXPECT_EQ(storage.value("SEED"), std::nullopt);
    EXPECT_EQ(storage.player("alice"), "return {hp = 3}");
    EXPECT_EQ(storage.player("Alice"), std::nullopt);
    const auto names = storage.node_names();
    ASSERT_EQ(names.size(), content.node_count());
    EXPECT_EQ(names[id("chest")], "chest");

    // This is the neighbour of the stored block and in the same chunk: x = -1 and x = 0 become 1
    // and 2 inside it. As x counts 25 in the number of a block, the two numbers differ by 25, and
    // the one must not be found under the other's.
    EXPECT_EQ(storage.load_block({0, 2, -3}, content), nullptr);
    const Block before = house();
    const auto after = storage.load_block(before.pos, content);
    EXPECT_EQ(after->pos, before.pos);
    // ASSERT stops at the first node that differs, where EXPECT could print thousands of failures.
    for (std::size_t i = 0; i < BLOCK_NODES; ++i) ASSERT_EQ(after->nodes[i], before.nodes[i]);
    // Comparing nodes leaves out param1: OldNamesBecomeNewOnes finds this same node equal to
    // Node(chest, 3). So it needs a check of its own.
    EXPECT_EQ(after->nodes[100].param1, 0x7f);
    // Stone, air and the chest.
    EXPECT_EQ(after->kinds.size(), 3U);
    EXPECT_EQ(std::tuple(after->made, after->lit, after->new_to_actions, after->acted_until),
              std::tuple(true, true, false, 11));
    EXPECT_FALSE(after->active || after->changed);
    // The empty metadata at index 7 isn't kept, so only the chest's is left.
    ASSERT_EQ(after->metas.size(), 1U);
    const NodeMeta& meta = *after->metas.at(100);
    EXPECT_EQ(meta.texts(), before.metas.at(100)->texts());
    EXPECT_EQ(meta.inventory().lists(), before.metas.at(100)->inventory().lists());
    // Filling metadata from a record must not count as a change.
    EXPECT_FALSE(meta.changed());
    ASSERT_EQ(after->timers.size(), 1U);
    EXPECT_EQ(after->timers.at(100).due, 70'000'000);
    ASSERT_EQ(after->objects.size(), 1U);
    EXPECT_EQ(to_value(after->objects[0]), to_value(cow[0]));
}

TEST_F(StorageTest, EqualMetadataSharesItsTexts) {
    Block before = house();
    const NodeMeta& chest = *before.metas.at(100);
    for (const std::uint16_t index : {101, 102}) before.metas[index] = std::make_unique<NodeMeta>(chest);
    // The addresses are compared, not the texts: a copy of metadata shares its texts with the
    // original until one of them changes.
    EXPECT_EQ(&before.metas.at(101)->texts(), &chest.texts());
    before.metas.at(102)->set("infotext", "Another chest");
    before.metas.at(102)->inventory().remove_list("main");
    // Setting a text in the copy must give it texts of its own, and leave those of the chest as
    // they were.
    EXPECT_NE(chest.texts(), before.metas.at(102)->texts());

    const auto after = read_block_record(BlockRecord(before, {}).bytes(), {}, content);
    // Sharing has to come back when a record is read, though nothing in memory links the new block
    // to the old one. Node 102 has other texts, so the loop below checks that it didn't get those
    // of its neighbours.
    EXPECT_EQ(&after->metas.at(100)->texts(), &after->metas.at(101)->texts());
    for (const std::uint16_t index : {100, 101, 102}) {
        EXPECT_EQ(after->metas.at(index)->texts(), before.metas.at(index)->texts());
        EXPECT_EQ(after->metas.at(index)->inventory().lists(), before.metas.at(index)->inventory().lists());
    }
}

TEST_F(StorageTest, OldNamesBecomeNewOnes) {
    const std::string record = BlockRecord(house(), {}).bytes();
    const NodeId chest = id("chest"), stone = id("stone");
    content.register_alias("book", "tome");
    Registry later{log};
    // The later game begins with the numbers of the old one, as the record holds numbers that only
    // mean something with this list. "rock" isn't in it and gets a new number.
    later.restore_ids({"", "ignore", "air", "stone", "dirt", "chest"});
    later.register_node("rock", {});
    later.register_alias("stone", "pebble");
    later.register_alias("pebble", "rock");
    later.register_alias("chest", "nowhere");  // the new name has no number, so the old one stays
    const auto block = read_block_record(record, {}, later);
    // The name is followed over two steps, from "stone" to "pebble" to "rock". Nodes, items in
    // inventories and the counted kinds all have to change, or the block would contradict itself.
    EXPECT_EQ(block->nodes[0], later.id("rock"));
    EXPECT_EQ(block->nodes[100], Node(chest, 3));
    EXPECT_EQ(block->metas.at(100)->inventory().get("main", 1), ItemStack("rock 99"));
    for (const KindCount& kind : block->kinds) EXPECT_NE(kind.id, stone);
}

TEST_F(StorageTest, LandTakesLittleMemory) {
    const auto block = read_block_record(BlockRecord(land(), {}).bytes(), {}, content);
    // The vector of kinds keeps its elements outside the block, so they are added. Capacity is
    // used instead of size because unused room takes memory too.
    EXPECT_LE(sizeof(Block) + block->kinds.capacity() * sizeof(KindCount), 20'000U);
    EXPECT_TRUE(block->metas.empty() && block->timers.empty() && block->objects.empty());
}

TEST_F(StorageTest, DamagedBlocksAreNamedAndNeverReadAnyhow) {
    const std::string record = BlockRecord(house(), cow).bytes();
    // A fixed seed makes a failure come back in the next run.
    Random random(1);
    for (int i = 0; i < 2000; ++i) {
        std::string damaged = record;
        // The nodes come first in a record, and what follows is more dangerous to read. So half of the records are only
        // damaged after the nodes.
        for (int n = random.between(1, 4); n > 0; --n)
            damaged[static_cast<std::size_t>(
                random.between(i % 2 == 0 ? 0 : BLOCK_NODES * 4, static_cast<int>(record.size()) - 1))] =
                static_cast<char>(random.next());
        // About a third of the records are also cut off at a random length, which may be nothing
        // at all.
        if (random.one_in(3))
            damaged.resize(static_cast<std::size_t>(random.between(0, static_cast<int>(record.size()))));
        // The records go straight to the reader, without the checksum that compression adds, so it
        // has to notice bad numbers by itself. Either result is fine here, but a block that it
        // does return may only hold known kinds and places inside the block.
        const auto block = read_block_record(damaged, {}, content);
        if (!block) continue;
        for (const auto& kind : block->kinds) EXPECT_LT(kind.id, content.node_count());
        EXPECT_LT(block->metas.empty() ? 0 : block->metas.rbegin()->first, BLOCK_NODES);
    }

    // Damaged blocks are reported once and set aside, and the game goes on.
    const auto stored = [&](const std::string& change) {
        {
            Storage storage(folder, log);
            storage.save_block(house(), cow);
            storage.commit();
        }
        // `change` is an SQL expression that replaces the stored record. The expression "record"
        // leaves it as it is, which shows that the steps around it do no damage themselves.
        Database(file).run_all("UPDATE blocks SET record = " + change);
        Log heard;
        Storage storage(folder, heard);
        const bool read = storage.load_block(house().pos, content) != nullptr;
        // After the first call has set a damaged record aside, the block counts as not stored. So
        // this call also returns nullptr but finds no further damage, and a single line is logged
        // below.
        EXPECT_EQ(storage.load_block(house().pos, content) != nullptr, read);
        storage.commit();
        EXPECT_EQ(storage.load_block(house().pos, content) != nullptr, read);
        storage.report_damaged();
        EXPECT_EQ(heard.lines().size(), read ? 0U : 1U);
        return read ? "read" : heard.lines().back().text;
    };
    EXPECT_EQ(stored("record"), "read");
    // The records are empty, too short, cut off, too long, or have bytes 51 and 52 replaced. The
    // last one has to be refused by its claimed size, before memory is asked for. The error names
    // the block's corner: with 16 nodes a side, block (-1,2,-3) begins at (-16,32,-48).
    for (const char* change : {"x''", "x'01'", "substr(record, 1, 60)", "record || x'00'",
                               "CAST(substr(record, 1, 50) || x'0102' || substr(record, 53) AS BLOB)",
                               "x'28b52ffde000000000ffffff7f010000'"})  // claims to hold almost 2^63 bytes
        EXPECT_NE(stored(change).find("(-16,32,-48)"), std::string::npos) << change;
    // One row for each of the six damaged records. They all have the same place, which this table
    // allows, so a later one doesn't replace an earlier one.
    EXPECT_EQ(Database(file).run("SELECT count(*) FROM damaged_blocks"), "6");
}

TEST_F(StorageTest, ABlockThatHoldsTooMuchKeepsNoOtherFromBeingSaved) {
    Storage storage(folder, log);
    storage.save_block(house(), {});
    storage.largest_record = 50'000;
    // The objects hold 100 times 1000 bytes, twice the limit of 50,000. Such uniform text would
    // compress to very little, but the limit applies to the record before it is compressed.
    const std::vector<StoredObject> crowd(100, {.type = "cow", .data = std::string(1000, 'x')});
    const std::size_t logged = log.lines().size();
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(storage.save_block(house(), crowd));
    // Three attempts log one line, because the block is remembered as too full until a save of it
    // succeeds.
    EXPECT_EQ(log.lines().size(), logged + 1);
    EXPECT_TRUE(storage.save_block(land(), cow));
    storage.commit();
    // The record from before the limit is still there, the one without objects. A refused save
    // must not remove it.
    EXPECT_TRUE(storage.load_block(house().pos, content)->objects.empty());
    EXPECT_EQ(storage.load_block({}, content)->objects.size(), 1U);
}

// A file that isn't an undamaged world of this game is refused, and not a byte of it changes.
TEST_F(StorageTest, RefusesWhatItCannotReadAndLeavesIt) {
    const auto with_sql = [](const char* sql) { return [=](const std::string& file) { Database(file).run_all(sql); }; };
    const auto overwrite = [](std::streamoff at, const std::string& text) {
        return [=](const std::string& file) {
            // Opening for reading as well as writing keeps the rest of the file. For writing
            // alone, it would be emptied first.
            std::fstream out(file, std::ios::binary | std::ios::in | std::ios::out);
            out.seekp(at);
            out << text;
        };
    };
    const struct {
        const char* what;
        std::function<void(const std::string&)> damage;
        const char* error;
    } cases[] = {
        {"newer", with_sql("PRAGMA user_version = 77"), "format 77"},
        {"another program's", with_sql("PRAGMA application_id = 5"), "isn't a world"},
        {"text", [](const std::string& file) { std::ofstream(file) << std::string(5000, 'x'); }, "not a database"},
        {"without its beginning", overwrite(0, std::string(100, '\0')), "not a database"},
        {"damaged in the middle", overwrite(20 * 4096, std::string(4096, '\x11')), "damaged"},
        {"cut off", [](const std::string& file) { std::filesystem::resize_file(file, 10 * 4096); }, "malformed"},
    };
    for (const auto& [what, damage, error] : cases) {
        SCOPED_TRACE(what);
        // Each case damages its world for good, so the next one needs a new one.
        std::filesystem::remove_all(folder);
        {
            Storage storage(folder, log);
            Random random;
            for (int i = 0; i < 60; ++i) {
                Block block = land({i, 0, 0});
                // Random bytes hardly compress, so 60 blocks of 4096 nodes take more than 240,000
                // bytes. Plain land would shrink to so little that the damage at byte 81,920 could
                // lie behind the end of the file.
                for (Node& node : block.nodes.edit()) node.param2 = static_cast<std::uint8_t>(random.next());
                storage.save_block(block, {});
            }
            storage.commit();
        }
        damage(file);
        // Only a game that was killed leaves a write-ahead log, and only then is the file checked.
        if (!std::filesystem::exists(file + "-wal")) std::ofstream(file + "-wal") << "nothing of use";
        // Taken after the damage and after the log was added, so that only what opening does can
        // make a difference.
        const std::string before = bytes();
        try {
            Storage storage(folder, log);
            ADD_FAILURE() << "opened";
        } catch (const WorldError& e) {
            EXPECT_NE(std::string(e.what()).find(error), std::string::npos) << e.what();
        }
        // EXPECT_EQ would print both files in full when they differ.
        EXPECT_TRUE(bytes() == before);
    }
}

TEST_F(StorageTest, OneGameAtATime) {
    Storage storage(folder, log);
    EXPECT_THROW(Storage(folder, log), WorldError);
}

// SQLite would make the files beside it read-only, too.
TEST_F(StorageTest, AFileThatCannotBeWrittenIsRefusedBeforeOthersAreMade) {
    // This Storage is closed at once. It leaves a complete world without a write-ahead log, so a
    // log that is found below must come from the second attempt.
    Storage(folder, log);
    std::filesystem::permissions(file, std::filesystem::perms::owner_read);
    // Root could write it, and so becomes another user for a moment.
    const bool root = geteuid() == 0;
    // The file must belong to the other user, or its permissions for the owner wouldn't apply.
    // Only the effective user changes, which is what lets the process become root again.
    if (root) {
        for (const auto& path : {folder.string(), file}) ASSERT_EQ(chown(path.c_str(), 65534, -1), 0);
        ASSERT_EQ(seteuid(65534), 0);
    }
    EXPECT_THROW(Storage(folder, log), WorldError);
    if (root) {
        ASSERT_EQ(seteuid(0), 0);
    }
    for (const char* ending : {"-wal", "-shm"}) EXPECT_FALSE(std::filesystem::exists(file + ending)) << ending;
}

// When the disk is full, what was committed stays, and nothing is written in part.
TEST_F(StorageTest, AfterAFailedWriteNothingMoreIsWritten) {
    {
        Storage storage(folder, log);
        storage.set_value("round", "1");
        storage.commit();
        {
            const FullDisk full(100'000);
            storage.set_value("round", "2");
            // Twice what the disk still takes, so the commit can't succeed. The small value before
            // it belongs to the same commit and has to be lost with it.
            storage.set_value("large", std::string(200'000, 'x'));
            EXPECT_THROW(storage.commit(), WorldError);
        }
        // The disk has room again here, but this Storage must go on refusing. Otherwise a later
        // commit could succeed although an earlier one is missing.
        EXPECT_THROW(storage.set_value("round", "3"), WorldError);
        EXPECT_THROW(storage.commit(), WorldError);
    }
    EXPECT_EQ(Storage(folder, log).value("round"), "1");
}

// Text files whose folder is a link to nowhere are kept in the world's file until they can be written.
TEST_F(StorageTest, TextFilesThatCannotBeWrittenAreKept) {
    Log heard;
    const auto play = [&](const std::function<void(Files&)>& change) {
        Storage storage(folder, heard);
        // The changes that opening couldn't write are handed to Files, so that reading returns
        // them as if they were on the disk.
        Files files(folder, heard, storage.take_unwritten_files());
        change(files);
        storage.commit(files.take_changes());
        change(files);  // in the same game, later changes join the earlier ones, too
        storage.commit(files.take_changes());
    };
    const auto add = [](const std::string& key) {
        return [key](Files& files) {
            // The three writes differ in what can go wrong: a single entry that has to be merged
            // into a table, a file outside the broken folder, and a whole file inside it.
            files.write_entry("sub/table", key, [] { return Value::list(); });
            files.write("notes", key);
            files.write("sub/" + key, key);
        };
    };
    const auto read = [&](const std::string& name) {
        std::optional<std::string> text;
        // Reads in a game of its own, so the world is opened again and tries the kept changes once
        // more.
        play([&](Files& files) { text = files.read(name); });
        return text;
    };
    play(add("a"));
    std::filesystem::rename(folder / "sub", folder / "away");
    // The first link leads to a name that doesn't exist, the second one to itself.
    for (const char* target : {"nowhere", "sub"}) {
        SCOPED_TRACE(target);
        std::filesystem::remove(folder / "sub");
        std::filesystem::create_symlink(target, folder / "sub");
        play(add(target));
        // Which files were refused is only remembered while a world is open. So the game that
        // reads "notes" reports them again when it opens the world, once and in a single line, and
        // its commits add nothing.
        const std::size_t logged = heard.lines().size();
        EXPECT_EQ(read("notes"), target) << "one file costs no other";
        EXPECT_EQ(heard.lines().size(), logged + 1) << "one line names all files";
        EXPECT_EQ(read(std::string("sub/") + target), target);
    }
    // The entry "a" is missing because it is in the folder that was moved away. Only the entries
    // kept in the world's file can be seen.
    EXPECT_EQ(read("sub/table"), "return {nowhere = {}, sub = {}}");
    play([](Files& files) {
        files.remove("sub/nowhere");
        // The removed file no longer counts as one that waits to be written, while the other two
        // still do.
        EXPECT_EQ(files.not_on_disk("sub"), (std::vector<std::string>{"sub", "table"}));
    });

    std::filesystem::remove(folder / "sub");
    std::filesystem::rename(folder / "away", folder / "sub");
    const std::size_t logged = heard.lines().size();
    // With the real folder back, opening merges the kept entries into the table on the disk
    // instead of replacing it, so "a" is there again.
    EXPECT_EQ(read("sub/table"), "return {a = {}, nowhere = {}, sub = {}}");
    EXPECT_EQ(read("sub/nowhere"), std::nullopt);
    // Changes that somebody makes to the file between two games stay.
    std::ofstream(folder / "sub/sub") << "mine";
    // The kept text was written when "sub/table" was read above, and its row was deleted then. If
    // the row were still there, this opening would overwrite what somebody has typed.
    EXPECT_EQ(read("sub/sub"), "mine");
    EXPECT_EQ(heard.lines().size(), logged);

    // A world may come from somebody who has put dangerous file names into it.
    Database(file).run_all(
        "INSERT INTO file_changes VALUES ('../storage_test_note', 'x', NULL), (X'61', 'x', NULL), (NULL, 'x', NULL)");
    // Opening has to succeed in spite of these rows. The blob and the NULL are passed over because
    // only names of type text are read, and the path that leads out of the folder must not be
    // written.
    Storage(folder, log);
    EXPECT_FALSE(std::filesystem::exists(folder / "../storage_test_note"));
}

// The program is killed at random moments. Each time, the world has to open with the data of a single round, in its
// text files too. This must not be an earlier round than the last one that was reported as saved.
TEST_F(StorageTest, SurvivesBeingKilled) {
    constexpr int BLOCKS = 40;
    std::filesystem::create_directories(folder / "refused.new/full");  // keeps the file "refused" from being written
    const auto play = [&](int report) {
        Storage storage(folder, log);
        Files files(folder, log, storage.take_unwritten_files());
        Random random(static_cast<std::uint64_t>(getpid()));
        // Goes on after the last round in the world, so the numbers keep rising from one child to
        // the next.
        for (int round = std::stoi(storage.value("round").value_or("0")) + 1;; ++round) {
            const std::string text = std::to_string(round);
            for (int i = 0; i < BLOCKS; ++i) {
                Block block = land({i, 0, 0});
                // Random bytes keep the records large, more than 160,000 bytes a round, so that a
                // kill has a good chance to fall into the writing.
                for (Node& node : block.nodes.edit()) node.param2 = static_cast<std::uint8_t>(random.next());
                block.acted_until = round;
                storage.save_block(block, cow);
            }
            storage.save_player("alice", text);
            storage.set_value("round", text);
            storage.save_node_names(content);
            files.write("notes/village", text);
            files.write_entry("villages", "round", [round] { return round; });
            files.write_entry("refused", "round", [round] { return round; });
            // Most saves of a game don't wait for the disk.
            if (round % 4 != 0) {
                storage.commit_soon(files.take_changes());
                continue;
            }
            storage.commit(files.take_changes());
            // The round is reported only after the commit has returned, so the parent may count on
            // it. Leaving with _exit skips the destructor of the fixture, which would delete the
            // folder.
            if (write(report, &round, sizeof round) != sizeof round) _exit(1);
        }
    };
    Random random;
    int saved = 0;
    for (int times = 0; times < 25; ++times) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            try {
                play(ends[1]);
            } catch (const std::exception&) {
            }
            _exit(1);
        }
        // The parent has to close its own writing end. Otherwise the loop that reads the remaining
        // reports would wait forever after the child's death.
        close(ends[1]);
        // The first time, the program isn't killed before it has saved once, however slow the machine is.
        if (saved == 0) {
            // Waits for the first report, which is round 4, since rounds 1 to 3 don't wait for the
            // disk.
            ASSERT_GT(read(ends[0], &saved, sizeof saved), 0);
        }
        std::this_thread::sleep_for(std::chrono::microseconds(random.between(0, 60'000)));
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        // A child that ended through _exit, for example after an exception, doesn't count as
        // killed by a signal and fails the test here.
        ASSERT_TRUE(WIFSIGNALED(status)) << "the child failed by itself";
        while (read(ends[0], &saved, sizeof saved) > 0) continue;
        close(ends[0]);

        Storage storage(folder, log);
        const int round = std::stoi(storage.value("round").value_or("0"));
        // The world may be ahead of the report. With 8 reported, it may hold round 9 or 10, if
        // those reached the disk without anyone waiting for them.
        ASSERT_GE(round, saved);
        if (round == 0) continue;
        ASSERT_EQ(storage.player("alice"), std::to_string(round));
        ASSERT_EQ(storage.node_names().size(), content.node_count());
        // Each block carries its round in `acted_until`, so a block from another round would show
        // that a commit got into the world only in part.
        for (int i = 0; i < BLOCKS; ++i) ASSERT_EQ(storage.load_block({i, 0, 0}, content)->acted_until, round);
        const Files files(folder, log, storage.take_unwritten_files());
        ASSERT_EQ(files.read("notes/village"), std::to_string(round));
        // "villages" comes from its file, but "refused" can only come from the changes kept in the
        // world. Both must show the same round as the rest.
        for (const char* table : {"villages", "refused"})
            ASSERT_EQ(files.read(table), fmt::format("return {{round = {}}}", round));
    }
    EXPECT_GT(saved, 0);
}

}  // namespace hearthvale

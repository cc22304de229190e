/*
 * Checks a store that keeps one number for each address under a name whose letter case doesn't
 * matter. Objects of the same name share their contents, so the tests write through one object and
 * read through a fresh one. A change is stored at once, unless a Together object is alive: then it
 * stays in the process and reaches the registry when the holding ends. If storing fails, the
 * process still goes by what it was told.
 */
#include "communications/commdll/devicememory.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/files.h"

namespace drv {

TEST(DeviceMemory, KeepsANumberForEachAddress) {
    DeviceMemory memory("snmp");
    EXPECT_EQ(memory.Recall("10.0.0.1"), std::nullopt);
    memory.Keep("10.0.0.1", -2);
    EXPECT_EQ(DeviceMemory("SNMP").Recall("10.0.0.1"), -2);
    EXPECT_EQ(memory.Recall("10.0.0.2"), std::nullopt);
    memory.Forget("10.0.0.1");
    EXPECT_EQ(memory.Recall("10.0.0.1"), std::nullopt);
}

TEST(DeviceMemory, DoesNotWriteWhatItKnows) {
    auto const read = [] { return platform::ReadFile(platform::StateFolder() / "user.db"); };
    DeviceMemory memory("snmp");
    memory.Keep("10.0.0.1", 1);
    auto const before = read();
    // The same number again must leave the file byte for byte as it was. The change to 2 below
    // proves that this comparison would notice a write.
    memory.Keep("10.0.0.1", 1);
    EXPECT_TRUE(read() == before);
    memory.Keep("10.0.0.1", 2);
    EXPECT_FALSE(read() == before);
}

TEST(DeviceMemory, IsWrittenAtOnceWhenASearchEnds) {
    RegistryKey const registry(RegistryRoot::kCurrentUser);
    RegistryKey const stored(registry, u"Software\\Kelvo\\utility\\snmp");
    DeviceMemory memory("snmp");
    memory.Keep("10.0.0.2", 2);
    {
        // Two holders overlap, and the registry is looked at again only after both are gone.
        DeviceMemory::Together const search, another;
        memory.Keep("10.0.0.1", 1);
        memory.Forget("10.0.0.2");
        // Changes that are held back are already visible to other objects, removals included.
        EXPECT_EQ(DeviceMemory("snmp").Recall("10.0.0.1"), 1);
        EXPECT_EQ(DeviceMemory("snmp").Recall("10.0.0.2"), std::nullopt);
        EXPECT_FALSE(stored.DoesValueExist("10.0.0.1"));
    }
    EXPECT_TRUE(stored.DoesValueExist("10.0.0.1"));
    EXPECT_FALSE(stored.DoesValueExist("10.0.0.2"));
}

TEST(DeviceMemory, OfThePrintSpoolerIsTheMachines) {
    platform::MakeFolder(platform::StateFolder());
    // This setting moves the default root from the user to the machine, so it has to be there
    // before the first Keep.
    std::ofstream(platform::StateFolder() / "session.ini") << "print-spooler = yes\n";
    DeviceMemory("snmp").Keep("10.0.0.1", 1);
    EXPECT_EQ(DeviceMemory("snmp", RegistryRoot::kLocalMachine).Recall("10.0.0.1"), 1);
    EXPECT_EQ(DeviceMemory("snmp", RegistryRoot::kCurrentUser).Recall("10.0.0.1"), std::nullopt);
}

TEST(DeviceMemory, IsThatOfTheProcessWhereNothingCanBeWritten) {
    // Nothing can be created below /dev/null, as it is no folder, so storing fails in both rounds.
    setenv("DRV_ROOT", "/dev/null/no-folder", 1);
    DeviceMemory memory("snmp");
    for (bool const isSearch : {false, true}) {
        {
            std::optional<DeviceMemory::Together> search;
            if (isSearch) search.emplace();
            memory.Keep("10.0.0.1", 1);
        }
        EXPECT_EQ(DeviceMemory("snmp").Recall("10.0.0.1"), 1) << isSearch;
        memory.Forget("10.0.0.1");
        EXPECT_EQ(DeviceMemory("snmp").Recall("10.0.0.1"), std::nullopt) << isSearch;
    }
}

}  // namespace drv

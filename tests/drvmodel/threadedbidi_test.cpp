// How readers of the printer hand their answers to the data model, and when they ask.
#include "deviceinterface/threadedbidi.h"

#include <pthread.h>

#include <fstream>

#include <gtest/gtest.h>

#include "base/datacache.h"
#include "drvmodel/support/datamodel.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/spooler.h"

namespace drv {

namespace {

using namespace std::chrono_literals;

// A printer of the name "Office".
ProductData Product() {
    // The folders have to exist before the file is written, as an ofstream creates none and would
    // fail silently. The stream is a temporary, so the text is on disk when the printer is opened
    // by its name.
    auto const root = platform::StateFolder();
    std::filesystem::create_directories(root / "printers");
    std::filesystem::create_directories(root / "products" / "EC20");
    std::ofstream(root / "printers/a.ini") << "name = Office\nproduct = EC20\n";
    return ProductData(platform::OpenPrinter("Office"));
}

// Is told numbers by a printer that counts its questions.
class Counter final : public ThreadedBidi {
public:
    explicit Counter(std::chrono::seconds lifetime)
        : ThreadedBidi(EVENT_UPDATE_AUTOCONFIG_DATA, "Counter", lifetime) {}
    // The thread calls the overrides below and uses their fields, so it has to end while this
    // object is still whole. In the destructor of the base it would be too late.
    ~Counter() override { ShutDownThreads(); }

    std::vector<int> applied;  // what came from the cache is below 0
    // Atomic because tests read it while the thread is asking.
    std::atomic<int> questions = 0;
    // This and the delay have to be set before Initialize, after which the thread may read them.
    bool isReachable = true;
    std::chrono::milliseconds delay{0};

private:
    bool RunDownload() override {
        // Waits for the delay, but a request to stop ends the wait at once, so even a delay of an
        // hour doesn't hold up the shutdown.
        if (GetStopEvent().Wait(delay) || !isReachable) return false;
        std::lock_guard const hold(GetLock());
        // The answer is the number of the question, so that applied shows which answer arrived and
        // in what order.
        answer_ = ++questions;
        return true;
    }
    bool ProvideCacheDataBytes(ByteBuffer& bytes) override {
        std::lock_guard const hold(GetLock());
        bytes = ByteBuffer::createFromIntValue(answer_);
        return true;
    }
    bool UnpackCachedDataBytes(ByteBuffer const& bytes) override {
        cached_ = bytes.getAsIntValue();
        // Answers count from 1, so 0 means that nothing useful was kept.
        return cached_ != 0;
    }
    void UpdateDataModelWithBidiInfo(FeatureServices&) override {
        std::lock_guard const hold(GetLock());
        applied.push_back(answer_);
    }
    void UpdateDataModelWithCachedBidiInfo(FeatureServices&) override { applied.push_back(-cached_); }

    int answer_ = 0;
    int cached_ = 0;
};

}  // namespace

class ThreadedBidiTest : public testing::Test {
protected:
    ProductData const product = Product();
    DataModel model{[](auto&) {}};
};

TEST_F(ThreadedBidiTest, AppliesAnAnswerOnceWhetherItComesBeforeTheModelOrAfter) {
    for (bool const comesBefore : {true, false}) {
        Counter reader(-1s);
        // With no delay the answer is there before the model asks for it. With 50 ms the first
        // update finds nothing. Each round has its own port, so that the second can't be served by
        // what the first left in the cache.
        reader.delay = comesBefore ? 0ms : 50ms;
        if (comesBefore)
            reader.Initialize(ThreadedBidi::kOnceAndWait, "10.0.0.5", product);
        else
            reader.Initialize(ThreadedBidi::kCacheFirst, "10.0.0.6", product);
        reader.UpdateDataModel(model.services);
        EXPECT_EQ(reader.applied, comesBefore ? std::vector{1} : std::vector<int>{});
        // A message comes in both rounds. Where the answer has already been applied, the second
        // update must not apply it again.
        EXPECT_TRUE(platform::PumpMessage(10s));
        reader.UpdateDataModel(model.services);
        EXPECT_EQ(reader.applied, std::vector{1});
    }
}

TEST_F(ThreadedBidiTest, TakesTheLastAnswerInPlaceOfAskingWhenItIsYoungAndOfNoneWhenItIsOld) {
    auto const now = platform::Now();
    platform::FixNow(now);
    // Leaves the answer 1 in the cache, dated now.
    Counter(600s).Initialize(ThreadedBidi::kOnceAndWait, "10.0.0.5", product);
    struct Case {
        std::chrono::seconds age;
        char const* port;
        bool isReachable;
        std::vector<int> applied;
    };
    // An age of 600 s is still young at a lifetime of 600 s, so the printer isn't asked and -1
    // comes from the cache. At 601 s it is asked, and the old answer serves just where it can't be
    // reached. Another port has no answer to fall back on. The reachable printer at 601 s comes
    // last, because its answer may renew what the cases before it rely on.
    for (auto const& c : {Case{600s, "10.0.0.5", true, {-1}},
                          {601s, "10.0.0.5", false, {-1}},
                          {-1s, "10.0.0.5", false, {-1}},
                          {1s, "10.0.0.6", false, {}},
                          {601s, "10.0.0.5", true, {1}}}) {
        platform::FixNow(now + c.age);
        Counter reader(600s);
        reader.isReachable = c.isReachable;
        reader.Initialize(ThreadedBidi::kOnceAndWait, c.port, product);
        reader.UpdateDataModel(model.services);
        EXPECT_EQ(reader.applied, c.applied) << c.age.count() << " s, " << c.port;
    }
}

TEST_F(ThreadedBidiTest, KeepsTheSameAnswerOnceMoreOnlyWhereItMustStayYoung) {
    auto const now = platform::Now();
    struct Case {
        char const* port;
        std::chrono::seconds lifetime, age;
        bool isWritten;
    };
    // Both readers get the answer 1, so writing it again would merely renew its date. With a
    // lifetime of 600 s that happens from half of it on: not at 299 s, but at 300 s. An answer
    // dated 300 s in the future is renewed too. A lifetime of -1 s needs no renewal, not even
    // after an hour.
    for (auto const& c : {Case{"10.0.0.1", -1s, 1h, false},
                          {"10.0.0.2", 600s, 299s, false},
                          {"10.0.0.3", 600s, 300s, true},
                          {"10.0.0.4", 600s, -300s, true}}) {
        platform::FixNow(now);
        Counter(c.lifetime).Initialize(ThreadedBidi::kOnceAndWait, c.port, product);
        platform::FixNow(now + c.age);
        Counter reader(c.lifetime);
        // Long enough that no second question comes during the test.
        reader.SetRefreshRate(1h);
        reader.Initialize(ThreadedBidi::kRepeatedly, c.port, product);
        while (reader.questions == 0) std::this_thread::sleep_for(1ms);
        // The question is counted before its answer is kept, so the thread has to end before the
        // cache is read.
        reader.ShutDownThreads();
        auto const kept = DataCache("Office", c.port).GetCachedBytesValue("Counter");
        EXPECT_EQ(kept->age, c.isWritten ? 0s : c.age) << c.port;
    }
}

TEST_F(ThreadedBidiTest, LetsTheHostGoOnWithoutAnAnswerThatTakesTooLong) {
    Counter reader(-1s);
    reader.delay = 1h;
    reader.Initialize(ThreadedBidi::kOnceAndWait, "10.0.0.5", product, 1ms);
    reader.UpdateDataModel(model.services);
    EXPECT_EQ(reader.applied, std::vector<int>{});
}

TEST_F(ThreadedBidiTest, AsksAgainUntilTheModelSaysThatItEnds) {
    Counter reader(-1s);
    reader.SetRefreshRate(10ms);
    reader.Initialize(ThreadedBidi::kRepeatedly, "10.0.0.5", product);
    reader.UpdateDataModel(model.services);
    while (reader.questions < 5) platform::PumpMessage(10s);
    // An older answer must not be applied after a newer one.
    EXPECT_TRUE(std::ranges::is_sorted(reader.applied));

    // With an hour between questions, a further one could come just from UpdateImmediately, which
    // has no effect once the event has ended the thread.
    reader.SetRefreshRate(1h);
    reader.UpdateImmediately();
    model.services.ProcessEvent(EventNotification(EVENT_SHUT_DOWN_THREADS));
    int const questions = reader.questions;
    reader.UpdateImmediately();
    std::this_thread::sleep_for(20ms);
    EXPECT_EQ(reader.questions, questions);
}

TEST_F(ThreadedBidiTest, EndsBeforeTheModelAndAlsoRightAfterIt) {
    for (bool const isFirst : {true, false}) {
        auto reader = std::make_unique<Counter>(-1s);
        auto other = std::make_unique<DataModel>([](auto&) {});
        reader->Initialize(ThreadedBidi::kRepeatedly, "10.0.0.5", product);
        reader->UpdateDataModel(other->services);
        if (isFirst) {
            reader.reset();
            // The model outlives the reader here, and an event of the kind that the reader was
            // built with must not reach it any more.
            other->services.ProcessEvent(EventNotification(EVENT_UPDATE_AUTOCONFIG_DATA));
        }
        other.reset();
    }
}

TEST_F(ThreadedBidiTest, LeavesTheHostAliveThatCanStartNoThread) {
    Counter(-1s).Initialize(ThreadedBidi::kOnceAndWait, "10.0.0.5", product);
    pthread_attr_t usual, huge;
    pthread_getattr_default_np(&usual);
    pthread_attr_init(&huge);
    // A stack of 2^47 bytes, or 128 TiB, can't be reserved, so starting a thread fails. The
    // default counts for the whole process and is put back right after Initialize.
    pthread_attr_setstacksize(&huge, std::size_t{1} << 47);
    ASSERT_EQ(pthread_setattr_default_np(&huge), 0);
    Counter reader(-1s);
    reader.Initialize(ThreadedBidi::kRepeatedly, "10.0.0.5", product);
    pthread_setattr_default_np(&usual);
    reader.UpdateDataModel(model.services);
    EXPECT_EQ(reader.applied, std::vector{-1}) << "the last answer";
}

TEST_F(ThreadedBidiTest, AsksNobodyWithoutAPort) {
    Counter reader(-1s);
    reader.Initialize(ThreadedBidi::kOnceAndWait, "", product);
    EXPECT_EQ(reader.questions, 0);
}

}  // namespace drv

// What all readers of the printer have in common. A reader asks the printer in the background and keeps the
// answer for later starts; the data model takes the answer on its own thread:
//
//   Initialize        begins to ask, and recalls what the printer answered last
//   UpdateDataModel   hands the data model over; from then on answers are applied as they come, each once
//
// A question that stays unanswered is asked again, until the printer answers.
//
// A reader is made, used and destroyed by the model's thread, which pumps messages while the model is there.
// Only RunDownload, IsNews and ProvideCacheDataBytes of a derived class run in the background. What
// they share with the rest, they touch under GetLock().
#pragma once

#include <atomic>
#include <chrono>
#include <thread>

#include "base/bytebuffer.h"
#include "base/observer.h"
#include "base/product.h"
#include "datamodel/attributes/datamodelids.h"
#include "platform/messageloop.h"
#include "platform/sync.h"

namespace drv {

class FeatureServices;

class ThreadedBidi : public IObserver {
public:
    enum TerminationMode : std::int32_t {
        kCacheFirst = 2,   // once, in the background
        kOnceAndWait = 4,  // Initialize returns with the answer, or goes on without it after the longest wait
        kRepeatedly = 5,   // in the background, until the threads are shut down
    };

    static constexpr std::chrono::milliseconds kNoLimit{-1};

    ~ThreadedBidi() override;

    // Until the printer answers, its last answer stands in, however old; a young one saves the question.
    // Without a port nobody is asked. The product must outlive the reader.
    void Initialize(TerminationMode mode, CKString const& port, ProductData const& product,
                    std::chrono::milliseconds longestWait = kNoLimit);
    void UpdateDataModel(FeatureServices& services);
    // Applies the last answer once more, for a host that has put other settings in its place.
    void UpdateDataModelAgain();

    void SetRefreshRate(std::chrono::milliseconds interval) noexcept { interval_ = interval; }
    void UpdateImmediately() { refresh_.Set(); }  // who would ask again later does so now
    // Returns when nothing runs in the background any more. Derived classes begin their destruction with it.
    void ShutDownThreads();

    void ProcessNotification(INotification const& notification, unsigned priority) override;

protected:
    // updateEvent: tells the model's observers that there is an answer. lifetime: of an answer that is kept;
    // below 0 it never saves a question.
    ThreadedBidi(EventEnum updateEvent, CKString cacheName, std::chrono::seconds lifetime);

    CKString const& GetPort() const noexcept { return port_; }
    ProductData const& GetProduct() const noexcept { return *product_; }
    platform::Event const& GetStopEvent() const noexcept { return stop_; }
    bool IsHostWaiting() const noexcept { return isHostWaiting_; }  // for the answer
    platform::Mutex& GetLock() noexcept { return lock_; }

    virtual bool ProceedWithBidi() { return true; }  // whether this reader is the right one for the product
    // Whether something stands in for the last answer where there is none.
    virtual bool AssumeAnswer() { return false; }

    // Asks the printer. False when it hasn't answered.
    virtual bool RunDownload() = 0;
    // Keeps the answer, and has the model hear of it. RunDownload may do so with a part of it, too.
    void HandOver();
    // Whatever the action throws is told, and counts as false.
    template <class Action>
    static bool Try(Action const& action) noexcept try {
        return action();
    } catch (...) {
        TellFailure();
        return false;
    }
    // Whether the model has to hear of the answer. One that it knows is only kept.
    virtual bool IsNews() { return true; }
    virtual void ForgetWhatTheModelKnows() {}  // then the last answer is news once more
    // The answer as bytes to keep. False when it isn't worth it.
    virtual bool ProvideCacheDataBytes(ByteBuffer& bytes) = 0;
    // Takes such bytes back. False, with nothing changed, when they are damaged.
    virtual bool UnpackCachedDataBytes(ByteBuffer const& bytes) = 0;
    virtual void UpdateDataModelWithBidiInfo(FeatureServices& services) = 0;
    virtual void UpdateDataModelWithCachedBidiInfo(FeatureServices& services) = 0;

private:
    enum class Answer { kNone, kCached, kDownloaded };

    bool RetrieveCachedBidiData();  // whether it is young
    void CacheBidiData();
    static void TellFailure() noexcept;  // which is being caught
    void Run(TerminationMode mode);
    void ApplyAnswer();

    EventEnum const updateEvent_;
    CKString const cacheName_;
    std::chrono::seconds const lifetime_;
    CKString port_;
    ProductData const* product_ = nullptr;
    bool isHostWaiting_ = false;

    platform::Event stop_;
    platform::Event refresh_;
    platform::Event hasAsked_;
    platform::Mutex lock_;
    std::atomic<std::chrono::milliseconds> interval_{std::chrono::seconds(3)};
    std::atomic<Answer> answer_ = Answer::kNone;  // that the model hasn't got yet
    ByteBuffer keptBytes_;                        // that the cache got last, at this time
    std::chrono::sys_seconds keptAt_;
    std::thread thread_;

    FeatureServices* services_ = nullptr;  // once the model is there
    Answer applied_ = Answer::kNone;       // that the model has got last
    platform::MessageWindow window_;
};

}  // namespace drv

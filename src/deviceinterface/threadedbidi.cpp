#include "deviceinterface/threadedbidi.h"

#include "base/datacache.h"
#include "base/exception.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/notifications/notification.h"
#include "datamodel/transactions/transactionmanager.h"
#include "platform/clock.h"

namespace drv {

ThreadedBidi::ThreadedBidi(EventEnum updateEvent, CKString cacheName, std::chrono::seconds lifetime)
    : updateEvent_(updateEvent),
      cacheName_(std::move(cacheName)),
      lifetime_(lifetime),
      window_([this](std::uint32_t, std::uint64_t, std::uint64_t) {
          if (services_) services_->ProcessEvent(EventNotification(updateEvent_));
      }) {}

ThreadedBidi::~ThreadedBidi() { ShutDownThreads(); }

void ThreadedBidi::Initialize(TerminationMode mode, CKString const& port, ProductData const& product,
                              std::chrono::milliseconds longestWait) {
    ShutDownThreads();
    keptBytes_.clear();
    port_ = port;
    product_ = &product;
    isHostWaiting_ = mode == kOnceAndWait;
    if (!ProceedWithBidi()) return;
    bool const isAnswered = RetrieveCachedBidiData();
    if (answer_ == Answer::kNone && AssumeAnswer()) answer_ = Answer::kCached;
    if ((isAnswered && mode != kRepeatedly) || port.IsBlank()) return;
    hasAsked_.Reset();
    try {
        thread_ = std::thread([this, mode] { Run(mode); });
    } catch (std::system_error const&) {  // there is no thread left: the last answer stands in
        return;
    }
    if (mode == kOnceAndWait) hasAsked_.Wait(longestWait);
}

void ThreadedBidi::ShutDownThreads() {
    stop_.Set();
    if (thread_.joinable()) thread_.join();
    stop_.Reset();
}

bool ThreadedBidi::RetrieveCachedBidiData() try {
    if (product_->GetPrinterName().IsEmpty()) return false;
    auto const cached = DataCache(product_->GetPrinterName(), port_).GetCachedBytesValue(cacheName_);
    if (!cached || !UnpackCachedDataBytes(cached->bytes)) return false;
    answer_ = Answer::kCached;
    keptBytes_ = cached->bytes;
    keptAt_ = platform::Now() - cached->age;
    return cached->age >= cached->age.zero() && cached->age <= lifetime_;
} catch (ExceptionDataCacheFailure const&) {
    return false;
}

void ThreadedBidi::CacheBidiData() try {
    ByteBuffer bytes;
    if (product_->GetPrinterName().IsEmpty() || !ProvideCacheDataBytes(bytes)) return;
    // A printer mostly says the same. That is written only to keep it young, where that saves a question.
    auto const now = platform::Now();
    bool const mayGetOld = lifetime_ < lifetime_.zero();
    if (bytes == keptBytes_ && (mayGetOld || std::chrono::abs(now - keptAt_) < lifetime_ / 2)) return;
    DataCache(product_->GetPrinterName(), port_).SetCachedValue(cacheName_, bytes);
    keptBytes_ = std::move(bytes);
    keptAt_ = now;
} catch (ExceptionDataCacheFailure const&) {  // the next start asks again
}

// Entry point of the thread.
void ThreadedBidi::Run(TerminationMode mode) {
    constexpr std::chrono::seconds kPause(30);  // before a question that stayed unanswered
    auto const ask = [this] {
        ExecutionContextLifetime const context({31621, "ThreadedBidi::Run"});
        if (!RunDownload()) return false;
        HandOver();
        return true;
    };
    while (true) {
        refresh_.Reset();
        bool const isAnswered = Try(ask);
        isHostWaiting_ = false;
        hasAsked_.Set();
        if (isAnswered && mode != kRepeatedly) return;
        auto const pause = mode == kRepeatedly ? interval_.load() : kPause;
        if (platform::WaitForAny({&stop_, &refresh_}, pause) == 0) return;
    }
}

void ThreadedBidi::TellFailure() noexcept {
    try {
        throw;
    } catch (KelvoException const& failure) {
        failure.DisplayExceptionMessage();
    } catch (std::exception const& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
    } catch (...) {
        std::fprintf(stderr, "The printer can't be asked\n");
    }
}

// To keep the answer may take long: the model doesn't wait for the disk.
void ThreadedBidi::HandOver() {
    if (IsNews()) {
        answer_ = Answer::kDownloaded;
        platform::PostToWindow(window_.GetNumber(), platform::kFirstOwnMessage, 0, 0);
    }
    CacheBidiData();
}

void ThreadedBidi::UpdateDataModel(FeatureServices& services) {
    if (!services_) {
        services_ = &services;
        for (EventEnum const event : {updateEvent_, EVENT_SHUT_DOWN_THREADS})
            services.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    }
    ApplyAnswer();
}

void ThreadedBidi::UpdateDataModelAgain() {
    if (!services_) return;
    ForgetWhatTheModelKnows();
    Answer newer = Answer::kNone;
    answer_.compare_exchange_strong(newer, applied_);
    ApplyAnswer();
}

void ThreadedBidi::ProcessNotification(INotification const& notification, unsigned) {
    auto const* const event = dynamic_cast<EventNotification const*>(&notification);
    if (!event) return;
    if (event->GetEventId() == EVENT_SHUT_DOWN_THREADS) return ShutDownThreads();
    ApplyAnswer();
}

// Each answer once, also when whoever hears of the changes asks for the next.
void ThreadedBidi::ApplyAnswer() {
    Answer const answer = answer_.exchange(Answer::kNone);
    if (answer == Answer::kNone) return;
    applied_ = answer;
    TransactionRef const transaction = services_->GetOpenDeviceTransactionRef();
    if (answer == Answer::kCached)
        UpdateDataModelWithCachedBidiInfo(*services_);
    else
        UpdateDataModelWithBidiInfo(*services_);
}

}  // namespace drv

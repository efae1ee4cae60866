#include "base/Cloud.h"

#include <condition_variable>
#include <thread>

#include "CloudSettings.h"
#include "Mail.h"
#include "Root.h"
#include "base/Archive.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/Platform.h"

namespace Cloud {
SettingsT SettingsT::Read() {
  SettingsT settings;
  CPI::SystemArchiveC archive(0, 2);
  if (archive.Open() && archive.Read(settings.server) && archive.Read(settings.account) && archive.Read(settings.drive))
    archive.Read(settings.password);
  return settings;
}

struct SubscriberT {
  std::recursive_mutex running;  // a handler may end its own subscription
  std::function<void(std::uint64_t, S2MSessionStatus::Value, std::uint64_t)> call;
};

SubscriptionC::SubscriptionC(std::shared_ptr<SubscriberT> subscriber) : m_subscriber(std::move(subscriber)) {}
SubscriptionC::~SubscriptionC() {
  std::lock_guard lock(m_subscriber->running);
  m_subscriber->call = nullptr;
}

namespace {
struct SessionT {
  std::uint64_t id;
  S2MRequest request;
  SettingsT settings;
  std::filesystem::path folder;  // the outbox; also where a mail waits for its server
  std::atomic<bool> cancelled = false;
  bool ended = false;
};

// One thread that sends one mail after the other.
class MailerC {
 public:
  static MailerC& Instance() {
    static auto* mailer = new MailerC;
    return *mailer;
  }

  std::uint64_t Add(const S2MRequest& request) {
    auto session = std::make_shared<SessionT>();
    session->request = request;
    session->settings = SettingsT::Read();
    session->folder = BSS::RootFolder() / "Local" / "Outbox";
    std::lock_guard lock(m_mutex);
    session->id = ++m_lastId;
    m_sessions[session->id] = session;
    m_waiting.push_back(session);
    if (!std::exchange(m_started, true)) std::thread([this] { Run(); }).detach();
    m_changed.notify_all();
    return session->id;
  }

  void WaitForEnd(std::uint64_t id) {
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [&] { return !m_sessions.contains(id) || m_sessions[id]->ended; });
  }

  bool Cancel(std::uint64_t id) {
    std::lock_guard lock(m_mutex);
    const auto found = m_sessions.find(id);
    if (found == m_sessions.end() || found->second->ended) return false;
    found->second->cancelled = true;
    return true;
  }

  void Remove(std::uint64_t id) {
    Cancel(id);
    std::lock_guard lock(m_mutex);
    m_sessions.erase(id);
  }

  void Add(const std::shared_ptr<SubscriberT>& subscriber) {
    std::lock_guard lock(m_mutex);
    std::erase_if(m_subscribers, [](const auto& s) { return s.expired(); });
    m_subscribers.push_back(subscriber);
  }

 private:
  void Tell(const SessionT& session, S2MSessionStatus::Value status, std::uint64_t extra = 0) {
    std::unique_lock lock(m_mutex);
    const auto subscribers = m_subscribers;
    lock.unlock();
    for (const auto& each : subscribers) {
      const auto subscriber = each.lock();
      if (!subscriber) continue;
      std::lock_guard running(subscriber->running);
      if (const auto call = subscriber->call) call(session.id, status, extra);
    }
  }

  void Run() {
    std::unique_lock lock(m_mutex);
    while (true) {
      m_changed.wait(lock, [this] { return !m_waiting.empty(); });
      const auto session = m_waiting.front();
      m_waiting.pop_front();
      lock.unlock();
      Tell(*session, S2MSessionStatus::Created);
      Tell(*session, S2MSessionStatus::Queued);
      const S2MSessionStatus::Value end = Send(*session);
      LOG::ChannelC::Get("Vireo").Write(LOG::Detail, "Mail %d ended with status %d", session->id, end);
      Tell(*session, end);
      lock.lock();
      session->ended = true;
      m_changed.notify_all();
    }
  }

  S2MSessionStatus::Value Send(const SessionT& session) {
    if (session.cancelled) return S2MSessionStatus::Cancelled;
    Tell(session, S2MSessionStatus::Sending);
    std::error_code error;
    std::filesystem::create_directories(session.folder, error);
    const std::string account = session.settings.account.ToUtf8();
    const auto path = FreeName(session);
    if (!WriteMail(path, account, session.request)) return S2MSessionStatus::Failed;
    if (session.settings.server.IsEmpty()) return S2MSessionStatus::Delivered;
    const auto step = [&](std::uint64_t sent) {
      if (!session.cancelled) Tell(session, S2MSessionStatus::Sending, sent);
      return !session.cancelled;
    };
    const auto status = SendMail(path, session.settings, session.request.recipients, step);
    std::filesystem::remove(path, error);
    return status;
  }

  static std::filesystem::path FreeName(const SessionT& session) {
    const auto now = static_cast<std::int64_t>(BSS::ClockC::Instance().NowUtc() * 86400);
    std::filesystem::path path;
    for (std::uint64_t n = session.id; path.empty() || std::filesystem::exists(path); ++n)
      path = session.folder / StrFormatA("mail-%d-%d.eml", now, n);
    return path;
  }

  std::mutex m_mutex;
  std::condition_variable m_changed;
  std::map<std::uint64_t, std::shared_ptr<SessionT>> m_sessions;
  std::deque<std::shared_ptr<SessionT>> m_waiting;
  std::uint64_t m_lastId = 0;
  bool m_started = false;
  std::vector<std::weak_ptr<SubscriberT>> m_subscribers;
};
}

FacadeC::~FacadeC() = default;

PreSendResult::Value FacadeC::GetPreSendResult() {
  if (SettingsT::Read().account.IsEmpty()) return PreSendResult::NoAccount;
  return PLT::IsOnline() ? PreSendResult::Ready : PreSendResult::Offline;
}

std::vector<std::uint64_t>& FacadeC::CreateSessions(std::vector<std::uint64_t>& ids, const S2MRequest& request) {
  ids.assign(1, MailerC::Instance().Add(request));
  if (BSS::ClockC::Instance().IsManual())
    MailerC::Instance().WaitForEnd(ids.front());  // waiting takes no time there, sending does
  return ids;
}

bool FacadeC::CancelSession(std::uint64_t id) { return MailerC::Instance().Cancel(id); }
void FacadeC::RemoveSession(std::uint64_t id) { MailerC::Instance().Remove(id); }
void FacadeC::ContinueSession(std::uint64_t) {}  // no session of this transport waits to be told

void FacadeC::SubscribeSessionStatus(
    std::unique_ptr<SubscriptionC>& subscription,
    std::function<void(std::uint64_t, S2MSessionStatus::Value, std::uint64_t)> handler) {
  auto subscriber = std::make_shared<SubscriberT>();
  subscriber->call = std::move(handler);
  MailerC::Instance().Add(subscriber);
  subscription.reset(new SubscriptionC(std::move(subscriber)));
}

std::shared_ptr<FacadeC> GetFacade() { return std::make_shared<FacadeC>(); }
bool HasMailServer() { return !SettingsT::Read().server.IsEmpty(); }
}

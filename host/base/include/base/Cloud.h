#pragma once
#include "base/Std.h"
#include "base/StringC.h"

// Settings: the host's system archive (0, 2) holds three texts, in this order: mail server ("smtps://mail.example.org";
// empty: mails become files in the outbox), address that mails come from, drive ("https://..." or "file:///..."). A
// server that wants a login gets the password of the environment variable VIREO_MAIL_PASSWORD.
namespace Cloud {
// 3 and 4: the app shows messages 154 and 157
struct PreSendResult {
  enum Value { Ready = 0, Busy = 1, BusyOther = 2, Offline = 3, NoAccount = 4 };
};

struct S2MSessionStatus {
  enum Value {
    Created = 0,
    Queued = 1,
    Sending = 5,
    Unavailable = 7,
    Cancelled = 11,
    NeedsContinue = 14,
    // apps know 0 to 22
    Delivered = 19,
    Refused = 20,
    Failed = 21
  };
};

struct S2MRequest {
  std::vector<std::wstring> attachments;
  std::vector<std::string> recipients;
  std::string text, subject;
};

// no call arrives after the destructor has returned
class SubscriptionC {
 public:
  ~SubscriptionC();
  SubscriptionC(const SubscriptionC&) = delete;
  SubscriptionC& operator=(const SubscriptionC&) = delete;

 private:
  friend class FacadeC;
  explicit SubscriptionC(std::shared_ptr<struct SubscriberT>);
  std::shared_ptr<struct SubscriberT> m_subscriber;
};

class FacadeC {
 public:
  virtual ~FacadeC();
  virtual PreSendResult::Value GetPreSendResult();
  // exactly one session per request
  virtual std::vector<uint64_t>& CreateSessions(std::vector<uint64_t>& ids, const S2MRequest&);
  virtual bool CancelSession(uint64_t);  // false: already ended; then callers use RemoveSession
  virtual void RemoveSession(uint64_t);
  virtual void ContinueSession(uint64_t);
  virtual void SubscribeSessionStatus(std::unique_ptr<SubscriptionC>&,
                                      std::function<void(uint64_t id, S2MSessionStatus::Value, uint64_t extra)>);
};

std::shared_ptr<FacadeC> GetFacade();  // fetched anew before each use

// WebDAV address or file:// folder
class DriveC {
 public:
  static DriveC& Instance();
  bool IsSignedIn() const;
  bool SignIn(const StringC& user, const StringC& password);
  void SignOut();
  bool ListFolders(const StringC& parent, std::vector<StringC>&);
  // 0 done; missing folders are made. Else the server's status: 401 not signed in, 404 no such file, 409 it
  // exists already, 503 not reached, 507 no space
  int Upload(const StringC& file, const StringC& folder, bool overwrite);

 private:
  struct StateT;
  DriveC();
  std::shared_ptr<StateT> m;
};
}

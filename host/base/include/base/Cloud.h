#pragma once
#include <stop_token>

#include "base/Std.h"
#include "base/StringC.h"

// Mail and the drive that several controllers share. The pages for them are in host/screens.
//
// Mail goes to an SMTP server; without one each becomes an .eml file with its attachments in <default device>/Outbox.
// The host's system archive (0, 2) holds four texts: mail server ("smtps://mail.example.org"), address that mails come
// from, drive ("https://..." or "file:///..."), and the password for a server that wants a login, by BSS::SecretC. That
// of the environment variable VIREO_MAIL_PASSWORD comes before it.
namespace Cloud {
struct PreSendResult {
  enum Value {
    Ready = 0,
    Busy = 1,
    BusyOther = 2,
    Offline = 3,   // MESSAGE_MailNotSent
    NoAccount = 4  // no address to send from: MESSAGE_NoMailAccount
  };
};

// The way of one mail. It ends in Unavailable, Cancelled, Delivered, Refused or Failed.
struct S2MSessionStatus {
  enum Value {
    Created = 0,
    Queued = 1,
    Sending = 5,
    Unavailable = 7,
    Cancelled = 11,
    NeedsContinue = 14,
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

// While it lives its owner hears of mails. When its destructor has returned, no call comes any more.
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

// Sends mails, on a thread of its own.
class FacadeC {
 public:
  virtual ~FacadeC();
  virtual PreSendResult::Value GetPreSendResult();
  // One session a request; its number is added to the ids, which are also the answer. With a clock that is moved by
  // hand it returns when the mail is on its way, so that a test does not outrun it.
  virtual std::vector<uint64_t>& CreateSessions(std::vector<uint64_t>& ids, const S2MRequest&);
  virtual bool CancelSession(uint64_t);  // false: it has ended already, and wants RemoveSession
  virtual void RemoveSession(uint64_t);
  virtual void ContinueSession(uint64_t);
  // The function is called on the facade's thread: it must not wait for the user interface, which may be waiting for
  // the mail.
  virtual void SubscribeSessionStatus(std::unique_ptr<SubscriptionC>&,
                                      std::function<void(uint64_t id, S2MSessionStatus::Value, uint64_t extra)>);
};

std::shared_ptr<FacadeC> GetFacade();  // fetch it anew before each use
bool HasMailServer();                  // else nobody gets the mails that are "delivered"

// Folders on a WebDAV server or below a file:// address. Each call waits for its answer. Who is signed in stays so when
// the program starts anew, until the server refuses the login or the settings name another drive.
class DriveC {
 public:
  static DriveC& Instance();
  bool IsSignedIn() const;
  // refused for a drive without encryption, unless it is on this machine
  bool SignIn(const StringC& user, const StringC& password);
  bool IsEncrypted() const;  // or needs none
  bool ListFolders(const StringC& parent, std::vector<StringC>&);
  // 0: done, missing folders were made. Else the server's status: 401 not signed in, 404 no such file, 409 it exists
  // already, 503 not reached, stopped, or silent for a minute, 507 no space.
  //
  // It may run beside the user interface. Uploads then go one after the other, and folders cannot be listed meanwhile.
  int Upload(const StringC& file, const StringC& folder, bool overwrite, std::stop_token = {});

 private:
  struct StateT;
  DriveC();
  std::shared_ptr<StateT> m;
};
}

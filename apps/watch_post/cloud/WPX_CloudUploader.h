#pragma once
#include "base/Obs.h"
#include "base/StringC.h"
#include "brannlib/run/GUIEx_Background.h"

namespace WPX {
constexpr const char *SERVICE_Vigil = "SendToVigil", *SERVICE_Mail = "SendToMail", *SERVICE_Strongbox = "Strongbox";

// How a transfer ended: the status of the server, or one of these.
enum UploadResultT { UR_NotTried = 0, UR_Delivered = 200, UR_Refused = 401, UR_Failed = 500, UR_Offline = 503 };

// A file on its way out.
struct Upload {
  std::string Service;
  StringC File;                             // where it lies. In the outbox its name begins with an id
  std::map<std::string, StringC> Metadata;  // what the service sends along: "Subject", "Job" ...
  bool IsAlarm = false;
  double TimeUtc = 0;        // when it came into the outbox
  int Result = UR_NotTried;  // of the last try

  StringC GetName() const;  // as the receiver sees it
};

// A way to the outside.
class CloudService {
 public:
  virtual ~CloudService();
  virtual const char* GetId() const = 0;
  virtual bool IsReady() const = 0;  // it has its account or address
  // Called in the user interface, where it copies what it needs. The function runs beside it and answers an
  // UploadResultT.
  virtual std::function<int(std::stop_token)> Prepare(const Upload&) = 0;
};

// The outbox: a file stays until its receiver has it, also through a restart.
class CloudUploader {
 public:
  CloudUploader();

  void SetCacheFolder(const StringC&);             // reads what waits there
  void AddService(std::unique_ptr<CloudService>);  // in place of the former one of that id
  void ClearServices() { m_services.clear(); }     // what waits for them stays

  bool Enqueue(const Upload&);  // moves the file into the outbox. False: it stands where it was
  // Alarms first, then the oldest. Returns at once. A service that is away is left alone until the next call.
  void SendPending();
  void SendPending(const std::vector<Upload>&);  // only these
  bool IsSending() const { return m_work.IsRunning(); }
  void Cancel();
  std::vector<Upload> GetPending(const std::string& service = {}) const;  // oldest first; empty: of all services
  bool Remove(const Upload&);                                             // false: it is being sent

  // (result, number of files left) after each file; (-1, number) when nothing more can be sent now.
  OBS::SubjectC& GetSubject() { return m_subject; }

 private:
  enum { RESULT_RoundEnded = -1 };
  void Read();
  bool WriteIndex() const;
  CloudService* FindService(const std::string& id) const;
  void SendNext();
  void OnSent(const StringC& file, int result);
  StringC GetServiceFolder(const std::string& service) const;

  StringC m_folder;
  std::vector<std::unique_ptr<CloudService>> m_services;
  std::vector<Upload> m_pending;
  std::set<StringC> m_wanted;      // files that this round still has to try
  std::set<std::string> m_silent;  // services that did not answer in this round
  StringC m_current;               // that is being sent
  OBS::SubjectC m_subject;
  GUIEx::BackgroundC m_work;
};
}

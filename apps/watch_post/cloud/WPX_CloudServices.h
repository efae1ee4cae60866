#pragma once
#include "cloud/WPX_CloudUploader.h"
#include "screens/Drive.h"

namespace WPX {
// The monitoring server. It is reached by HTTPS alone, and the login goes to a server whose certificate was checked.
class VigilantCloud : public CloudService {
 public:
  struct AccountS {
    StringC Server, Path, User, Password;  // "watch.example.org", "/api/"
    bool IsComplete() const { return !Server.IsEmpty() && !Path.IsEmpty() && !User.IsEmpty() && !Password.IsEmpty(); }
  };

  explicit VigilantCloud(AccountS account) : m_account(std::move(account)) {}
  const char* GetId() const override { return SERVICE_Vigil; }
  bool IsReady() const override { return m_account.IsComplete(); }
  // Metadata: "Job", "JobDateTime", "Creator".
  std::function<int(std::stop_token)> Prepare(const Upload&) override;
  // Does the server know that user? An UploadResultT.
  static std::function<int(std::stop_token)> PrepareLogin(const AccountS&);

 private:
  const AccountS m_account;
};

// Mail with the file attached. Metadata: "Subject".
class SendToMailCloud : public CloudService {
 public:
  explicit SendToMailCloud(const StringC& address) : m_address(address) {}
  const char* GetId() const override { return SERVICE_Mail; }
  bool IsReady() const override { return !m_address.IsEmpty(); }
  std::function<int(std::stop_token)> Prepare(const Upload&) override;
  static bool ValidateMails(const StringC&);  // one address, perhaps with a separator behind it

 private:
  const StringC m_address;
};

// A folder of the user's drive.
class StrongboxCloud : public CloudService {
 public:
  explicit StrongboxCloud(const StringC& folder) : m_folder(folder) {}
  const char* GetId() const override { return SERVICE_Strongbox; }
  bool IsReady() const override { return !m_folder.IsEmpty(); }
  std::function<int(std::stop_token)> Prepare(const Upload&) override;

 private:
  const StringC m_folder;
};

std::shared_ptr<ABL::VaultnetDriveHelper> GetDrive();  // null: the host has none
bool SignInToDrive();                                  // asks who isn't. False: it was cancelled
StringC GetUploadErrorText(int result);                // what the user reads; after a delivery nothing
StringC GetUploadReason(int result);                   // the same in short, for a table
}

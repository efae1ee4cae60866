#pragma once
#include "app/Registry.h"
#include "base/Cloud.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

// Files that leave the controller: to the drive in the net, or by mail. Where server and drive are stands in the
// settings of the internet connection.

namespace ABL {
// The user's way to the drive: sign in, choose a folder, copy. Business 47.
class VaultnetDriveHelper : public BusinessI {
 public:
  // A file or a folder. ParentPath ends with a separator, so that ParentPath + Name is its path.
  struct CloudItem {
    StringC Name, ShownName, ParentPath, Extra;
    double Size = 0;
    int Kind = 0;
    bool Flag = false;
    std::vector<CloudItem> Children;
  };

  // Asks for name and password unless somebody is signed in; calls back with the outcome before it returns.
  virtual void StartAuth(std::function<void(bool)>);
  virtual bool IsSignedIn() const;
  // Result 1: one folder was chosen; any other: none. Calls back before it returns.
  virtual void ChooseFolder(std::function<void(const std::vector<CloudItem>&, int result)>);
  virtual void Cancel();
  // Returns when the file has arrived: 0, else the reason of Cloud::DriveC.
  virtual int Upload(const CloudItem& file, const CloudItem& folder, bool overwrite);
};

// "Copy to the drive" on a page that writes files.
class DriveUploadC {
 public:
  // done: after each Upload, whatever became of it.
  explicit DriveUploadC(std::function<void()> done);
  // A tick at the end of the page. False: there is no drive, and no tick.
  bool AddTo(GUI::StandardDialogC*);
  bool IsAvailable() const, IsWanted() const;
  // With all its questions. Tells the user which file was not copied.
  void Upload(const std::vector<StringC>&);

 private:
  std::function<void()> m_done;
  GUI::CheckBoxCtrlC* m_wanted = nullptr;
};

// "E-mail to" on a page that writes files.
class SendToMailC {
 public:
  explicit SendToMailC(GUI::FunctionKeyEventI*);
  // The address line at the end of the page. False: nobody has set a sender, and there is no line.
  bool CreateSendToMailGui(GUI::StandardDialogC*);
  GUI::ComboLineCtrlC* GetMailComboLine();
  // 0: there is an address, a mail is wanted. 1: none.
  int GetSendMode() const;
  bool IsBusy(int mode) const;
  // Returns at once. The mail goes on by itself, also when this object is gone.
  void Send(const std::vector<StringC>& files, const StringC& subject, const StringC& text);
  // (mail, 0) when it was delivered, (mail, 1) when it wasn't.
  OBS::SubjectC& GetDoneSubject();

 private:
  struct StateT {
    OBS::SubjectC Done;
    uint64_t Session = 0;
    std::unique_ptr<Cloud::SubscriptionC> Status;
  };

  std::shared_ptr<StateT> m_state;
  GUI::ComboLineCtrlC* m_line = nullptr;
};
}

#pragma once
#include "app/Registry.h"
#include "base/Cloud.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace ABL {
// cloud drive, business 47
class VaultnetDriveHelper : public BusinessI {
 public:
  struct CloudItem {
    StringC Name, ShownName, ParentPath, Extra;
    double Size = 0;
    int Kind = 0;
    bool Flag = false;
    std::vector<CloudItem> Children;
  };

  // chosen folders come back with a closing separator on ParentPath: the app joins ParentPath + Name
  // runs the sign-in dialog (title text 11285); returns when it has closed
  virtual void StartAuth(std::function<void(bool)>);
  virtual bool IsSignedIn() const;
  virtual void ChooseFolder(std::function<void(const std::vector<CloudItem>&, int result)>);  // 1: chosen
  virtual void Cancel();
  virtual int Upload(const CloudItem& file, const CloudItem& folder, bool overwrite);  // 0 done
};

class DriveUploadC {
 public:
  explicit DriveUploadC(std::function<void()> done);
  bool AddTo(GUI::StandardDialogC*);
  bool IsAvailable() const, IsWanted() const;
  void Upload(const std::vector<StringC>&);

 private:
  std::function<void()> m_done;
  GUI::CheckBoxCtrlC* m_wanted = nullptr;
};

class SendToMailC {
 public:
  explicit SendToMailC(GUI::FunctionKeyEventI*);
  bool CreateSendToMailGui(GUI::StandardDialogC*);
  GUI::ComboLineCtrlC* GetMailComboLine();
  int GetSendMode() const;
  bool IsBusy(int mode) const;
  void Send(const std::vector<StringC>& files, const StringC& subject, const StringC& text);
  OBS::SubjectC& GetDoneSubject();

 private:
  struct StateT {
    OBS::SubjectC Done;
    std::unique_ptr<Cloud::SubscriptionC> Status;
  };

  // mode 0: mail wanted
  std::shared_ptr<StateT> m_state;
  GUI::ComboLineCtrlC* m_line = nullptr;
};
}

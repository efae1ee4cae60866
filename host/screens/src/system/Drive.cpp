#include "screens/Drive.h"

#include "Lines.h"
#include "app/Controls.h"
#include "app/HostNumbers.h"
#include "base/HostTexts.h"
#include "base/SafeFile.h"
#include "gui/Complaint.h"
#include "gui/ListCtrls.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "system/CloudSettings.h"

namespace ABL {
namespace {
using namespace Screens;
constexpr int DONE = 0;

// Modal: apps press F1 or F6 on it from a timer.
class SignInC : public GUI::StandardDialogC {
 public:
  SignInC() {
    SetTitle(HostText(HOST_CloudSignIn));
    m_user = AddLine(*this, 1, HostText(HOST_User), LineT::IC_String);
    auto password = std::make_unique<PasswordCtrlC>(3);
    password->SetId(2);
    password->SetCaption(HostText(HOST_Password));
    auto show = password->TakeShowCtrl();
    m_password = AddCtrl(std::move(password));
    AddCtrl(std::move(show));
    SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
    SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), this);
  }
  void OnF1Pressed() override {
    if (!ConfirmInput()) return;
    if (Cloud::DriveC::Instance().SignIn(m_user->GetStringInputCtrl()->GetString(),
                                         m_password->GetStringInputCtrl()->GetString())) {
      Close(GUI::EC_KEY_CONT);
    } else {
      GUI::Complain(*this, Text(Cloud::DriveC::Instance().IsEncrypted() ? TXT_SignInFailed : TXT_DriveOpen));
    }
  }
  void OnF6Pressed() override { Close(GUI::EC_KEY_ESC); }

 private:
  LineT* m_user;
  PasswordCtrlC* m_password;
};

// Walks the folders of the drive: a confirmed row opens it, F1 chooses the marked one. The first row is the open
// folder.
class FoldersC : public GUI::TableDialogC {
 public:
  FoldersC() {
    SetTitle(HostText(HOST_Folder));
    m_list = SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    m_list->AddCol(HostText(HOST_Folder), 0);
    m_confirmed.Attach(m_list->GetSubject());
    SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
    SetFunctionKey(GUI::FK4, Text(TXT_OtherUser), this);
    SetFunctionKey(GUI::FK5, HostText(HOST_Back), this);
    SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), this);
    Fill();
  }
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF4Pressed() override {
    if (SignInC().DoModal() != GUI::EC_KEY_CONT) return;
    m_path.clear();
    Fill();
  }
  void OnF5Pressed() override {
    if (m_path.empty()) return;
    m_path.pop_back();
    Fill();
  }
  void OnF6Pressed() override { Close(GUI::EC_KEY_ESC); }
  VaultnetDriveHelper::CloudItem GetFolder() const {
    VaultnetDriveHelper::CloudItem folder;
    folder.Kind = 1;
    folder.ParentPath = Join(m_path.size());
    if (m_list->GetSelectedId() > ROW_Open) {
      m_list->GetCellText(0, m_list->GetSelectedId(), folder.Name);
    } else if (!m_path.empty()) {
      folder.Name = m_path.back();
      folder.ParentPath = Join(m_path.size() - 1);
    }
    folder.ShownName = folder.Name;
    return folder;
  }

 private:
  enum { ROW_Open = 0 };
  StringC Join(size_t count) const {  // with a closing separator
    StringC path(L"/");
    for (size_t i = 0; i < count; ++i) path += m_path[i] + StringC(L"/");
    return path;
  }
  void Fill() {
    std::vector<StringC> names;
    Cloud::DriveC& drive = Cloud::DriveC::Instance();
    if (!drive.ListFolders(Join(m_path.size()), names) && drive.IsSignedIn()) GUI::ShowInfo(Text(TXT_FoldersNotRead));
    m_list->RemoveAllRows();
    names.insert(names.begin(), Join(m_path.size()));
    for (size_t i = 0; i < names.size(); ++i) {
      m_list->AddRow(int(i));
      m_list->SetCellText(0, int(i), names[i]);
    }
    m_list->SetSelectedId(ROW_Open);
  }
  void OnConfirmed(int event, int) {
    StringC name;
    if (event != GUI::CE_RowConfirmed || m_list->GetSelectedId() <= ROW_Open ||
        !m_list->GetCellText(0, m_list->GetSelectedId(), name))
      return;
    m_path.push_back(name);
    Fill();
  }
  std::vector<StringC> m_path;
  GUI::ListMultiColCtrlC* m_list;
  OBS::ObserverC m_confirmed{this, &FoldersC::OnConfirmed};
};

const BusinessFactoryC<VaultnetDriveHelper, BUSINESS_DRIVE> s_drive;
}

void VaultnetDriveHelper::StartAuth(std::function<void(bool)> done) {
  if (!IsSignedIn()) SignInC().DoModal();
  if (done) done(IsSignedIn());
}
bool VaultnetDriveHelper::IsSignedIn() const { return Cloud::DriveC::Instance().IsSignedIn(); }
void VaultnetDriveHelper::ChooseFolder(std::function<void(const std::vector<CloudItem>&, int)> done) {
  auto folders = std::make_unique<FoldersC>();
  if (!IsSignedIn())  // perhaps since the server has just refused to list them
    StartAuth([&](bool) { folders = std::make_unique<FoldersC>(); });
  const int result = IsSignedIn() ? folders->DoModal() : int(GUI::EC_KEY_ESC);
  const bool isChosen = result == GUI::EC_KEY_CONT;
  if (done) done(isChosen ? std::vector<CloudItem>{folders->GetFolder()} : std::vector<CloudItem>(), result);
}
void VaultnetDriveHelper::Cancel() {}  // uploads return only when they have ended
int VaultnetDriveHelper::Upload(const CloudItem& file, const CloudItem& folder, bool overwrite) {
  return Cloud::DriveC::Instance().Upload(file.ParentPath + file.Name, folder.ParentPath + folder.Name, overwrite);
}

DriveUploadC::DriveUploadC(std::function<void()> done) : m_done(std::move(done)) {}
bool DriveUploadC::AddTo(GUI::StandardDialogC* dialog) {
  if (!m_wanted && dialog && IsAvailable()) m_wanted = AddCheck(*dialog, 0, Text(TXT_ToDrive));
  return m_wanted;
}
bool DriveUploadC::IsAvailable() const { return !GetCloudSetting(CS_Drive).IsEmpty(); }
bool DriveUploadC::IsWanted() const { return m_wanted && m_wanted->IsChecked(); }
void DriveUploadC::Upload(const std::vector<StringC>& files) {
  VaultnetDriveHelper drive;
  std::vector<VaultnetDriveHelper::CloudItem> folders;
  drive.ChooseFolder([&](const auto& chosen, int) { folders = chosen; });
  std::set<std::filesystem::path> parents;  // the first one has those below it: links lead to pictures there
  for (const StringC& path : files) parents.insert(path.ToPath().parent_path());
  for (const StringC& path : files) {
    if (folders.empty()) break;
    const std::filesystem::path parent = path.ToPath().parent_path();
    VaultnetDriveHelper::CloudItem file, folder = folders.front();
    file.Name = StringC::FromPath(path.ToPath().filename());
    file.ParentPath = StringC::FromPath(parent) + StringC(L"/");
    if (BSS::LiesIn(parent, *parents.begin()))
      folder.Name += L"/" + StringC::FromPath(parent.lexically_relative(*parents.begin()));
    if (drive.Upload(file, folder, true) == DONE) continue;
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(TXT_NotUploaded, file.Name));
  }
  if (m_done) m_done();
}

namespace {
enum { MODE_Mail = 0, MODE_None = 1 };
bool HasEnded(Cloud::S2MSessionStatus::Value status) {
  using StatusT = Cloud::S2MSessionStatus;
  return status == StatusT::Unavailable || status == StatusT::Cancelled || status >= StatusT::Delivered;
}

// "office@x.org, chief@x.org", also with the blank that a keyboard puts behind a word.
std::vector<std::string> SplitAddresses(std::string typed) {
  std::ranges::replace_if(
      typed, [](char c) { return c == ',' || c == ';'; }, ' ');
  std::istringstream words(typed);
  return {std::istream_iterator<std::string>(words), {}};
}
}

SendToMailC::SendToMailC(GUI::FunctionKeyEventI*) : m_state(std::make_shared<StateT>()) {}
bool SendToMailC::CreateSendToMailGui(GUI::StandardDialogC* dialog) {
  if (!m_line && dialog && !GetCloudSetting(CS_Sender).IsEmpty())
    m_line = AddLine(*dialog, 0, Text(TXT_MailTo), LineT::IC_String, true);
  return m_line;
}
GUI::ComboLineCtrlC* SendToMailC::GetMailComboLine() { return m_line; }
int SendToMailC::GetSendMode() const { return m_line && !m_line->IsEmpty() ? MODE_Mail : MODE_None; }
bool SendToMailC::IsBusy(int mode) const {
  const auto result = Cloud::GetFacade()->GetPreSendResult();
  return mode == MODE_Mail && (result == Cloud::PreSendResult::Busy || result == Cloud::PreSendResult::BusyOther);
}
OBS::SubjectC& SendToMailC::GetDoneSubject() { return m_state->Done; }
void SendToMailC::Send(const std::vector<StringC>& files, const StringC& subject, const StringC& text) {
  const auto facade = Cloud::GetFacade();
  const auto ready = facade->GetPreSendResult();
  if (GetSendMode() != MODE_Mail || ready != Cloud::PreSendResult::Ready) {
    if (ready == Cloud::PreSendResult::Offline) GUI::ShowHostMessage(MESSAGE_MailNotSent);
    if (ready == Cloud::PreSendResult::NoAccount) GUI::ShowHostMessage(MESSAGE_NoMailAccount);
    m_state->Done.Post(0, MODE_None);
    return;
  }
  Cloud::S2MRequest request;
  for (const StringC& file : files) request.attachments.push_back(file.str());
  request.recipients = SplitAddresses(m_line->GetStringInputCtrl()->GetString().ToUtf8());
  request.subject = subject.ToUtf8();
  request.text = text.ToUtf8();
  // The notice comes from the mail's own thread, possibly before the call below returns.
  facade->SubscribeSessionStatus(
      m_state->Status,
      [state = std::weak_ptr<StateT>(m_state)](uint64_t session, Cloud::S2MSessionStatus::Value status, uint64_t) {
        if (!HasEnded(status)) return;
        BSS::EventQueueC::Ui().Post([=] {
          const auto alive = state.lock();
          if (!alive || session != alive->Session) return;  // an app beneath may have sent one, too
          alive->Done.Notify(int(session), status == Cloud::S2MSessionStatus::Delivered ? MODE_Mail : MODE_None);
        });
      });
  std::vector<uint64_t> sessions;
  m_state->Session = facade->CreateSessions(sessions, request).front();
}
}

#include "cloud/WPX_ManualUpload.h"

#include "WPX_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "cloud/WPX_QrCode.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "report/WPX_Sending.h"

namespace WPX {
namespace {
using M = AppModel;
using BoxT = GUI::MessageDialogC;
constexpr int LONGEST_NAME = 60, MSG_Upload = 9999, MSG_Failed = 9998, MSG_Done = 9997;
constexpr unsigned LIMIT = 1800;  // seconds

void Fail(const StringC& text) { GUI::ShowMessage(BoxT::MT_Error, MSG_Failed, text); }
}

UploadController::UploadController(M& model)
    : m_model(model),
      m_account(model.GetVigilAccount()),
      m_page(AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_VIGIL_UPLOAD));
  m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_CREDENTIALS));
  m_user = m_page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  m_user->SetCaption(HostText(HOST_User));
  m_password = m_page->AddCtrl(std::make_unique<ABL::PasswordCtrlC>());
  m_password->SetCaption(HostText(HOST_Password));
  for (const auto& [line, item] : {std::pair<GUI::ComboLineCtrlC*, int>(m_user, M::MI_VigilManualUploadUser),
                                   {m_password, M::MI_VigilManualUploadPass}}) {
    line->GetStringInputCtrl()->SetCharsCountMax(LONGEST_NAME);
    line->GetStringInputCtrl()->SetString(model.GetText(item));
  }
  ShowKeys();
}

void UploadController::ShowKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this, !m_work.IsRunning());
  RefreshFunctionKeys();
}

// Beside the user interface: a run, or the way back, need not wait for a server.
void UploadController::Run(std::function<int(std::stop_token)> work, void (UploadController::*done)(int)) {
  GUI::ShowInfo(Text(I_WPX_UPLOADING_TO_VIGIL));
  m_work.Start(
      std::move(work),
      [this, done](int result) {
        ShowKeys();
        (this->*done)(result);
      },
      LIMIT);
  ShowKeys();
}

void UploadController::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  m_account.User = m_user->GetStringInputCtrl()->GetString();
  m_account.Password = m_password->GetStringInputCtrl()->GetString();
  if (!m_account.IsComplete()) return Fail(Text(M_NO_SERVER));
  Run(VigilantCloud::PrepareLogin(m_account), &UploadController::OnLogin);
}

void UploadController::OnLogin(int result) {
  if (result != UR_Delivered) return Fail(GetUploadErrorText(result));
  m_model.SetItemVal(M::MI_VigilManualUploadUser, m_account.User);
  m_model.SetItemVal(M::MI_VigilManualUploadPass, m_account.Password);
  m_model.StoreServices();
  if (!GUI::Ask(MSG_Upload, Text(M_WPX_UPLOAD_TO))) return;
  StringC error;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(HostText(HOST_Exporting));
    progress.ShowCancelKey();
    m_file = WriteVigilImportFile(m_model, error, &progress);
    if (m_file.IsEmpty() && progress.IsAborted()) return;
  }
  if (m_file.IsEmpty()) return Fail(error);
  Run(VigilantCloud(m_account).Prepare({.Service = SERVICE_Vigil, .File = m_file, .Metadata = GetVigilMetadata()}),
      &UploadController::OnUploaded);
}

void UploadController::OnUploaded(int result) {
  if (result != UR_Delivered) return Fail(GetUploadErrorText(result));  // the file stays, and can go another way
  IO::File::Delete(m_file);
  GUI::ShowMessage(BoxT::MT_Info, MSG_Done, WPX_APP_ID, M_WPX_UPLOAD_OK, BoxT::MBR_Ok, -1,
                   IO::Path::GetFileName(m_file));
  ShowAddress();
}

void UploadController::ShowAddress() {
  for (GUI::BaseCtrlC* line : std::initializer_list<GUI::BaseCtrlC*>{m_user, m_password}) line->SetHidden(true);
  m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(P_WPX_VISIT_VIGIL));
  const StringC address = L"https://" + m_account.Server;
  if (const StringC code = MakeQrPicture(address.ToUtf8()); !code.IsEmpty()) {
    m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_VIGIL_URL));
    m_page->AddCtrl(std::make_unique<GUI::ImageCtrlC>())->SetImage(code);
  }
  m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(address);
  RemoveFunctionKey(GUI::FK1);
  SetFunctionKey(GUI::FK6, HostText(HOST_Close), this);
  RefreshFunctionKeys();
}
}

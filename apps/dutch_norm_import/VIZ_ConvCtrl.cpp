#include "VIZ_ConvCtrl.h"

#include "VIZ_ConvToDB.h"
#include "VIZ_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "export/app/EXP_BaseController.h"
#include "gui/Message.h"

namespace VIZ {
namespace {
enum { DID_ConvDlg = 1 };
}

ConvControllerC::ConvControllerC() { QTN_ASSERT(SetModel(m_model.Get())); }

void ConvControllerC::OnInitController() {
  m_dialog = AddDialog(DID_ConvDlg, std::make_unique<ConvDialogC>(m_model.Get()), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Quit), this);
  GUI::ControllerC::OnInitController();
}

void ConvControllerC::OnSHF6Pressed() { Close(GUI::EC_KEY_QUIT); }

void ConvControllerC::OnF1Pressed() {
  if (!QTN_ASSERT(m_dialog)) return;
  m_dialog->UpdateData();
  if (m_model->m_file.IsEmpty()) return m_dialog->AskForFile();
  if (!m_dialog->ActivateJob()) return;
  EXP::ResultT result;
  StringC error;
  {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(Text(I_VIZ_IMPORTING));
    progress.ShowCancelKey();
    ConvToDBC import(*m_model, &progress);
    result = import.WriteToDB();
    error = import.GetError();
  }
  if (result != EXP::RC_Ok) return ShowFailure(result, error);
  if (!EXP::AskAnother(GetClosingText())) Close(GUI::EC_KEY_QUIT);
}

StringC ConvControllerC::GetClosingText() const {
  const StringC text = Text(M_VIZ_IMPORT_COMPLETE, m_model->m_written, m_model->m_skipped);
  if (m_model->m_damaged == 0) return text;
  return Text(M_VIZ_DAMAGED_LINES, m_model->m_damaged, m_model->m_firstDamaged) + L"\n" + text;
}

void ConvControllerC::ShowFailure(EXP::ResultT result, const StringC& error) const {
  if (result == EXP::RC_Cancelled) {
    GUI::ShowInfo(Text(M_VIZ_CANCELLED));
  } else if (result == EXP::RC_File) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, result, VIZ_APP_ID, M_VIZ_NOT_READ, GUI::MessageDialogC::MBR_Ok, -1,
                     IO::Path::GetFileName(m_model->m_file));
  } else {
    result == EXP::RC_NoJob ? GUI::ShowHostMessage(MESSAGE_JobNotValid)
                            : GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error);
  }
}
}

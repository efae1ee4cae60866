#include "DUX_Controller.h"

#include "DUX_Converter.h"
#include "DUX_DbHelper.h"
#include "DUX_Texts.h"
#include "export/app/EXP_BaseController.h"
#include "gui/Message.h"

namespace DUX {
namespace {
using JobT = ODMEx::DbJob;
constexpr int DIALOG = 1;
}

ControllerC::ControllerC() { QTN_ASSERT(SetModel(m_model.Get())); }

void ControllerC::OnInitController() {
  m_pDlg = AddDialog(DIALOG, std::make_unique<DialogC>(m_model.Get()), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  GUI::ControllerC::OnInitController();
}

void ControllerC::OnF1Pressed() {
  if (!QTN_ASSERT(m_pDlg) || !m_pDlg->CheckInput()) return;
  m_pDlg->UpdateData();
  StringC error;
  const int result = Run(error);
  if (result != RC_Ok) return ShowFailure(result, error);
  const DataInfoC& info = m_model->m_oDataInfo;
  const bool isChanged =
      info.m_nFeaturesCoded || info.m_nPointCodesRemoved || info.m_nAreasBuilt || info.m_nLinesOpened;
  if (!EXP::AskAnother(isChanged ? Text(M_DUX_DATA_CONVERSION_DONE, info.m_nFeaturesCoded, info.m_nPointCodesRemoved,
                                        info.m_nAreasBuilt, info.m_nLinesOpened)
                                 : Text(M_DUX_NOTHING_TO_CODE)))
    Close(GUI::EC_KEY_CONT);
}

int ControllerC::Run(StringC& error) {
  GUIEx::ProgressDialog progress;
  progress.SetCaption(Text(I_DUX_CONVERTING_DATA));
  progress.ShowCancelKey();
  if (const JobT::ResultT copied = CopyJob(*m_model, &progress); copied != JobT::CJ_Done)
    return copied == JobT::CJ_Failed && progress.IsAborted() ? int(RC_Cancelled) : copied;
  ConverterC converter(*m_model, &progress);
  const ResultT result = converter.Convert();
  error = converter.GetError();
  if (result != RC_Ok) QTN_ASSERT(JobT::Delete(m_model->m_oOutputDbInfo, m_model->m_eOutputDevice));
  return result;
}

void ControllerC::ShowFailure(int result, const StringC& error) const {
  if (result == RC_Cancelled) return GUI::ShowInfo(Text(M_DUX_CONVERSION_CANCEL));
  if (result == RC_Database) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error);
    return;
  }
  StringC text = Text(M_DUX_UNABLE_COPY_JOB);
  if (result == JobT::CJ_Exists) text.Format(Text(M_DUX_JOB_ALREADY_EXISTS), m_model->m_strOutputJobName);
  if (result == JobT::CJ_NoSpace) text = Text(M_DUX_NO_ENOUGH_FREE_MEMORY);
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, result, text);
}
}

#include "brannlib/survey/coding/ABLEx_NewCode.h"

#include "app/AppSystemInfo.h"
#include "base/HostTexts.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"

namespace ABLEx {
NewCodeControllerC::NewCodeControllerC(ABL::SurveyModelC* model, const StringC& title) : m_model(model) {
  auto dialog = std::make_unique<GUI::StandardDialogC>();
  dialog->SetTitle(title);
  auto* line = dialog->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  line->SetId(1);
  line->SetCaption(HostText(HOST_Code));
  m_name = line->GetStringInputCtrl();
  QTN_ASSERT(AddDialog(1, std::move(dialog), true));
  SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
}
NewCodeControllerC::~NewCodeControllerC() = default;

void NewCodeControllerC::OnF1Pressed() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return;
  if (m_name->GetString().IsEmpty()) return GUI::ShowInfo(HostText(HOST_ValueMissing));
  const auto code = ODMEx::Coding::CreateCode(job, m_name->GetString(), {});
  if (!code.IsValid()) return;  // the user was told
  m_model->SetCode(code);
  Close(GUI::EC_KEY_CONT);
}
}

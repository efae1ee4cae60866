#include "config/WPX_AgreementTerms.h"

#include "WPX_Texts.h"
#include "cloud/WPX_QrCode.h"
#include "gui/StandardDialog.h"

namespace WPX {
AgreementTermsController::AgreementTermsController(const StringC& address, std::function<void()> onAccepted)
    : m_onAccepted(std::move(onAccepted)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_TES_AGREEMENT));
  auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
  m_agrees = page->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  m_agrees->SetText(Text(L_WPX_TES_AGREEMENT));
  page->AddCtrl(std::make_unique<GUI::ImageCtrlC>())->SetImage(MakeQrPicture(address.ToUtf8()));
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_TES_AGREEMENT_DETAILS_FRM, address));
  m_onTick.Attach(m_agrees->GetSubject());
  ShowKeys();
}

void AgreementTermsController::ShowKeys(int, int) {
  if (m_agrees->IsChecked())
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  else
    RemoveFunctionKey(GUI::FK1);
  RefreshFunctionKeys();
}

void AgreementTermsController::OnF1Pressed() {
  if (!m_agrees->IsChecked()) return;
  m_onAccepted();
  Close(GUI::EC_KEY_CONT);
}
}

#include "stakeout/WHK_LayoutController.h"

#include "WHK_Texts.h"
#include "gui/Message.h"
#include "stakeout/WHK_LayoutDialogs.h"
#include "stakeout/WHK_LayoutMeasurement.h"

namespace WHK {
namespace {
enum { DID_Stake = 1, DID_Coordinates = 2, CID_Measurement = 1 };
constexpr int MSG_NoSuchStake = 8684;
}

LayoutControllerC::LayoutControllerC(ConfigModelC& config) : m_model(MakePtr<LayoutModelC>(config)) {}

void LayoutControllerC::OnInitController() {
  m_model->LoadCfgSetData();
  m_dialog = AddDialog(DID_Stake, std::make_unique<LayoutDialogC>(*m_model), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK2, Text(K_WHK_COORD), this);
  ControllerC::OnInitController();
}

// A screen of its own for each stake: its pages depend on where the place comes from.
void LayoutControllerC::Measure() {
  QTN_ASSERT(Run(CID_Measurement, [this] { return std::make_unique<LayoutMeasControllerC>(*m_model); }));
}

void LayoutControllerC::OnF1Pressed() {
  if (!m_dialog->TakeNumber()) return;
  m_model->GetLayoutData().defOffInline = m_model->GetLayoutData().defOffCross = 0;
  if (m_model->ComputeDefStakeoutValues())
    Measure();
  else
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoSuchStake, Text(M_WHK_NO_SUCH_STAKE));
}

void LayoutControllerC::OnSHF2Pressed() {
  if (m_dialog->TakeNumber())
    QTN_ASSERT(AddDialog(DID_Coordinates, std::make_unique<LayoutInputCoordDialogC>(*m_model), true));
}

void LayoutControllerC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (id != DID_Coordinates || result == GUI::EC_KEY_QUIT) return;
  RemoveDialog(id);
  if (result == GUI::EC_KEY_CONT) Measure();
}

void LayoutControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
  m_dialog->ShowPrevious();
}
}

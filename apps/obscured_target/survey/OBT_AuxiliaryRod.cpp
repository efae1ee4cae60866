#include "survey/OBT_AuxiliaryRod.h"

#include "OBT_DistanceLines.h"
#include "base/HostTexts.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"

namespace OBT {
namespace {
enum CtrlIdT { ID_Length = 1, ID_ToFirst = 2, ID_Info = 3 };
}

AuxiliaryRodDialogC::AuxiliaryRodDialogC(OBTModelC* model) : m_model(*model) { SetTitle(Text(T_OBT_AUX_ROD)); }

void AuxiliaryRodDialogC::OnInitDialog() {
  auto* info = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  info->SetId(ID_Info);
  info->SetText(Text(L_OBT_AUX_ROD_INFO));
  AddDistanceLine(*this, ID_ToFirst, P_OBT_DIST_FROM_POINT_TO_R1);
  AddDistanceLine(*this, ID_Length, P_OBT_AUX_ROD_LENGTH);
  QTN_ASSERT(Group(ID_ToFirst, ID_Length));
  AddCtrl(std::make_unique<GUI::ImageCtrlC>())
      ->SetImage(GUI::GetAppResourceUrl(OBT_APP_ID, L"HiddenPointsMethods/HiddenPointAuxRodInfo_$SCALEFACTOR$.png"));
  StandardDialogC::OnInitDialog();
}

void AuxiliaryRodDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  ShowDistance(*this, ID_Length, m_model.GetAuxiliaryRod().length);
  ShowDistance(*this, ID_ToFirst, m_model.GetAuxiliaryRod().toFirst);
}

void AuxiliaryRodDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  AuxiliaryRodC& rod = m_model.GetAuxiliaryRod();
  const double length = ReadDistance(*this, ID_Length), toFirst = ReadDistance(*this, ID_ToFirst);
  if (length == rod.length && toFirst == rod.toFirst) return;
  rod.length = length;
  rod.toFirst = toFirst;
  QTN_ASSERT(rod.Save());
}

bool AuxiliaryRodDialogC::ConfirmClose(bool esc) {
  if (esc) return true;
  const double length = ReadDistance(*this, ID_Length), toFirst = ReadDistance(*this, ID_ToFirst);
  const bool missing = !(length > 0) || !(toFirst > 0);
  // Equal lengths would measure one point twice: the rod had no direction.
  if (!missing && length > toFirst) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, missing ? 5305 : 5311,
                   Text(missing ? M_OBT_ERROR_5305 : M_OBT_AUX_ROD_LENGTH_FAILED));
  return false;
}

AuxiliaryRodControllerC::AuxiliaryRodControllerC(OBTModelC* pModel) {
  QTN_ASSERT(AddDialog(1, std::make_unique<AuxiliaryRodDialogC>(pModel)));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void AuxiliaryRodControllerC::OnControllerActivated() {
  QTN_ASSERT(SetActiveDialog(1, true));
  ControllerC::OnControllerActivated();
}
}

#include "survey/OBT_AuxiliaryRod.h"

#include "OBT_DistanceLines.h"
#include "base/HostTexts.h"
#include "gui/Menu.h"
#include "gui/Message.h"

namespace OBT {
namespace {
enum CtrlIdT { ID_Length = 1, ID_ToFirst = 2 };
}

AuxiliaryRodDialogC::AuxiliaryRodDialogC(OBTModelC* model) : m_rod(model->GetAuxiliaryRod()) {
  SetTitle(Text(T_OBT_AUX_ROD));
  AddRemark(Text(L_OBT_AUX_ROD_INFO));
  m_toFirst = AddDistanceLine(*this, P_OBT_DIST_FROM_POINT_TO_R1, m_rod.toFirst);
  m_length = AddDistanceLine(*this, P_OBT_AUX_ROD_LENGTH, m_rod.length);
  m_toFirst->SetId(ID_ToFirst);
  m_length->SetId(ID_Length);
  QTN_ASSERT(Group(m_toFirst, m_length));
  AddCtrl(std::make_unique<GUI::ImageCtrlC>())
      ->SetImage(GUI::GetAppResourceUrl(OBT_APP_ID, L"HiddenPointsMethods/HiddenPointAuxRodInfo_$SCALEFACTOR$.png"));
}

void AuxiliaryRodDialogC::UpdateData() {
  const auto former = std::pair(m_rod.length, m_rod.toFirst);
  SettingsPageC::UpdateData();
  if (std::pair(m_rod.length, m_rod.toFirst) != former) QTN_ASSERT(m_rod.Save());
}

bool AuxiliaryRodDialogC::ConfirmClose(bool esc) {
  if (esc) return true;
  const double length = ReadDistance(m_length), toFirst = ReadDistance(m_toFirst);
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

#include "line/HVR_FirstBacksight.h"

#include "HVR_Texts.h"
#include "screens/DataManagement.h"

namespace HVR {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum { DLG_FirstBacksight = 1, CTL_ControlDataMng = 1 };
}

FirstBacksightControllerC::FirstBacksightControllerC(ModelC& model) : m_model(model) {}

void FirstBacksightControllerC::OnInitController() {
  SetTitle(Text(T_HVR_FIRST_BACKSIGHT));
  m_dialog = AddDialog(DLG_FirstBacksight, std::make_unique<GUI::StandardDialogC>());
  m_pointId = m_dialog->AddCtrl(std::make_unique<LineC>(LineC::IC_String));
  m_pointId->SetCaption(HostText(HOST_PointId));
  m_pointId->GetStringInputCtrl()->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
  m_pointId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  m_elevation = m_dialog->AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
  m_elevation->SetCaption(Text(P_HVR_ELEVATION));
  m_onTyped.Attach(m_pointId->GetSubject());
  m_onTyped.Attach(m_elevation->GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, Text(K_HVR_KNOWN_POINT), this);
  QTN_ASSERT(SetActiveDialog(DLG_FirstBacksight, false));
  ControllerC::OnInitController();
}

void FirstBacksightControllerC::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  Show(m_model.GetFirstBacksight());
}

void FirstBacksightControllerC::OnReturned() {  // its height may have been corrected
  ControllerC::OnReturned();
  Show(m_chosen.Find(SDI::PositionC::CCF_Control));
}

void FirstBacksightControllerC::Show(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return;
  const double height = GetPointHeight(point);
  m_chosen = std::isnan(height) ? ODM::DbTechnicalPointRefC() : point;
  m_pointId->GetStringInputCtrl()->SetString(m_chosen.Get().IsNull() ? StringC() : point->GetPointId());
  m_elevation->GetValueInputCtrl()->SetValue(height);
  for (LineC* line : {m_pointId, m_elevation}) line->SetChanged(false);
}

// A height that nobody has typed is that of the point: as the known points have it, else as another line has left it.
void FirstBacksightControllerC::OnTyped(int event, int) {
  if (event != GUI::CE_EditEnd || !(m_pointId->IsChanged() || m_elevation->IsChanged())) return;
  m_chosen = {};
  if (m_elevation->IsChanged()) return;
  const StringC id = m_pointId->GetStringInputCtrl()->GetString();
  for (ODM::DbDatabaseC* job : {m_model.OpenDataJob(), ABL::GetMeasJob()}) {
    const auto point = job ? job->FindTechnicalPoint(id, SDI::PositionC::CCF_All) : ODM::DbTechnicalPointRefC();
    if (!std::isnan(ReadPointHeight(point))) return Show(point);
  }
  m_elevation->GetValueInputCtrl()->SetValue(GMP::NaN());
}

void FirstBacksightControllerC::OnF1Pressed() {
  if (!m_dialog->ConfirmInput()) return;
  const bool isTaken = m_chosen.Get().IsValid()
                           ? m_model.SetFirstBacksight(m_chosen.Get())
                           : m_model.SetFirstBacksight(m_pointId->GetStringInputCtrl()->GetString(),
                                                       m_elevation->GetValueInputCtrl()->GetValue());
  if (isTaken) Close(GUI::EC_KEY_CONT);
}

void FirstBacksightControllerC::OnF4Pressed() {
  ODM::DbDatabaseC* job = m_model.OpenDataJob();
  if (!QTN_ASSERT(job)) return;
  constexpr int points = 1;
  QTN_ASSERT(Run(CTL_ControlDataMng,
                 [=] { return std::make_unique<ABL::DataManagementControllerC>(job, ABL::DMSettingsC(points)); }));
}

void FirstBacksightControllerC::OnActiveControllerClosed(int id, int result) {
  auto* data = dynamic_cast<ABL::DataManagementControllerC*>(GetController(id));
  if (data && result == GUI::EC_KEY_CONT) Show(data->GetModel()->GetSelectedPoint());
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}

#include "editors/WPX_PositionTable.h"

#include "WPX_Texts.h"
#include "app/SettingsPage.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "editors/WPX_NewPositions.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "job/Codes.h"
#include "job/Values.h"
#include "screens/DataManagement.h"

namespace WPX {
void AddAzimuthLines(ABL::SettingsPageC&, const StringC& question, double& azimuth);

namespace {
using LineC = GUI::ComboLineCtrlC;
enum { CTL_New = 1, CTL_Edit = 2 };
constexpr int MSG_Remove = 8005;
enum ColumnT {
  C_Name,
  C_Reflector,
  C_Height,
  C_Atr,
  C_Master,
  C_Alignment,
  C_Code,
  C_Date,
  C_Time,
  C_Quality,
  C_Class
};

std::vector<std::vector<int>> GetViews(bool isMonitoring) {
  if (isMonitoring)
    return {{C_Name, C_Master, C_Atr, C_Height, C_Reflector},
            {C_Name, C_Master, C_Alignment},
            {C_Name, C_Master, C_Code},
            {C_Name, C_Master, C_Date, C_Time},
            {C_Name, C_Master, C_Quality, C_Class}};
  return {{C_Name, C_Height, C_Reflector}, {C_Name, C_Code}, {C_Name, C_Date, C_Time}, {C_Name, C_Quality, C_Class}};
}

StringC GetAimingText(int mode) {
  switch (mode) {
    case SDI::TPSMeasDataC::AM_Off:
      return HostText(HOST_ByHand);
    case SDI::TPSMeasDataC::AM_On:
      return HostText(HOST_Automatic);
    case SDI::TPSMeasDataC::AM_Lock:
      return HostText(HOST_Lock);
    default:
      return {};
  }
}
}

// ---- The table

PositionTableCtl::PositionTableCtl(PositionSetModel* model, const StringC& title, unsigned key,
                                   std::function<bool()> confirm)
    : m_model(model), m_confirm(std::move(confirm)) {
  const bool isMonitoring = dynamic_cast<const MonitoringSet*>(model->GetSet().get());
  SetTextApplId(WPX_APP_ID);
  SetTitle(title);
  QTN_ASSERT(SetModel(model));
  const std::vector<StringC> titles{HostText(HOST_Point),
                                    HostText(HOST_Reflector),
                                    Text(MD_WPX_REFL_HT),
                                    HostText(HOST_Aiming),
                                    Text(V_WPX_COL_MASTER_REFLECTOR),
                                    Text(MD_WPX_ALIGNMENT),
                                    HostText(HOST_Code),
                                    HostText(HOST_Date),
                                    HostText(HOST_Time),
                                    HostText(HOST_Quality3D),
                                    HostText(HOST_Class)};
  m_table = AddDialog(1, std::make_unique<TablePage>(titles, GetViews(isMonitoring)), true);
  m_onRow.Attach(m_table->GetList().GetSubject());
  SetFunctionKey(GUI::FK1, HostText(key), this);
  SetFunctionKey(GUI::FK2, Text(K_WPX_ADD_PT), this);
}

TablePage::RowT PositionTableCtl::MakeRow(const Position& position) const {
  const TPI::MeasConfigC& config = position.MeasConfig;
  TablePage::RowT row{position.Name,
                      m_reflectors.GetGuiName(config.GetReflectorName()),
                      ToText(config.GetReflectorHeight(), LineC::IC_Distance),
                      GetAimingText(config.GetATRMode()),
                      HostText(position.IsMaster ? HOST_Yes : HOST_No),
                      ToText(std::abs(position.AlignmentAz), LineC::IC_Azimuth)};
  if (!position.Point.IsValid()) return row;
  const StringC code = QVB::ReadCode(position.Point).name;
  double quality = GMP::NaN();
  position.Point->GetPosition().GetQuality().GetCQ(position.Point->GetPosition().GetNumOfDimensions(), quality);
  row.push_back(code.IsEmpty() ? HostText(HOST_Dashes) : code);
  row.push_back(GUI::Date2String(position.Point->GetTime()));
  row.push_back(GUI::Time2String(position.Point->GetTime()));
  row.push_back(ToText(quality, LineC::IC_Distance));
  row.push_back(ABL::GetClassText(position.Point->GetCoordinateClass()));
  return row;
}

void PositionTableCtl::Refresh() {
  std::vector<TablePage::RowT> rows;
  for (const PositionPtr& position : GetPositions()) rows.push_back(MakeRow(*position));
  m_table->SetRows(rows);
  const std::pair<int, StringC> keys[] = {
      {GUI::FK3, HostText(HOST_Edit)}, {GUI::FK4, HostText(HOST_Remove)}, {GUI::SHFK4, Text(K_WPX_REMOVE_ALL)}};
  for (const auto& [key, text] : keys) {
    if (rows.empty())
      RemoveFunctionKey(key);
    else
      SetFunctionKey(key, text, this);
  }
  RefreshFunctionKeys();
}

void PositionTableCtl::OnF1Pressed() {
  if (m_confirm()) Close(GUI::EC_KEY_CONT);
}

void PositionTableCtl::OnF2Pressed() {
  QTN_ASSERT(Run(CTL_New, [this] { return std::make_unique<PositionNewCtl>(m_model.Get()); }));
}

void PositionTableCtl::OnF3Pressed() {
  QTN_ASSERT(Run(CTL_Edit, [this] {
    return std::make_unique<PositionController>(m_model->GetSet(), size_t(m_table->GetSelected()));
  }));
}

void PositionTableCtl::OnF4Pressed() {
  const StringC name = GetPositions()[size_t(m_table->GetSelected())]->Name;
  if (!GUI::Ask(MSG_Remove, Text(M_WPX_CONFIRM_REMOVE_PT, name))) return;
  GetPositions().RemoveByName(name);
  Refresh();
}

void PositionTableCtl::OnSHF4Pressed() {
  if (!GUI::Ask(MSG_Remove, Text(M_WPX_CONFIRM_REMOVE_PTS))) return;
  GetPositions().clear();
  Refresh();
}

void PositionTableCtl::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (const auto* editor = dynamic_cast<PositionController*>(GetController(id)))
    m_table->Select(int(editor->GetIndex()));
  RemoveController(id);
}

void PositionTableCtl::OnShown() {
  FollowAndTell(*m_model->GetSet());
  Refresh();
}

// ---- One prism

PositionController::PositionController(const std::shared_ptr<PositionSet>& set, size_t index)
    : m_set(set), m_index(index) {
  const bool isMonitoring = dynamic_cast<const MonitoringSet*>(set.get());
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_EDIT_POINT));
  auto page = std::make_unique<ABL::SettingsPageC>();
  GUIEx::AddOutput(*page, Text(P_WPX_POSITION_ID), [this] { return m_edited.Name; });
  const auto [first, second] = GUI::InPlanOrder(std::pair(P_WPX_POSITION_EASTING, &GMPEx::Point::x),
                                                std::pair(P_WPX_POSITION_NORTHING, &GMPEx::Point::y));
  const auto addAxis = [&](TextTokenT text, double GMPEx::Point::*axis) {
    return page->AddOwnLine<LineC>(
        Text(text), std::make_unique<LineC>(LineC::IC_Distance),
        [this, axis](LineC& line) { line.GetDistanceInputCtrl()->SetValue(m_edited.Design.*axis); },
        [this, axis](LineC& line) { m_edited.Design.*axis = line.GetDistanceInputCtrl()->GetValue(); });
  };
  for (const auto& [text, axis] : {first, second}) addAxis(text, axis);
  m_height = addAxis(P_WPX_POSITION_HEIGHT, &GMPEx::Point::z);
  if (isMonitoring) {
    page->AddCheck(Text(P_WPX_MASTER), m_edited.IsMaster);
    AddAzimuthLines(*page, Text(P_WPX_USE_PT_AZ), m_edited.AlignmentAz);
  }
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_WPX_CFG_POSITION));
  m_measPage = GetTabbedDialog()->AddPage(
      std::make_unique<MeasConfigPage>(isMonitoring ? MeasConfigPage::Everything : MeasConfigPage::ReflectorOnly),
      Text(TT_WPX_CFG_TARGET));
  m_measPage->Edit(m_edited.MeasConfig, m_edited.AtrFovReduct);
  m_measPage->AllowTracking(set->Positions.size() == 1);
  Show(index);
}

void PositionController::Show(size_t index) {
  m_index = index;
  m_edited = *m_set->Positions[index];
  m_height->SetEmptyAllowed(std::isnan(m_edited.Design.z));  // without one it is hard to find
  if (m_set->Positions.size() > 1 &&
      SDI::TPSMeasDataC::EDMIsInTrackingMode(SDI::TPSMeasDataC::EDMModeT(m_edited.MeasConfig.GetEDMMode())))
    m_edited.MeasConfig.SetEDMMode(SDI::TPSMeasDataC::EM_Standard);
  GetTabbedDialog()->SetTitle(m_edited.Name);
  GetTabbedDialog()->RefreshControls();
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Previous), this, index > 0);
  SetFunctionKey(GUI::FK4, HostText(HOST_Next), this, index + 1 < m_set->Positions.size());
  RefreshFunctionKeys();
}

// Its point may have been corrected. What was typed before stays.
void PositionController::OnReturned() {
  TabbedControllerC::OnReturned();
  GetTabbedDialog()->UpdateData();
  if (!m_edited.FollowPoint()) return;
  GetTabbedDialog()->SetTitle(m_edited.Name);
  GetTabbedDialog()->RefreshControls();
}

bool PositionController::Take() {
  if (!GetTabbedDialog()->ConfirmInput()) return false;
  GetTabbedDialog()->UpdateData();
  Position& position = *m_set->Positions[m_index];
  const GMPEx::Point typed = std::exchange(m_edited.Design, position.Design);
  m_edited.SetDesign(typed);  // compares it with the place so far
  position = m_edited;
  return true;
}

void PositionController::OnF1Pressed() {
  if (Take()) Close(GUI::EC_KEY_CONT);
}
void PositionController::OnF3Pressed() {
  if (Take()) Show(m_index - 1);
}
void PositionController::OnF4Pressed() {
  if (Take()) Show(m_index + 1);
}
}

#include "CW_Texts.h"
#include "base/Archive.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_QualityCheck.h"
#include "causeway/setout/CW_SetoutData.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "causeway/tunnel/CWT_ShotDiagram.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"

namespace CWT {
namespace {
using ConfigT = TunnelConfigModelC;
constexpr unsigned KEY = 10, VERSION = 0;

TunnelObjectWizardModelC* GetTask() {
  return dynamic_cast<TunnelObjectWizardModelC*>(CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel());
}
}

TunnelSetoutModelC::TunnelSetoutModelC()
    : m_defined(MakePtr<CW::CrossSectionC>()),
      m_definedScaled(MakePtr<CW::CrossSectionC>()),
      m_measuredScaled(MakePtr<CW::CrossSectionC>()),
      m_polyline(MakePtr<GMP::Polyline3DC>()) {
  AddSetoutData(std::make_unique<CW::SetoutCentrelineDataC>());
  AddSetoutData(std::make_unique<CW::SetoutCoordinateDataC>());
  AddSetoutData(std::make_unique<CW::SetoutStringlineDataC>());
  AddSetoutData(std::make_unique<CW::SetoutBullseyeDataC>());
  AddSetoutData(std::make_unique<CW::SetoutErrorDataC>());
  AddSetoutData(std::make_unique<CW::SetoutLayerDataC>());
  AddSetoutData(std::make_unique<TunnelDataC>());
  AddSetoutData(std::make_unique<CW::SetoutInfoDataC>());
}

// ---- Limits

bool TunnelSetoutModelC::IsOutOfTolerance() {
  if (!CW::GetSetting<bool>(ConfigT::MI_bQualityCheck)) return false;
  if (CW::GetSetting<short>(ConfigT::MI_nQualityCheckType) != CW::QUAL_Profile) return SetoutModelC::IsOutOfTolerance();
  const RCL::DoubleC difference = GetDouble(CW::MVI_ActProfileDiff);
  const bool isAbove = difference > CW::GetSetting<double>(ConfigT::MI_dQualityProfileUpperLimit),
             isBelow = difference < CW::GetSetting<double>(ConfigT::MI_dQualityProfileLowerLimit);
  if (!isAbove && !isBelow) return false;
  using BoxT = GUI::MessageDialogC;
  const StringC text =
      CW::Text(isAbove ? CW::M_CWT_UPPER_PROFILE_DIFFERENCE_TOK : CW::M_CWT_LOWER_PROFILE_DIFFERENCE_TOK) + L": " +
      GUI::Value2String(difference.GetDbl(), GUI::ComboLineCtrlC::IC_Distance, true);
  return GUI::ShowMessage(BoxT::MT_Warning, 6617,
                          CW::Text(CW::M_CWT_WARNING_PROFILEDIFF_OUT_OF_LIMIT_TOK) + L"\n" + text,
                          BoxT::MBR_Ok | BoxT::MBR_Cancel) != BoxT::MBR_Ok;
}

// ---- In the job

bool TunnelSetoutModelC::StoreApplSettings() {
  HeaderAccessorC header;
  if (GetDbApplication().IsNull() || !header.AttachSettings(GetDbApplication())) return false;
  header.SetTunnelTask(GetStr(CW::MVI_NamTskStl));
  if (const TunnelObjectWizardModelC* task = GetTask(); QTN_ASSERT(task)) {
    const bool isShifted = task->IsApplyShiftTunnel();
    header.SetShiftTunnelTask(!isShifted                                      ? L"None"
                              : task->GetShiftTunnelMethod() == TSHIFT_Linear ? L"Linear"
                                                                              : L"Constant");
    if (isShifted) header.SetShiftTunnel(task->GetShiftBeginTunnel());
  }
  return StoreCommonApplSettings(header);
}

bool TunnelSetoutModelC::StorePointResult(const ODM::DbPointResultRefC& point) {
  const TunnelObjectWizardModelC* task = GetTask();
  PointsAccessorC record;
  if (!QTN_ASSERT(task) || point.IsNull() || !record.Attach(point)) return false;
  const bool isCheck = CW::ConfigContainerC::Instance()->GetActiveSetoutType() == CW::SO_CheckProfile;
  if (isCheck && task->IsApplyReflectorRadius()) record.SetReflectorRad(task->GetReflectorRadius());
  record.SetDeltaTunnelSurf(GetDouble(CW::MVI_ActProfileDiff));
  record.SetActDistAlongProf(GetDouble(CW::MVI_ActDistAlongProfile));
  record.SetActHosRotPntCtl(GetDouble(CW::MVI_ActHosRotPntCtl));
  record.SetActVosRotPntCtl(GetDouble(CW::MVI_ActVosRotPntCtl));
  record.SetActSqrHgtCtl(GetDouble(CW::MVI_ActHgtCtlPerp));
  record.SetActRotAng(GetDouble(CW::MVI_ActRotation));
  if (task->IsApplyPendularShift()) {
    record.SetActPendShfHor(GetDouble(CW::MVI_ActPendularShift));
    record.SetPendularLength(CW::GetSetting<double>(ConfigT::MI_PendularLength));
  }
  return StoreCommonPointResult(record);
}

void CheckModelC::GetSetoutTypeName(CW::ACS::DbHeaderAccessorC& header) const { header.SetSetoutType("Check Profile"); }

// ---- What the user finds again while staking; a shot diagram has its own

bool TunnelSetoutModelC::LoadCfgSetData() {
  if (CW::ConfigContainerC::Instance()->IsCheckSetoutActive() || GetBool(SI_UseDiagram)) return false;
  CPI::ConfigSetArchiveC archive(ODM::DbApplicationC::AT_Tunneling, KEY);
  unsigned long version = 0;
  bool appliesOffsets = false;
  short definedBy = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != VERSION || !archive.Read(appliesOffsets) ||
      !archive.Read(definedBy) || definedBy < 0 || definedBy > 4) {
    return false;
  }
  SetBool(CW::MVI_ApplyDefOff, appliesOffsets), SetLong(SI_DefinedBy, definedBy);
  return true;
}
bool TunnelSetoutModelC::StoreCfgSetData() {
  if (CW::ConfigContainerC::Instance()->IsCheckSetoutActive() || GetBool(SI_UseDiagram)) return false;
  CPI::ConfigSetArchiveC archive(ODM::DbApplicationC::AT_Tunneling, KEY);
  return archive.SetVersionNumber(VERSION) && archive.Write(GetBool(CW::MVI_ApplyDefOff)) &&
         archive.Write(short(GetLong(SI_DefinedBy))) && archive.Store();
}
}

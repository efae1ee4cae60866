#include "model/OBT_Model.h"

#include "OBT_Texts.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/ValueText.h"

namespace OBT {
OBTModelC::OBTModelC(ConfigModelC* poConfigModel) : m_config(poConfigModel), m_rods(new RodContainerC) {
  QTN_ASSERT(0 != poConfigModel);
}

OBTModelC::~OBTModelC() = default;

const RodC* OBTModelC::GetResultRod() const {
  return method == METHOD_AuxiliaryRod ? &m_rods->GetAuxiliaryRod() : m_rods->GetCurrentRod().Get();
}

void OBTModelC::StartNextPoint() {
  m_rods->Reset();
  application.Reset();
  notes = {};
  SetCode(std::exchange(nextCode, {}).value_or(GetCode()));  // without the values of the last point
  m_subject.Notify(MDL_RodsCleared);
}

bool OBTModelC::Recompute(bool showMessages) {
  const Ptr<RodC> spRod = m_rods->GetCurrentRod();
  if (!QTN_ASSERT(spRod)) return false;
  if (spRod->GetPointCount() >= 2) {
    spRod->nominal = m_config->rod;
    if (!CalcHiddenPoint(*spRod, showMessages)) return false;
    if (showMessages && CheckTolerance(*spRod, false)) return false;
    if (method == METHOD_AuxiliaryRod && !RecomputeAuxiliaryRod(*spRod, showMessages)) return false;
  }
  m_subject.Notify(MDL_RodsChanged);
  return true;
}

bool OBTModelC::CalcHiddenPoint(RodC& rod, bool showMessages) {
  const RodStateT state = ComputeRod(rod);
  RodPointC& hidden = rod.GetHiddenPoint();
  if (state == RodStateT::SameReflector) {
    hidden.Reset();
    if (showMessages) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 5312, Text(M_OBT_SAME_REFLECTOR));
    return false;
  }
  if (state == RodStateT::Computed) {
    hidden.polar = CalcPolarFromStation(hidden.place);
    hidden.name = GetPointId();
  }
  return true;
}

bool OBTModelC::RecomputeAuxiliaryRod(const RodC& current, bool showMessages) {
  RodC& auxiliary = m_rods->GetAuxiliaryRod();
  // The main rod stands first at the point near the tip, then at the far end, which is R1 of the auxiliary rod.
  const bool second = m_rods->GetCurrentRodIndex() == 1;
  auxiliary.SetPoint(second ? 0 : 1, current.GetHiddenPoint());
  if (!second || auxiliary.GetPointCount() < 2) return true;
  auxiliary.nominal = {m_auxiliaryRod.length, m_auxiliaryRod.length - m_auxiliaryRod.toFirst, 0};
  if (!CalcHiddenPoint(auxiliary, showMessages)) return false;
  const Ptr<RodC> rod0 = m_rods->GetRod(0), rod1 = m_rods->GetRod(1);
  if (rod0 && rod1) {
    for (double RodResultC::*quality :
         {&RodResultC::qualityNorth, &RodResultC::qualityEast, &RodResultC::qualityHeight})
      auxiliary.result.*quality = std::hypot(rod0->result.*quality, rod1->result.*quality, auxiliary.result.*quality);
  }
  return !(showMessages && CheckTolerance(auxiliary, true));
}

bool OBTModelC::CheckTolerance(const RodC& rod, bool auxiliary) const {
  const size_t count = rod.GetPointCount();
  if (count < 2 || count > size_t(m_config->reflectorCount)) return false;
  const RodResultC& result = rod.result;
  struct {
    double error;
    TextTokenT text;
  } tests[] = {{result.errorR1R2, auxiliary ? M_OBT_WARN_TOLERANCE_12_AUXILIAR_ROD : M_OBT_WARN_TOLERANCE_12},
               {result.errorR1R3, M_OBT_WARN_TOLERANCE_13},
               {result.errorR3R2, M_OBT_WARN_TOLERANCE_23}};
  // the third reflector brings two new distances; the one from R1 to R2 was tested before
  const auto failed = std::find_if(count == 2 ? tests : tests + 1, count == 2 ? tests + 1 : std::end(tests),
                                   [&](const auto& test) { return std::abs(test.error) > m_config->tolerance; });
  if (failed == (count == 2 ? tests + 1 : std::end(tests))) return false;

  const StringC strOk = HostText(HOST_Ok), strBack = Text(K_OBT_BACK);
  const StringC strTolerance = GUI::Value2String(m_config->tolerance, 9, true),
                strDiff = GUI::Value2String(std::abs(failed->error), 9, true);
  StringC strShowMessage = Text(failed->text);
  QTN_ASSERT(strShowMessage.Format(strShowMessage, strTolerance, strDiff, strOk, strBack));
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Warning, 5301);
  box.SetText(strShowMessage);
  box.SetFunctionKey(GUI::FK4, strOk, nullptr);
  box.SetFunctionKey(GUI::FK6, strBack, nullptr);
  return box.DoModal() != GUI::FK4;  // Escape goes back, too
}

PolarC OBTModelC::CalcPolarFromStation(const PlaceC& place) const {
  PolarC polar;
  const SDI::PositionC& station = GetSetup().GetStationPosition();
  const double north = place.north - station.GetOrd1(), east = place.east - station.GetOrd2(),
               up = place.height - station.GetOrd3() - GetSetup().GetInstrumentHeight();
  polar.horizontalDist = std::hypot(north, east);
  double azimuth = std::atan2(east, north);
  MAT::AdjustAngle(azimuth);
  polar.hz = TPI::SensorC::AzimuthToHz(azimuth);
  polar.heightDiff = place.height - station.GetOrd3();
  TPI::CorrectionsC corrections;
  corrections.Get();  // those in force, also of an instrument that is out of reach
  MAT::MeasuredDistance(polar.horizontalDist, up, corrections, polar.slopeDist, polar.v);
  return polar;
}

bool OBTModelC::DeleteAppRecord() {
  ABL::JobHelperC job;
  if (!QTN_ASSERT(job.Open(ABL::JobHelperC::JUT_MeasJob))) return false;
  const bool isDeleted = ABL::WriteToJob(job.GetDatabase(), [&] {
    if (application.IsInDB()) application.Delete();
    return true;
  });
  if (!isDeleted) return false;
  application.Reset();
  return true;
}

void ReflectorHeightC::SetToZero() {
  TPI::MeasConfigC config;
  if (!config.Get() || config.GetReflectorHeight() == 0) return;
  m_users.Restore();
  config.Activate();  // with what was changed meanwhile
  m_users.Keep(TBLEx::MeasConfigGuardC::ReflectorHeight);
  config.SetReflectorHeight(0);
  config.Activate();
}
}

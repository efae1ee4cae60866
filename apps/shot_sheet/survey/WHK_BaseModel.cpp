#include "survey/WHK_BaseModel.h"

#include "WHK_Texts.h"
#include "base/Clock.h"
#include "base/Cpi.h"
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"

namespace WHK {
namespace {
constexpr int MSG_FacesDiffer = 8657, POINT_ID_BY_APP = 4;
}

BaseModelC::BaseModelC(ConfigModelC& config, MeasModeT mode)
    : m_config(&config), m_survey(MakePtr<TBL::SurveyModelC>()), m_mode(mode) {
  m_survey->SetPointIdMode(POINT_ID_BY_APP);
}

// ---- shots

bool BaseModelC::AddMeasurement(const TPI::MeasDataC& shot) {
  const int face = shot.GetFaceKind();
  if (!QTN_ASSERT(face == 1 || face == 2)) return false;
  m_faces[size_t(face - 1)].push_back(shot);
  return true;
}
void BaseModelC::ClearMeasurements() { m_faces = {}; }

int BaseModelC::GetDueFace() const {
  if (m_mode == MM_FreeSets) return 0;
  return m_mode == MM_FacePairs && GetCount(1) > GetCount(2) ? 2 : 1;
}
bool BaseModelC::IsComplete() const {
  if (std::min(GetCount(1), GetCount(2)) < m_required) return false;
  return m_mode != MM_FacePairs || GetCount(1) == GetCount(2);
}
void BaseModelC::SetReflectorHeight(float height) {
  for (auto& face : m_faces)
    for (TPI::MeasDataC& shot : face) shot.SetReflectorHeight(height);
}

bool BaseModelC::CalculateAverage(TPI::MeasDataC& mean, SDI::PositionC& target, FaceErrorsS* errors) const {
  if (m_mode == MM_SingleFace || (m_mode == MM_FacePairs && GetCount(1) != GetCount(2))) return false;
  TBLEx::FacePairC pair;
  for (const auto& face : m_faces) {
    TPI::MeasDataC ofFace;
    if (!TBLEx::MeanMeasurement(face, ofFace) || !pair.Add(ofFace)) return false;
  }
  if (!pair.Calculate()) return false;
  mean = pair.GetMean();
  target = pair.GetPosition();
  const TBLEx::FaceDifferencesT d = pair.GetDifferences();
  if (errors) *errors = {std::abs(d.Hz), std::abs(d.V), std::abs(d.HorizontalDist), std::abs(d.Height)};
  return true;
}

bool BaseModelC::IsToleranceExceeded(bool showMessage) const {
  TPI::MeasDataC mean;
  SDI::PositionC target;
  FaceErrorsS errors;
  const ParametersC& limits = m_config->parameters;
  StringC text;
  const auto add = [&](TextTokenT what, double error) {
    text += L"\n" + Text(what) + L": " + GUI::Value2String(error, GUI::ComboLineCtrlC::IC_Angle, true);
  };
  if (CalculateAverage(mean, target, &errors)) {
    if (errors.hz > limits.hzFaceTolerance) add(P_WHK_ERR_ANGLE_HZ, errors.hz);
    if (errors.v > limits.vFaceTolerance) add(P_WHK_ERR_ANGLE_VT, errors.v);
    if (text.IsEmpty()) return false;
    text = Text(M_WHK_TOLERANCES_FACE12_EXCCEDED) + text;
  } else {
    text = Text(M_WHK_FACES_OF_TWO_TARGETS);
  }
  if (showMessage)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_FacesDiffer, text + L"\n\n" + Text(M_WHK_REDO_MEASURES));
  return true;
}

// ---- files

void BaseModelC::AddHeader(LabelBlockC& block, double day) const {
  StringC instrument;
  CPI::Sensor()->GetInstrumentId(instrument);
  block.AddJobDate(day);
  block.AddText(LB_Surveyor, m_config->surveyor);
  block.AddText(LB_JobName, m_config->GetJobName());
  block.AddText(LB_Instrument, instrument);
  block.AddUnits();
}

LabelBlockC BaseModelC::BeginBlock(const StringC& fileName, double day) const {
  LabelBlockC block(m_config->parameters.units);
  if (!block.HasUnitsOf(fileName)) AddHeader(block, day);
  return block;
}

void AddDirection(LabelBlockC& block, const TPI::MeasDataC& shot, double zero) {
  const bool isFace2 = shot.GetFaceKind() == TPI::MeasDataC::FK_Face2;
  block.AddAngle(isFace2 ? LB_HzFace2 : LB_HzFace1, shot.GetHzAngle() - zero);
  block.AddAngle(isFace2 ? LB_VFace2 : LB_VFace1, shot.GetVAngle());
}

void BaseModelC::AddShot(LabelBlockC& block, const TPI::MeasDataC& shot, double zero, const SetupInfoC* station,
                         const StringC& info) const {
  block.AddTime(LB_Time, shot.GetTime());
  if (station) {
    block.AddText(LB_Station, station->setup.Name);
    block.AddDistance(LB_InstrumentHeight, station->instrumentHeight);
  }
  block.AddText(LB_PointId, m_survey->GetPointId());
  block.AddDistance(LB_ReflectorHeight, shot.GetReflectorHeight());
  AddDirection(block, shot, zero);
  block.AddDistance(LB_SlopeDistance, shot.IsSlopeDistValid() ? shot.GetSlopeDist() : GMP::NaN());
  if (!info.IsEmpty()) block.AddText(LB_Info, info);
}

bool BaseModelC::StoreMeasures(const StringC& info) const {
  LabelBlockC block = BeginBlock(m_config->files.strMeasures, BSS::ClockC::Instance().Now());
  const double zero = m_config->setup.backsightAzimuth;
  if (m_mode == MM_SingleFace) {
    const TPI::MeasDataC& shot = m_survey->GetMeasData();
    block.AddDate(shot.GetTime());
    AddShot(block, shot, zero, nullptr, info);
  }
  for (size_t i = 0; i < m_faces[0].size() && i < m_faces[1].size(); ++i) {
    block.AddDate(m_faces[0][i].GetTime());
    AddShot(block, m_faces[0][i], zero, nullptr, info);
    AddShot(block, m_faces[1][i], zero, nullptr, info);
  }
  if (!block.AppendTo(m_config->files.strMeasures)) {
    TellNotWritten(m_config->files.strMeasures);
    return false;
  }
  m_config->poleHeight = m_survey->GetMeasConfig().GetReflectorHeight();
  return true;
}
}

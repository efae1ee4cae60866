#include "setout/MIG_GradeModel.h"

#include "geometry/Mat.h"

namespace MIG {
namespace {
constexpr double LEVEL = ZETA::PI / 2, FLAT = 1e-10;
constexpr int FIRST_ACTUAL = GradeModelC::MI_ActHgtDif, LAST = GradeModelC::MI_ActGradeVH;

// How far the drive runs for each metre up; 0 for a level one.
double GetRatio(double angle) { return std::abs(angle) < FLAT ? 0 : 1 / std::tan(angle); }
}

GradeModelC::GradeModelC() {
  AddItem(MI_DefUseManualGrade, VT_Boolean);
  AddItem(MI_DefUseDefChainage, VT_Boolean);
  for (int item = MI_DefGradeAngle; item <= LAST; ++item)
    AddItem(item, item == MI_DefGradeDirection ? VT_Short : VT_Real);
  Reset(false);
}

void GradeModelC::Reset(bool actualOnly) {
  for (int item = FIRST_ACTUAL; item <= LAST; ++item) SetItemEmpty(item);
  m_measured.SetEmpty();
  if (actualOnly) return;
  SetDefinedGrade(0, false);
  SetItemVal(MI_DefUseDefChainage, false);
  SetItemVal(MI_DefChainage, 0.);
  SetItemVal(MI_DefChainageInc, 1.);
  SetItemVal(MI_DefGradeHgtShf, 0.);
  SetItemEmpty(MI_DefGradeHgt);
  m_line = {};
}

double GradeModelC::GetNumber(int item) const {
  double value = GMP::NaN();
  GetItemVal(item, value);
  return value;
}
void GradeModelC::SetNumber(int item, double value) {
  std::isnan(value) ? SetItemEmpty(item) : SetItemVal(item, value);
}
bool GradeModelC::IsOn(int item) const {
  bool on = false;
  GetItemVal(item, on);
  return on;
}

// ---- the slope

void GradeModelC::SetDefinedGrade(double angle, bool manual) {
  SetItemVal(MI_DefUseManualGrade, manual);
  SetItemVal(MI_DefGradeAngle, std::abs(angle));
  SetItemVal(MI_DefGradeDirection, angle < 0 ? GD_Negative : GD_Positive);
  TakeGrade(MI_DefGradeAngle);
}

void GradeModelC::TakeGrade(int item) {
  const double typed = GetNumber(item), angle = item == MI_DefGradeAngle ? typed : LEVEL - typed;
  if (item != MI_DefGradeAngle) SetNumber(MI_DefGradeAngle, angle);
  for (const int zenith : {MI_DefGradePercent, MI_DefGradeVH})
    if (zenith != item) SetNumber(zenith, LEVEL - angle);
}

double GradeModelC::GetSignedGrade() const {
  int direction = GD_Positive;
  GetItemVal(MI_DefGradeDirection, direction);
  return GetNumber(MI_DefGradeAngle) * (direction == GD_Negative ? -1 : 1);
}
double GradeModelC::GetShift() const {
  const double shift = GetNumber(MI_DefGradeHgtShf);
  return std::isnan(shift) ? 0 : shift;
}

// ---- the line

bool GradeModelC::SetLine(const SetupT& setup) {
  const double grade = GetSignedGrade(), length = setup.ForesightDist;
  const double start = setup.SetupPeg.GradeHeight + GetShift();
  const double azimuth = setup.ForesightAzimuth;
  Reset(true);
  const GMP::Point3DC from{setup.SetupPeg.X, setup.SetupPeg.Y, start};
  const GMP::Point3DC to{setup.SetupPeg.X + length * std::sin(azimuth), setup.SetupPeg.Y + length * std::cos(azimuth),
                         start + length * std::tan(grade)};
  const bool isMade = !std::isnan(to.GetX() + to.GetY() + to.GetZ()) && m_line.Create(from, to);
  if (!isMade) m_line = {};
  UpdateTarget();
  return isMade;
}

GMP::Point3DC GradeModelC::GetTarget() const {
  GMP::Point3DC target;
  const double chainage = GetNumber(MI_DefChainage);
  if (!IsOn(MI_DefUseDefChainage) || std::isnan(chainage) || !m_line.GetPointAt(chainage, 0, target)) return {};
  return target;
}
void GradeModelC::UpdateTarget() {
  const GMP::Point3DC target = GetTarget();
  SetNumber(MI_DefGradeHgt, target.IsEmpty() ? GMP::NaN() : target.GetZ());
}

void GradeModelC::MoveChainage(int steps) {
  SetNumber(MI_DefChainage, GetNumber(MI_DefChainage) + steps * GetNumber(MI_DefChainageInc));
  UpdateTarget();
  if (!m_measured.IsEmpty()) Calculate(GMP::Point3DC(m_measured));
}

bool GradeModelC::Calculate(const GMP::Point3DC& measured) {
  Reset(true);
  double chainage, offset;
  GMP::Point3DC onLine;
  if (m_line.GetGeometry().IsEmpty() || !m_line.Project(measured, chainage, offset) ||
      !m_line.GetPointAt(chainage, 0, onLine))
    return false;
  m_measured = measured;
  const bool isChosen = IsOn(MI_DefUseDefChainage);
  const double grade = GetSignedGrade();
  SetNumber(MI_ActChainage, chainage);
  SetNumber(MI_ActOffset, offset);
  SetNumber(MI_ActGradeAngle, grade);
  SetNumber(MI_ActGradeVH, GetRatio(grade));
  SetNumber(MI_ActGradeHgt, onLine.GetZ());
  if (isChosen) SetNumber(MI_ActDeltaChainage, GetNumber(MI_DefChainage) - chainage);
  SetNumber(MI_ActHgtDif, measured.GetZ() - (isChosen ? GetNumber(MI_DefGradeHgt) : onLine.GetZ()));
  return true;
}

bool GradeModelC::GetNextAim(GMP::Point3DC& aim) const {
  if (m_measured.IsEmpty()) return false;
  if (IsOn(MI_DefUseDefChainage)) return m_line.GetPointAt(GetNumber(MI_DefChainage), GetNumber(MI_ActOffset), aim);
  aim = {m_measured.GetX(), m_measured.GetY(), GetNumber(MI_ActGradeHgt)};
  return true;
}

double GradeModelC::GetDistanceToGoal() const {
  const double height = GetNumber(MI_ActHgtDif);
  return IsOn(MI_DefUseDefChainage) ? std::hypot(height, GetNumber(MI_ActDeltaChainage)) : std::abs(height);
}
}

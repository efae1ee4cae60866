#include "model/FAR_AppModel.h"

#include "FAR_Texts.h"
#include "app/Controls.h"
#include "app/HostNumbers.h"
#include "base/Clock.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "geometry/Mat.h"
#include "geometry/Rlx.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "measure/Humidity.h"
#include "measure/MeasResults.h"
#include "measure/Setup.h"

namespace FAR {
namespace {
using BoxC = GUI::MessageDialogC;
using HelperT = TBL::STP::SetupHelperC;
constexpr double GON = ZETA::PI / 200;
constexpr unsigned APP_MEASURING = 3, TXT_GoOnWithStation = 7358;

bool Refuse(TextTokenT text) {
  GUI::ShowMessage(BoxC::MT_Warning, 0, Text(text));
  return false;
}
bool TellNotWritten(const StringC& path) {
  GUI::ShowMessage(BoxC::MT_Error, 0, Text(M_FAR_NOT_WRITTEN, IO::Path::GetFileName(path)));
  return false;
}

// The file is made anew with the lines behind the old ones, so a full card leaves it as it was. The words of Rlx lines
// are found by their place: nothing may stand before the first one, not even a mark for UTF-8.
bool Append(const StringC& path, const std::vector<StringC>& lines, bool isRlx) {
  try {
    if (!IO::File::Exists(path)) return TellNotWritten(path);
    IO::StreamWriterC file(path, !isRlx);
    file.Create();
    file.AppendFile(path);
    for (const StringC& line : lines) {
      const std::string bytes = line.ToUtf8();
      file.WriteBytes(bytes.data(), bytes.size()).WriteNewLine();
    }
    file.Close();
    return true;
  } catch (const IO::IOException&) {
    return TellNotWritten(path);
  }
}

bool Send(const std::vector<StringC>& lines) {
  constexpr int buffer = 1024;
  TBL::RlxOutputS output;
  output.Load();
  ABL::ApplRemoteInterfaceC port(buffer);
  bool isSent = port.AttachToInterface(ABL::ApplRemoteInterfaceC::ApplInterfaceT(output.port));
  for (const StringC& line : lines) {
    const std::string bytes = line.ToAscii() + "\r\n";
    isSent = isSent && port.Send(bytes.data(), uint16_t(bytes.size()));
  }
  return isSent || TellNotWritten(Text(V_FAR_RS232));
}

// At least that wide, and always with a blank at its end.
StringC Column(const StringC& text, int width) {
  return text + StringC(std::wstring(size_t(std::max(1, width - text.GetLength())), L' '));
}
StringC Column(double value, int decimals, int width) {
  return Column(StringC::Formatted(decimals == 4 ? L"%.4f" : L"%.5f", value), width);
}
}

StringC FormatDifference(const Measure& difference) {
  using LineT = GUI::ComboLineCtrlC;
  StringC text = StringC::Formatted(L"Hz: %s  V: %s", GUI::Value2String(difference.Hz, LineT::IC_Angle, true),
                                    GUI::Value2String(difference.Vt, LineT::IC_Angle, true));
  if (!std::isnan(difference.Sd)) text += L" Sd: " + GUI::Value2String(difference.Sd, LineT::IC_Distance, true);
  return text;
}

AppModel::AppModel() {
  SetApplicationId(FAR_APP_ID);
  SetName(Text(T_FAR_APP_NAME_LIST));
  SetArchiveKey(1);
  SetArchiveVersion(2);
  for (double* tolerance : {&ToleranceHz, &ToleranceVt, &ToleranceDist}) Keep(*tolerance, 0, 1);
  Keep(RecDevice, RD_Memory, RD_RS232);
  Keep(TargetsFileType, TFT_Meo, TFT_Rlx);
  Keep(RlxPath);
  Keep(MeoPath);
  Load();
  TakeStationInForce();
  Station.Date = BSS::ClockC::Instance().Now();
  m_resection.SetCalculateScale(true);
}

// ---- station and targets

void AppModel::TakeStationInForce() {
  TPI::InstrumentSetupC station;
  station.Get();
  if (const StringC id = HelperT::GetStationId(); !id.IsEmpty())  // too long for the files: the user gives a short one
    Station.Id = m_lastId = RLX::FitsName(id) ? id : StringC();
  Station.InstrumentHeight = station.GetInstrumentHeight();
  if (station.GetStationPosition().GetNumOfDimensions() == 3)
    Station.Elevation = station.GetStationPosition().GetOrd3();
}

double AppModel::GetElevation() const {
  if (Station.UseElevation) return Station.Elevation;
  const SDI::PositionC& station = m_survey->GetSetup().GetStationPosition();
  return station.GetNumOfDimensions() == 3 ? station.GetOrd3() : 0;
}

bool AppModel::IsReadyToMeasure() const {
  if (!IO::File::Exists(MeoPath) || (RecDevice == RD_Memory && !IO::File::Exists(RlxPath)))
    return Refuse(M_FAR_ERR_FILE_MISSING);
  if (!RLX::FitsName(Station.Id)) return Refuse(M_FAR_ERR_STATION_NAME);
  if (m_targets.size() < 2) return Refuse(M_FAR_ERR_UNDEFINED_SET);
  const auto unfit = FindUnfitName();
  if (unfit == m_targets.end()) return true;
  const StringC id = (*unfit)->aim.Id;
  RLX::FitsName(id) ? GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id)
                    : GUI::ShowMessage(BoxC::MT_Warning, 0, Text(M_FAR_ERR_UNFIT_NAME, id));
  return false;
}

std::vector<TargetT>::const_iterator AppModel::FindUnfitName() const {
  return std::find_if(m_targets.begin(), m_targets.end(), [this](const TargetT& target) {
    const auto isSame = [&](const TargetT& other) { return RLX::SameName(other->aim.Id, target->aim.Id); };
    return !RLX::FitsName(target->aim.Id) || *std::find_if(m_targets.begin(), m_targets.end(), isSame) != target;
  });
}

bool AppModel::IsSameStation() const {
  return Station.Id == m_measuredStation.Id && m_targets == m_measuredTargets && !m_measuredTargets.empty();
}

bool AppModel::ApplyStation(bool isMoved) {
  const bool isSame = IsSameStation() && !isMoved;
  if (!isSame && HasResults() && !WriteMeoFile()) return false;
  if (!WriteBlock(!isSame)) return false;
  m_isStationLeft = isMoved || !StandsAtStation();
  if (m_isStationLeft) HelperT::DoubtStation();
  if (isMoved) {
    m_zero = NAN;
    for (const TargetT& target : m_targets) target->aim.Hz = target->aim.V = NAN;
  }
  if (!isSame) ForgetSets();
  m_measuredStation = Station;
  m_measuredTargets = m_targets;
  CorrectStation();
  return true;
}

// Another id in the files may be a corrected one, or that of the next place.
bool AppModel::StandsAtStation() {
  const StringC former = std::exchange(m_lastId, Station.Id);
  const bool isOfJob = HelperT::IsStationOfJob(), isSameId = former.IsEmpty() || former == Station.Id;
  if (HelperT::GetStationId().IsEmpty() || (isOfJob && isSameId && !HelperT::IsStationOfFormerDay())) return true;
  if (m_isStationLeft && !isOfJob) return false;  // the user has said so
  StringC question(APP_MEASURING, TXT_GoOnWithStation);
  question.Format(question, HelperT::DescribeStation());
  if (!GUI::Ask(0, question)) return false;
  HelperT::AcceptStation();
  return true;
}

void AppModel::CorrectStation() {
  if (!IsSameStation()) return;
  m_measuredStation = Station;
  TPI::InstrumentSetupC setup = m_survey->GetSetup();  // the station in force keeps its own height
  setup.SetInstrumentHeight(float(Station.InstrumentHeight));
  m_survey->SetSetup(setup);
}

void AppModel::ForgetSets() {
  m_seeksTargets = !std::all_of(m_targets.begin(), m_targets.end(), [](const TargetT& t) { return t->IsAimed(); });
  m_writtenPairs = 0;
  m_place = {};
  m_closings.clear();
  m_zeros.clear();
  m_lines.clear();
  m_resection.Targets()->Clear();
  for (const TargetT& target : m_targets) {
    target->measures.clear();
    target->average = {};
  }
}

void AppModel::ReadIds() {
  for (const TargetT& target : m_targets) {
    const StringC before = target->stored.GetId();
    target->stored.Find();
    if (const StringC id = target->stored.GetId(); id != before && RLX::FitsName(id)) target->aim.Id = id;
  }
}

void AppModel::ResetAll() {
  ForgetSets();
  m_targets.clear();
  m_measuredTargets.clear();
  m_zero = NAN;
}

// ---- the circle

// The targets turn with it: the first one may have been another one before.
void AppModel::SetZero(double hz) {
  m_zero = hz;
  const double first = m_targets.front()->aim.Hz;
  if (std::isnan(first)) return;
  for (const TargetT& target : m_targets)
    if (target->IsAimed()) MAT::AdjustAngle(target->aim.Hz -= first);
}
double AppModel::ToCircle(double hz) const {
  if (!std::isnan(m_zero)) hz -= m_zero;
  MAT::AdjustAngle(hz);
  return hz;
}
double AppModel::FromCircle(double hz) const {
  hz += m_zero;
  if (!std::isnan(hz)) MAT::AdjustAngle(hz);
  return hz;
}

// ---- the sets

bool AppModel::HasMeasures() const {
  return !m_targets.empty() && m_targets.front()->measures.size() > m_closings.size();
}

AppModel::CheckT AppModel::Check(size_t index, const Measure& m, bool isClosing, Measure& difference) const {
  difference = {};
  if (m.IsFaceI() != (GetFace() == 1)) return CK_WrongFace;
  const Position &target = *m_targets[index], &first = *m_targets.front();
  if (target.measures.empty()) return CK_Good;
  // The first target is compared with itself in the same face, once there is such a sight.
  const size_t sameFace = 2;
  Measure expected = ToFaceI(!isClosing && index == 0 && target.measures.size() >= sameFace
                                 ? target.measures[target.measures.size() - sameFace]
                                 : target.measures.back());
  if (!isClosing && index > 0) {  // the circle may have been turned since: what holds is the angle to the first target
    if (!target.average.IsEmpty()) expected = target.average;
    expected.Hz = ToFaceI(first.measures.back()).Hz + expected.HzRed;
  }
  difference = GetDifference(m, expected);
  const bool isGood = std::abs(difference.Hz) <= ToleranceHz && std::abs(difference.Vt) <= ToleranceVt &&
                      !(std::abs(difference.Sd) > ToleranceDist);
  return isGood ? CK_Good : CK_OutOfTolerance;
}

void AppModel::Take(size_t index, const Measure& m, const TPI::MeasDataC& data) {
  m_lines.emplace_back(m_targets[index], MakeLine(m, data));
  m_targets[index]->measures.push_back(m);
}

bool AppModel::CloseSet(const Measure& closing, const TPI::MeasDataC& data) {
  if (!WriteBlock(false)) return false;
  auto sights = m_lines;
  sights.emplace_back(m_targets.front(), MakeLine(closing, data));
  RLX::StreamFormatS format;
  format.words = {11, 21, 22, 31, 87, 51};
  std::vector<StringC> lines;
  for (auto& [target, line] : sights) {
    line.point = target->aim.Id;  // both may have been corrected since
    line.reflectorHeight = target->aim.Config.GetReflectorHeight();
    QTN_ASSERT(RLX::FormatMeasurement(line, format, lines.emplace_back()));
  }
  if (!WriteLines(lines)) return false;
  const size_t set = m_closings.size();
  const double orientation = GetOrientation(m_targets.front()->measures[set], closing);
  for (const TargetT& target : m_targets) {
    if (target->measures.size() <= set) continue;
    Measure& m = target->measures[set];
    m.HzRed = target == m_targets.front() ? 0 : m.Hz - orientation;
    MAT::AdjustAngle(m.HzRed);
  }
  m_closings.push_back(closing);
  m_zeros.push_back(m_zero);
  m_lines.clear();
  if (m_closings.size() % 2 == 0) UpdateAverages();
  return true;
}

void AppModel::DropSet() {
  m_lines.clear();
  m_resection.Targets()->Clear();
  for (const TargetT& target : m_targets)
    if (target->measures.size() > m_closings.size()) target->measures.resize(m_closings.size());
}

// Both sights of the first target count.
void AppModel::UpdateAverages() {
  std::vector<double> azimuths;
  for (const TargetT& target : m_targets) {
    std::vector<Measure> pairs;
    for (size_t set = 0; set + 1 < m_closings.size() && set + 1 < target->measures.size(); set += 2) {
      pairs.push_back(GetPairMean(target->measures[set], target->measures[set + 1]));
      if (target != m_targets.front()) continue;
      Measure closing = GetPairMean(m_closings[set], m_closings[set + 1]);
      closing.HzRed = 0;
      for (const Measure& mean : {pairs.back(), closing}) azimuths.push_back(mean.Hz + m_zeros[set]);
      pairs.push_back(closing);
    }
    target->average = GetMean(pairs);
  }
  m_firstAzimuth = MAT::MeanDirection(azimuths);
}

// ---- files

RLX::MeasurementS AppModel::MakeLine(const Measure& m, const TPI::MeasDataC& data) const {
  RLX::MeasurementS line;
  line.hz = m.Hz;
  line.v = m.Vt;
  line.slope = std::isnan(m.Sd) ? 0 : m.Sd;
  line.ppm = GetAir().GetPpmAtmospheric();
  line.constantMm = int(std::lround(data.GetReflectorConstant() * 1000));
  return line;
}

const TPI::CorrectionsC& AppModel::GetAir() const {
  m_air.Get();
  return m_air;
}

std::vector<StringC> AppModel::GetRlxHeader() const {
  const TPI::CorrectionsC& air = GetAir();
  RLX::StationBlockS block{Station.Id, Station.InstrumentHeight, GetElevation(), {}, {}};
  for (const TargetT& target : m_targets) {
    constexpr double highest = 9999;  // that the line has room for
    const double height = target->PositPoint.GetOrd3();
    block.targets.push_back(
        {target->aim.Id, target->aim.Config.GetReflectorHeight(), std::abs(height) <= highest ? height : 0});
  }
  return RLX::FormatStationBlock({Station.Date, air.GetDryTemperature(), air.GetPressure(), TPI::GetHumidity(air)},
                                 block);
}

bool AppModel::WriteLines(const std::vector<StringC>& lines) const {
  if (!QTN_ASSERT(!lines.empty())) return false;
  return RecDevice == RD_Memory ? Append(RlxPath, lines, true) : Send(lines);
}

bool AppModel::WriteBlock(bool isAnother) {
  constexpr size_t stationLine = 1;  // with its heights, which may have been corrected
  const std::vector<StringC> header = GetRlxHeader();
  StringC record = (RecDevice == RD_Memory ? RlxPath : StringC()) + L"\n" + header[stationLine];
  for (const TargetT& target : m_targets)
    record += StringC::Formatted(L"\n%s %f", target->aim.Id, double(target->aim.Config.GetReflectorHeight()));
  if (!isAnother && record == m_lastRecord) return true;
  if (!WriteLines(header)) return false;
  m_lastRecord = record;
  return true;
}

bool AppModel::ComputePosition(const Position& target, SDI::PositionC& position) const {
  if (m_place.GetNumOfDimensions() < 3 || std::isnan(target.average.Sd)) return false;
  using MeasT = SDI::TPSMeasDataC;
  MeasT sight;
  double azimuth = m_firstAzimuth + target.average.HzRed;
  MAT::AdjustAngle(azimuth);
  sight.SetFaceKind(MeasT::FK_Face1);
  sight.SetHzAngle(azimuth);
  sight.SetVAngle(target.average.Vt);
  sight.SetSlopeDist(target.average.Sd);
  sight.SetReflectorHeight(target.aim.Config.GetReflectorHeight());
  WZD::ReduceSight(sight, GetAir(), m_measuredStation.InstrumentHeight);
  sight.SetValidFlags(MeasT::V_HzAngle | MeasT::V_VAngle | MeasT::V_SlopeDist | MeasT::V_HzDist | MeasT::V_HeightDiff);
  return MAT::PolarPoint(position, m_place, sight, 0, m_measuredStation.InstrumentHeight) == MAT::MAT_3DSolution;
}

bool AppModel::WriteMeoFile() {
  const StationS& station = m_measuredStation;
  const TPI::CorrectionsC& air = GetAir();
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(station.Date, year, month, day, hour, minute, second);
  StringC head = StringC::Formatted(L"STATION : %s DATE : %02d%02d%04d T : %.0f P : %.0f H : %.0f", station.Id, day,
                                    month, year, air.GetDryTemperature(), air.GetPressure(), TPI::GetHumidity(air));
  if (station.UseElevation) head += StringC::Formatted(L" ALT : %.4f", station.Elevation);
  std::vector<StringC> lines{head};
  for (const TargetT& target : m_measuredTargets) {
    const Measure& mean = target->average;
    if (mean.IsEmpty()) continue;
    const double distance = std::isnan(mean.Sd) ? 0 : mean.Sd;
    constexpr int width = 10, wide = 15;
    StringC line = Column(station.Id, width) + Column(target->aim.Id, width);
    for (const double value : {mean.HzRed / GON, mean.Vt / GON, distance,
                               distance - distance * double(air.GetPpmAtmospheric()) * 1e-6, station.InstrumentHeight})
      line += Column(value, 5, width);
    StringC reflector = target->aim.Config.GetReflectorName();
    reflector.Replace(L"\"", L"'");
    line += StringC::Formatted(L"%.5f \"%s\"", double(target->aim.Config.GetReflectorHeight()),
                               reflector.IsEmpty() ? StringC(L"Unknown reflector") : reflector);
    if (SDI::PositionC place; ComputePosition(*target, place))
      line +=
          L" " + Column(place.GetOrd2(), 4, wide) + Column(place.GetOrd1(), 4, wide) + Column(place.GetOrd3(), 4, wide);
    lines.push_back(line);
  }
  if (!Append(MeoPath, lines, false)) return false;
  m_writtenPairs = GetSetCount() / 2;
  return true;
}

bool AppModel::ConfirmLeaving() {
  constexpr int message = 8007;
  const bool isWritten = !HasResults() || WriteMeoFile();
  return (isWritten && !HasOpenPair()) || GUI::Ask(message, Text(M_FAR_DROP_SETS));
}

// ---- the instrument was moved

int AppModel::CountKnownTargets() const {
  return int(
      std::count_if(m_targets.begin(), m_targets.end(), [](const TargetT& target) { return target->IsKnown(); }));
}

void AppModel::CheckStation(const Position& target) {
  constexpr double same = 0.1;
  const SDI::PositionC &seen = m_survey->GetPosition(), &known = target.PositPoint;
  const bool isInPlace = target.IsKnown() && MAT::GetPlanDistance(seen, known) < same;
  if (isInPlace && !HelperT::IsStationOfJob()) HelperT::AcceptStation();
  // An instrument that was never set up has coordinates, too: those of the origin.
  const bool hasPlace = !HelperT::GetStationId().IsEmpty() && HelperT::IsStationOfJob();
  m_place = hasPlace ? m_survey->GetSetup().GetStationPosition() : SDI::PositionC();
}

void AppModel::AddResectionTarget(const Position& measured) {
  if (!m_seeksTargets || !measured.IsKnown()) return;
  const auto known = WZD::ResectionTarget::Create();
  known->SetName(measured.aim.Id);
  known->SetControlPoint(measured.PositPoint);
  TPI::MeasDataC sight = m_survey->GetMeasData();
  MAT::ConvertToFace1(sight);
  known->SetObservation(sight, m_survey->GetPosition());
  known->AdjustUsage(WZD::ResectionTarget::PT_All);
  m_resection.Targets()->Add(known);
  if (m_resection.Targets()->Count() < 2) return;

  m_resection.SetSetupOld(m_survey->GetSetup());
  m_resection.SetTpsCorrection(GetAir());
  m_resection.Calculate(false);
  const WZD::ResectionResults& results = *m_resection.Results();
  if (results.GetPositionStatus() != WZD::ResectionResults::RS_Ok || results.FoundTwoSolutions()) return;
  for (const TargetT& target : m_targets) {
    if (!target->IsKnown() || m_resection.Targets()->Exist(target->aim.Id)) continue;
    double hz, v;
    if (TBLEx::DirectionToPoint(target->PositPoint, target->aim.Config.GetReflectorHeight(),
                                m_resection.GetSetupComputed(), hz, v)) {
      target->aim.Hz = ToCircle(hz);
      target->aim.V = v;
    }
  }
}
}

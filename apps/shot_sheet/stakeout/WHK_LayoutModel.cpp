#include "stakeout/WHK_LayoutModel.h"

#include "WHK_Texts.h"
#include "config/WHK_KeptValues.h"
#include "geometry/Mat.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "survey/WHK_HzInstrument.h"

namespace WHK {
namespace {
using BoxC = GUI::MessageDialogC;
enum ArchiveT { KEY_Line = 1, KEY_Grid = 2, VERSION = 1 };
constexpr int MSG_AskStore = 8666;

StringC Pad(double number, int width, int decimals, char fill) {
  std::string digits = FormatNumber(number, decimals);
  if (int(digits.size()) < width) digits.insert(0, size_t(width) - digits.size(), fill);
  return StringC(digits);
}
}

int GetDecimalCount(double value) {
  const std::string digits = FormatNumber(value, 2);
  return digits.ends_with("00") ? 0 : digits.ends_with('0') ? 1 : 2;
}

LayoutModelC::LayoutModelC(ConfigModelC& config) : BaseModelC(config, MM_SingleFace) {
  const StringC& name = config.files.strLayout;
  if (name.IsEmpty()) return;
  int skipped = 0;
  m_file.Load(name, skipped) ? TellSkippedRows(name, skipped) : TellUnreadable(name);
}

StringC LayoutModelC::FormatPointId(const StakeNumberS& number) const {
  if (!std::isfinite(number.line) || !std::isfinite(number.point)) return {};
  constexpr int widths[] = {4, 6, 7};
  const int decimals = GetDecimalCount(number.point);
  const StringC point = Pad(number.point, widths[decimals], decimals, '0');
  return (GetLayout().IsGrid() ? Pad(number.line, 4, GetDecimalCount(number.line), ' ') : Pad(number.line, 0, 0, ' ')) +
         point;
}

// ---- the stake

bool LayoutModelC::ComputeDefStakeoutValues() {
  const StakeNumberS& number = m_data.defined;
  m_data.source = SS_None;
  m_data.stakeoutPt = {};
  m_data.layoutDist = m_data.layoutHz = GMP::NaN();
  if (const GMP::Point3DC* place = m_file.Find(number.line, number.point)) {
    m_data.stakeoutPt = *place;
    m_data.source = SS_LayoutFile;
  } else if (GetLayout().GetPosition(number, m_data.defOffInline, m_data.defOffCross, m_data.stakeoutPt)) {
    m_data.source = SS_Computed;
  } else {
    return false;
  }
  GetSurveyModel()->SetPointId(FormatPointId(number));
  LookFromStation();
  return true;
}

void LayoutModelC::SetStakeoutPoint(const GMP::Point3DC& place) {
  m_data.stakeoutPt = place;
  m_data.source = SS_Coordinates;
  GetSurveyModel()->SetPointId(FormatPointId(m_data.defined));
  LookFromStation();
}

void LayoutModelC::LookFromStation() {
  const CsvPointC& station = GetConfigModel().setup.setup;
  GetDirectionAndDistance(m_data.stakeoutPt, {station.Easting, station.Northing}, &m_data.layoutHz, &m_data.layoutDist);
  m_data.layoutDist /= GetLayout().GetScaleFactor(m_data.defined);
}

// ---- the way to it

void LayoutModelC::ComputeActStakeoutValues() {
  const double none = GMP::NaN();
  m_data.actual = {m_data.defined.kind, none, none};
  m_data.actOffCross = m_data.deltaDist = m_data.deltaHz = m_data.deltaOffInline = m_data.deltaOffCross = none;
  double hz = 0;
  if (GetLiveDirection(hz) && std::isfinite(m_data.layoutHz))
    m_data.deltaHz = MAT::AngleDifference(hz, m_data.layoutHz);
  const TPI::MeasDataC& measured = GetSurveyModel()->GetMeasData();
  const SDI::PositionC& position = GetSurveyModel()->GetPosition();
  if (!measured.IsSlopeDistValid() || position.GetNumOfDimensions() < 2) return;
  m_data.deltaDist = m_data.layoutDist - measured.GetHorizontalDist() / GetLayout().GetScaleFactor(m_data.defined);
  const GMP::Point3DC here = GMP::ToPoint(position);
  if (!GetLayout().Project(here, m_data.actual, m_data.actOffCross)) m_data.actual.line = m_data.actual.point = none;
  if (!GetLayout().GetWay(m_data.defined, here, m_data.stakeoutPt, m_data.deltaOffInline, m_data.deltaOffCross))
    m_data.deltaOffInline = m_data.deltaOffCross = none;
}

bool LayoutModelC::CheckLayoutTolerances(StringC& record) const {
  record.Empty();
  if (m_data.source != SS_Computed) return true;
  StringC text;
  const auto check = [&](double difference, double tolerance, TextTokenT caption, const wchar_t* mark) {
    if (std::abs(difference) <= tolerance) return;
    const StringC value = std::isfinite(difference)
                              ? GUI::Value2String(difference, GUI::ComboLineCtrlC::IC_Distance, true)
                              : Text(M_WHK_DIFFERENCE_UNKNOWN);
    text += L"\n" + Text(caption) + L" = " + value;
    record += mark;
  };
  const ParametersC& limits = GetConfigModel().parameters;
  check(m_data.deltaOffInline, limits.inLineTolerance, P_WHK_DELTA_OFFSET_INLINE, L"#IO ");
  check(m_data.deltaOffCross, limits.crossLineTolerance, P_WHK_DELTA_OFFSET_CROSSLINE, L"#CO ");
  if (!text.IsEmpty() &&
      !GUI::Ask(MSG_AskStore, Text(M_WHK_LAYOUT_TOLERANCE_EXCEED) + text + L"\n" + Text(M_WHK_CONFIRMATION_STORE_POINT),
                BoxC::MT_Warning))
    return false;
  const auto addOffset = [&](const char* name, double offset) {
    if (offset != 0) record += StringC("#" + std::string(name) + "=" + FormatNumber(offset, 3) + " ");
  };
  addOffset("DefOffInline", m_data.defOffInline);
  addOffset("DefOffCross", m_data.defOffCross);
  return true;
}

// ---- kept for the next start

void LayoutModelC::SetStaked() {
  m_data.previous = m_data.defined;
  QTN_ASSERT(StoreCfgSetData());
}

bool LayoutModelC::LoadCfgSetData() {
  StringC spare;  // two places that older versions have used
  StakeNumberS& last = m_data.previous;
  if (!GetLayout().IsGrid()) return LoadValues(KEY_Line, VERSION, spare, spare, last.line, last.point);
  const bool isThere = LoadValues(KEY_Grid, VERSION, spare, spare, last.line, last.point, last.kind);
  if (last.kind != GK_Source) last.kind = GK_Receiver;
  return isThere;
}

bool LayoutModelC::StoreCfgSetData() const {
  const StringC spare;
  const StakeNumberS& last = m_data.previous;
  if (!GetLayout().IsGrid()) return StoreValues(KEY_Line, VERSION, spare, spare, last.line, last.point);
  return StoreValues(KEY_Grid, VERSION, spare, spare, last.line, last.point, last.kind);
}
}

#include "causeway/setout/CW_SetoutModel.h"

#include "CW_Texts.h"
#include "app/SystemState.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_QualityCheck.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "map/Calculator.h"

namespace CW {
// ---- Groups

SetoutDataI::~SetoutDataI() = default;
bool SetoutDataI::InitValue(int) { return false; }
void SetoutDataI::Init() {}
bool SetoutDataI::SetOnGround(int, const RCL::DoubleC&) { return false; }
#define CW_ITEM(T, N) \
  bool SetoutDataI::Set##N(int, const T&) { return false; }
CW_ITEMS(CW_ITEM)
#undef CW_ITEM
#define CW_ITEM(T, N) \
  bool SetoutDataI::Get##N(int, T&) const { return false; }
CW_ITEM(RCL::ChainageC, Chainage)
CW_ITEM(RCL::DoubleC, Double)
CW_ITEM(int32_t, Long)
CW_ITEM(bool, Bool)
CW_ITEM(GMP::LineC, Line)
CW_ITEM(GMP::Point3DC, Pt3D)
CW_ITEM(CrossingsT, Int3DCollection)
#undef CW_ITEM
// The name of the task, as each kind of set-out shows it
bool SetoutDataI::GetStr(int item, StringC& value) const {
  static constexpr std::array TASK_NAMES{MVI_NamTskDtm, MVI_NamTskCrn, MVI_NamTskLay,
                                         MVI_NamTskSlp, MVI_NamTskStl, MVI_NamTskXsl};
  if (std::find(TASK_NAMES.begin(), TASK_NAMES.end(), item) == TASK_NAMES.end()) return false;
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  if (task) value = task->GetTaskName();
  return task != nullptr;
}

// ---- The model

struct SetoutModelC::DataS {
  std::vector<std::unique_ptr<SetoutDataI>> groups;
  ListT<CrossSectionC> sections;
  ODM::DbApplicationRefC application;
  Ptr<GMP::SpatialReferenceC> reference;
  bool isDtmActive = false, is2ndDtmActive = false, isReverse = false, isOutsideDtm = false;
};

SetoutModelC::SetoutModelC() : m(std::make_unique<DataS>()) {}
SetoutModelC::~SetoutModelC() = default;

bool SetoutModelC::AddSetoutData(std::unique_ptr<SetoutDataI> group) {
  if (!QTN_ASSERT(group && m->groups.size() < 20)) return false;
  m->groups.push_back(std::move(group));
  return true;
}

#define CW_ITEM(T, N)                                                                                            \
  T SetoutModelC::Get##N(int item) const {                                                                       \
    T value{};                                                                                                   \
    for (const auto& group : m->groups)                                                                          \
      if (group->Get##N(item, value)) return value;                                                              \
    if constexpr (!std::is_same_v<T, RCL::ChainageC> && !std::is_same_v<T, StringC>) QTN_REPORT("No such item"); \
    return T{};                                                                                                  \
  }                                                                                                              \
  void SetoutModelC::Set##N(int item, const T& value) {                                                          \
    for (const auto& group : m->groups)                                                                          \
      if (group->Set##N(item, value)) return;                                                                    \
    QTN_REPORT("No such item");                                                                                  \
  }
CW_ITEMS(CW_ITEM)
#undef CW_ITEM

void SetoutModelC::SetOnGround(int item, const RCL::DoubleC& length) {
  for (const auto& group : m->groups)
    if (group->SetOnGround(item, length)) return;
  QTN_REPORT("No such item");
}
void SetoutModelC::InitValue(int item) {
  for (const auto& group : m->groups)
    if (group->InitValue(item)) return;
}
void SetoutModelC::InitSetoutData(int kind) {
  for (const auto& group : m->groups) {
    if (kind != 0 && group->GetSetoutDataType() != kind) continue;
    group->Init();
    if (kind != 0) return;
  }
  if (kind != 0) return;
  m->sections.Clear();
  m->isDtmActive = m->is2ndDtmActive = false;
  SetPt3D(MVI_MeasPoint, {}), SetPt3D(MVI_LastPoint, {});
}

ListT<CrossSectionC>* SetoutModelC::GetSectionCollection() { return &m->sections; }
Ptr<CrossSectionC> SetoutModelC::GetSection() const {
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  Ptr<CrossSectionC> section;
  if (QTN_ASSERT(task)) m->sections.GetItem(m->sections.GetCount() > 1 ? task->GetSelectedLayerIndex() : 0, section);
  return section;
}
void SetoutModelC::FillPlotCrossSection() {
  const auto section = GetSection();
  const RCL::DoubleC offset = GetDouble(MVI_RefHos), height = GetDouble(MVI_ActHgtCtl) + GetDouble(MVI_RefVos);
  if (section && offset.IsValid() && height.IsValid())
    section->AddAdditionalNode(MakePtr<CrossSectionNodeC>(offset, height, USE_Profile));
}

float SetoutModelC::GetTargetHeight() const {
  const auto* road = dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road));
  return QTN_ASSERT(road) ? road->GetTargetHeight() : 0;
}
float SetoutModelC::GetVerticalOffset() const {
  const auto* road = dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road));
  return QTN_ASSERT(road) ? road->GetVerticalOffset() : 0;
}

ODM::DbApplicationRefC SetoutModelC::GetDbApplication() const { return m->application; }
void SetoutModelC::SetDbApplication(const ODM::DbApplicationRefC& application) { m->application = application; }
bool SetoutModelC::IsOrientationReverse() const { return m->isReverse; }
void SetoutModelC::SetOrientationReverse(bool on) { m->isReverse = on; }
bool SetoutModelC::GetDtmActive() const { return m->isDtmActive; }
void SetoutModelC::SetDtmActive(bool on) { m->isDtmActive = on; }
bool SetoutModelC::Get2ndDtmActive() const { return m->is2ndDtmActive; }
void SetoutModelC::Set2ndDtmActive(bool on) { m->is2ndDtmActive = on; }
bool SetoutModelC::WasOutsideDtm() const { return m->isOutsideDtm; }
void SetoutModelC::SetOutsideDtm(bool on) { m->isOutsideDtm = on; }
Ptr<GMP::SpatialReferenceC> SetoutModelC::GetCurrentPosSpatialReference() const { return m->reference; }
void SetoutModelC::SetCurrentPosSpatialReference(const Ptr<GMP::SpatialReferenceC>& reference) {
  m->reference = reference;
}

// ---- The switches that the user finds again

namespace {
constexpr std::array SWITCHES{MVI_ApplyDefOff, MVI_ApplyOffAngle, MVI_ApplyDefOff2ndLine};
constexpr unsigned SWITCHES_KEY = 26, SWITCHES_VERSION = 1;
}

bool SetoutModelC::LoadCfgSetData() {
  if (ConfigContainerC::Instance()->IsCheckSetoutActive()) return false;
  CPI::ConfigSetArchiveC archive(CW_APP_ID, SWITCHES_KEY);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != SWITCHES_VERSION) return false;
  std::array<bool, SWITCHES.size()> values;
  for (bool& value : values)
    if (!archive.Read(value)) return false;
  for (size_t i = 0; i < values.size(); ++i) SetBool(SWITCHES[i], values[i]);
  return true;
}
bool SetoutModelC::StoreCfgSetData() {
  if (ConfigContainerC::Instance()->IsCheckSetoutActive()) return false;
  CPI::ConfigSetArchiveC archive(CW_APP_ID, SWITCHES_KEY);
  if (!archive.SetVersionNumber(SWITCHES_VERSION)) return false;
  for (int item : SWITCHES)
    if (!archive.Write(GetBool(item))) return false;
  return archive.Store();
}
bool SetoutModelC::IsStoreModifiedCoordinates() const { return true; }

// ---- Guidance

namespace {
double Normalise(double angle) {
  MAT::AdjustAngle(angle);
  return angle;
}
// Of a way; undefined when it has no length
RCL::DoubleC GetAzimuth(const GMP::Point3DC& from, const GMP::Point3DC& to) {
  const double east = to.GetX() - from.GetX(), north = to.GetY() - from.GetY();
  return std::hypot(east, north) > 0 ? RCL::DoubleC(Normalise(std::atan2(east, north))) : RCL::DoubleC();
}

void FaceAlignment(SetoutModelC& model) {
  const RCL::DoubleC tangent = model.GetDouble(MVI_ActTngCtl);
  const double way = model.GetDouble(MVI_DefStaInc) < 0.0 ? -1 : 1;  // against the chainage
  model.SetDouble(MVI_FacedDirection, tangent.IsValid() && way < 0
                                          ? RCL::DoubleC(Normalise(tangent.GetDbl() + std::numbers::pi))
                                          : tangent);
  model.SetDouble(MVI_ShownAlong, way * model.GetDouble(MVI_DelSta));
  model.SetDouble(MVI_ShownAcross, way * model.GetDouble(MVI_DelHosPntStk));
}

// Outwards from the instrument, and to the right of one who faces it
void SetWayFromStation(SetoutModelC& model, const GMP::Point3DC& station, const GMP::Point3DC& measured,
                       const GMP::Point3DC& defined) {
  const double toPoint = MAT::GetPlanDistance(measured, station), toDefined = MAT::GetPlanDistance(defined, station);
  RCL::DoubleC turn = GetAzimuth(station, measured) - GetAzimuth(station, defined);
  if (double angle = turn.GetDbl(); turn.IsValid()) {
    MAT::AdjustAngle(angle, -std::numbers::pi, std::numbers::pi);
    turn = angle;
  }
  model.SetDouble(MVI_WayTurn, turn), model.SetDouble(MVI_WayLength, toPoint - toDefined);
  model.SetDouble(MVI_WayDirection, GetAzimuth(station, defined));
  model.SetDouble(MVI_WayAlong, RCL::Cos(turn) * toDefined - toPoint);
  model.SetDouble(MVI_WayAcross, RCL::Sin(turn) * toDefined);
  model.SetDouble(MVI_ShownAlong, RCL::Cos(turn) * toPoint - toDefined);
  model.SetDouble(MVI_ShownAcross, RCL::Sin(-turn) * toPoint);
}
}

void SetoutModelC::CalcGuidanceValues() {
  const GMP::Point3DC measured = GetPt3D(MVI_MeasPoint);
  const GMP::Point3DC defined(GetDouble(MVI_DefEst).GetDbl(), GetDouble(MVI_DefNor).GetDbl());
  if (!measured.HasPlan() || !defined.HasPlan()) {
    for (int item : {MVI_FacedDirection, MVI_ShownAlong, MVI_ShownAcross, MVI_ActDstDefPnt, MVI_ActDirDefPnt,
                     MVI_TurnToDefPnt, MVI_WayTurn, MVI_WayLength, MVI_WayDirection, MVI_WayAlong, MVI_WayAcross})
      InitValue(item);
    return;
  }
  const auto* road = dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road));
  if (!QTN_ASSERT(road)) return;
  const int type = GetOrientation();
  GMP::Point3DC station;

  switch (type) {
    case ORIENTATE_North:
      SetDouble(MVI_FacedDirection, 0.0);
      break;
    case ORIENTATE_Sun: {
      double sun = 0;
      SetDouble(MVI_FacedDirection, MAT::CalcSunAzimuth(measured, sun) ? sun : 0.0);
      break;
    }
    case ORIENTATE_LastPoint:
    case ORIENTATE_DesignPoint:
    case ORIENTATE_Point:
      SetStr(MVI_FacedName, GetSetting<StringC>(RoadConfigModelC::MI_strLastPoint + type - ORIENTATE_LastPoint));
      SetDouble(MVI_FacedDirection, GetAzimuth(measured, GMP::Point3DC(GetDouble(MVI_FacedEst).GetDbl(),
                                                                       GetDouble(MVI_FacedNor).GetDbl())));
      break;
    case ORIENTATE_Arrow: {  // where the surveyor walks, as long as he is on his way
      const GMP::Point3DC last = GetPt3D(MVI_LastPoint);
      if (MAT::GetPlanDistance(defined, measured) > 0.5 && last.HasPlan() &&
          0.1 * (GetDouble(MVI_MeasTime) - GetDouble(MVI_LastTime)) < MAT::GetPlanDistance(last, measured))
        SetDouble(MVI_FacedDirection, GetAzimuth(last, measured));
      break;
    }
    case ORIENTATE_Station:
      if (!road->GetStationPosition(station)) station.SetEmpty();
      SetDouble(MVI_FacedDirection, !station.HasPlan() ? RCL::DoubleC()
                                    : m->isReverse     ? GetAzimuth(station, defined)
                                                       : GetAzimuth(defined, station));
      break;
    case ORIENTATE_Alignment:
      FaceAlignment(*this);
      break;
    default:
      break;
  }

  SetDouble(MVI_ActDstDefPnt, MAT::GetPlanDistance(measured, defined));
  SetDouble(MVI_ActDirDefPnt, GetAzimuth(measured, defined));
  SetDouble(MVI_TurnToDefPnt, GetDouble(MVI_ActDirDefPnt) - GetDouble(MVI_FacedDirection));

  if (type == ORIENTATE_Station) {
    if (QTN_ASSERT(!ABL::QuerySystemState())) SetWayFromStation(*this, station, measured, defined);
    return;
  }
  SetDouble(MVI_WayLength, GetDouble(MVI_ActDstDefPnt)), SetDouble(MVI_WayDirection, GetDouble(MVI_ActDirDefPnt));
  RCL::DoubleC turn = GetDouble(MVI_TurnToDefPnt);
  if (turn < -std::numbers::pi) turn += 2 * std::numbers::pi;
  if (turn > std::numbers::pi) turn -= 2 * std::numbers::pi;
  SetDouble(MVI_WayTurn, turn);
  const RCL::DoubleC along = GetDouble(MVI_WayLength) * RCL::Cos(turn),
                     across = GetDouble(MVI_WayLength) * RCL::Sin(turn);
  SetDouble(MVI_WayAlong, along), SetDouble(MVI_WayAcross, across);
  if (type == ORIENTATE_Alignment) return;
  const double sign = type == ORIENTATE_North ? -1 : 1;
  SetDouble(MVI_ShownAlong, sign * along), SetDouble(MVI_ShownAcross, sign * across);
}

// ---- Tolerances

bool SetoutModelC::CheckTolerance(StringC& text1, StringC& text2, StringC& text3) {
  using ConfigT = RoadConfigModelC;
  if (!GetSetting<bool>(ConfigT::MI_bQualityCheck)) return true;
  const auto tell = [](StringC& text, TextTokenT token, const RCL::DoubleC& value) {
    text = Text(token) + L": " + GUI::Value2String(value.GetDbl(), GUI::ComboLineCtrlC::IC_Distance, true);
  };
  const auto checkDistance = [&](StringC& text, int item, int limitItem, TextTokenT token) {
    const RCL::DoubleC value = GetDouble(item);
    if (value.Abs() > GroundDistToGrid(GetSetting<double>(limitItem))) tell(text, token, GridDistToGround(value));
  };
  const auto checkChainage = [&](StringC& text) {
    checkDistance(text, MVI_DelSta, ConfigT::MI_dChainageLimit, P_CW_CHK_CHAIN_TOL_TOK);
  };
  const auto checkOffset = [&](StringC& text) {
    checkDistance(text, MVI_DelHosPntStk, ConfigT::MI_dOffsetLimit, P_CW_CHK_OFFSET_TOL_TOK);
  };
  const auto checkPosition = [&](StringC& text) {
    checkDistance(text, MVI_ActDstDefPnt, ConfigT::MI_dPositionLimit, P_CW_CHK_POSITION_LIMIT_TOK);
  };
  const auto checkHeight = [&](StringC& text) {
    const RCL::DoubleC above = -GetDouble(MVI_ToTargetHeight);
    if (above > GetSetting<double>(ConfigT::MI_dHeightLimitUp)) tell(text, P_CW_CHK_HEIGHT_PLUS_TOL_TOK, above);
    if (above < GetSetting<double>(ConfigT::MI_dHeightLimitDown)) tell(text, P_CW_CHK_HEIGHT_MINUS_TOL_TOK, above);
  };
  switch (GetSetting<short>(ConfigT::MI_nQualityCheckType)) {
    case QUAL_ChOffHt:
      checkHeight(text3);
      [[fallthrough]];
    case QUAL_ChOff:
      checkChainage(text1), checkOffset(text2);
      return true;
    case QUAL_PosHt:
      checkHeight(text2);
      [[fallthrough]];
    case QUAL_Pos:
      checkPosition(text1);
      return true;
    case QUAL_Ht:
      checkHeight(text1);
      return true;
    default:
      return false;
  }
}

bool SetoutModelC::IsOutOfTolerance() {
  StringC text1, text2, text3;
  QTN_ASSERT(CheckTolerance(text1, text2, text3));
  if (text1.IsEmpty() && text2.IsEmpty() && text3.IsEmpty()) return false;
  using BoxT = GUI::MessageDialogC;
  return GUI::ShowMessage(BoxT::MT_Warning, 6617, CW_APP_ID, M_CW_WARNING_6617_TOK, BoxT::MBR_Ok | BoxT::MBR_Cancel, -1,
                          text1, text2, text3) != BoxT::MBR_Ok;
}
}

#include "model/KNM_Model.h"

#include "base/Archive.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "description/KNM_StakeDescription.h"
#include "gtk/model/GTK_Model.h"
#include "gtk/reference/GTK_DesignPointsManager.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "inventory/rules/ATY_Codelist.h"
#include "job/KeptPoint.h"
#include "job/Transaction.h"
#include "job/Values.h"
#include "model/KNM_TypedDefinition.h"
#include "stakeout/Controller.h"

namespace KNM {
namespace {
constexpr unsigned KEY_WorkingState = 0, STATE_VERSION = 6;
constexpr double LEVEL = std::numbers::pi / 2;

SwiftMarkModelC* s_model = nullptr;  // of the run

void CloseLine(GTK::GtkReferenceGeometryC& line) {  // it has a corner where it begins and ends
  if (line.IsClosedLine()) line.MarkAsArea();
}

bool BuildReference(GTK::GtkModelC& gtk, const GMP::GeometryC& geometry, const StringC& name) {
  if (!gtk.CreateReferenceGeometry(geometry, name)) return false;
  CloseLine(*gtk.GetReferenceGeometry());
  return true;
}

ODM::DbDatabaseC* OpenJob(ABL::JobHelperC& helper, const JobChoiceS& choice) {
  helper.Close();
  return choice.uniqueName.IsEmpty() ? nullptr : helper.Open(choice.uniqueName, choice.device);
}
}

struct SwiftMarkModelC::DataS {
  JobChoiceS StakeDataJob, DtmJob;
  TYPE_ReferenceType ReferenceType = RFT_SinglePoint;
  StringC PointIdDefinition, StoredLine;
  TypedCommandS commands[CK_Count] = {{CK_PointRange, L"*"}, {CK_Line},     {CK_Arc},
                                      {CK_Azimuth},          {CK_Distance}, {CK_Slope}};
  bool PointByDirection = false;
  double PointByDirectionDistance = 0, PointByDirectionAzimuth = 0, Slope = LEVEL, StartChainage = 0, Offset = 0,
         Chainage = 0;
  TYPE_IncrementModeT ChainageStep = IM_None;
  TYPE_HeightToUseT HeightToUse = HTU_None;
  double UserHeight = GMP::NaN(), HeightOffset = 0;
  ExportChoiceS ExportChoice;
  ATY::CodeFilterS codeFilter;
  MultipleHeightsT MultipleHeights;
  StringC LastCode;
  TYPE_MultiHeightOffsetMethodT MultiHeightOffsetMethod = MHO_ToFirst;

  ABL::JobHelperC measJob, stakeDataJob, dtmJob;
  ConfigModelC* config = nullptr;
  SDI::PositionC MeasLocalPosition;

  Ptr<GTK::GtkModelC> gtk;
  std::unique_ptr<GTK::GtkDesignPointsManagerC> designPoints;
  std::optional<TypedDefinitionS> definition;  // as it was when the stake-out began, or last followed
  SDI::PositionC chosen, design;
  OBS::SubjectC designSubject;
  uint32_t designId = 0;
  std::vector<uint32_t> range;
  ODM::KeptPointC designPoint;
  std::vector<ODM::KeptPointC> rangePoints;
  size_t rangeIndex = 0;
};

SwiftMarkModelC* GetModel() { return s_model; }
bool StoreApplConfigData() { return s_model && s_model->StoreWorkingState(); }

SwiftMarkModelC::SwiftMarkModelC() : m(std::make_unique<DataS>()) {
  m->measJob.Open(ABL::JobHelperC::JUT_MeasJob);
  s_model = this;
}
SwiftMarkModelC::~SwiftMarkModelC() {
  if (s_model == this) s_model = nullptr;
}

#define KNM_VALUE(T, Name)                                 \
  T SwiftMarkModelC::Get##Name() const { return m->Name; } \
  void SwiftMarkModelC::Set##Name(const T& value) { m->Name = value; }

KNM_VALUE(TYPE_ReferenceType, ReferenceType)
KNM_VALUE(StringC, PointIdDefinition)
KNM_VALUE(StringC, StoredLine)
KNM_VALUE(bool, PointByDirection)
KNM_VALUE(double, PointByDirectionDistance)
KNM_VALUE(double, PointByDirectionAzimuth)
KNM_VALUE(double, Slope)
KNM_VALUE(double, StartChainage)
KNM_VALUE(double, Offset)
KNM_VALUE(TYPE_HeightToUseT, HeightToUse)
KNM_VALUE(double, UserHeight)
KNM_VALUE(double, HeightOffset)
KNM_VALUE(ExportChoiceS, ExportChoice)
KNM_VALUE(TYPE_MultiHeightOffsetMethodT, MultiHeightOffsetMethod)
KNM_VALUE(MultipleHeightsT, MultipleHeights)
KNM_VALUE(StringC, LastCode)
KNM_VALUE(SDI::PositionC, MeasLocalPosition)
#undef KNM_VALUE

const StringC& SwiftMarkModelC::GetCommand(CommandKindT kind) const { return m->commands[kind].text; }
void SwiftMarkModelC::SetCommand(CommandKindT kind, const StringC& text) { m->commands[kind].text = text; }

double SwiftMarkModelC::GetChainage() const { return m->Chainage; }
void SwiftMarkModelC::SetChainage(double chainage, TYPE_IncrementModeT step) {
  m->Chainage = chainage;
  m->ChainageStep = step;
}

bool SwiftMarkModelC::IsLevel() const { return std::abs(m->Slope - LEVEL) < 1e-12; }
double SwiftMarkModelC::GetRise(double distance) const {
  const double fall = std::tan(m->Slope);
  return IsLevel() || std::abs(fall) < 1e-12 ? 0 : distance / fall;
}

// ---- jobs

JobChoiceS SwiftMarkModelC::GetStakeDataJob() const { return m->StakeDataJob; }
void SwiftMarkModelC::SetStakeDataJob(const JobChoiceS& choice) {
  m->StakeDataJob = choice;
  if (choice.uniqueName.IsEmpty())
    m->stakeDataJob = m->measJob;
  else
    OpenJob(m->stakeDataJob, choice);
  GetGtkModel()->SetDatabase(m->stakeDataJob.GetDatabase());
  GetGtkModel()->SetViewingVolumeJob(m->stakeDataJob.GetDatabase());
}
JobChoiceS SwiftMarkModelC::GetDtmJob() const { return m->DtmJob; }
void SwiftMarkModelC::SetDtmJob(const JobChoiceS& choice) {
  m->DtmJob = choice;
  OpenJob(m->dtmJob, choice);
}
ABL::JobHelperC& SwiftMarkModelC::GetMeasJobHelper() { return m->measJob; }
ABL::JobHelperC& SwiftMarkModelC::GetStakeDataJobHelper() { return m->stakeDataJob; }
ABL::JobHelperC& SwiftMarkModelC::GetDtmJobHelper() { return m->dtmJob; }
ConfigModelC* SwiftMarkModelC::GetConfigModel() const { return m->config; }
void SwiftMarkModelC::SetConfigModel(ConfigModelC* config) { m->config = config; }

// ---- working state

namespace {
class StateReaderC {
 public:
  explicit StateReaderC(CPI::ArchiveC& archive) : m_archive(archive) {}
  template <class T>
  void operator()(T& value) {
    if constexpr (std::is_same_v<T, double>) {
      double stored = 0;
      if (m_archive.Read(stored)) value = stored;
    } else {
      m_archive.Read(value);
    }
  }
  template <class T>
  void Choice(T& value, int low, int high) {
    int stored = 0;
    if (m_archive.Read(stored) && stored >= low && stored <= high) value = T(stored);
  }
  void Filter(ATY::CodeFilterS& filter) { filter.Read(m_archive); }
  void Device(ABL::AppSystemInfoC::eDevicesT& device) {
    using D = ABL::AppSystemInfoC;
    int stored = 0;
    if (!m_archive.Read(stored)) return;
    for (const auto known : {D::eLocalMemory, D::eSystemMemory, D::eSDCard, D::eUsb}) {
      if (stored == int(known)) device = known;
    }
  }

 private:
  CPI::ArchiveC& m_archive;
};

class StateWriterC {
 public:
  explicit StateWriterC(CPI::ArchiveC& archive) : m_archive(archive) {}
  template <class T>
  void operator()(const T& value) {
    m_archive.Write(value);
  }
  template <class T>
  void Choice(const T& value, int, int) {
    m_archive.Write(int(value));
  }
  void Filter(const ATY::CodeFilterS& filter) { filter.Write(m_archive); }
  void Device(const ABL::AppSystemInfoC::eDevicesT& device) { m_archive.Write(int(device)); }

 private:
  CPI::ArchiveC& m_archive;
};

// Once for both directions, so that the order cannot differ.
template <class VisitorT, class DataT>
void VisitState(VisitorT visit, DataT& d) {
  const auto job = [&](auto& choice) {
    visit(choice.name), visit(choice.uniqueName);
    visit.Device(choice.device);
  };
  job(d.StakeDataJob);
  visit.Choice(d.ReferenceType, RFT_SinglePoint, RFT_StoredLine);
  visit(d.PointIdDefinition), visit(d.StoredLine);
  visit(d.commands[CK_Line].text), visit(d.commands[CK_Arc].text);
  visit(d.PointByDirection);
  visit(d.commands[CK_Distance].text), visit(d.commands[CK_Azimuth].text);
  visit(d.PointByDirectionDistance), visit(d.PointByDirectionAzimuth);
  visit(d.StartChainage), visit(d.Chainage), visit(d.Offset);
  visit.Choice(d.HeightToUse, HTU_None, HTU_SlopeAcross);
  visit(d.UserHeight), visit(d.HeightOffset), visit(d.commands[CK_Slope].text), visit(d.Slope);
  visit.Device(d.ExportChoice.device);
  visit.Choice(d.ExportChoice.folder, 0, 1);
  visit(d.ExportChoice.byTime), visit(d.ExportChoice.byRange), visit(d.ExportChoice.byCode);
  visit(d.ExportChoice.pointRange);
  job(d.DtmJob);
  visit.Choice(d.MultiHeightOffsetMethod, MHO_ToFirst, MHO_ToPrevious);
  visit(d.commands[CK_PointRange].text);
  visit.Filter(d.codeFilter);
}
}

ATY::CodeFilterS& SwiftMarkModelC::GetCodeFilter() { return m->codeFilter; }

bool SwiftMarkModelC::LoadWorkingState() {
  CPI::ConfigSetArchiveC archive(KNM_APP_ID, KEY_WorkingState);
  unsigned long version = 0;
  const bool isThere = archive.Open() && archive.GetVersionNumber(&version) && version == STATE_VERSION;
  if (isThere) {
    VisitState(StateReaderC(archive), *m);
    if (m->ReferenceType == 3) m->ReferenceType = RFT_SinglePoint;
    if (!(m->Slope > 0 && m->Slope < std::numbers::pi)) m->Slope = LEVEL;
    for (double* value : {&m->PointByDirectionDistance, &m->PointByDirectionAzimuth, &m->StartChainage, &m->Chainage,
                          &m->Offset, &m->HeightOffset}) {
      if (!std::isfinite(*value)) *value = 0;
    }
  }
  SetStakeDataJob(m->StakeDataJob);
  SetDtmJob(m->DtmJob);
  return isThere;
}
bool SwiftMarkModelC::StoreWorkingState() const {
  CPI::ConfigSetArchiveC archive(KNM_APP_ID, KEY_WorkingState);
  archive.SetVersionNumber(STATE_VERSION);
  VisitState(StateWriterC(archive), *m);
  return archive.Store();
}

// ---- line references

namespace {
Ptr<GTK::GtkModelC> MakeGtkModel(ODM::DbDatabaseC* job) {
  auto gtk = MakePtr<GTK::GtkModelC>();
  gtk->Set2DOnly(false);
  gtk->SetPolylinesOnly(false);
  gtk->SetLinesAndArcsOnly(true);
  gtk->SetDisplayMapAlignmentTitle(false);
  gtk->SetReferenceNoneOption(false);
  gtk->SetDatabase(job);
  gtk->SetViewingVolumeJob(job);
  return gtk;
}
}

GTK::GtkModelC* SwiftMarkModelC::GetGtkModel() {
  if (!m->gtk) m->gtk = MakeGtkModel(m->stakeDataJob.GetDatabase());
  return m->gtk.Get();
}
GTK::GtkReferenceGeometryC* SwiftMarkModelC::GetReferenceGeometry() const {
  return m->gtk ? m->gtk->GetReferenceGeometry() : nullptr;
}
bool SwiftMarkModelC::SetReferenceGeometry(const GMP::GeometryC& geometry, const StringC& name) {
  GTK::GtkModelC& gtk = *GetGtkModel();
  gtk.SetDatabase(m->stakeDataJob.GetDatabase());
  if (BuildReference(gtk, geometry, name)) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9313, Text(M_KNM_NO_REFERENCE));
  return false;
}
StringC SwiftMarkModelC::GetLineName() const {
  switch (m->ReferenceType) {
    case RFT_Line:
      return GetCommand(CK_Line);
    case RFT_Arc:
      return GetCommand(CK_Arc);
    case RFT_StoredLine:
      return GetReferenceGeometry()->GetName();
    default:
      return {};
  }
}
bool SwiftMarkModelC::IsDynamicStaking() const {
  return QTN_ASSERT(m->config) && m->config->GetDynamicStaking() && IsLineReference(m->ReferenceType);
}
GTK::GtkDesignPointsManagerC* SwiftMarkModelC::GetDesignPointsManager() const {
  return IsLineReference(m->ReferenceType) ? m->designPoints.get() : nullptr;
}

double SwiftMarkModelC::GetPointOffset() const { return IsDynamicStaking() ? m->Offset : m->designPoints->GetOffset(); }

void SwiftMarkModelC::InitDesignPointsManager() {
  constexpr unsigned ALL = 0xFFFFFFFF, KEY_POINTS = 0x1F99E3C;  // without the increments
  m->designPoints.reset();
  GTK::GtkReferenceGeometryC* line = GetReferenceGeometry();
  if (!QTN_ASSERT(line && m->config)) return;
  const ConfigModelC& config = *m->config;
  using ManagerT = GTK::GtkDesignPointsManagerC;
  if (IsDynamicStaking()) {
    m->designPoints = std::make_unique<ManagerT>(line, m->Offset, 5, KEY_POINTS, 0, false, 20, 5, false);
    return;
  }
  m->designPoints = std::make_unique<ManagerT>(
      line, m->Offset, config.GetChainageIncrement(), ALL, m->HeightToUse == HTU_LineAtChainage ? ALL : 0,
      config.GetUseDifferentChainageIncrementOnCurves(), config.GetCurveSmallRadius(),
      config.GetChainageIncrementOnCurves(), config.GetTangentExtensionToUse() == TE_Forward);
  m->designPoints->SetCurrentChainage(m->Chainage);
}

bool SwiftMarkModelC::PrepareStoredLine(GTK::GtkModelC& gtk) {
  GTK::GtkReferenceGeometryC& line = *gtk.GetReferenceGeometry();
  CloseLine(line);
  const bool hasProfile = dynamic_cast<const GTK::GtkReference3DC*>(&line);
  return hasProfile || !line.Is3DPoints() || gtk.TransformToReference3D();
}

// ---- what was defined, from where its points lie now

namespace {
// Between the points that are worth a name.
constexpr unsigned INCREMENTS = GTK::DPT_Extension | GTK::DPT_OnStraight | GTK::DPT_OnCurve |
                                GTK::DPT_OnStraightExtension | GTK::DPT_OnCurveTangent;

bool IsSame(const GTK::GtkReferenceGeometryC& a, const GTK::GtkReferenceGeometryC& b) {
  GMP::Polyline2DC flat;
  GMP::Polyline3DC solid;
  const bool hasProfile = dynamic_cast<const GTK::GtkReference3DC*>(&a);
  GMP::PolycurveC& shape = hasProfile ? static_cast<GMP::PolycurveC&>(solid) : flat;
  return a.GetName() == b.GetName() && a.GetReferenceType() == b.GetReferenceType() &&
         a.GetStartChainage() == b.GetStartChainage() && a.FillPolyline(shape) == 0 &&
         b.CompareWithPolyline(shape) == 0;
}

// Whoever stakes a corner stays with it, wherever it lies on the line now.
void GoToSameCorner(GTK::GtkDesignPointsManagerC& points, const GTK::GtkDesignPointC& former) {
  const double chainage = points.GetCurrentPoint().m_dChainage;
  const auto isSame = [&former](const GTK::GtkDesignPointC& at) {
    return at.m_eType == former.m_eType && at.m_usSegmentIndex == former.m_usSegmentIndex;
  };
  const GTK::GtkDesignPointC end = points.GetEndPoint(false);
  GTK::GtkDesignPointC at = points.GetBeginPoint(true);
  while (!isSame(at) && at.m_eType != end.m_eType) at = points.GetNextPoint(true);
  if (!isSame(at)) points.SetCurrentChainage(chainage);
}
}

bool SwiftMarkModelC::IsBetweenKeyPoints() const { return m->designPoints->GetCurrentPoint().m_eType & INCREMENTS; }

void SwiftMarkModelC::RememberDefinition() {
  for (TypedCommandS& command : m->commands) BindPoints(command, m->stakeDataJob.GetDatabase());
  m->definition = ReadTypedDefinition(*this, m->commands);
}

void SwiftMarkModelC::FollowNames() {
  for (TypedCommandS& command : m->commands) FollowPoints(command, m->stakeDataJob.GetDatabase());
}

bool SwiftMarkModelC::FollowDefinition() {
  const Ptr<GTK::GtkModelC> gtk = MakeGtkModel(m->stakeDataJob.GetDatabase());
  std::optional<TypedDefinitionS> now;
  if (m->definition) now = ReadTypedDefinition(*this, m->commands);
  const bool hasMoved = now && HasMoved(*m->stakeDataJob.GetDatabase(), *m->definition, *now);
  if (m->ReferenceType == RFT_StoredLine) {
    const auto line = m->gtk->GetReferenceLine();  // another one may have its name, also in another job
    if (!line.IsValid() || (line->GetStatus() & ODM::DbFeatureC::DELETED) ||
        !gtk->CreateReferenceGeometry(line->GetDatabase(), line, L"", false) || !PrepareStoredLine(*gtk) ||
        (!hasMoved && IsSame(*gtk->GetReferenceGeometry(), *GetReferenceGeometry())))
      return false;
    TakeReference(gtk);
  } else if (hasMoved && now->line.geometry) {
    if (!BuildReference(*gtk, *now->line.geometry, GetReferenceGeometry()->GetName())) return false;
    gtk->GetReferenceGeometry()->SetStartChainage(m->StartChainage);
    TakeReference(gtk);
  } else if (!hasMoved) {
    return false;
  }
  if (!hasMoved) return true;
  m->Slope = now->slope;
  if (m->PointByDirection) m->PointByDirectionAzimuth = now->azimuth, m->PointByDirectionDistance = now->distance;
  m->definition = std::move(now);
  return true;
}

void SwiftMarkModelC::TakeReference(const Ptr<GTK::GtkModelC>& gtk) {
  const GTK::GtkDesignPointC former = m->designPoints->GetCurrentPoint();
  m->gtk = gtk;
  InitDesignPointsManager();
  if (IsDynamicStaking() || (former.m_eType & INCREMENTS)) return;
  GoToSameCorner(*m->designPoints, former);
  m->Chainage = m->designPoints->GetCurrentPoint().m_dChainage;
}

// ---- design point

const SDI::PositionC& SwiftMarkModelC::GetDesignPointPosition() const { return m->design; }
const SDI::PositionC& SwiftMarkModelC::GetChosenPointPosition() const { return m->chosen; }
OBS::SubjectC* SwiftMarkModelC::GetDesignPointPositionSubject() { return &m->designSubject; }
void SwiftMarkModelC::SetDesignPointPosition(const SDI::PositionC& position, bool notify) {
  m->design = position;
  if (notify) m->designSubject.Notify(DPE_Changed, 0);
}
uint32_t SwiftMarkModelC::GetDesignPointUniqueId() const { return m->designId; }

bool SwiftMarkModelC::UpdateDesignPoint() {
  ODM::DbDatabaseC* job = m->stakeDataJob.GetDatabase();
  if (!QTN_ASSERT(job) || !m->designId) return false;
  ODM::DbTechnicalPointRefC point;
  SDI::PositionC place;
  try {
    point = job->Get<ODM::DbTechnicalPointC>(m->designId);
    if (!point.IsValid()) return false;
    if (point->GetPosition().GetNumOfDimensions() == 0) {
      GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9327, Text(M_KNM_POINT_WITHOUT_PLACE));
      return false;
    }
    if (!GTK::GtkModelC::TransformToLocalGrid(point, place)) return false;
    m->PointIdDefinition = point->GetPointId();
    if (!(m->designPoint.Get() == point)) m->designPoint = point;
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC().HandleError(error);
    return false;
  }
  m->chosen = place;
  if (m->PointByDirection) return CheckAndUpdatePointByDirection();
  SetDesignPointPosition(place, true);
  return true;
}

void SwiftMarkModelC::FindTypedPoints() {
  const auto follow = [](ODM::KeptPointC& point, uint32_t& id) {
    if (STO::StakeoutControllerC::FindDesign(point)) id = point.Get().GetUniqueId();
  };
  if (m->designId) follow(m->designPoint, m->designId);
  for (size_t i = 0; i < m->range.size(); ++i) follow(m->rangePoints[i], m->range[i]);
}

bool SwiftMarkModelC::SetDesignPointUniqueId(uint32_t id) {
  if (id == 0) {
    m->designId = 0;
    return true;
  }
  if (IsLineReference(m->ReferenceType)) return false;
  const bool isPresent = m->rangeIndex < m->range.size() && m->range[m->rangeIndex] == id;  // it may come again
  if (m->ReferenceType == RFT_PointRange && !isPresent) {
    const auto found = std::find(m->range.begin(), m->range.end(), id);
    if (found == m->range.end()) return false;
    m->rangeIndex = size_t(found - m->range.begin());
  }
  const uint32_t former = std::exchange(m->designId, id);
  if (UpdateDesignPoint()) return true;
  m->designId = former;
  return false;
}

bool SwiftMarkModelC::SetPointRange(const std::vector<uint32_t>& ids) {
  ODM::DbDatabaseC* job = m->stakeDataJob.GetDatabase();
  if (!QTN_ASSERT(job || ids.empty())) return false;
  if (ids != m->range) m->rangeIndex = 0;
  m->range = ids;
  m->rangePoints.clear();
  for (const uint32_t id : ids) m->rangePoints.emplace_back(job->Get<ODM::DbTechnicalPointC>(id));
  m->designId = 0;
  if (ids.empty()) return false;
  const auto isOpen = [job](uint32_t id) {
    const auto point = job->Get<ODM::DbTechnicalPointC>(id);
    return point.IsValid() && !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Staked);
  };
  if (!m->PointByDirection && !isOpen(ids[m->rangeIndex])) {
    const auto open = std::ranges::find_if(ids, isOpen);
    m->rangeIndex = open == ids.end() ? 0 : size_t(open - ids.begin());
  }
  m->designId = ids[m->rangeIndex];
  return UpdateDesignPoint();
}
void SwiftMarkModelC::ClearPointRange() {
  m->range.clear();
  m->rangeIndex = 0;
}
const std::vector<uint32_t>& SwiftMarkModelC::GetPointRange() const { return m->range; }
bool SwiftMarkModelC::IsPointRangeNextAvailable(bool backwards) const {
  return backwards ? m->rangeIndex > 0 : m->rangeIndex + 1 < m->range.size();
}
bool SwiftMarkModelC::PointRangeNext(bool backwards) {
  const size_t former = m->rangeIndex;
  while (IsPointRangeNextAvailable(backwards)) {
    m->rangeIndex += backwards ? size_t(-1) : 1;
    m->designId = m->range[m->rangeIndex];
    if (UpdateDesignPoint()) return true;  // else it was deleted meanwhile
  }
  m->rangeIndex = former;
  if (!m->range.empty()) m->designId = m->range[former];
  return false;
}

bool SwiftMarkModelC::CheckAndUpdatePointByDirection() {
  if (!m->PointByDirection || IsLineReference(m->ReferenceType)) return true;
  if (!QTN_ASSERT(m->config)) return false;
  const MAT::DistanceKindT kind = m->config->GetEnteredDistanceKind();
  if (kind == MAT::DK_Ground && !CVT::GetActiveDefinition()->projection) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9328, Text(M_KNM_NO_GROUND_DISTANCE));
    return false;
  }
  SDI::PositionC there;
  const MAT::ResultT result = MAT::PolarPoint(there, m->chosen, m->PointByDirectionDistance, m->PointByDirectionAzimuth,
                                              true, GetRise(m->PointByDirectionDistance), kind);
  if (result != MAT::MAT_Ok && result != MAT::MAT_2DSolution && result != MAT::MAT_3DSolution) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9308, Text(M_KNM_NO_POINT_BY_DIRECTION));
    return false;
  }
  SetDesignPointPosition(there, true);
  return true;
}

// ---- codes

StringC SwiftMarkModelC::FindPointCode(const StringC& pointId, bool inStakeDataJob) {
  ODM::DbDatabaseC* job = (inStakeDataJob ? m->stakeDataJob : m->measJob).GetDatabase();
  if (pointId.IsEmpty() || !job) return {};
  return QVB::ReadCode(job->FindTechnicalPoint(pointId, SDI::PositionC::CCF_All)).name;
}

ODM::DbCodeDescriptorRefC SwiftMarkModelC::FindCode(const StringC& code, bool inStakeDataJob) {
  ODM::DbDatabaseC* job = (inStakeDataJob ? m->stakeDataJob : m->measJob).GetDatabase();
  if (code.IsEmpty() || !job) return {};
  ODM::DbCodeDescriptorRefC ofLines;  // a quick code may be one; the design's is of points
  for (const auto& one : ODM::DbCodeDescriptorExtentC(*job).Select()) {
    if (one->GetName() != code) continue;
    if (one->GetCodeKind() == ODM::DbCodeDescriptorC::CK_Point) return one;
    ofLines = one;
  }
  return inStakeDataJob || FindCode(code, true).IsValid() ? ODM::DbCodeDescriptorRefC() : ofLines;
}
bool SwiftMarkModelC::FindPointCodeDescription(const StringC& code, StringC& description, bool inStakeDataJob) {
  const ODM::DbCodeDescriptorRefC found = FindCode(code, inStakeDataJob);
  description = found.IsValid() ? found->GetDescription() : StringC();
  return found.IsValid();
}

bool SwiftMarkModelC::StorePointCode(const ODM::DbTechnicalPointRefC& point, const StringC& name) {
  if (!QTN_ASSERT(point.IsValid())) return false;
  return ABL::WriteToJob(point->GetDatabase(), [&] {
    ODM::DbCodeDescriptorRefC code;
    if (!name.IsEmpty()) {
      StringC description;
      FindPointCodeDescription(name, description, true);
      code = ODMEx::Coding::CreateCode(point->GetDatabase(), name, description);
      if (!code.IsValid()) return false;
    }
    return ODMEx::Coding::StoreCodeAndAttibute(point, code);
  });
}

// ---- texts

StringC SwiftMarkModelC::CreateStakeDescription(const ODM::DbPointResultRefC& result, bool store) {
  const std::shared_ptr<StakedPointS> staked = ReadStakedPoint(result);
  if (!QTN_ASSERT(m->config && staked)) return {};
  const ODM::DbTechnicalPointRefC point = staked->point;
  const StringC text = ComposeStakeDescription(m->config->GetStakeDescriptionElements(), *staked);
  if (store && !text.IsEmpty()) {
    ABL::WriteToJob(point->GetDatabase(), [&] {
      using AccessorT = ODM::DbTechnicalPointGenResultAccessorC;
      return AccessorT(point).SetComputedAnnotation(0, text.c_str()) == AccessorT::RARC_OK;
    });
  }
  return text;
}

namespace {
struct PointNameS {
  unsigned type;
  TextTokenT name, vertical = TextTokenT(0);
};
constexpr PointNameS POINT_NAMES[] = {
    {GTK::DPT_Extension, V_KNM_DP_EXTENSION},
    {GTK::DPT_BOP, V_KNM_DP_BEGIN, V_KNM_DP_PROFILE_BEGIN},
    {GTK::DPT_EOP, V_KNM_DP_END, V_KNM_DP_PROFILE_END},
    {GTK::DPT_BeginOfCurve, V_KNM_DP_BEGIN_OF_CURVE, V_KNM_DP_PROFILE_BEGIN_OF_CURVE},
    {GTK::DPT_EndOfCurve, V_KNM_DP_END_OF_CURVE, V_KNM_DP_PROFILE_END_OF_CURVE},
    {GTK::DPT_RP, V_KNM_DP_RADIUS_POINT},
    {GTK::DPT_MidOfCurve, V_KNM_DP_MID_OF_CURVE},
    {GTK::DPT_VerticalAnglePoint, V_KNM_DP_PROFILE_CORNER, V_KNM_DP_PROFILE_ANGLE_POINT},
    {GTK::DPT_AnglePoint, V_KNM_DP_ANGLE_POINT},
    {GTK::DPT_APB, V_KNM_DP_CORNER_BACK},
    {GTK::DPT_APF, V_KNM_DP_CORNER_AHEAD},
    {0x1000, V_KNM_DP_CORNER},
    {GTK::DPT_OnStraight, V_KNM_DP_ON_STRAIGHT},
    {GTK::DPT_OnCurve, V_KNM_DP_ON_CURVE},
    {GTK::DPT_BPF, V_KNM_DP_BASE_AHEAD},
    {GTK::DPT_BOP_BPF, V_KNM_DP_BASE_AHEAD},
    {GTK::DPT_BPB, V_KNM_DP_BASE_BACK},
    {GTK::DPT_EOP_BPB, V_KNM_DP_BASE_BACK},
    {GTK::DPT_OnStraightExtension, V_KNM_DP_ON_STRAIGHT_EXTENSION},
    {GTK::DPT_OnCurveTangent, V_KNM_DP_ON_TANGENT},
    {GTK::DPT_EndOfPreviousSegment, V_KNM_DP_END_OF_PREVIOUS},
    {GTK::DPT_BOPOnExtension, V_KNM_DP_BEGIN_EXTENSION},
    {GTK::DPT_EOPOnExtension, V_KNM_DP_END_EXTENSION},
    {GTK::DPT_PTF, V_KNM_DP_TANGENT_FORWARD},
    {GTK::DPT_MidOfCurveTangent, V_KNM_DP_MID_OF_CURVE_TANGENT},
    {GTK::DPT_LowPoint, V_KNM_DP_LOW_POINT},
    {GTK::DPT_HighPoint, V_KNM_DP_HIGH_POINT},
    {GTK::DPT_OnParabola, V_KNM_DP_ON_PARABOLA}};

constexpr unsigned PROFILE_POINTS = GTK::DPT_BOP | GTK::DPT_EOP | GTK::DPT_BeginOfCurve | GTK::DPT_EndOfCurve |
                                    GTK::DPT_VerticalAnglePoint | GTK::DPT_LowPoint | GTK::DPT_HighPoint;
}

StringC SwiftMarkModelC::GetDesignPointString(const GTK::TYPE_DesignPointT* type, bool vertical) const {
  if (!type && !QTN_ASSERT(m->designPoints)) return {};
  const unsigned kind = type       ? *type
                        : vertical ? m->designPoints->GetCurrentPoint().m_eVerticalType
                                   : m->designPoints->GetCurrentPoint().m_eType;
  if (kind == GTK::DPT_Undefined) return {};
  constexpr unsigned ENDS_AND_CORNERS = GTK::DPT_BOP | GTK::DPT_EOP | GTK::DPT_VerticalAnglePoint;
  const bool hasNameInPlan = !type && !IsBetweenKeyPoints();
  if (vertical && hasNameInPlan && (kind & ENDS_AND_CORNERS)) return {};
  for (const PointNameS& known : POINT_NAMES) {
    if (known.type == kind) return Text(vertical && known.vertical ? known.vertical : known.name);
  }
  return Text(V_KNM_DP_OTHER);
}

StringC SwiftMarkModelC::GetDistanceToKeyPointString() const {
  if (!QTN_ASSERT(m->designPoints && m->config)) return {};
  const GTK::GtkDesignPointC here = m->designPoints->GetCurrentPoint();
  if (!IsBetweenKeyPoints()) return {};
  const TYPE_IncrementModeT way = m->ChainageStep != IM_None ? m->ChainageStep : m->config->GetChainageIncrementMode();
  const GTK::GtkDesignPointC next =
      way == IM_Previous ? m->designPoints->GetPreviousPoint(false) : m->designPoints->GetNextPoint(false);
  StringC name;
  if (!(next.m_eType & INCREMENTS))
    name = GetDesignPointString(&next.m_eType, false);
  else if (next.m_eVerticalType & PROFILE_POINTS)
    name = GetDesignPointString(&next.m_eVerticalType, true);
  const double distance = MAT::GetPlanDistance(next.m_oGmpPoint, here.m_oGmpPoint);
  if (name.IsEmpty() || !(distance >= 1e-4)) return {};
  return Text(P_KNM_TO_KEY_POINT) + StringC(L" ") + name + StringC(L": ") +
         GUI::Value2String(distance, GUI::ComboLineCtrlC::IC_Distance, true, 2);
}
}

#include "gtk/model/GTK_Model.h"

#include "GTK_Texts.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "base/Clock.h"
#include "design/Dtm.h"
#include "design/Stringline.h"
#include "geometry/Cvt.h"
#include "geometry/Rlx.h"
#include "gtk/model/GTK_FeatureAccessor.h"
#include "gtk/pages/GTK_ReferenceComboLine.h"
#include "gtk/reference/GTK_Corner.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/Filters.h"

namespace GTK {
using GMP::GeometryBaseC, ODM::DbDatabaseC, ODM::DbFeatureRefC;
using MessageT = GUI::MessageDialogC;

namespace {
constexpr int NotBuilt = 5106, Overwritten = 5104, StartMoved = 5101;
constexpr int MAX_NAME = 16;
enum { MSG_NotUsable = 8131, MSG_OtherElements = 8132, MSG_Replace = 8091 };
constexpr unsigned ANY_KIND = 0xFFFFFFFF;

bool HasProfile(int type) { return type == GeometryBaseC::GT_Polyline3D || type == GeometryBaseC::GT_Area3D; }
bool IsType(int type) { return type >= GeometryBaseC::GT_Polyline2D && type <= GeometryBaseC::GT_Area3D; }

// Calls for one write into the job. False: it could not be written, nothing has changed.
template <class F>
bool Write(DbDatabaseC* job, bool showError, F write) {
  ABL::TransactionManagerC transaction(job);
  try {
    transaction.Begin();
    write();
    transaction.Commit();
    return true;
  } catch (const ODM::DbErrorC& error) {
    transaction.HandleError(error, showError);
    return false;
  }
}

Ptr<GMP::PolycurveC> MakeStored(int type) {
  if (HasProfile(type)) return MakePtr<GMP::Polyline3DC>();
  if (type == GeometryBaseC::GT_Area2D) return MakePtr<GMP::Area2DC>();
  return MakePtr<GMP::Polyline2DC>();
}
// The outline of an area in a job may lack its last side: the area is closed all the same.
void CloseOutline(GMP::GeometryBaseC& geometry) {
  auto* line = dynamic_cast<GMP::PolycurveC*>(&geometry);
  if (line && !line->IsEmpty() && line->GetPathCount() == 1 && !line->IsClosed())
    line->AddSegment(GMP::LineC(*line->GetToPoint(), *line->GetFromPoint()));
}
int GetLineType(const DbFeatureRefC& feature) {
  const int kind = feature->GetFeatureKind();
  GtkFeatureAccessorC record;
  const bool isArea3D = kind == GeometryBaseC::GT_Polyline3D && record.Attach(feature, false) && record.IsArea3D();
  return isArea3D ? int(GeometryBaseC::GT_Area3D) : kind;
}
std::optional<double> GetDesignChainage(const DbFeatureRefC& feature) {
  RCL::ChainageDataS data;
  if (!RCL::LoadChainageData(feature, data) || !data.start.IsValid()) return {};
  RCL::StringlineDataAccessorC shift;
  return data.start.GetDbl() + (shift.Attach(feature, false) ? shift.GetChainageShift() : 0);
}
}

GtkModelC::GtkModelC() = default;
GtkModelC::~GtkModelC() = default;

DbDatabaseC* GtkModelC::GetDatabase() const { return m_database.Get(); }
DbDatabaseC* GtkModelC::GetImportToDatabase() const { return m_importTo.Get(); }
DbDatabaseC* GtkModelC::GetViewingVolumeJob() const {
  return m_viewingVolume ? m_viewingVolume.Get() : ABL::GetMeasJob();
}
void GtkModelC::SetDatabase(DbDatabaseC* job) {
  if (m_database == job) return;
  m_database = job;
  if (m_list) m_list->Refresh(true);
}
void GtkModelC::SetImportToDatabase(DbDatabaseC* job) { m_importTo = job; }
void GtkModelC::SetViewingVolumeJob(DbDatabaseC* job) { m_viewingVolume = job; }
void GtkModelC::Set2DOnly(bool v) { m_is2DOnly = v; }
bool GtkModelC::Is2DOnly() const { return m_is2DOnly; }
void GtkModelC::SetPolylinesOnly(bool v) { m_isPolylinesOnly = v; }
bool GtkModelC::IsPolylinesOnly() const { return m_isPolylinesOnly; }
void GtkModelC::SetLinesAndArcsOnly(bool v) { m_isLinesAndArcsOnly = v; }
bool GtkModelC::IsLinesAndArcsOnly() const { return m_isLinesAndArcsOnly; }
void GtkModelC::SetReferenceNoneOption(bool v) { m_hasNone = v; }
bool GtkModelC::IsReferenceNoneOption() const { return m_hasNone; }
void GtkModelC::SetEditReferenceEnabled(bool v) { m_isEditEnabled = v; }
bool GtkModelC::IsEditReferenceEnabled() const { return m_isEditEnabled; }
void GtkModelC::SetImportAreaAsPolyline(bool v) { m_importAreaAsPolyline = v; }
bool GtkModelC::IsImportAreaAsPolyline() const { return m_importAreaAsPolyline; }
void GtkModelC::SetDisplayMapAlignmentTitle(bool v) { m_showTitle = v; }
bool GtkModelC::IsDisplayMapAlignmentTitle() const { return m_showTitle; }
StringC GtkModelC::GetLastReference() const { return m_lastReference; }
void GtkModelC::SetLastReference(const StringC& line) { m_lastReference = line; }
ImportChoiceS& GtkModelC::GetImportChoice() { return m_import; }
GtkReferenceGeometryC* GtkModelC::GetReferenceGeometry() const { return m_reference.Get(); }
void GtkModelC::DeleteReferenceGeometry() {
  m_reference.Reset();
  m_source.Reset();
  m_line.Reset();
}
OBS::SubjectC& GtkModelC::GetModelSubject() { return m_subject; }

DbFeatureRefC GtkModelC::GetCurrentFeatureRef() const {
  const auto* row = m_list ? m_list->GetReferenceRowData() : nullptr;
  return row ? row->feature : DbFeatureRefC();
}
DbDatabaseC* GtkModelC::GetCurrentDatabase() const {
  const auto* row = m_list ? m_list->GetReferenceRowData() : nullptr;
  return row ? row->database : nullptr;
}

// --- building

bool GtkModelC::Fail(int message, bool show, int text) {
  DeleteReferenceGeometry();
  if (show)
    GUI::ShowMessage(MessageT::MT_Error, message, GTK_APP_ID, text ? text : int(GTK_NotUsable), MessageT::MBR_Ok, -1);
  if (message != MSG_OtherElements) m_subject.Notify(NotBuilt);
  return false;
}

Ptr<GtkReferenceGeometryC> GtkModelC::Build(const GMP::GeometryBaseC& geometry, int type) const {
  Ptr<GMP::PolycurveC> line = PtrCast<GMP::PolycurveC>(geometry.Clone());
  if (!line || line->IsEmpty() || !IsType(type)) return nullptr;
  const auto reference = line->GetFromPoint()->GetSpatialReference();
  const bool isGeographic = reference && reference->GetType() == GMP::SpatialReferenceC::SRT_Geographic;
  if (isGeographic && line->Project(GMP::SpatialReferenceC::GetActive(), *CVT::GetActiveDefinition()) != 0)
    return nullptr;
  Ptr<GtkReferenceGeometryC> built;
  if (HasProfile(type)) {
    auto withProfile = MakePtr<GtkReference3DC>(type);
    built = withProfile;
    if (built->Build(*line) != 0) return nullptr;
    if (withProfile->GetVerticalAlignment()->IsEmpty()) withProfile->TakeHeightsOfVertices();
  } else {
    built = MakePtr<GtkReference2DC>(type);
    if (built->Build(*line) != 0) return nullptr;
  }
  return built;
}

bool GtkModelC::Accept(Ptr<GtkReferenceGeometryC> built, bool show) {
  if (!built) return Fail(MSG_NotUsable, show);
  if (m_isLinesAndArcsOnly && !built->HasOnlyLinesAndArcs()) return Fail(MSG_OtherElements, show, GTK_OtherElements);
  m_reference = built;
  return true;
}

bool GtkModelC::CreateReferenceGeometry(bool showMessages) {
  DeleteReferenceGeometry();
  const auto* row = m_list ? m_list->GetReferenceRowData() : nullptr;
  if (!row) return false;
  if (row->feature.IsNull()) return m_hasNone;
  const StringC chosen = m_list->GetUniqueStr();
  if (!CreateReferenceGeometry(row->database, row->feature, StringC(row->name), showMessages)) return false;
  m_lastReference = chosen;
  return true;
}

bool GtkModelC::CreateReferenceGeometry(DbDatabaseC* database, const DbFeatureRefC& feature, const StringC& name,
                                        bool showMessages) {
  DeleteReferenceGeometry();
  if (!QTN_ASSERT(database) || !QTN_ASSERT(!feature.IsNull())) return false;
  try {
    const auto geometry = feature.IsInDB() ? feature->GetGeometry() : nullptr;
    const int type = geometry ? GetLineType(feature) : 0;
    if (type == GeometryBaseC::GT_Area2D || type == GeometryBaseC::GT_Area3D) CloseOutline(*geometry);
    if (!Accept(geometry ? Build(*geometry, type) : nullptr, showMessages)) return false;
    m_source = database;
    m_line = feature;
    m_reference->SetName(name.IsEmpty() ? feature->GetName() : name);

    GtkFeatureAccessorC record;
    const bool isDesign =
        m_isImport && (m_import.source == ImportChoiceS::DSC_Road || m_import.source == ImportChoiceS::DSC_Rail);
    const bool hasRecord = record.Attach(feature, false) && record.HasStartChainage();
    std::optional<double> ofDesign;
    if (isDesign || !hasRecord) ofDesign = GetDesignChainage(feature);
    m_reference->SetStartChainage(ofDesign ? *ofDesign : hasRecord && !isDesign ? record.GetStartChainage() : 0);

    // A record of its own would part the line from the chainages of its design.
    const bool isArea3D = type == GeometryBaseC::GT_Area3D;
    if (!m_isImport && !ofDesign && !(hasRecord && record.Describes(*m_reference, isArea3D)))
      Write(database, false, [&] {
        GtkFeatureAccessorC changed;
        if (changed.Attach(feature, true)) changed.Store(*m_reference, isArea3D);
      });
    return true;
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(database).HandleError(error, showMessages);
    return Fail(MSG_NotUsable, false);
  }
}

bool GtkModelC::CreateReferenceGeometry(const GMP::GeometryC& geometry, const StringC& name) {
  DeleteReferenceGeometry();
  if (!Accept(Build(geometry, geometry.GetGeometryType()), false)) return false;
  m_source = m_database;
  m_reference->SetName(name);
  return true;
}

bool GtkModelC::RebuildReferenceGeometry() {
  const auto former = std::tuple(m_reference, m_source, m_line);
  const auto& [reference, database, line] = former;
  if (!line.IsValid() || (line->GetStatus() & ODM::DbFeatureC::DELETED)) return false;
  if (CreateReferenceGeometry(database.Get(), line, reference->GetName(), false)) return true;
  std::tie(m_reference, m_source, m_line) = former;
  return false;
}

bool GtkModelC::CreateReferenceFromRlxRoadFiles() {
  DeleteReferenceGeometry();
  if (m_import.alignment.empty()) return false;
  const auto isRead = [this](RLX::ReadResultT result, const RLX::RoadLineC&, double end, int badLine) {
    if (result == RLX::RR_Ok) return true;
    if (result == RLX::RR_NoEnd) {
      return GUI::Ask(RLX::RR_NoEnd, Text(GTK_NoEndMark, GUI::Value2String(end, GUI::ComboLineCtrlC::IC_Chainage)));
    }
    const TextTokenT text = result == RLX::RR_NoFile      ? GTK_FileNotRead
                            : result == RLX::RR_OtherKind ? GTK_OtherFile
                            : result == RLX::RR_BadLine   ? GTK_LineNotRead
                                                          : GTK_NotUsable;
    StringC words = Text(text);
    if (result == RLX::RR_BadLine) words.Format(words, badLine);
    Fail(result, false);
    GUI::ShowMessage(MessageT::MT_Error, result, words);
    return false;
  };
  RLX::RoadLineC plan, profile;
  int badLine = 0;
  RLX::ReadResultT result = RLX::ReadAlignment(m_import.alignment, plan, &badLine);
  if (!isRead(result, plan, plan.startChainage + plan.line.GetLength(), badLine)) return false;
  Ptr<GtkReferenceGeometryC> built;
  if (m_import.profile.empty()) {
    built = Build(plan.line, GeometryBaseC::GT_Polyline2D);
  } else {
    result = RLX::ReadProfile(m_import.profile, plan.startChainage, profile, &badLine);
    const double end = profile.line.IsEmpty() ? 0 : plan.startChainage + profile.line.GetToPoint()->GetX();
    if (!isRead(result, profile, end, badLine)) return false;
    GMP::Polyline3DC line;
    for (int i = 0; i < plan.line.GetSegmentCount(); ++i) {
      Ptr<GMP::SegmentC> segment;
      if (plan.line.GetSegment(i, segment) != 0 || line.AddSegment(*segment) != 0) return Fail(MSG_NotUsable, true);
    }
    *line.GetProfile() = profile.line;
    built = Build(line, GeometryBaseC::GT_Polyline3D);
  }
  if (!Accept(built, true)) return false;
  m_reference->SetName(plan.name);
  m_reference->SetStartChainage(plan.startChainage);
  return true;
}

bool GtkModelC::TransformToReference3D() {
  if (!m_reference || HasProfile(m_reference->GetReferenceType())) return false;
  const bool isArea = m_reference->IsArea();
  auto changed = MakePtr<GtkReference3DC>(isArea ? GeometryBaseC::GT_Area3D : GeometryBaseC::GT_Polyline3D);
  for (int i = 0; i < m_reference->GetSegmentCount(); ++i) changed->AddSegment(*m_reference->GetSegment(i));
  if (!changed->TakeHeightsOfVertices()) return false;
  changed->SetName(m_reference->GetName());
  changed->SetStartChainage(m_reference->GetStartChainage());
  m_reference = changed;
  return true;
}

bool GtkModelC::CreateOffsetReferenceGeometry(double offset, double heightOffset) {
  DeleteReferenceGeometry();
  const auto* row = m_list ? m_list->GetReferenceRowData() : nullptr;
  if (!QTN_ASSERT(m_isLinesAndArcsOnly) || !row || row->feature.IsNull()) return false;
  const StringC name = row->name;
  if (!CreateReferenceGeometry(row->database, row->feature, name, true)) return false;
  const int type = m_reference->GetReferenceType();
  auto line = MakePtr<GtkReference2DC>(type == GeometryBaseC::GT_Area2D ? type : int(GeometryBaseC::GT_Polyline2D));
  for (int i = 0; i < m_reference->GetSegmentCount(); ++i) line->AddSegment(*m_reference->GetSegment(i));
  line->SetName(name);
  line->SetStartChainage(m_reference->GetStartChainage());

  if (line->GetSegmentCount() > 100) {
    MessageT question;
    question.SetType(MessageT::MT_Question, 8056);
    question.SetText(Text(GTK_ManySegments));
    question.SetFunctionKey(GUI::FK3, HostText(HOST_No), nullptr);
    question.SetFunctionKey(GUI::FK5, HostText(HOST_Yes), nullptr);
    if (question.DoModal() != GUI::FK5) return DeleteReferenceGeometry(), false;
  }
  const HRESULT result = line->CreateOffsetLine(offset, heightOffset);
  if (result == 0) {
    m_reference = line;
    return true;
  }
  const int reason = result == 2 ? 0 : result == 4 ? 1 : result == 8 ? 2 : 3;
  DeleteReferenceGeometry();
  GUI::ShowMessage(MessageT::MT_Warning, 8057 + reason, GTK_APP_ID, GTK_OffsetAtCentre + reason, MessageT::MBR_Ok, -1);
  if (reason == 3) m_subject.Notify(NotBuilt);
  return false;
}

// --- storing

GtkModelC::StoreResultT GtkModelC::StoreReferenceGeometry(DbDatabaseC* database, bool confirmOverwrite,
                                                          DbFeatureRefC& out, bool reverse) {
  out = DbFeatureRefC();
  if (!QTN_ASSERT(m_reference) || !QTN_ASSERT(database)) return ST_Failed;
  const int own = m_reference->GetReferenceType();
  const bool isArea3D = own == GeometryBaseC::GT_Area3D && !m_importAreaAsPolyline;
  const int type = own == GeometryBaseC::GT_Area2D && m_importAreaAsPolyline ? int(GeometryBaseC::GT_Polyline2D)
                   : own == GeometryBaseC::GT_Area3D                         ? int(GeometryBaseC::GT_Polyline3D)
                                                                             : own;
  const Ptr<GMP::PolycurveC> geometry = MakeStored(type);
  const auto* forward = dynamic_cast<const GtkReference2DC*>(m_reference.Get());
  if (reverse && !QTN_ASSERT(forward && !HasProfile(own))) return ST_Failed;
  if ((reverse ? forward->FillReversedPolyline(*geometry) : m_reference->FillPolyline(*geometry)) != 0)
    return Fail(MSG_NotUsable, true), ST_Failed;
  if (m_source != database)  // ids of another job would tie the line to points it has nothing to do with
    geometry->MapPoints([](GMP::Point3DC& p) { return p.SetID(0), true; });
  else if (auto* line = dynamic_cast<GMP::Polyline3DC*>(geometry.Get());
           line && m_line.IsValid() && !HasProfile(GetLineType(m_line)))
    line->GetProfile()->SetEmpty();  // its heights are those of its points, wherever these go

  try {
    DbFeatureRefC feature = GetFeatureRef(m_reference->GetName(), database, type);
    const bool isNew = feature.IsNull();
    StringC name = m_reference->GetName();
    if (isNew) {
      if (!CheckAndCreateFeatureId(name, database)) return ST_Failed;
    } else if (reverse) {
      return QTN_REPORT("false"), ST_Kept;
    } else {
      const auto stored = PtrCast<GMP::PolycurveC>(feature->GetGeometry());
      GtkFeatureAccessorC record;
      const double start = record.Attach(feature, false) ? record.GetStartChainage() : 0;
      const bool isSame = stored && m_reference->CompareWithPolyline(*stored) == 0 &&
                          std::abs(start - m_reference->GetStartChainage()) < TOLERANCE;
      if (isSame) return out = feature, ST_Unchanged;
      if (confirmOverwrite && !GUI::Ask(MSG_Replace, Text(GTK_AskReplace, database->GetJob()->GetName())))
        return ST_Kept;
      m_subject.Notify(Overwritten, int(feature.GetUniqueId()));
    }
    const bool isWritten = Write(database, true, [&] {
      const double now = BSS::ClockC::Instance().Now();
      if (isNew) {
        feature = database->Create<ODM::DbFeatureC>();
        feature->SetName(name);
        feature->SetTime(now);
      }
      feature->SetFeatureKind(type);
      feature->SetModificationTime(now);
      feature->SetGeometry(geometry);
      GtkFeatureAccessorC record;
      record.Attach(feature, true);
      record.Store(*m_reference, isArea3D);
    });
    if (!isWritten) return ST_Failed;
    out = feature;
    return isNew ? ST_New : ST_Replaced;
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(database).HandleError(error);
    return ST_Failed;
  }
}

bool GtkModelC::StoreEdited(bool withGeometry) {
  auto* row = m_list ? m_list->GetReferenceRowData() : nullptr;
  if (!QTN_ASSERT(m_reference) || !row || !row->feature.IsValid()) return false;
  const int type = m_reference->GetReferenceType();
  const Ptr<GMP::PolycurveC> geometry = MakeStored(type);
  if (withGeometry && m_reference->FillPolyline(*geometry) != 0) return false;
  double moved = 0;
  const bool isWritten = Write(row->database, true, [&] {
    GtkFeatureAccessorC record;
    record.Attach(row->feature, true);
    moved = m_reference->GetStartChainage() - record.GetStartChainage();
    record.Store(*m_reference, type == GeometryBaseC::GT_Area3D);
    row->feature->SetName(m_reference->GetName());
    if (withGeometry) row->feature->SetGeometry(geometry);
  });
  if (!isWritten) return false;
  row->name = m_reference->GetName();
  if (std::abs(moved) >= TOLERANCE) m_subject.Notify(StartMoved);
  return true;
}

DbFeatureRefC GtkModelC::GetFeatureRef(const StringC& name, DbDatabaseC* database, int type) {
  ABL::JobHelperC measuring;
  if (!database) database = measuring.Open(ABL::JobHelperC::JUT_MeasJob);
  if (!database) return {};
  const unsigned mask = type == 0          ? ANY_KIND
                        : HasProfile(type) ? 1u << GeometryBaseC::GT_Polyline3D | 1u << GeometryBaseC::GT_Area3D
                                           : 1u << type;
  return database->FindFeature(name, mask);
}

bool GtkModelC::CheckAndCreateFeatureId(StringC& name, DbDatabaseC* database) {
  ABL::JobHelperC measuring;
  if (!database) database = measuring.Open(ABL::JobHelperC::JUT_MeasJob);
  if (!database) return false;
  std::unordered_set<StringC> taken;
  try {
    for (const auto& feature : ODM::DbFeatureExtentC(*database).Select())
      if (!feature.IsNull()) taken.insert(feature->GetName());
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(database).HandleError(error);
    return false;
  }
  const StringC base = name.Left(MAX_NAME);
  name = base;
  for (int n = 1; name.IsEmpty() || taken.contains(name); ++n) {
    const StringC suffix = StringC::Formatted(L"_%03d", n);
    name = base.Left(MAX_NAME - suffix.GetLength()) + suffix;
  }
  return true;
}

bool GtkModelC::TransformToLocalGrid(const ODM::DbTechnicalPointRefC& point, SDI::PositionC& position, bool show) {
  if (!ABL::DBCommonFunctionsC::GetPosition(point, position)) return false;
  try {
    CVT::ConverterC().ToLocalGrid(position);
    return true;
  } catch (const CVT::ErrorC& error) {
    error.Report();
    if (show) GUI::ShowHostMessage(CVT::ErrorC::ToMessageNumber(error.GetErrorCode()));
    return false;
  }
}
}

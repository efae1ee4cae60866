#include "job/TBU_DbHelper.h"

#include "TBU_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Average.h"
#include "app/CoveredApps.h"
#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Clock.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/Unattended.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Values.h"
#include "protocol/TBU_Communicator.h"
#include "protocol/TBU_ProjectXml.h"

namespace TBU {
namespace {
using P = SDI::PositionC;
constexpr const char *RECORD = "DeskLink", *MARK = "_TabuloUpdated";
constexpr const wchar_t *ATTRIBUTE_1 = L"Vermarkung", *ATTRIBUTE_2 = L"VHTC", *NO_CODE = L"<Empty>";
constexpr int MSG_Station = 8009, MSG_Import = 8010;

ODM::DbApplicationRefC GetRecord(ODM::DbDatabaseC& job) {
  const auto known = job.FindApplication(StringC(RECORD).c_str(), TBU_APP_ID);
  if (known.IsValid()) return known;
  ODM::DbApplicationC record(StringC(RECORD).c_str(), ODM::DbApplicationC::AK_TPS, TBU_APP_ID, 1);
  record.SetTime(BSS::ClockC::Instance().Now());
  return job.Add(record);
}

// What Tabuloplan has sent or had measured. All else that was measured is the user's.
bool IsOfTabuloplan(const ODM::DbTechnicalPointRefC& position) {
  const ODM::DbGenericResultC* record = position->GetGenericResult();
  ODM::DbVariantC value;
  return record && record->GetField(MARK, value);
}
void Mark(const ODM::DbTechnicalPointRefC& position) {
  position->GetGenericResult("", true)->SetField(MARK, ODM::DbVariantC(true));
}

// Tabuloplan knows nothing of what the user measures by himself, and gives the same id to a point of its own: his gets
// another one. What is returned tells him so; empty: there is none of his.
StringC KeepOwnPoint(ODM::DbDatabaseC& job, const StringC& id) {
  const auto own = job.FindTechnicalPoint(id, P::CCF_Measured);
  if (own.IsNull() || IsOfTabuloplan(own)) return {};
  std::vector<ODM::DbTechnicalPointRefC> positions;  // one that is known, or was sent, keeps the id
  for (const auto& position : own->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (position->GetCoordinateClass() >= P::CC_Averaged) positions.push_back(position);
  const StringC free = ABL::FindFreeId(id, [&](const StringC& name) { return job.FindPoint(name).IsValid(); });
  const bool isKept = ABL::WriteToJob(&job, [&] {
    ABL::RenamePositions(positions, free);
    return true;
  });
  return isKept ? Text(I_TBU_OWN_POINT, id, free) : StringC();
}
void TellKept(const StringC& text) {
  if (!text.IsEmpty()) GUI::ShowInfo(text);
}

// Stores points in a transaction of the caller. Codes are looked for once.
class PointWriterC {
 public:
  explicit PointWriterC(ODM::DbDatabaseC& job) : m_job(job), m_record(GetRecord(job)) {}

  void Store(const PointInfoC& point, bool onlyIfChanged) {
    auto position = FindOwn(point.m_strName);
    StringC free = point.m_strName;
    if (!position.IsValid() && point.HasPlan()) ABL::FindAt(m_job, Merge({}, point), free);
    if (!(free == point.m_strName)) TellKept(KeepOwnPoint(m_job, point.m_strName));  // what is there lies elsewhere
    if (onlyIfChanged && position.IsValid() && position->GetPosition() == Merge(position->GetPosition(), point)) return;
    if (point.HasCoordinates()) {
      if (!position.IsValid())
        position = Create(point);
      else
        ABL::MovePoint(position, Merge(position->GetPosition(), point));
      position->SetModificationTime(BSS::ClockC::Instance().Now());
    } else if (!position.IsValid()) {
      position = m_job.FindTechnicalPoint(point.m_strName, P::CCF_All);
    }
    if (position.IsValid()) StoreCode(point, position);
  }

 private:
  // The position that came from the desk, or that somebody has entered.
  ODM::DbTechnicalPointRefC FindOwn(const StringC& name) { return m_job.FindTechnicalPoint(name, P::CCF_Control); }

  ODM::DbTechnicalPointRefC Create(const PointInfoC& point) {
    const P place = Merge(FindMeasuredPlace(point.m_strName), point);
    const bool isMeasured = m_job.FindPoint(point.m_strName).IsValid();
    ODM::MeasuredPointS record;
    record.pointId = point.m_strName;
    if (!isMeasured) record.position = place;
    record.time = BSS::ClockC::Instance().Now();
    record.application = m_record;
    const auto stored = m_job.StoreMeasuredPoint(record).point;
    if (isMeasured) ABL::MovePoint(stored, place);  // stations and lines go on from here
    Mark(stored);
    return stored;
  }

  P FindMeasuredPlace(const StringC& name) {
    const auto measured = m_job.FindTechnicalPoint(name, P::CCF_All & ~(P::CCF_Navigated | P::CCF_Estimated));
    P known, place;
    if (!measured.IsValid() || !CVT::TryToLocalGrid(measured->GetPosition(), known)) return place;
    place.GetCRS() = known.GetCRS();
    place.SetCoordinates(known.GetCoordinates());
    return place;
  }

  static P Merge(P position, const PointInfoC& point) {
    SDI::CoordinatePointC c = position.GetCoordinates();
    const bool hasPlan = point.HasPlan() || position.GetNumOfDimensions() >= 2;
    if (point.HasPlan()) c.Set(point.X, DbHelperC::RemoveZone(point.Y), c.GetOrd3());
    if (std::isfinite(point.Z)) c.Set(c.GetOrd1(), c.GetOrd2(), point.Z);
    position.SetCoordinates(c);
    position.GetCRS() = {hasPlan ? SDI::CrsC::CS_Grid : SDI::CrsC::CS_Vertical, SDI::CrsC::GD_Local,
                         SDI::CrsC::HK_Orthometric};
    position.SetCoordinateClass(P::CC_Control);
    position.SetCoordinateSourcePos(P::CSRC_Computed);
    position.SetCoordinateSourceHgt(P::CSRC_Computed);
    return position;
  }

  // What the notice does not bring stays, with the values that the user has entered for the code.
  void StoreCode(const PointInfoC& point, const ODM::DbTechnicalPointRefC& position) {
    if (!point.m_strCode && !point.m_strAttibute1 && !point.m_strAttibute2) return;
    const QVB::CodeT former = QVB::ReadCode(position);
    const StringC name = point.m_strCode.value_or(former.name);
    const bool isEmpty = name.IsEmpty() && point.m_strAttibute1.value_or(StringC()).IsEmpty() &&
                         point.m_strAttibute2.value_or(StringC()).IsEmpty();
    if (isEmpty && former.name.IsEmpty()) return;  // else it has lost its code
    std::vector<QVB::AttributeT> values;
    for (const auto& [attribute, brought] :
         {std::pair(ATTRIBUTE_1, point.m_strAttibute1), {ATTRIBUTE_2, point.m_strAttibute2}}) {
      const auto known = std::ranges::find(former.attributes, attribute, &QVB::AttributeT::name);
      if (brought)
        values.push_back({attribute, *brought});
      else if (known != former.attributes.end())  // also under another code
        values.push_back(*known);
    }
    ABL::CodeHelperC::SetCode(position, GetCode(name.IsEmpty() ? StringC(NO_CODE) : name), values);
  }

  const ODM::DbCodeDescriptorRefC& GetCode(const StringC& name) {
    const auto [known, isNew] = m_codes.try_emplace(name);
    if (!isNew) return known->second;
    known->second = ODMEx::Coding::CreateCode(&m_job, name, L"Code from TABULO");
    for (const wchar_t* attribute : {ATTRIBUTE_1, ATTRIBUTE_2})
      ODMEx::Coding::WriteCodeAttributes(known->second, attribute, {});
    return known->second;
  }

  ODM::DbDatabaseC& m_job;
  ODM::DbApplicationRefC m_record;
  std::map<StringC, ODM::DbCodeDescriptorRefC> m_codes;
};

constexpr double EASTERNMOST = 1.15e6;  // eastings of one zone stay below it

double GetZonePrefix() {
  constexpr int utm = 2;
  constexpr double million = 1e6;
  const auto system = CVT::GetActiveDefinition();
  if (!system->projection || system->projection->kind != utm || system->projection->values.size() < 2) return 0;
  return system->projection->values[1] * million;
}

// Points of the desk may have come before the job had its projection: then all that has their zone loses it. Where none
// of them has it, it was typed or imported, and stays.
bool RemoveZones(ODM::DbDatabaseC& job) {
  const auto move = [](P& place) {
    const double easting = DbHelperC::RemoveZone(place.GetOrd2());
    const bool hasZone = easting < place.GetOrd2();
    if (hasZone) place.SetCoordinates({place.GetOrd1(), easting, place.GetOrd3()});
    return hasZone;
  };
  bool areFromDesk = false;
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select()) {
    P place = point->GetPosition();
    areFromDesk |= place.GetCoordinateClass() == P::CC_Control && move(place) && IsOfTabuloplan(point);
  }
  if (!areFromDesk) return true;
  return ABL::WriteToJob(&job, [&] {
    for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select())
      if (P place = point->GetPosition(); move(place)) point->SetPosition(place);
    for (const auto& line : ODM::DbFeatureExtentC(job).Select()) {  // its corners may be no points
      const auto shape = PtrCast<GMP::GeometryC>(line->GetGeometry());
      const auto moveCorner = [](auto& corner) { return corner.SetX(DbHelperC::RemoveZone(corner.GetX())), true; };
      if (shape && shape->MapPoints(moveCorner) == 0) line->SetGeometry(shape);
    }
    ABL::ChangeGrid(job, move);  // the station goes along
    ABL::RenewMeansOfSatellites(job, true);
    return true;
  });
}
}

StringC DbHelperC::GetJobName() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job ? StringC::FromUtf8(job->GetInfo().GetDatabaseName()) : StringC();
}

// A point that came before the job had its projection has a zone already.
double DbHelperC::AddZone(double easting) { return easting < EASTERNMOST ? easting + GetZonePrefix() : easting; }
double DbHelperC::RemoveZone(double easting) {  // not that of another one
  const double within = easting - GetZonePrefix();
  return within > 0 && within < EASTERNMOST ? within : easting;
}

bool DbHelperC::StorePoints(const std::vector<PointInfoC>& points) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job && ABL::CorrectPoints(job, [&] {
           PointWriterC writer(*job);
           for (const PointInfoC& point : points)
             if (!point.m_strName.IsEmpty()) writer.Store(point, false);
           return true;
         });
}

std::optional<PointInfoC> DbHelperC::GetPoint(const StringC& name) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto point = job && !name.IsEmpty() ? job->FindTechnicalPoint(name, P::CCF_All) : ODM::DbTechnicalPointRefC();
  P position;
  if (!point.IsValid() || !CVT::TryToLocalGrid(point->GetPosition(), position)) return {};
  PointInfoC info;
  info.m_strName = name;
  if (position.GetNumOfDimensions() >= 2) {
    info.X = position.GetOrd1();
    info.Y = AddZone(position.GetOrd2());
  }
  if (position.GetOrd3() > SDI::NO_HEIGHT) info.Z = position.GetOrd3();
  return info.HasCoordinates() ? std::optional(info) : std::nullopt;
}

bool DbHelperC::StoreMeasured(StringC id, const std::function<bool()>& store) {
  ODM::DbDatabaseC* const job = ABL::GetMeasJob();
  if (!job) return false;
  StringC kept;
  bool isStored = false;
  ABL::EditBeneath(TBU_APP_ID, [&] {  // it may replace a point, or get a mean
    kept = KeepOwnPoint(*job, id);
    isStored = store() && ABL::WriteToJob(job, [&] {
                 for (const auto& position : job->FindPoint(id)->GetTechnicalPoints().Select())
                   if (position->GetCoordinateClass() == P::CC_Measured) Mark(position);
                 return true;
               });
  });
  TellKept(kept);
  return isStored;
}

bool DbHelperC::RenamePoint(const StringC& from, const StringC& to) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto point = job && !to.IsEmpty() ? job->FindPoint(from) : ODM::DbAbstractPointRefC();
  if (!point.IsValid()) return false;
  TellKept(KeepOwnPoint(*job, to));
  if (job->FindPoint(to).IsValid()) return false;
  return ABL::WriteToJob(job, [&] {
    point->SetPointId(to);
    return true;
  });
}

// ---- import

double DbJobAccessor::GetJobUpdate() const {
  const double time = GetNumber("_JobTabuloUpdate");
  return std::isfinite(time) ? time : 0;
}

bool DbHelperC::ImportProjectPoints(const StringC& projectFile) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job || !RemoveZones(*job)) return false;
  const double fileTime = IO::File::GetLastWriteTime(projectFile);
  DbJobAccessor record;
  if (record.Attach(*job, false) && !(fileTime > record.GetJobUpdate())) return true;

  const auto fail = [] {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_Import, Text(M_TBU_POINTS_NOT_READ));
    return false;
  };
  const auto project = XmlC::FromFile(projectFile);
  if (!project || project->GetTag() != "TABULOFeldProjekt") return fail();
  const auto points = project->FindAll("Punktdaten/Punkte/Punkt");
  GUIEx::ProgressDialog box;
  box.SetCaption(Text(L_TBU_JOB_SYNCHRONISATION));
  box.ShowCancelKey();
  GUIEx::ProgressManager progress(&box);
  progress.SetMaximum(points.size());
  const ODM::DbAccessBracketC bracket(*job);
  return ABL::CorrectPoints(job, [&] {
    PointWriterC writer(*job);
    for (const XmlC* point : points) {
      const PointInfoC info = ReadPoint(*point);
      if (info.HasCoordinates() && !info.m_strName.IsEmpty()) writer.Store(info, true);
      if (!progress.Increment()) return false;
    }
    DbJobAccessor state;
    if (!state.Attach(*job)) return false;
    state.SetJobUpdate(fileTime);
    return true;
  });
}

// ---- station

void SetInstrumentSetup(DeskLinkModelC& model) {
  SetupInfoC& info = model.GetSetupInfo();
  if (!std::exchange(info.IsWaiting, false)) return;
  // Where the desk has the point, even if it was measured here since.
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto find = [&](unsigned classes) {
    return job ? job->FindTechnicalPoint(info.StationId, classes) : ODM::DbTechnicalPointRefC();
  };
  auto station = find(P::CCF_Control);
  if (!station.IsValid() || station->GetPosition().GetNumOfDimensions() < 2)
    station = find(P::CCF_All & ~P::CCF_Control);
  if (!station.IsValid() || station->GetPosition().GetNumOfDimensions() < 2) {
    if (!GUI::UnattendedC::IsActive()) RestoreHostWindow(model);  // else a message waits there already
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_Station, Text(M_TBU_STATION_NOT_SET, info.StationId));
    return;
  }
  TPI::InstrumentSetupC setup;
  TPI::MeasDataC sight;
  if (!setup.Get() || !TPI::Sensor()->GetMeasurementRunning(TPI::Sensor()->GetMeasHandleLast(), sight))
    return RestoreHostWindow(model);
  MAT::ConvertToFace1(sight);
  const double height =
      std::isfinite(info.InstrumentHeight) ? info.InstrumentHeight : double(setup.GetInstrumentHeight());
  const double circle = sight.GetAzimuth() - setup.GetHzOrientationCorr();
  const TBLEx::StationT setUp = {.Station = station,
                                 .InstrumentHeight = height,
                                 .BacksightId = TBLEx::BACKSIGHT_Tabuloplan,
                                 .Azimuth = std::isfinite(info.Orientation) ? circle + info.Orientation : GMP::NaN()};
  if (!TBLEx::SetStationFromMeasurement(setUp, sight)) RestoreHostWindow(model);
}
}

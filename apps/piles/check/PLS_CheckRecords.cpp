#include "check/PLS_CheckRecords.h"

#include "base/Clock.h"
#include "job/Features.h"
#include "job/NewPoint.h"
#include "measure/IdGenerator.h"
#include "model/PLS_DatabaseHelper.h"

namespace PLS {
namespace {
using VariantC = ODM::DbVariantC;
using FieldsT = ODM::DbGenericResultAccessorC;

StringC CentreId(const StringC& resultsId, bool base) {
  return resultsId.Left(CheckRecordsC::LONGEST_ID) + (base ? L"B" : L"T");
}

// What belongs to one check.
class WriterC {
 public:
  explicit WriterC(ODM::DbDatabaseC& job)
      : m_job(job),
        m_application(DatabaseHelperC::CreateApplication(job, L"PilesCheckRes")),
        m_now(BSS::ClockC::Instance().Now()) {
    QTN_ASSERT(m_fields.AttachResults(m_application));
  }
  FieldsT& GetFields() { return m_fields; }
  const ODM::DbApplicationRefC& GetApplication() const { return m_application; }

  void AddLine(const StringC& id, const std::vector<GMP::Point3DC>& points) {
    const Ptr<GMP::Polyline3DC> line = MakePtr<GMP::Polyline3DC>();
    for (size_t i = 1; i < points.size(); ++i) line->AddSegment(GMP::LineC(points[i - 1], points[i]));
    const auto feature = m_job.Create<ODM::DbFeatureC>();
    feature->SetName(id);
    feature->SetFeatureKind(ODM::DbFeatureC::FK_Line3D);
    feature->SetGeometry(line);
    feature->SetApplication(m_application);
    feature->SetTime(m_now);
    feature->SetModificationTime(m_now);
  }

  void AddCentre(const StringC& id, const PileC& pile, const char* end) {
    const auto point = ODM::CreateTechnicalPoint(m_job, id, MakePosition(pile), m_now);
    point->SetApplication(m_application);
    DatabaseHelperC::CreateRecord(m_job, "PileCentrePoint", m_application, point);
    AddLine(id, pile.GetContour());
    m_fields.StoreValue(Key(end, "CentreRef").c_str(), VariantC(point));
  }

  void AddDeviation(const SectionResultsC& section, const char* end) {
    AddLength(end, "ActChainage", section.Along);
    AddLength(end, "ActLonDif", section.LongitudinalDisplacement);
    AddLength(end, "ActTrvDif", section.TransverseDisplacement);
    AddLength(end, "ActHgtDif", section.HeightDisplacement);
  }

  void AddPile(const PileC& pile, const char* end) {
    AddLength(end, "CentreX", pile.GetCentrePt().GetX());
    AddLength(end, "CentreY", pile.GetCentrePt().GetY());
    AddLength(end, "CentreZ", pile.GetCentrePt().GetZ());
    AddLength(end, "Diameter", 2 * pile.GetRadius());
    AddLength(end, "SigmaRadius", pile.GetRadiusSigma());
    const auto& points = pile.GetPoints();
    m_fields.StoreValue(Key(end, "PointsNum").c_str(), {VariantC::VT_ULong, points.size()});
    for (size_t i = 0; i < points.size(); ++i) {
      const auto& point = points[i].DbPoint.Get();
      if (!point.IsInDB()) continue;  // deleted meanwhile
      const std::string key = Key(end, "Point_") + std::to_string(i);
      m_fields.StoreValue(key.c_str(), VariantC(point));
      DatabaseHelperC::LinkMeasuredPoint(point, m_application);
    }
  }

 private:
  static std::string Key(const char* end, const char* field) { return std::string(end) + field; }
  void AddLength(const char* end, const char* field, double value) {
    m_fields.SetNumber(Key(end, field).c_str(), value, VariantC::U_Length);
  }

  static SDI::PositionC MakePosition(const PileC& pile) {
    using PositionT = SDI::PositionC;
    const GMP::Point3DC& centre = pile.GetCentrePt();
    auto position = GMP::ToPosition(centre);
    position.SetCoordinateClass(PositionT::CC_Adjusted);
    position.SetCoordinateSubClass(PositionT::CSC_User);
    position.SetCoordinateSourcePos(PositionT::CSRC_Computed);
    position.SetCoordinateSourceHgt(PositionT::CSRC_Computed);
    position.SetInstrumentGroup(PositionT::IG_TPS);
    if (std::array<double, 3> s{}; pile.GetCentreSigmas(s)) {
      SDI::QualityC quality;
      quality.SetCovariance({s[1] * s[1], 0, 0, s[0] * s[0], 0, s[2] * s[2]},
                            SDI::QualityC::QV_First | SDI::QualityC::QV_Second | SDI::QualityC::QV_Height);
      position.SetQuality(quality);
    }
    return position;
  }

  ODM::DbDatabaseC& m_job;
  const ODM::DbApplicationRefC m_application;
  const double m_now;
  FieldsT m_fields;
};
}

StringC CheckRecordsC::BuildResultsId(const StringC& typed, const StringC& pileName,
                                      PilesConfigModelC::ResultsIdModeT mode) {
  const StringC part = ABL::MakePointId(pileName).Left(std::max(0, LONGEST_ID - typed.GetLength()));
  if (mode == PilesConfigModelC::SRM_DesignPrefix) return part + typed;
  if (mode == PilesConfigModelC::SRM_DesignSuffix) return typed + part;
  return typed;
}

bool CheckRecordsC::IsTaken(ODM::DbDatabaseC& job, const StringC& resultsId) {
  if (!job.FindFeature(resultsId, ODM::DbFeatureC::LINES).IsNull()) return true;
  for (const bool base : {false, true}) {
    const StringC id = CentreId(resultsId, base);
    if (!job.FindTechnicalPoint(id, SDI::PositionC::CCF_Adjusted).IsNull() ||
        !job.FindFeature(id, ODM::DbFeatureC::LINES).IsNull())
      return true;
  }
  return false;
}

StringC CheckRecordsC::LoadNextResultId(ODM::DbDatabaseC& job) {
  return JobRecordC(job, false).GetText("_NextResultId");
}
void CheckRecordsC::StoreNextResultId(ODM::DbDatabaseC& job, const StringC& id) {
  JobRecordC(job, true).SetText("_NextResultId", id);
}

void CheckRecordsC::Store(ODM::DbDatabaseC& job, const StringC& resultsId, const CheckC& check,
                          const DesignPileC& design, const DesignPileSize& size,
                          const PilesConfigModelC::CheckT& settings) {
  const PileResultsC& results = check.Results;
  const bool hasBase = settings.DesignPosKnown && GetBottom(settings, check.GetMethod()) == BOTTOM_Section;
  WriterC writer(job);
  FieldsT& fields = writer.GetFields();
  fields.StoreValue("PileMethod", {VariantC::VT_Long, int(check.GetMethod())});
  fields.SetText("PileResultId", resultsId);
  fields.SetNumber("ActDirection", results.Direction, VariantC::U_Angle);
  fields.SetNumber("ActDirectionDif", results.DirectionDifference, VariantC::U_Angle);
  fields.SetNumber("ActInclination", results.ZenithAngle, VariantC::U_Angle);
  fields.SetNumber("ActInclinatDif", results.InclinationDifference, VariantC::U_Angle);
  writer.AddCentre(CentreId(resultsId, false), check.Top, "Top");
  writer.AddDeviation(results.TopSection, "Top");
  if (hasBase) {
    writer.AddCentre(CentreId(resultsId, true), check.Base, "Base");
    writer.AddDeviation(results.BaseSection, "Base");
  }
  writer.AddLine(resultsId, {results.Base, results.Top});
  DatabaseHelperC::WriteDesignFields(fields, design);
  if (check.GetMethod() == PM_NoCorners) {
    fields.SetNumber("DsgPileLengthA", size.LengthSideA, VariantC::U_Length);
    fields.SetNumber("DsgPileLengthB", size.LengthSideB, VariantC::U_Length);
  }
  writer.AddPile(check.Top, "Top");
  if (check.Base.HasEnoughPoints()) writer.AddPile(check.Base, "Base");
  if (const auto& base = check.BasePoint.DbPoint.Get(); base.IsInDB())
    DatabaseHelperC::LinkMeasuredPoint(base, writer.GetApplication());
}
}

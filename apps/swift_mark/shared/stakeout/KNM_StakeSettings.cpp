#include "stakeout/KNM_StakeSettings.h"

#include "geometry/Mat.h"
#include "gtk/model/GTK_Model.h"
#include "model/KNM_Records.h"

namespace KNM {
namespace {
constexpr double LEVEL = std::numbers::pi / 2;
constexpr int LENGTH = ODM::DbVariantC::U_Length, ANGLE = ODM::DbVariantC::U_Angle;

// A point that defines the reference: its id, when the job has it, and its place. The fields begin with the prefix.
void WritePoint(ACS::DbApplSettingsAccessorC& record, ODM::DbDatabaseC* job, const std::string& prefix,
                const char* idField, const GMP::Point3DC& point) {
  const auto found =
      job && point.GetID() ? job->Get<ODM::DbTechnicalPointC>(uint32_t(point.GetID())) : ODM::DbTechnicalPointRefC();
  if (found.IsValid()) record.SetText((prefix + idField).c_str(), found->GetPointId());
  record.SetNumber((prefix + "East").c_str(), point.GetX(), LENGTH);
  record.SetNumber((prefix + "North").c_str(), point.GetY(), LENGTH);
  record.SetNumber((prefix + "OrtHt").c_str(), point.GetZ(), LENGTH);
}

void WriteArc(ACS::DbApplSettingsAccessorC& record, ODM::DbDatabaseC* job, const GMP::CircularArcC& arc,
              const GMP::Point3DC& end) {
  WritePoint(record, job, "_ArcPt1", "ID", *arc.GetFromPoint());
  if (arc.GetMiddlePoint()) WritePoint(record, job, "_ArcPt2", "ID", *arc.GetMiddlePoint());
  WritePoint(record, job, "_ArcPt3", "ID", end);
  record.SetNumber("_ArcRadius", std::abs(arc.GetRadius()), LENGTH);
  record.SetNumber("_ArcLength", arc.GetLength(), LENGTH);
}

void WriteStraight(ACS::DbApplSettingsAccessorC& record, ODM::DbDatabaseC* job, const GMP::SegmentC& first,
                   const GMP::Point3DC& end, double length) {
  const GMP::Point3DC& start = *first.GetFromPoint();
  WritePoint(record, job, "_LineStart", "PtID", start);
  record.SetNumber("_LineAzimuth", MAT::SwitchMathSurveyAngle(first.GetStartDirection()), ANGLE);
  if (!end.GetID()) return;  // it has no end
  WritePoint(record, job, "_LineEnd", "PtID", end);
  record.SetNumber("_LineLength", length, LENGTH);
  record.SetNumber("_LineGrade", LEVEL - std::atan2(end.GetZ() - start.GetZ(), length), ANGLE);
}
}

bool WriteStakeSettings(SwiftMarkModelC& model, const ODM::DbApplicationRefC& app) {
  ACS::DbApplSettingsAccessorC record;
  if (!app.IsValid()) return false;
  if (record.AttachSettings(app, false)) return true;  // each stake-out has one record, written with its first point
  if (!record.AttachSettings(app, true)) return false;
  ODM::DbDatabaseC* job = model.GetStakeDataJobHelper().GetDatabase();
  if (job) record.SetText("_CtrlJobName", job->GetJob()->GetName());
  const TYPE_ReferenceType type = model.GetReferenceType();
  if (!IsLineReference(type)) {
    record.SetText("_RefType", L"Point");
    return true;
  }
  const GTK::GtkReferenceGeometryC* line = model.GetReferenceGeometry();
  if (!QTN_ASSERT(line)) return false;
  record.SetText("_RefType", type == RFT_Line ? L"Line" : type == RFT_Arc ? L"Arc" : L"Stored line");
  record.SetText("_RefID", model.GetLineName());
  record.SetNumber("_RefChainage", line->GetStartChainage(), LENGTH);
  const Ptr<GMP::SegmentC> first = line->GetSegment(0), last = line->GetSegment(line->GetSegmentCount() - 1);
  if (type == RFT_StoredLine || !first || !last) return true;
  const GMP::Point3DC& end = *last->GetToPoint();
  const auto* arc = type == RFT_Arc ? dynamic_cast<const GMP::CircularArcC*>(first.Get()) : nullptr;
  if (arc)
    WriteArc(record, job, *arc, end);
  else
    WriteStraight(record, job, *first, end, line->GetLength());
  return true;
}
}

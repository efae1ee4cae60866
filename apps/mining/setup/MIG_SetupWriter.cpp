#include "setup/MIG_SetupWriter.h"

#include "app/Helpers.h"
#include "base/Clock.h"
#include "geometry/Mat.h"
#include "job/Measurement.h"
#include "measure/Setup.h"
#include "model/MIG_Records.h"

namespace MIG {
namespace {
using MeasT = TPI::MeasDataC;
using PositionT = SDI::PositionC;
constexpr int SOURCE_TotalStation = 80, MEAS_KIND = 2;

// Writes one setup. Everything happens in the caller's transaction.
class SetupWriterC {
 public:
  SetupWriterC(ModelC& model, const TraverseC& traverse, const SetupT& setup)
      : m_job(*model.GetJob()),
        m_model(model),
        m_traverse(traverse),
        m_setup(setup),
        m_peg(m_job.Get<ODM::DbTechnicalPointC>(setup.SetupPeg.Id)),
        m_backsight(m_job.Get<ODM::DbTechnicalPointC>(setup.BacksightPeg.Id)) {}

  // False: TBL::STP::StationSetupC knows why.
  bool Write() {
    if (!WriteStation()) return false;
    m_run = DatabaseHelperC::CreateApplicationEntry(m_model.GetWorkflow(), m_job);
    m_run->SetInstrumentSetup(m_station);
    WriteSettings();
    std::vector<std::tuple<double, const TraversePegC*, const MeasT*, int>> sights;  // in the order of measuring
    for (const TraversePegC& peg : m_traverse.Pegs)
      for (size_t set = 0; set < peg.Sets.size(); ++set)
        for (const auto& face : peg.Sets[set].Faces)
          if (face) sights.emplace_back(face->GetTime(), &peg, &*face, int(set) + 1);
    std::ranges::stable_sort(sights, {}, [](const auto& sight) { return std::get<double>(sight); });
    for (const auto& [time, peg, face, set] : sights) WriteSight(*peg, *face, set);
    for (const TraversePegC& peg : m_traverse.Pegs) WriteMean(peg);
    return true;
  }

 private:
  bool WriteStation() {
    const MeasT& sight = m_traverse.Pegs.front().Mean;
    TBL::STP::StationSetupC setup;
    setup.station = DatabaseHelperC::FindPlace(m_peg);
    setup.sight = sight;
    setup.backsightId = m_setup.BacksightPeg.PointId;
    setup.instrumentHeight = m_setup.InstrumentHeight;
    setup.azimuth = sight.GetAzimuth() + m_traverse.GetHzCorrection();
    MAT::AdjustAngle(setup.azimuth);
    if (!setup.Apply()) return false;
    m_station = TBL::STP::CurrentRecordsC::GetSetup();
    m_station->SetBacksightPoint(m_backsight);  // another point may have its id
    return true;
  }

  void WriteSettings() {
    const ConfigModelC& config = m_model.GetConfig();
    ApplicationResultsAccessorC fields;
    fields.AttachResults(m_run);
    fields.SetTolerances(config.GetCurrentProfile(), config.SelectedProfile, int(m_traverse.Pegs.front().Sets.size()));
    fields.SetSetup(m_station.GetUniqueId(), m_peg, m_backsight);
    fields.SetSetupHeights(m_setup.SetupPeg.GradeHeight, m_setup.BacksightPeg.GradeHeight, m_setup.InstrumentHeight);
  }

  // With directions as the new station reads them.
  ODM::StoredPointS WritePoint(const TraversePegC& peg, MeasT data, double time) {
    double hz = data.GetHzAngle() + m_traverse.GetHzCorrection();
    MAT::AdjustAngle(hz);
    data.SetHzAngle(hz);
    ODM::MeasuredPointS point;
    point.pointId = peg.Aim.Id;
    point.time = time;
    point.application = m_run;
    point.setup = m_station;
    point.correction = TBL::STP::CurrentRecordsC::GetCorrection();
    point.calibration = TBL::STP::CurrentRecordsC::GetCalibration();
    point.measKind = MEAS_KIND;
    const MAT::ResultT result = MAT::PolarPoint(point.position, GMP::ToPosition(m_setup.SetupPeg.GetPosition()), data,
                                                0, m_setup.InstrumentHeight);
    const bool hasPlace = result == MAT::MAT_3DSolution || result == MAT::MAT_2DSolution;
    point.position.SetCoordinateClass(hasPlace ? PositionT::CC_Measured : PositionT::CC_Null);
    point.position.SetCoordinateSubClass(PositionT::CSC_TPS);
    point.position.SetInstrumentGroup(PositionT::IG_TPS);
    point.position.SetCoordinateSourcePos(SOURCE_TotalStation);
    point.position.SetCoordinateSourceHgt(SOURCE_TotalStation);
    point.tps = data;
    return m_job.StoreMeasuredPoint(point);
  }

  bool IsBacksight(const TraversePegC& peg) const { return &peg == &m_traverse.Pegs.front(); }

  void WriteSight(const TraversePegC& peg, const MeasT& data, int set) {
    const auto stored = WritePoint(peg, data, data.GetTime());
    const auto record = DatabaseHelperC::GetPointRecord(stored.point, m_run);
    PointResultsAccessorC(&*record).SetSingleMeas(set, IsBacksight(peg));
  }

  void WriteMean(const TraversePegC& peg) {
    const auto stored = WritePoint(peg, peg.Mean, BSS::ClockC::Instance().Now());
    const auto record = DatabaseHelperC::GetPointRecord(stored.point, m_run);
    PointResultsAccessorC fields(&*record);
    if (IsBacksight(peg)) {
      fields.SetResBackPt(peg.Aim.Id);
    } else {
      fields.SetBacksight(m_setup.SetupPeg.PointId, m_peg);
      fields.SetResForePt(peg.Aim.Id);
      fields.SetResForePtDelHz(peg.HzAngle);
      fields.SetGradeHgt(peg.GradeHeight);
    }
    for (size_t set = 0; set < peg.Sets.size(); ++set) fields.SetErrors(int(set) + 1, peg.Sets[set].Differences);
    TBLEx::TwoFaceMeasResultsAccessorC faces;
    if (faces.Attach(stored.measurement)) faces.SetDifferences(peg.Differences);
  }

  ODM::DbDatabaseC& m_job;
  ModelC& m_model;
  const TraverseC& m_traverse;
  const SetupT& m_setup;
  const ODM::DbTechnicalPointRefC m_peg, m_backsight;
  ODM::DbApplicationRefC m_run;
  ODM::DbTPSInstrumentSetupRefC m_station;
};
}

namespace {
// Another app may have deleted it since the instrument was set up below.
void KeepPeg(ModelC& model, PegPointC& peg) {
  const auto point = model.GetJob()->Get<ODM::DbTechnicalPointC>(peg.Id);
  if (PegPointC known; DatabaseHelperC::LoadPeg(point, known)) return;
  if (point.IsValid())
    DatabaseHelperC::StorePegRecord(point, peg, model.GetApplicationEntry());
  else
    DatabaseHelperC::CreatePegPoint(peg, model.GetApplicationEntry(), *model.GetJob());
  DatabaseHelperC::LinkBacksights(*model.GetJob());
}
}

bool WriteSetup(ModelC& model, const TraverseC& traverse, const SetupT& setup) {
  if (!QTN_ASSERT(model.GetJob())) return false;
  SetupT stored = setup;
  bool isRefused = false;
  const bool isWritten = ABL::WriteToJob(model.GetJob(), [&] {
    KeepPeg(model, stored.SetupPeg);
    return !(isRefused = !SetupWriterC(model, traverse, stored).Write());
  });
  if (isRefused) TBL::STP::StationSetupC::ShowLastError();
  if (!isWritten) return false;

  const TraversePegC& drive = traverse.Pegs.at(1);
  stored.ForesightAzimuth = drive.Mean.GetAzimuth() + traverse.GetHzCorrection();
  MAT::AdjustAngle(stored.ForesightAzimuth);
  if (drive.Mean.IsHorizontalDistValid()) stored.ForesightDist = drive.Mean.GetHorizontalDist();
  if (model.GetWorkflow() != WF_GradesAndOffsets) stored.ForesightGrade = drive.GradeAngle;
  model.GetSetup().SetStored(stored);
  model.OnJobEdited();  // a peg that was measured again takes the place of the former one
  return true;
}
}

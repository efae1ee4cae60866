#pragma once
#include "app/AppConfig.h"
#include "brannlib/survey/instrument/TBLEx_SetTarget.h"
#include "geometry/Rlx.h"
#include "job/KeptPoint.h"
#include "model/FAR_Measure.h"
#include "resection/WZD_Resection.h"

namespace FAR {
// A target, shared by all sets.
struct Position {
  TBLEx::SetTargetT aim;          // its name, its reflector, and where it is seen on the circle of the run
  SDI::PositionC PositPoint;      // what is known of its place: all, the plan, the height, or nothing
  ODM::KeptPointC stored;         // what the job has of it since the last sight
  std::vector<Measure> measures;  // by set
  Measure average;                // over complete pairs; empty: none yet
  bool IsAimed() const { return !std::isnan(aim.Hz); }
  bool IsKnown() const { return PositPoint.GetNumOfDimensions() >= 2; }
};
using TargetT = std::shared_ptr<Position>;

struct StationS {
  StringC Id = L"0";
  double InstrumentHeight = 0, Elevation = 0, Date = 0;
  bool UseElevation = true;  // the typed one, else that of the station in force
};

// The settings, the station, its targets and their sets. Sets come in pairs: the first one of each is measured in face
// I, the second in face II.
class AppModel : public ABL::AppConfigModelC {
 public:
  enum RecDeviceT { RD_Memory = 1, RD_RS232 };
  enum TargetsFileT { TFT_Meo = 1, TFT_IdXyz, TFT_Rlx };

  AppModel();
  TBL::SurveyModelC& GetSurveyModel() const { return *m_survey; }

  // ---- Kept from run to run

  double ToleranceHz = 0.0025 * ZETA::PI / 200, ToleranceVt = 0.0035 * ZETA::PI / 200, ToleranceDist = 0.01;
  RecDeviceT RecDevice = RD_Memory;  // for the line of each sight
  TargetsFileT TargetsFileType = TFT_Rlx;
  StringC RlxPath, MeoPath;

  // ---- The station

  StationS Station;
  void CorrectStation();  // by what was typed anew, while it is the same
  // The last sight, and with it the sets, came from the station in force, which has coordinates.
  bool HasPlace() const { return m_place.GetNumOfDimensions() > 0; }
  bool IsSameStation() const;     // the one of the sets, with the same targets
  bool IsReadyToMeasure() const;  // false: the user knows what is missing
  // Another station or other targets: the sets go, and a new block begins in the Rlx file. Results that are in no file
  // yet are written before. Only its heights, or ids or poles of targets: a new block. `isMoved`: the instrument does
  // not stand where the targets were measured. False: something was not written, and all is as it was.
  bool ApplyStation(bool isMoved);

  // ---- The targets; the first one begins and closes each set

  const std::vector<TargetT>& GetTargets() const { return m_targets; }
  // The first one whose name is too long for the Rlx file, has a blank, or is that of a former one: other programs
  // write such names.
  std::vector<TargetT>::const_iterator FindUnfitName() const;
  void ReadIds();  // they may have been corrected in the job
  void SetTargets(std::vector<TargetT> targets) { m_targets = std::move(targets); }

  // ---- The circle of the run

  // It reads 0 in that direction of face I, as the station in force has it. The station itself is not turned.
  void SetZero(double hz);
  double ToCircle(double hz) const;
  double FromCircle(double hz) const;  // NaN: it has no zero yet

  // ---- The sets

  int GetSetCount() const { return int(m_closings.size()); }            // complete ones
  int GetFace() const { return GetSetCount() % 2 + 1; }                 // of the running one
  bool HasMeasures() const;                                             // in the running set
  bool HasOpenPair() const { return HasMeasures() || GetFace() == 2; }  // whose sights are in no mean yet
  enum CheckT { CK_Good, CK_OutOfTolerance, CK_WrongFace };
  // Against what is known of the target, before it is taken. The difference is NaN where there is nothing to compare.
  CheckT Check(size_t target, const Measure&, bool isClosing, Measure& difference) const;
  void Take(size_t target, const Measure&, const TPI::MeasDataC&);
  // Writes the lines of the set, reduces it, and makes new means after every second one. False: not written, and the
  // set is as it was.
  bool CloseSet(const Measure& closing, const TPI::MeasDataC&);
  void DropSet();                                                         // the running one
  bool HasResults() const { return GetSetCount() / 2 > m_writtenPairs; }  // that are in no file yet
  bool WriteMeoFile();  // false: not written, and the user knows; the sets stay
  // Writes the results that there are. False: that failed, or a pair is not complete, and the user wants to keep them.
  bool ConfirmLeaving();
  void ResetAll();  // targets and sets

  // ---- After the instrument was moved

  int CountKnownTargets() const;  // with coordinates
  // Before a sight is stored. A station in force that finds the target in its place is that of the present one.
  void CheckStation(const Position&);
  // With the sight that was measured last. From the second one on the others can be aimed at, when a station results.
  // Does nothing when all targets could be aimed at before.
  void AddResectionTarget(const Position&);

 private:
  RLX::MeasurementS MakeLine(const Measure&, const TPI::MeasDataC&) const;
  std::vector<StringC> GetRlxHeader() const;
  const TPI::CorrectionsC& GetAir() const;  // as last heard from the instrument
  bool WriteLines(const std::vector<StringC>&) const;
  bool WriteBlock(bool isAnother);  // the head of a station; of the same one only when it has changed
  double GetElevation() const;
  void TakeStationInForce();
  bool StandsAtStation();  // asks where the instrument may have been carried on. True also without a station
  void ForgetSets();
  void UpdateAverages();
  bool ComputePosition(const Position&, SDI::PositionC&) const;

  const Ptr<TBL::SurveyModelC> m_survey{new TBL::SurveyModelC};
  std::vector<TargetT> m_targets, m_measuredTargets;
  std::vector<Measure> m_closings;                             // by set
  std::vector<double> m_zeros;                                 // by set
  std::vector<std::pair<TargetT, RLX::MeasurementS>> m_lines;  // of the running set
  StationS m_measuredStation;
  StringC m_lastId;                           // of the station, in the files; at first that of the one in force
  SDI::PositionC m_place;                     // of the station; without dimensions: unknown
  StringC m_lastRecord;                       // of the block of the station: its file, line and targets
  double m_zero = NAN, m_firstAzimuth = NAN;  // of the first target, the mean of both faces
  int m_writtenPairs = 0;
  bool m_seeksTargets = false, m_isStationLeft = false;
  mutable TPI::CorrectionsC m_air;
  WZD::Resection m_resection;
};

// As a surveyor reads it: "Hz: 0.0012 gon  V: -0.0003 gon Sd: 0.002 m".
StringC FormatDifference(const Measure&);
}

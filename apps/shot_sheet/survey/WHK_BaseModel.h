#pragma once
#include "config/WHK_ConfigModel.h"
#include "files/WHK_LabelFile.h"
#include "measure/SurveyModel.h"

namespace WHK {
enum MeasModeT {
  MM_FreeSets = 0,    // both faces in any order
  MM_SingleFace = 1,  // face I, stored at once
  MM_FacePairs = 2    // face I and face II by turns
};

// Face II minus face I, without a sign.
struct FaceErrorsS {
  double hz = GMP::NaN(), v = GMP::NaN(), distance = GMP::NaN(), height = GMP::NaN();
};

// What one step of the survey measures to one target.
class BaseModelC : public GUI::ModelC {
 public:
  BaseModelC(ConfigModelC&, MeasModeT);
  ConfigModelC& GetConfigModel() const { return *m_config; }
  TBL::SurveyModelC* GetSurveyModel() const { return m_survey.Get(); }
  MeasModeT GetMeasMode() const { return m_mode; }

  // ---- Shots that are held

  bool AddMeasurement(const TPI::MeasDataC&);
  void ClearMeasurements();
  bool HasMeasurements() const { return !m_faces[0].empty() || !m_faces[1].empty(); }
  const std::vector<TPI::MeasDataC>& GetMeasurements(int face) const { return m_faces.at(size_t(face - 1)); }
  int GetCount(int face) const { return int(GetMeasurements(face).size()); }
  int GetDueFace() const;  // of the next shot; 0: either
  void SetRequired(int count) { m_required = count; }
  bool IsComplete() const;         // as many as required, and in pairs where that matters
  void SetReflectorHeight(float);  // it was another one when they were measured

  // ---- Both faces

  // From the station in force. False: they do not belong to one target, or one is missing.
  bool CalculateAverage(TPI::MeasDataC& mean, SDI::PositionC& target, FaceErrorsS* = nullptr) const;
  // Also when there is no mean. The message names what differs.
  bool IsToleranceExceeded(bool showMessage) const;

  // ---- The measures file. False: it is as before, and the user knows

  bool StoreMeasures(const StringC& info) const;

 protected:
  void AddHeader(LabelBlockC&, double day) const;
  // For the end of a file, with a heading unless the last one there has the same units.
  LabelBlockC BeginBlock(const StringC& fileName, double day) const;
  // The records of one shot. Its direction is counted from `zero`.
  void AddShot(LabelBlockC&, const TPI::MeasDataC&, double zero, const SetupInfoC* station, const StringC& info) const;

 private:
  const Ptr<ConfigModelC> m_config;
  const Ptr<TBL::SurveyModelC> m_survey;
  const MeasModeT m_mode;
  int m_required = 1;  // in each face
  std::array<std::vector<TPI::MeasDataC>, 2> m_faces;
};

void AddDirection(LabelBlockC&, const TPI::MeasDataC&, double zero);
}

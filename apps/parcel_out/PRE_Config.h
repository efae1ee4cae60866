#pragma once
#include "export/app/EXP_BaseConfigController.h"
#include "job/KeptPoint.h"

namespace PRE {
struct SurveyInfo {  // first record of the file
  unsigned ProtocolNumber;
  StringC Town, CountryCode, MapSheet, Parcels, Operator, Profession;
};
struct JobInfo {  // second record, and the antennas
  StringC Document, Note;
  float AntennaHeightRef, AntennaHeightRover;  // metres
  int AccuracyEDM, AccuracyAngular, AvgrEast, AvgrHeight;
};
enum CodeInfoT { CI_None = 0, CI_Name = 1, CI_Description = 2 };  // what a record says about the code of its point

class ParcelConfigModelC : public EXP::BaseConfigModelC {
 public:
  ParcelConfigModelC();
  SurveyInfo& GetSurveyInfo() { return m_survey; }
  JobInfo& GetJobInfo() { return m_job; }

  // A point that all baselines start from, until the app ends. Without an id each one starts from the station it was
  // measured with.
  ODM::KeptPointC UserReference;

  bool GetHiddenPointsToBaseline() const { return m_hiddenToBaseline; }
  void SetHiddenPointsToBaseline(bool on) { m_hiddenToBaseline = on; }
  int GetAdditionalCodeInfo() const { return m_codeInfo; }
  void SetAdditionalCodeInfo(int info) { m_codeInfo = info; }

 protected:
  bool CanRead(unsigned version) const override;

 private:
  SurveyInfo m_survey;
  JobInfo m_job{L"FR", {}, 0, 0, 10, 20, 0, 0};
  bool m_hiddenToBaseline = false;
  int m_codeInfo = CI_Description;
};

class ParcelConfigControllerC : public EXP::BaseConfigControllerC {
 public:
  explicit ParcelConfigControllerC(ParcelConfigModelC*);
};
}

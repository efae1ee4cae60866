#pragma once
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "model/KRY_Model.h"

namespace KRY {
// Stores what the telescope points at as an observation of the point, from as many stations as the user likes, and
// computes the point anew with each. No distance is needed.
class MeasurementCtrlC : public TBLEx::TpsSurveyT<> {
 public:
  explicit MeasurementCtrlC(Ptr<TwoRayFixModelC>);
  ~MeasurementCtrlC() override;

  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override { ExecuteStore(); }
  void OnF5Pressed() override;
  void OnSHF4Pressed() override;

  bool ExecuteAll() override { return ExecuteStore(); }  // of a quick code: a sight is all there is to measure
  bool Store() override;

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void TakeReference(const ODM::DbApplicationRefC&) override;
  void RefreshSurveyScreen() override;
  bool CheckStore() override;
  bool OnStorePrepared(ABL::MeasResultsC&) override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;

 private:
  bool HasStation() const;  // the user may have gone on without one
  StringC GetStationId() const;
  bool IsAlreadyObserved() const;
  bool TakeMeanOfFaces();  // into the survey model; false: the faces do not agree, both are dropped
  bool AreFacesWithinTolerance() const;
  bool AskAboutTolerance() const;

  TwoRayFixModelC& m_model;
  TBLEx::FacePairC m_faces;
  std::optional<TBLEx::FaceDifferencesT> m_differences;  // of the pair that is being stored
  IntersectInfoC m_point;                                // as it will be after the store
};
}

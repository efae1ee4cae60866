#pragma once
#include "base/Std.h"
#include "measure/SurveyModel.h"
#include "resection/WZD_Images.h"
#include "resection/WZD_Resection.h"

namespace WZD {
class DbManager;

// A resection with what its pages show, and the way of the new station into instrument and job.
class ResectionResultsModel : public GUI::GModelC, public GUI::ModelHandlerC {
 public:
  // What was not computed is empty.
  enum ItemT {
    MI_Easting = 1,
    MI_Northing = 2,
    MI_Height = 3,
    MI_NewOrientation = 4,
    MI_ApplyComputedHeight = 5,
    MI_StationId = 6,
    MI_InstrumentHeight = 7,
    MI_PointCode = 8,
    MI_CurrentScale = 9,
    MI_CurrentScalePpm = 10,
    MI_ComputedScale = 11,
    MI_ComputedScalePpm = 12,
    MI_NewScale = 13,
    MI_NewScalePpm = 14,
    MI_ApplyComputedScale = 15,
    MI_WeightingRobust = 16,
    MI_DisplayPpm = 17,
    MI_EastingSigma = 18,
    MI_NorthingSigma = 19,
    MI_HeightSigma = 20,
    MI_NewOrientationSigma = 21
  };
  static constexpr int LINE_Code = 22;  // of the pages. MI_PointCode there would show an empty line for no code

  ResectionResultsModel();
  ~ResectionResultsModel() override;

  void SetSurveyModel(TBL::SurveyModelC*);
  TBL::SurveyModelC* GetSurveyModel() const;
  void SetResection(Resection*);

  Resection* GetResection() const { return m_resection; }

  void SetUseHelmert(bool v) { m_useHelmert = v; }

  bool IsUsingHelmert() const { return m_useHelmert; }
  ResectionTarget::PartsT GetParts(bool areOffered) const {
    return m_useHelmert ? ResectionTarget::PT_None : areOffered ? ResectionTarget::PT_All : ResectionTarget::PT_Lone;
  }

  void SetWeightingRobust(bool);
  bool GetWeightingRobust() const;
  void SetTolerances(double orientation, double position, double height);
  void GetTolerances(double& orientation, double& position, double& height) const;
  void SetDisplayPpm(bool);
  bool GetDisplayPpm() const;
  void SetApplyComputedHeight(bool = false);
  bool GetApplyComputedHeight() const;
  bool TakesComputedHeight() const;  // and there is one
  bool WantApplyComputedScale() const;

  StringC GetStationId() const;
  // In force with the new station only. Changes all height differences and computes again.
  void SetInstrumentHeight(double);
  double GetInstrumentHeight() const;
  void SetPointCode(const StringC&, bool fromList);
  StringC GetPointCode() const;

  bool IsPointCodeSet() const { return m_isPointCodeSet; }

  void CalculateResection();  // computes and updates all items
  bool IsComputed() const;    // what is wanted: there is a station to accept
  // After the scale page: distances x new / old, and a new computation. False: it is unchanged.
  bool RefreshScale();
  void UpdateResultItems();
  void UpdateScaleItems();
  void UpdateCurrentScale();
  void UpdateOrientationItem(double hz);  // hz + correction, 0 to 2 pi

  // As the new station sees it, in the scale that comes with it.
  double GetNewDirection(double hz) const;
  SDI::TPSMeasDataC GetNewSight(const ResectionTarget&) const;
  double GetScaleChange() const;                               // of each horizontal distance
  std::optional<TPI::CorrectionsC> GetNewCorrections() const;  // none: the scale stays as it is

  OBS::SubjectC& GetResultsSubject() { return m_resultsSubject; }  // (1, 0) after each update of the items

  // The new station put together, not in force. False: what is wanted was not computed.
  bool CreateNewSetup();

  enum AcceptT { AC_Done, AC_NotComputed, AC_NotStored, AC_NotInForce };

  AcceptT Accept(DbManager&);  // everything F1 does, without a question

  DbImageCollection& GetSetupImages() { return m_setupImages; }

  DbImageCollection& GetUnlinkedImages() { return m_unlinkedImages; }

 private:
  friend class DbManager;

  template <class T>
  T Item(ItemT id, T otherwise = {}) const {
    GetItemVal(id, otherwise);
    return otherwise;
  }

  void SetOrEmpty(ItemT, double);            // NaN: empty
  const SDI::PositionC& GetStation() const;  // of the chosen solution
  Resection* m_resection = nullptr;
  bool m_useHelmert = false, m_isPointCodeSet = false;
  std::array<double, 3> m_tolerances{};
  OBS::SubjectC m_resultsSubject;
  DbImageCollection m_setupImages, m_unlinkedImages;
};

// Writes the records of one station into the measuring job.
class DbManager {
 public:
  struct RecordS {
    const wchar_t* name;
    unsigned appId;
  };

  DbManager(ResectionResultsModel*, const RecordS&);
  virtual ~DbManager();
  bool Store();  // false: nothing is written; GetError tells why

  const ODM::DbErrorC* GetError() const { return m_error ? &*m_error : nullptr; }  // for the message

 protected:
  // Hooks, inside the transaction; a throw takes all of it back. Quality and time of the point computed from the
  // measurement.
  virtual void CompleteTargetPoint(size_t target, SDI::PositionC&, double& time);
  // Further records of the app.
  virtual void OnStored(const ODM::DbApplicationRefC&, const ODM::DbTPSInstrumentSetupRefC&);
  // In the measuring job. A mark of another job may have got a name of its own here. Null: the user has deleted it.
  const ODM::DbTechnicalPointRefC& GetKnownPoint(size_t target) const { return m_points[target].source; }
  const ODM::DbTechnicalPointRefC& GetComputedPoint(size_t target) const { return m_points[target].computed; }
  ODM::DbAbstractPointRefC GetNamedPoint(size_t target) const;  // of the known one, else of that
  // With the scale from now on, and the air of the sight, as that is in its slope distance.
  ODM::DbTPSCorrectionRefC GetCorrection(const ODM::DbTPSMeasurementRefC& sight);
  // Of a point that was measured before: the new station sees it in another direction.
  SDI::QualityC Turn(SDI::QualityC) const;

 private:
  friend class ResectionResultsModel;

  // Of one target, in the measuring job.
  struct PointsS {
    ODM::DbTechnicalPointRefC source, computed;
  };

  void Write();
  void CreateApplication();
  void CreateStation();
  void CreatePoints(size_t target);
  ODM::DbTechnicalPointRefC TakeKnownPoint(const ResectionTarget&);
  void CreateMeasurement(size_t target);
  ODM::DbTPSCorrectionRefC CreateCorrection(const SDI::TPSCorrectionDataC&);
  void CreatePointResult(size_t target);
  void StoreResults();
  void LinkImages(const DbImageCollection&, const ODM::DbTechnicalPointRefC& owner);
  ODM::DbTechnicalPointRefC CreatePoint(const StringC& id, const SDI::PositionC&, double time);
  ResectionResultsModel* m_model;
  Resection* m_resection;
  RecordS m_record;
  ODM::DbDatabaseC* m_job = nullptr;
  double m_now = 0;
  ODM::DbApplicationRefC m_application;
  ODM::DbTPSInstrumentSetupRefC m_setup;
  std::vector<ODM::DbTPSCorrectionRefC> m_corrections;  // the first one with the air of now
  std::vector<PointsS> m_points;
  int m_copied = 0, m_moved = 0;  // known points of another job
  std::optional<ODM::DbErrorC> m_error;
};
}

#pragma once
#include "Lines.h"
#include "measure/SurveyModel.h"

namespace ABL {
// Id, grid coordinates, quality and code of one point: first page of the new-point and the edit screen. Apps insert
// lines of their own behind the quality line.
class PointPageC : public GUI::StandardDialogC {
 public:
  explicit PointPageC(ODM::DbDatabaseC*);
  void ShowId(const StringC&);
  StringC GetId() const;
  void FocusId();
  void ShowPosition(const SDI::PositionC&);
  // By the user, since they were shown. What another device has changed meanwhile in the job stays.
  bool IsRenamed() const;
  bool IsMoved() const;
  void LockPosition();                       // of a measured point
  bool ReadPosition(SDI::PositionC&) const;  // false without a number; height only and plan only are positions too
  void ShowCode(const ODM::DbTechnicalPointRefC&);
  void ShowPole(const ODM::DbTechnicalPointRefC&);  // the height of reflector or antenna, where no result rests on it
  // Shows what it is now; what the user has typed stays. Returns the id that it had before.
  StringC Follow(const ODM::DbTechnicalPointRefC&);
  std::vector<ODM::DbFeatureRefC> AskLinesToLeave(const ODM::DbTechnicalPointRefC&) const;  // for its new code
  bool StoreCode(const ODM::DbTechnicalPointRefC&);  // when it was changed; in the caller's transaction
  void StorePole(const ODM::DbTechnicalPointRefC&);  // the same; the point is higher or lower then

 private:
  std::array<double, 3> GetPlace() const;  // as it stands there; NaN: nothing
  Ptr<CommonSurveyModelC> m_codeModel;
  ODM::DbCodeDescriptorRefC m_codeBefore;
  StringC m_idBefore;
  std::array<double, 3> m_placeBefore{};
  Screens::LineT *m_id, *m_easting, *m_northing, *m_height, *m_quality, *m_pole = nullptr;
  double m_poleBefore = 0;
};
}

#pragma once
#include "brannlib/survey/screen/ABLEx_CodeRequest.h"
#include "construction/DZH_Construction.h"
#include "gui/StandardDialog.h"
#include "measure/IdGenerator.h"
#include "screens/PointLines.h"

namespace DZH {
class ProloOrthoDlgC : public GUI::StandardDialogC {  // two points, distance, height; the computed point below
 public:
  enum FieldT { F_First = 1, F_Second, F_Distance, F_Height, F_Easting, F_Northing, F_NewHeight };
  explicit ProloOrthoDlgC(PointOffModelC*);
  void OnInitDialog() override;
  void OnDialogActivated() override;
  void OnDialogClosed(int result) override;
  void RefreshControls() override;
  void UpdateData() override;
  void OnChildFocusGot(int ctrlId) override;
  void OnF5Pressed() override;  // the point of the focused field is to be measured
  ABL::DataManagementPointCtrlC& GetPointCtrl(FieldT) const;
  OBS::SubjectC& GetInputSubject() { return m_input; }  // the user has changed something

 private:
  void AddPointLine(FieldT, const StringC& caption);
  void ShowPosition();
  Ptr<PointOffModelC> m_model;
  int m_focused = F_First;
  OBS::SubjectC m_input;
  OBS::ObserverC m_changes;
};

// Constructs a point and stores it under the survey's next id. A code that comes after the store is the survey's task.
class ProloOrthoCtrlC : public GUI::ControllerC {
 public:
  ProloOrthoCtrlC(PointOffModelC*, ABL::IdGeneratorC&, ODM::DbApplicationRefC, bool takeLatestPoints);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;  // the two points that were stored last

  const ODM::DbTechnicalPointRefC& GetStoredPoint() const { return m_stored; }  // null: none yet

 private:
  using ResultT = std::variant<SDI::PositionC, ConstructionFaultT>;
  ResultT Recalculate();
  ResultT CalculateProloOrtho() const;
  bool IsThere();  // computed from its points as they are now; false: the user knows why not
  void StoreAndClose();
  bool StoreProloOrthoPoint();
  void WriteOrigins();  // these two: of the point that was stored
  void WriteNotes();
  bool TakeLatestPoints();

  Ptr<PointOffModelC> m_model;
  ABL::IdGeneratorC& m_ids;
  ODM::DbApplicationRefC m_application;
  ODM::DbTechnicalPointRefC m_stored;
  ProloOrthoDlgC* m_dialog;
  ABLEx::CodeRequestC m_codes;
  OBS::ObserverC m_inputs, m_configEvents;
};
}

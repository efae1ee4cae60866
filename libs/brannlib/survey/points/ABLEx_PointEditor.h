#pragma once
#include "base/Std.h"
#include "brannlib/survey/points/ABLEx_PointCatalogue.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"
#include "measure/IdGenerator.h"

namespace ABLEx {
// The point in an editor. Items are the app's; their ids are the line ids.
class PointEditorModelC : public GUI::GModelC {
 public:
  int GetMode() const;  // EditorModeT
  void SetMode(int);
  ODM::DbTechnicalPointRefC GetPoint() const;
  void SetPoint(const ODM::DbTechnicalPointRefC&);
  void SetIterator(ABL::PointListIteratorC*);
  ABL::PointListIteratorC* GetIterator() const;  // for the point before and behind; null: none
  bool IsModified() const;
  void SetModified(bool);
  // An app's override empties its items.
  virtual void Reset();
  // The items besides id and coordinates, which the screen fills.
  virtual bool LoadFromPoint(const ODM::DbTechnicalPointRefC&);

 private:
  int m_mode = 1;
  ODM::DbTechnicalPointRefC m_point;
  ABL::PointListIteratorC* m_iterator = nullptr;
  bool m_modified = false;
};

// The screen that makes or edits a point of an app.
class PointEditorControllerC : public GUI::TabbedControllerC {
 public:
  // A line of the page. Kind: of GUI::ComboLineCtrlC. The first field is the point's id.
  struct FieldT {
    int Id, Kind;
    StringC Caption;
    bool Required;
  };

  PointEditorControllerC(PointCatalogueI&, Ptr<PointEditorModelC>, std::vector<FieldT>,
                         std::array<int, 3> eastingNorthingHeight);
  ODM::DbTechnicalPointRefC GetStoredPoint() const;  // the last one
  void OnInitController() override;
  void OnReturned() override;  // the point may be another one now, or gone
  void OnActiveControllerClosed(int id, int result) override;
  void OnUserEvent(int event, int ctrlId) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnSHF5Pressed() override;

 protected:
  // Base: tells the user the first required field without a value. An empty id counts.
  virtual bool Validate();
  // The app's record and code, inside the transaction. False: nothing is stored.
  virtual bool WriteRecords(const ODM::DbTechnicalPointRefC&, bool isNew);
  // For a new point: F5 measures it, SHIFT+F5 takes the place of a point in the job. Base true.
  virtual bool OffersPositions() const;
  PointEditorModelC& GetEditorModel() const;
  GUI::StandardDialogC* GetFieldsPage() const;

 private:
  void Load(const ODM::DbTechnicalPointRefC&);
  void ProposeId();
  void LayOutKeys();
  void Move(bool forward);
  bool Store();
  bool Write(const StringC& id);
  void TakePosition(const SDI::PositionC&);
  std::array<double, 3> GetPlace() const;
  SDI::PositionC GetTypedPosition() const;
  void SetNumber(int item, double);
  double GetNumber(int item) const;
  PointCatalogueI& m_catalogue;
  std::vector<FieldT> m_fields;
  std::array<int, 3> m_place;
  GUI::StandardDialogC* m_page = nullptr;
  ODM::DbTechnicalPointRefC m_stored;
  StringC m_loadedId;
  SDI::PositionC m_loadedPosition;
  Ptr<ABL::PointIdModelC> m_idModel;
  std::unique_ptr<ABL::IdGeneratorC> m_ids;
};
}

#pragma once
#include "model/HYB_AppModel.h"
#include "screens/DataManagement.h"

namespace HYB {
// Stores the centre of a measured column as a point, with the column's record. The user sees centre and spreads, and
// may give it another name. Over a column that exists he is asked; a point that is none stays.
class ColumnNewController : public ABL::DMPointNewControllerC {
 public:
  // outdated: points that the column had in the job and no longer has. They go with the store.
  ColumnNewController(AppModel&, ColumnPtrT, const ODM::DbApplicationRefC&, const Column::PointsT& outdated);
  void OnInitController() override;
  void OnReturned() override;

 protected:
  int ConfirmOverwrite(const StringC& name) override;
  bool WriteRecords(const ODM::DbTechnicalPointRefC&) override;
  void OnPointStored() override;

 private:
  AppModel& m_model;
  const ColumnPtrT m_column;
  const ODM::DbApplicationRefC m_application;
  const Column::PointsT m_outdated;
};

// Name and code of a column's centre. F5 measures the column again.
class ColumnEditController : public ABL::DMPointEditControllerC {
 public:
  ColumnEditController(AppModel&, ColumnPtrT);
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF5Pressed() override;

 private:
  AppModel& m_model;
  const ColumnPtrT m_column;
};
}

#pragma once
#include "gui/TabbedController.h"
#include "lists/JBC_TaskTable.h"
#include "model/JBC_AppModel.h"

namespace JBC {
// The open task: the documents that go back with it, and the remarks. From here it is signed, sent or given back.
class TaskController : public GUI::TabbedControllerC {
 public:
  enum ModeT { Display, Edit, Reject, Send };
  TaskController(AppModel&, ModeT);
  ~TaskController() override;
  void OnInitController() override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnF5Pressed() override;

 private:
  enum { PAGE_Attachments, PAGE_Remarks, CTL_FieldSketch = 13 };
  class AttachmentsC;

  void UpdateKeys();
  void Refresh();
  void OnAppClosed(int appId, int);
  bool IsSigned();  // by all who must; else the user stands on the first one that is missing
  void StartSignature(int kind);
  void MakeAndShow(Attachment&);

  AppModel& m_model;
  const ModeT m_mode;
  std::unique_ptr<AttachmentsC> m_rows;
  TaskTablePage* m_table;
  int m_signature = 0;         // that is being written
  uint32_t m_newestImage = 0;  // before it
  OBS::ObserverC m_onTable{[this](int, int) { UpdateKeys(); }}, m_onAppClosed{this, &TaskController::OnAppClosed};
};
}

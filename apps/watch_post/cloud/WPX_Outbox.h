#pragma once
#include "cloud/WPX_CloudUploader.h"
#include "gui/Controller.h"
#include "sets/WPX_TablePage.h"

namespace WPX {
// What waits for a service, and why. The user sends it or throws it away: the ticked files, else the current one.
class UploadQueueController : public GUI::ControllerC {
 public:
  UploadQueueController(CloudUploader&, const std::string& service);
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF3Pressed() override;
  void OnSHF4Pressed() override;
  void OnSHF6Pressed() override;

 private:
  void Refresh();
  TablePage::RowT GetCells(const Upload&) const;
  void ShowKeys();
  std::vector<Upload> GetChosen() const;
  bool HasTicks() const;
  void OnSent(int result, int left);

  CloudUploader& m_uploader;
  const std::string m_service;
  std::vector<Upload> m_files;
  LongTablePage* m_table;
  bool m_isAsked = false;  // the user wants to know how it ends
  OBS::ObserverC m_onSent{this, &UploadQueueController::OnSent}, m_onTable{[this](int, int) { ShowKeys(); }};
};
}

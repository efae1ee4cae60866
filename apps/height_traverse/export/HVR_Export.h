#pragma once
#include "app/SettingsPage.h"
#include "lists/HVR_LineList.h"

namespace HVR {
// Writes the model's line, or all of them, to a file. Closes with 1 when it is written.
class ExportControllerC : public GUI::ControllerC {
 public:
  ExportControllerC(ModelC&, LineListIteratorC&);
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  bool FindPath(StringC& path) const;    // false: the user knows why
  int Write(const StringC& path) const;  // how many points; -1: not written
  int WriteXml(const StringC& path, const std::vector<ODM::DbApplicationRefC>&) const;
  ModelC& m_model;
  LineListIteratorC& m_lines;
  StateC& m_state;
  StringC m_jobName, m_fileName;  // the first is proposed; a dot in it begins no ending
  ABL::SettingsPageC* m_dialog = nullptr;
};
}

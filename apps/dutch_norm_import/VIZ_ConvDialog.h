#pragma once
#include "VIZ_ConvModel.h"
#include "app/Jobs.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace VIZ {
class ConvDialogC : public GUI::StandardDialogC {  // device and file, and the job that gets the points
 public:
  explicit ConvDialogC(ConvModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;
  bool ActivateJob();  // the chosen one for measuring; false: the user knows why not
  void AskForFile();

 private:
  enum CtrlT { CTRL_Info = 1, CTRL_Device = 6, CTRL_File, CTRL_Job };
  GUI::TextCtrlC* AddText(const StringC&, int id = 0);

  Ptr<ConvModelC> m_model;
  GUIEx::FileComboLineCtrlC* m_cmbDirList = nullptr;
  ABL::JobComboLineC* m_cmbToJob = nullptr;
};
}

#pragma once
#include "gtk/pages/GTK_ReferenceComboLine.h"
#include "gui/StandardDialog.h"
#include "model/CDT_Pipe.h"

namespace CDT {
// The reference line, and where the design height comes from.
class ReferencePageC : public GUI::StandardDialogC {
 public:
  explicit ReferencePageC(PipelineModelC&);
  void OnShow() override;  // the line may have been edited
  bool Take();             // false: the line cannot be used, the user knows why

 private:
  void OnLine(int event, int);
  bool ShowLine(bool tell);
  PipelineModelC& m_model;
  GTK::GtkReferenceComboLineC* m_line;
  GUI::ComboLineCtrlC *m_type, *m_length, *m_start, *m_height;
  OBS::ObserverC m_onLine{this, &ReferencePageC::OnLine};
};
}

#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasConfigControls.h"
#include "gui/StandardDialog.h"

namespace WPX {
// How a prism is measured. Works on a copy; what was typed goes where the page was told to put it.
class MeasConfigPage : public GUI::StandardDialogC {
 public:
  enum WhatT { ReflectorOnly, Everything };

  MeasConfigPage(WhatT, const StringC& remark = {});
  void Edit(TPI::MeasConfigC& config, bool& narrowField);  // both outlive the page, or the next call
  void AllowTracking(bool allowed) { m_handler.AllowEdmMode3(allowed); }
  void RefreshControls() override;
  void UpdateData() override;

 private:
  TBLEx::MeasConfigControlsHandler m_handler;
  TPI::MeasConfigC* m_config = nullptr;
  bool* m_narrowField = nullptr;
};
}

#pragma once
#include "app/Controls.h"
#include "colours/SAU_ColorScaleCtrl.h"
#include "colours/SAU_ColorTemplates.h"
#include "colours/SAU_StopEditor.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"

namespace SAU {
// Page of the settings: chooses a colour scale, edits the user's own ones, and carries them to other controllers.
class ColorScaleTemplatesController : public GUI::ControllerC {
 public:
  explicit ColorScaleTemplatesController(std::shared_ptr<ColorScale>);
  const std::shared_ptr<ColorScale>& GetColorScale() const { return m_scale; }
  bool IsEditing() const { return m_editor.has_value(); }
  void ShowSampleHistogram();

  bool CanRun(WhereToRunFlagT) const override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;    // takes the edited scale; else the settings confirm
  void OnF2Pressed() override;    // inserts a stop
  void OnF3Pressed() override;    // edits
  void OnF4Pressed() override;    // deletes the stop, or the template
  void OnSHF4Pressed() override;  // reads templates from a device
  void OnSHF5Pressed() override;  // writes them there

 private:
  void FillTemplates();
  void ShowTemplate();
  bool IsOwn() const;  // the user has made the template
  void BeginEdit(), EndEdit();
  void ShowStops(size_t selected);
  void ShowStop();
  void ShowKeys();
  size_t GetStop() const;
  void OnCtrl(int event, int id);
  void Export(const StringC& path, const StringC& device);
  void Import(const StringC& path, const StringC& device);

  std::shared_ptr<ColorScale> m_scale;
  ColorTemplates m_templates;
  std::optional<StopEditor> m_editor;
  GUI::ComboLineCtrlC *m_uxTemplates, *m_uxName, *m_uxStopId, *m_uxStopDistance, *m_uxStopColor;
  GUI::CheckBoxCtrlC* m_uxFixColor;
  ColorScaleCtrl* m_uxColorScale;
  OBS::ObserverC m_ctrls{this, &ColorScaleTemplatesController::OnCtrl};
};

// Asks for a device.
class ToDeviceController : public GUI::ControllerC {
 public:
  ToDeviceController(unsigned title, unsigned info, unsigned caption);
  StringC GetPath() const;  // of the file with templates there
  StringC GetName() const;

 private:
  ABL::MemoryDeviceCtrlC* m_device;
};
}

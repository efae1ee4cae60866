#pragma once
#include "gui/Controller.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// The tools menu: what can be made of results and reference.
class ToolsController : public GUI::ControllerC {
 public:
  explicit ToolsController(AppModel&);
  static bool IsOffered(const AppModel&);  // it has an entry
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF6Pressed() override;  // scans as text, for those who look after the app

 private:
  enum ToolT { TL_Statistics = 1, TL_Report, TL_ExportMesh, TL_Sections = 5, TL_Scans };
  void Start(int tool);
  void WriteScans(const std::vector<uint32_t>&) const;
  AppModel& m_model;
  OBS::ObserverC m_chosen;
};
}

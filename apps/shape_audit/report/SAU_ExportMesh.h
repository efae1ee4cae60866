#pragma once
#include "gui/Controller.h"
#include "report/SAU_OutputLines.h"

namespace SAU {
// Writes the triangles of the reference as a DXF file.
class ExportMeshController : public GUI::ControllerC {
 public:
  explicit ExportMeshController(AppModel&);
  void OnF1Pressed() override;

 private:
  AppModel& m_model;
  std::unique_ptr<OutputLinesC> m_output;
};
}

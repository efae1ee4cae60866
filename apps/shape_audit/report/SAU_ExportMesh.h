#pragma once
#include "gui/Controller.h"
#include "report/SAU_OutputLines.h"

namespace SAU {
// The compared surface while sections are open, else the mesh of the reference. Null: no triangles.
const Mesh* GetMeshToExport(const AppModel&);

// Writes its triangles as a DXF file.
class ExportMeshController : public GUI::ControllerC {
 public:
  explicit ExportMeshController(AppModel&);
  void OnF1Pressed() override;

 private:
  AppModel& m_model;
  std::unique_ptr<OutputLinesC> m_output;
};
}

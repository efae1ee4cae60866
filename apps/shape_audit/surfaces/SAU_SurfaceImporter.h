#pragma once
#include "points/SAU_PointFile.h"

namespace SAU {
// Makes the reference from a file: faces of a drawing, or points that become a surface. The former reference stays
// until the new one is read.
class SurfaceImporterController : public GUI::ControllerC {
 public:
  explicit SurfaceImporterController(AppModel&);
  void OnF1Pressed() override;

  // kind: RS_FromDxf3DFace to RS_FromStl
  static ImportResultT ImportFile(const StringC& path, int kind, double factor, std::shared_ptr<ReferenceI>&,
                                  size_t* leftOut = nullptr);

 private:
  void ShowHint();
  AppModel& m_model;
  std::unique_ptr<FileLinesC> m_lines;
  GUI::TextCtrlC* m_hint;
  OBS::ObserverC m_choices{[this](int, int) { ShowHint(); }};
};
}

#pragma once
#include "gui/Model.h"
#include "setup/MIG_SetupModel.h"

namespace MIG {
// A point at an offset from the one that is measured. Metres.
class OffsetsModelC : public GUI::GModelC {
 public:
  enum ItemT { MI_DefOffsetDir = 1, MI_DefOffset, MI_DefOffsetIR, MI_DefOffsetRL, MI_Easting, MI_Northing, MI_Height };
  enum DirectionT { OD_Left = 1, OD_Right, OD_Down, OD_Up };

  OffsetsModelC();
  DirectionT GetDirection() const;
  double GetOffset() const;
  // Down from the reflector by its height; up for one that hangs from a peg.
  void Begin(double reflectorHeight);
  void TakeOffset(double, bool reflectorless);  // each kind of measuring keeps its own
  void UseOffsetOf(bool reflectorless);

  // Left and right are those of the drive; its azimuth counts clockwise from north.
  GMP::Point3DC Calculate(const GMP::Point3DC& measured, double azimuth);  // empty: not known, as without an azimuth
  void ForgetPoint();
};
}

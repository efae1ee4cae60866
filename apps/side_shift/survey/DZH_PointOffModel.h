#pragma once
#include "config/DZH_ConfigModel.h"
#include "job/KeptPoint.h"
#include "measure/SurveyModel.h"

namespace DZH {
class MeasMethodC {  // how the next point is measured
 public:
  enum MeasModeT { MM_None, MM_All, MM_Dist, MM_Rec };  // all: measure and store in one step
  enum OffsetKindT { OFF_None, OFF_Length, OFF_Left, OFF_Right, OFF_Prolo, OFF_Ortho };
  MeasMethodC(MeasModeT mode = MM_None, OffsetKindT kind = OFF_None) : m_mode(mode), m_kind(kind) {}
  MeasModeT GetMode() const { return m_mode; }
  OffsetKindT GetKind() const { return m_kind; }

 private:
  MeasModeT m_mode;
  OffsetKindT m_kind;
};

// Point to be measured for a construction that is waiting for it; its id goes there after the store.
enum ProloOrthoStateT { POS_None = 1, POS_ProloFirst, POS_ProloSecond, POS_OrthoFirst, POS_OrthoSecond };
enum ZChoiceT { Z_None = 1, Z_First, Z_Second };
constexpr int EVT_OffsetMenu = 9000;

class PointOffModelC : public TBL::SurveyModelC {
 public:
  explicit PointOffModelC(ConfigModelC* config) : m_config(config) {}
  ConfigModelC& GetConfigModel() const { return *m_config; }
  OBS::SubjectC& GetChangeSubject() { return m_changed; }  // EVT_OffsetMenu: the user asks for the menu

  const MeasMethodC& GetMeasMethod() const { return m_method; }
  bool IsOffsetOn() const { return m_method.GetKind() != MeasMethodC::OFF_None; }
  void SetMeasMethod(const MeasMethodC&);
  void ResetMeasMethod() { SetMeasMethod({}); }

  // The offset of the method comes on top of the offsets that the user has set for all points. Applying again takes the
  // present settings and the reflector of the distance; restoring leaves the user's own offsets, also when they changed
  // meanwhile.
  void ApplyOffsets();
  void RestoreOffsets();
  void WriteOffsetInfo();  // annotations 1 and 2 of the next point: kind of the offset and its size

  StringC firstPointId, secondPointId;  // of a construction
  ODM::KeptPointC otherPoint;           // while one of them is measured
  double proloOrthoDistance = 1;
  int zChoice = Z_None;
  std::optional<SDI::PositionC> proloOrthoPosition;  // none: cannot be computed
  int proloOrthoState = POS_None;
  bool restrictedMode = false;  // another screen's tracking is running: constructions only

 private:
  void AddOffset(const SDI::TargetOffsetC&);
  MeasMethodC::OffsetKindT GetKindFromStation() const;  // the user may see left and right from the reflector
  Ptr<ConfigModelC> m_config;
  OBS::SubjectC m_changed;
  MeasMethodC m_method;
  SDI::TargetOffsetC m_added;  // what this app has put on top
  double m_dOffsetCross = 0, m_dOffsetLength = 0;
};
}

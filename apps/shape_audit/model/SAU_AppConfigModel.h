#pragma once
#include "app/AppConfig.h"
#include "calculation/SAU_ReferenceI.h"

namespace SAU {
class ColorScale;
constexpr int EV_ConfigApplied = 2000;

// The settings. It starts with its defaults.
class AppConfigModel : public ABL::AppConfigModelC {
 public:
  enum ItemT {
    MI_CalcMinDist = 1,
    MI_CalcMaxDist,
    MI_InvertProjectionSign,
    MI_ShowMeshContour,
    MI_ShowMeshFaces,
    MI_ShowMeshFacesNormals,
    MI_MeshFacesNormalsSize,
    MI_ShowNormalVector,
    MI_ShowPrimitives,
    MI_PointSize,  // PointSizeT
    MI_MeshMethod1,
    MI_MeshMethod2,
    MI_MeshMethod3,
    MI_MeshDeviationError,
    MI_FilterMinDistanceBetweenPoints,
    MI_ColorScaleChanged,  // no item: only reported among the changed ones
    MI_CopyImages,
    MI_ExportPoints,
    MI_WorkingCorridor,
    MI_TunnelProfileType,  // 0 upright, 1 tilted
    MI_IfcDetailsAsCode,
    MI_IfcGuidAsCodeInfo,
    MI_ApplicationMode  // ModeT
  };
  enum ModeT { AM_Normal = 1, AM_Debug = 2 };
  enum PointSizeT { PCS_Small = 1, PCS_Large = 2 };

  AppConfigModel();
  bool GetFlag(ItemT) const;
  double GetReal(ItemT) const;
  bool IsDebug() const;
  bool AreProfilesTilted() const;  // of tunnels: at right angles to an inclined centre line, else upright
  MeshSettings GetMeshSettings() const;
  std::shared_ptr<ColorScale> GetColorScale() const;  // never null
  void SetColorScale(std::shared_ptr<ColorScale>);

  // Collected until the app has applied them.
  using FormerT = std::map<int, double>;  // what they were before
  const FormerT& GetChangedItems() const;
  bool HasChanged(ItemT first, ItemT last) const;  // one of these
  void AddChangedItems(const FormerT&);
  void ClearChangedItems();
  void TakeBackChanges();             // of what is calculated: sign, meshing, design
  OBS::SubjectC& GetConfigSubject();  // (EV_ConfigApplied, 0)
  int LastPage = 0;                   // of the settings, as it was left

 private:
  std::shared_ptr<ColorScale> m_colorScale;
  void SetNumber(int item, double);
  FormerT m_changedItems;
  OBS::SubjectC m_subject;
};
}

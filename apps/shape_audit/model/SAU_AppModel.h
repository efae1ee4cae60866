#pragma once
#include "app/JobHelper.h"
#include "calculation/SAU_Statistics.h"
#include "gui/Model.h"
#include "model/SAU_AppConfigModel.h"

namespace SAU {
class SectionsModel;

enum ReferenceSourceT : int {
  RS_Undefined = 0,
  RS_ScanMeas = 1,
  RS_Scans = 2,
  RS_JobPoints = 3,
  RS_PlaneHz = 26,
  RS_PlaneVt = 27,
  RS_Plane = 28,
  RS_Cylinder = 30,
  RS_Cone = 31,
  RS_File = 100,
  RS_FromDxf = 101,
  RS_FromDxf3DFace = 102,
  RS_FromDxfCorners = 103,
  RS_FromDxfPoints = 104,
  RS_FromPts = 105,
  RS_FromXy = 106,
  RS_FromYx = 107,
  RS_FromStl = 109,
  RS_RoadLayer = 201,
  RS_TunnelLayer = 202,
  RS_Dtm = 204,
  RS_DtmMesh = 205,
  RS_Ifc = 206
};

enum PointCloudSourceT : int {
  PCS_Scan = 1,
  PCS_ScanMeas = 2,
  PCS_Scans = 3,
  PCS_Survey = 4,
  PCS_JobPoints = 5,
  PCS_Grid = 6,
  PCS_File = 7
};

enum AppItemT {
  MI_ReferenceSource = 24,
  MI_PointCloudSource,
  MI_PrimitivePoint1,
  MI_PrimitivePoint2,
  MI_PrimitivePoint3,
  MI_PrimitiveRadius,
  MI_ImpFileType,
  MI_ImpUnits,
  MI_ImpDataType,
  MI_ImpDevice,
  MI_ImpFile,
  MI_ImpPtsFileType,
  MI_ImpPtsUnits,
  MI_ImpPtsDataType,
  MI_ImpPtsDevice,
  MI_ImpPtsFile,
  MI_UseDesign,
  MI_DesignType,
  MI_DesignLayerName,
  MI_DesignDtmLayerName,
  MI_DesignProjectionType,
  MI_Reference,
  MI_ReferenceName,
  MI_ReferenceTotalPoints,
  MI_ReferenceTotalTriangles,
  MI_UseProjectionOffset,
  MI_ProjectionOffset,
  MI_ReferenceRoadLayerId,
  MI_ComparedName,
  MI_ComparedTotalPoints,
  MI_CalculatedPointCount,
  MI_ExcludedPointCount,
  MI_MinimumError,
  MI_MaximumError,
  MI_StdDeviation,
  MI_MinimumChainage,
  MI_MaximumChainage,
  // ---- The chosen point
  MI_PointName,
  MI_DistDiff,
  MI_Easting,
  MI_Northing,
  MI_Height,
  MI_ProjectedEasting,
  MI_ProjectedNorthing,
  MI_ProjectedHeight,
  MI_Radius,
  MI_DistAlongLine,
  MI_DistA,
  MI_DistB,
  MI_DistC,
  MI_Chainage,
  MI_OffsetHz,
  MI_OffsetVt,
  MI_IfcName,
  MI_IfcClass,
  // ---- The report
  MI_Stylesheet,
  MI_ReportDevice,
  MI_ReportFolder,
  MI_ReportFilename,
  // ---- The sections: items of SectionsModel
  MI_SecCenterline,
  MI_SecLayer,
  MI_SecStartDist,
  MI_SecEndDist,
  MI_SecInterval,
  MI_SecRemoveEmpty,
  // ---- The range of a tunnel
  MI_DesignChainageStart,
  MI_DesignChainageEnd
};

// The values of a point, into the items that AppModel and SectionsModel have for them. NaN empties one.
void SetPointItems(GUI::GModelC&, const Point&, const ProjectionData&);

// What one inspection knows: the reference, the points, and what came out.
class AppModel : public GUI::GModelC {
 public:
  AppModel();
  ~AppModel() override;
  const ABL::JobHelperC& GetJob() const;  // the measuring job
  AppConfigModel* GetConfigModel() const;

  // ---- The reference. A finished one takes the place of the former; deviations go, counts follow

  std::shared_ptr<ReferenceI> GetReference() const;
  void SetReference(std::shared_ptr<ReferenceI>, const StringC& name, ReferenceSourceT);  // null: none
  Ptr<RCL::StringlineC> GetAlignment() const;  // the centre line that chainages are counted along; null: none
  void SetAlignment(Ptr<RCL::StringlineC>);
  const StringC& GetAlignmentJob() const { return m_alignmentJob; }  // its name, also when it is closed

  // ---- The points: those that were chosen, and those measured here. Either cloud may be empty

  enum CloudT { CL_Compared, CL_Survey };
  using CloudsT = std::array<VectorPointCloud, 2>;
  const CloudsT& GetClouds() const { return m_clouds; }
  CloudsT& GetClouds() { return m_clouds; }
  const VectorPointCloud& GetComparedCloud() const { return m_clouds[CL_Compared]; }
  const VectorPointCloud& GetSurveyCloud() const { return m_clouds[CL_Survey]; }
  void SetComparedCloud(VectorPointCloud, const StringC& name, PointCloudSourceT);  // empties the other cloud
  void AddSurveyPoint(ODM::KeptPointC);                                             // with its deviation
  // To where they lie in the job now, without deleted ones, and so the surface, the shape and the axis that points
  // define. A point counts once, with those measured here. Sections are old then. False: nothing has changed
  bool FollowPoints();

  // ---- Deviations

  QTN::DeviationRulesS GetRules() const;       // sign, offset, centre line and limits as set now
  ProjectionData Compare(const Point&) const;  // by these rules. Not valid: there is nothing to compare with
  unsigned GetScalars() const;                 // bits of what is computed for each point
  bool IsCalculated() const;                   // one of the clouds is
  void ClearDeviations();
  ScalarsT GetValues(ProjectionData::ScalarT) const;  // of both clouds
  void UpdateStatistics();                            // MI_CalculatedPointCount to MI_MaximumChainage

  // ---- The chosen point: MI_PointName to MI_IfcClass

  void SetChosenPoint(const StringC& name, const Point&, const ProjectionData&);
  void ClearChosenPoint();

  double GetStartTime() const { return m_start; }  // of the results: pictures taken since belong to them
  void SetStartTime(double time) { m_start = time; }
  SectionsModel* GetSectionsModel() const;  // while the sections are open
  void SetSectionsModel(SectionsModel*);

 private:
  void SetCount(int item, size_t);  // 0 empties it
  void UpdateCounts();
  bool FollowReference();
  ABL::JobHelperC m_job;
  const Ptr<AppConfigModel> m_config{new AppConfigModel};
  std::shared_ptr<ReferenceI> m_reference;
  Ptr<RCL::StringlineC> m_alignment;
  StringC m_alignmentJob;
  CloudsT m_clouds;
  SectionsModel* m_sections = nullptr;
  double m_start = 0;
};
}

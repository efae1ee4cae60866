#pragma once
#include "app/Registry.h"
#include "base/Std.h"
#include "geometry/Types.h"

namespace SUR {
class SurfaceBusinessC;
}

namespace QTN {
using ResultT = unsigned;  // 6 to 65 are failures, everything else is success

enum : ResultT {
  RC3_Ok = 0,
  RC3_Failed = 8,
  RC3_NotFound = 9,
  RC3_BadFile = 10,
  RC3_NoMesh = 11,
  RC3_BadIndex = 12,
  RC3_OutOfMemory = 23,
  RC3_Cancelled = 24
};

inline bool isSuccess(ResultT r) { return r < 6 || r > 65; }

// Triangle meshes of point clouds: made, read, written, searched and cut.
class Calculation3D {
 public:
  using Point3DT = ZETA::Vector3T;

  class ProgressStateC {
   public:
    virtual ~ProgressStateC();
    virtual void OnProgress(double part /* 0..1 */);
    void Cancel();
    bool IsCancelled() const;

   private:
    std::atomic<bool> m_isCancelled = false;
  };

  class PointCloud {
   public:
    void SetPoints(const std::vector<Point3DT>&);
    size_t GetPointCount() const;
    void SetUseAllPoints(bool);  // true: none of them is taken for noise

   private:
    friend class Calculation3D;
    std::vector<Point3DT> m_points;
    bool m_usesAll = false;
  };

  // A mesh and the clouds it was made of. Closed meshes look outward, open ones up. The numbers of the triangles stay
  class Surface : public std::enable_shared_from_this<Surface> {
   public:
    Surface();
    virtual ~Surface();
    ResultT AddPointCloud(std::shared_ptr<PointCloud>);
    // a mesh the app has made; three corners a triangle
    ResultT SetTriangles(const std::vector<Point3DT>& vertices, const std::vector<uint32_t>& corners);
    ResultT GetNumberVertices(uint32_t&) const;
    ResultT GetNumberTriangles(uint32_t&) const;
    // unit length
    ResultT GetTriangle(uint32_t, std::array<Point3DT, 3>&) const;
    ResultT GetNormal(uint32_t, Point3DT&) const;
    ResultT GetOutline(std::vector<std::vector<Point3DT>>&) const;  // closed rings: first point = last

   private:
    friend class Calculation3D;
    friend class SurfaceProjectorC;
    std::vector<std::shared_ptr<PointCloud>> m_clouds;
    std::shared_ptr<class MeshC> m_mesh;  // null: none yet
  };

  struct FilterParametersT {
    double meanDistanceFactor, fallbackDistanceOutlier, minDistance;
    uint32_t thresholdClusterFactor;
  };

  struct MeshingParametersT {
    int meshMode;
    float minimalAverageDistAbsoluteMesh, averageDistanceFactorMesh, fallbackAverageDistanceAbsoluteMesh,
        maxLengthOfTriangleFactorMesh, maxSizeTriangleFactorTolerance3D, distanceWrongPointsAbsoluteTolerance3D,
        deviationErrorAbsoluteTolerance3D;
    uint32_t numberOfPointsToUseAll;
    bool useBestPointsTolerance3D;
  };

  void GetDefaults(FilterParametersT&) const;
  void GetDefaults(MeshingParametersT&) const;
  void GetBestPointsPreset(MeshingParametersT&) const;  // for the strategies 3 and 5
  // fails only with 8, 23, 24
  ResultT Triangulate(Surface&, const MeshingParametersT&, const FilterParametersT&, ProgressStateC* = nullptr);

  enum FileKindT { FK_Dxf = 2, FK_Msh = 3, FK_Stl = 4 };

  // Of a drawing all faces and meshes, also those in blocks, where they are inserted.
  ResultT LoadSurface(FileKindT, const StringC& path, Surface&, uint32_t& errors, ProgressStateC* = nullptr);
  ResultT SaveSurface(FileKindT, const StringC& path, const Surface&);
  ResultT OptimizeForSearching(Surface&);
  // The nearest place of the whole mesh. Fast after OptimizeForSearching. On which side of it the point lies tells the
  // normal
  ResultT ProjectPoint(const Surface&, const Point3DT&, Point3DT& foot, uint32_t& triangle,
                       Point3DT* normal = nullptr) const;
  // The plane goes through the three points. Seen along its normal (b-a) x (c-a), each chain has the positive side of
  // the surface on its right: outlines of bodies run counter-clockwise. A closed chain ends with its first point. Fast
  // after OptimizeForSearching
  ResultT CutWithPlane(const Surface&, const Point3DT& a, const Point3DT& b, const Point3DT& c,
                       std::vector<std::vector<Point3DT>>& chains) const;

 private:
  friend class SUR::SurfaceBusinessC;
  ResultT Keep(Surface&, std::shared_ptr<MeshC>);
  std::shared_ptr<Surface> m_last;
};

// The points of a drawing: its POINT entities, or the corners of all faces. False: no such drawing, or damaged.
bool ReadDxfPoints(const std::filesystem::path&, bool corners, std::vector<ZETA::Vector3T>&);
}

namespace SUR {
// The mesh calculation that all apps share: business 31.
class SurfaceBusinessC : public ABL::BusinessI {
 public:
  QTN::Calculation3D* GetCalculation3D();  // owned by the business, never null
  // the surface that this object triangulated or loaded last; may be null
  std::shared_ptr<QTN::Calculation3D::Surface> GetSurfacePtr() const;
  bool GetMesherActivated() const;

 private:
  QTN::Calculation3D m_calculation;
};
}

#pragma once
#include "brannlib/files/IO_XmlStreamWriter.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
struct MeshSettings {
  enum MethodT { AllPoints = 1, BestPoints = 3, AllOrBest = 5 /* when there are more than MOST_FOR_ALL */ };
  static constexpr uint32_t MOST_FOR_ALL = 200000;
  double MeshDeviationError = 0.03;
  int MeshMethod = AllPoints;
  double FilterMinDistanceBetweenPoints = 5;
  bool operator==(const MeshSettings&) const = default;
};

class Mesh;
enum PrepareResultT { PR_Ready, PR_Cancelled, PR_NoMemory, PR_TooFewPoints, PR_TooLong, PR_Failed };

// What points are compared with. Held by std::shared_ptr; only Prepare, ClearMesh, FollowPoints and what KeepMesh
// answers change it. Base bodies say that there is no such thing.
class ReferenceI : public QTN::ProjectorI {
 public:
  // Before the first projection: surfaces and tunnels make their mesh when they have none.
  virtual PrepareResultT Prepare(const MeshSettings&, GUIEx::ProgressI*);
  virtual void ClearMesh();                           // the next Prepare makes it anew
  virtual bool IsMeshOld(const MeshSettings&) const;  // it was made with others
  virtual std::function<void()> KeepMesh();           // brings the present one back, while the reference lives
  // What points of a job define goes where they lie now. False: it stays, also when they define none there.
  virtual bool FollowPoints();
  virtual uint32_t GetTriangleCount() const;
  virtual uint32_t GetPointCount() const;  // that it is made of; 0: it is no surface
  virtual const Mesh* GetMesh() const;     // null: none, or not yet

  virtual unsigned GetScalars() const;   // bits that Project fills; base: distance and foot
  virtual QTN::BoxS GetBox() const = 0;  // without bounds: infinite
  virtual void WriteXml(IO::XmlStreamWriterC&) const = 0;

  virtual bool HasSections() const;
  // Its outline in that plane, no farther than size from the origin. Null: none there. Either sense of the normal will
  // do.
  virtual std::shared_ptr<ReferenceI> GetSection(const Point& origin, const Point& normal, double size) const;
  // What its sections follow: pipes and profiles have an axis, road and tunnel layers a line.
  virtual bool GetAxis(Point& from, Point& to) const;
  virtual Ptr<RCL::StringlineC> GetAlignment() const;

  virtual const ReferenceI& GetMember(const ProjectionData&) const;  // several as one: the one that was hit
  virtual double GetRadius(const ProjectionData&) const;             // of the pipe or cone there; base NaN
  struct ObjectS {
    StringC name, className, guid;
  };
  virtual ObjectS GetObject() const;  // the building object
};

constexpr unsigned SCALARS_Projection = 1u << ProjectionData::S_Distance | 1u << ProjectionData::S_ProjectionX |
                                        1u << ProjectionData::S_ProjectionY | 1u << ProjectionData::S_ProjectionZ;
constexpr unsigned SCALARS_Chainage =
    1u << ProjectionData::S_Chainage | 1u << ProjectionData::S_OffsetHz | 1u << ProjectionData::S_OffsetVt;
}

#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "geometry/Types.h"

namespace ABL {
// ---- Building models: what they hold, in metres and radians

struct ProfileCornerS {
  double x, y, radius = 0;  // of its rounding; 0: sharp
};

// The shape of a profile by its measures.
class ProfileDescriptionApiI {
 public:
  using OutlinesT = std::vector<std::vector<ProfileCornerS>>;
  virtual ~ProfileDescriptionApiI();
  virtual int GetType() const = 0;
  virtual bool GetParameter(int code, double& value) const = 0;
  // Counter-clockwise in the plane of the profile, then its holes likewise; circles and ellipses by chords. Empty: it
  // has no measures, or they make none
  virtual const OutlinesT& GetOutlines() const = 0;
};

// A profile that is extruded at right angles to its plane.
class IfcProfileInstanceApiI {
 public:
  virtual ~IfcProfileInstanceApiI();
  virtual double GetLength() const = 0;
  virtual ZETA::Vector3T GetDirection() const = 0;
  virtual ZETA::Vector3T GetLocation() const = 0;
  // 16 numbers, row by row; column vectors, translation in the last column
  virtual const double* GetTransformation() const = 0;
  virtual const ProfileDescriptionApiI* GetDescription() const = 0;
};

// The body of an object as triangles, in the grid.
class IfcElementApiI {
 public:
  virtual ~IfcElementApiI();
  virtual const std::vector<ZETA::Vector3T>& GetVertices() const = 0;
  virtual const std::vector<ZETA::Vector3T>& GetNormals() const = 0;
  virtual const std::vector<uint32_t>& GetFaces() const = 0;
  virtual void GetBoundingBox(ZETA::Vector3T& min, ZETA::Vector3T& max) const = 0;
};

// A part of a building.
class IfcObjectApi {
 public:
  virtual ~IfcObjectApi();
  virtual StringC GetName() const = 0;
  virtual StringC GetClassName() const = 0;
  virtual StringC GetGlobalId() const = 0;
  virtual uint32_t GetUniqueId() const = 0;
  // of the object itself and of its property sets
  virtual bool FirstTextAttribute(StringC& name, StringC& value) = 0;
  virtual bool NextTextAttribute(StringC&, StringC&) = 0;

  // lengths in metres
  virtual bool FirstRealAttribute(StringC&, double&) { return false; }

  virtual bool NextRealAttribute(StringC&, double&) { return false; }

  virtual bool FirstIntegerAttribute(StringC&, int&) { return false; }

  virtual bool NextIntegerAttribute(StringC&, int&) { return false; }

  virtual const IfcElementApiI* GetElement() const = 0;  // null: no body
  // null unless asked for with IfcEngineI::QueryProfile
  virtual const IfcProfileInstanceApiI* GetProfileInstance() const = 0;
};

// The tree of a building: storeys and what is in them.
class IfcNodeApiI {
 public:
  virtual ~IfcNodeApiI();
  virtual int GetChildCount() const = 0;
  virtual IfcObjectApi* GetObject() = 0;
  virtual IfcNodeApiI *FirstChild() = 0, *NextChild() = 0;
};

// a model, as the root of its tree; GetObject() is null
class IfcContainerApiI : public IfcNodeApiI {};

// The building models of the data job. Who holds it has them also when another job is chosen.
class IfcEngineI : public std::enable_shared_from_this<IfcEngineI> {
 public:
  virtual ~IfcEngineI();
  // null: unknown
  virtual IfcContainerApiI* GetContainer(const StringC& model) = 0;
  virtual IfcContainerApiI* GetAll() = 0;
  virtual IfcObjectApi* GetObject(uint32_t uniqueId) = 0;
  virtual int GetElementType(const IfcObjectApi&) const = 0;
  // Until ReleaseProfile the object answers GetProfileInstance. False: it is no extruded profile
  virtual bool QueryProfile(IfcObjectApi&) = 0;
  virtual void ReleaseProfile(IfcObjectApi&) = 0;
  // The part of a body that lies in one plane, with the triangle that was tapped
  virtual bool GetSurfacePart(uint32_t partId, std::vector<ZETA::Vector3T>&, std::vector<uint32_t>& faces) = 0;
  virtual uint32_t FindSurfacePart(uint32_t objectId, uint32_t triangle) = 0;  // for the map
};
}

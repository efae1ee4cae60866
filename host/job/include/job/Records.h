#pragma once
#include "base/Std.h"
#include "base/RefCount.h"
#include "base/StringC.h"

namespace ODM {
template<class T> class RefC;  template<class T> class FilterC;  template<class T> class FilterListC;  template<class T> class SortC;
template<class T> class ExtentC;  template<class T> class IteratorC;  template<class T> class SetC;
class DbDatabaseC; class DbVariantC; class DbAbortTesterI; class DbDatabaseInfoC; class DbJobC; class DbMeasSettingsC; struct StoredPointS; struct MeasuredPointS;
class DbProjectionParamC; class DbTransformationParamC;
#define VIREO_RECORD(X) class Db##X##C;  using Db##X##RefC = RefC<Db##X##C>;  using Db##X##ExtentC = ExtentC<Db##X##C>;  using Db##X##IteratorC = IteratorC<Db##X##C>; \
  using Db##X##FilterListC = FilterListC<Db##X##C>;  using Db##X##SortCriterionC = SortC<Db##X##C>;
#define VIREO_OWNED_RECORD(X) VIREO_RECORD(X)  using Db##X##SetC = SetC<Db##X##C>;
VIREO_OWNED_RECORD(AbstractPoint) VIREO_OWNED_RECORD(TechnicalPoint) VIREO_OWNED_RECORD(Application) VIREO_OWNED_RECORD(PointResult) VIREO_OWNED_RECORD(GenericResult)
VIREO_OWNED_RECORD(TPSMeasurement) VIREO_OWNED_RECORD(TPSInstrumentSetup) VIREO_OWNED_RECORD(TPSCorrection) VIREO_OWNED_RECORD(TPSCalibration) VIREO_OWNED_RECORD(Instrument)
VIREO_OWNED_RECORD(ReferenceStation) VIREO_OWNED_RECORD(CodeGroup) VIREO_OWNED_RECORD(CodeDescriptor) VIREO_OWNED_RECORD(CodeAttributeDescriptor)
VIREO_OWNED_RECORD(CodeInstance) VIREO_OWNED_RECORD(CodeAttributeInstance) VIREO_OWNED_RECORD(FreeCode) VIREO_OWNED_RECORD(Feature) VIREO_OWNED_RECORD(LayerMember)
VIREO_OWNED_RECORD(RoadSuperElevation) VIREO_OWNED_RECORD(ImgImage) VIREO_OWNED_RECORD(ImgImageInstance) VIREO_OWNED_RECORD(ImgImageGroup) VIREO_OWNED_RECORD(Scan)
VIREO_OWNED_RECORD(Attachment) VIREO_OWNED_RECORD(TransformationSet) VIREO_OWNED_RECORD(Ellipsoid) VIREO_OWNED_RECORD(GeoidModel) VIREO_OWNED_RECORD(GridShiftModel)
VIREO_OWNED_RECORD(Projection) VIREO_OWNED_RECORD(MatchedPoint)
VIREO_RECORD(Transformation)                   // DbTransformationSetC is a record of its own
class DbObjectC {                              // base of every record below
 public:
  DbObjectC();  virtual ~DbObjectC();
  DbObjectC(const DbObjectC&);                 // the copy is free-standing (id NULL_ID), whatever the source was
  uint32_t GetUniqueId() const;  DbDatabaseC* GetDatabase() const;
  unsigned GetStatus() const;  void SetStatus(unsigned set, unsigned clear=0);
  double GetTime() const;  void SetTime(double);                  // creation or measuring time, set by the caller
  double GetModificationTime() const;  void SetModificationTime(double);
};

template<class T> class RefC {
 public:
  bool IsNull() const { VIREO_TODO(); }                         // refers to nothing
  bool IsInDB() const { VIREO_TODO(); }                         // the record exists in an open job
  bool IsValid() const { VIREO_TODO(); }                        // !IsNull() && IsInDB()
  uint32_t GetUniqueId() const { VIREO_TODO(); }                // NULL_ID for null
  T* operator->() const { VIREO_TODO(); }  T& operator*() const { VIREO_TODO(); }// the live record; EC_NotFound when it was deleted, EC_Closed when its job is closed
  bool operator==(const RefC&) const { VIREO_TODO(); }          // same job and same id
  void Reset() { VIREO_TODO(); }  void Delete() { VIREO_TODO(); }                // Delete removes the record; references to it stay, with IsInDB() false
};

template<class T> class FilterC { public: virtual ~FilterC() = default; };
template<class T> class FilterListC { public: FilterListC(std::initializer_list<FilterC<T>*> = {}) { VIREO_TODO(); }  void Add(FilterC<T>*) { VIREO_TODO(); } };   // not owned, all must pass
template<class T> class SortC { public: SortC(bool descending, int key) { VIREO_TODO(); } };

template<class T> class ExtentC {              // all records of one kind: DbTechnicalPointExtentC, DbApplicationExtentC, ...
 public:
  explicit ExtentC(DbDatabaseC&) { VIREO_TODO(); }
  unsigned Count(const FilterListC<T>* = nullptr) const { VIREO_TODO(); }  bool IsEmpty() const { VIREO_TODO(); }  bool Exists(const FilterListC<T>*) const { VIREO_TODO(); }
  RefC<T> Get(uint32_t id) const { VIREO_TODO(); }              // null when unknown
  void Select(IteratorC<T>&, const FilterListC<T>* = nullptr, const SortC<T>* = nullptr, DbAbortTesterI* = nullptr) const { VIREO_TODO(); }
  void SelectFrom(IteratorC<T>&, int sortKey, const DbVariantC& from) const { VIREO_TODO(); }   // ascending by that key, first record not below `from`
};
template<class T> class IteratorC {            // DbImgImageInstanceIteratorC, ...
 public:
  bool First() { VIREO_TODO(); }  bool Next() { VIREO_TODO(); }  bool Last() { VIREO_TODO(); }  bool Previous() { VIREO_TODO(); }  bool IsAtEnd() const { VIREO_TODO(); }  unsigned Count() const { VIREO_TODO(); }
  RefC<T> GetCurrent() const { VIREO_TODO(); }                  // null when the record was deleted meanwhile; every app tests for that
  void Delete() { VIREO_TODO(); }                               // the current record; the position moves to the next
};
template<class T> class SetC : public ExtentC<T> { };           // the records that belong to one owner, oldest first
}

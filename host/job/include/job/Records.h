#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace ODM {
template <class T>
class RefC;
template <class T>
class FilterC;
template <class T>
class FilterListC;
template <class T>
class SortC;
template <class T>
class ExtentC;
template <class T>
class IteratorC;
template <class T>
class SetC;
class DbDatabaseC;
class DbVariantC;
class DbAbortTesterI;
class DbDatabaseInfoC;
class DbJobC;
class DbMeasSettingsC;
struct StoredPointS;
struct MeasuredPointS;
class DbProjectionParamC;
class DbTransformationParamC;
// an open job behind its records; not for apps
class CoreC;
class ColumnsC;
class FieldsC;
struct SlotS;
template <class T>
constexpr int KIND_OF = 0;  // number of a record class; jobs store it, so it never changes
#define VIREO_RECORD(X, KIND)                       \
  class Db##X##C;                                   \
  template <>                                       \
  inline constexpr int KIND_OF<Db##X##C> = KIND;    \
  using Db##X##RefC = RefC<Db##X##C>;               \
  using Db##X##ExtentC = ExtentC<Db##X##C>;         \
  using Db##X##IteratorC = IteratorC<Db##X##C>;     \
  using Db##X##FilterListC = FilterListC<Db##X##C>; \
  using Db##X##SortCriterionC = SortC<Db##X##C>;
#define VIREO_OWNED_RECORD(X, KIND) \
  VIREO_RECORD(X, KIND)             \
  using Db##X##SetC = SetC<Db##X##C>;
VIREO_OWNED_RECORD(AbstractPoint, 1)
VIREO_OWNED_RECORD(TechnicalPoint, 2)
VIREO_OWNED_RECORD(Application, 3)
VIREO_OWNED_RECORD(PointResult, 4)
VIREO_OWNED_RECORD(GenericResult, 5)
VIREO_OWNED_RECORD(TPSMeasurement, 6)
VIREO_OWNED_RECORD(TPSInstrumentSetup, 7)
VIREO_OWNED_RECORD(TPSCorrection, 8)
VIREO_OWNED_RECORD(TPSCalibration, 9)
VIREO_OWNED_RECORD(Instrument, 10)
VIREO_OWNED_RECORD(ReferenceStation, 11)
VIREO_OWNED_RECORD(CodeGroup, 12)
VIREO_OWNED_RECORD(CodeDescriptor, 13)
VIREO_OWNED_RECORD(CodeAttributeDescriptor, 14)
VIREO_OWNED_RECORD(CodeInstance, 15)
VIREO_OWNED_RECORD(CodeAttributeInstance, 16)
VIREO_OWNED_RECORD(FreeCode, 17)
VIREO_OWNED_RECORD(Feature, 18)
VIREO_OWNED_RECORD(LayerMember, 19)
VIREO_OWNED_RECORD(RoadSuperElevation, 20)
VIREO_OWNED_RECORD(ImgImage, 21)
VIREO_OWNED_RECORD(ImgImageInstance, 22)
VIREO_OWNED_RECORD(ImgImageGroup, 23)
VIREO_OWNED_RECORD(Scan, 24)
VIREO_OWNED_RECORD(Attachment, 25)
VIREO_OWNED_RECORD(TransformationSet, 26)
VIREO_OWNED_RECORD(Ellipsoid, 27)
VIREO_OWNED_RECORD(GeoidModel, 28)
VIREO_OWNED_RECORD(GridShiftModel, 29)
VIREO_OWNED_RECORD(Projection, 30)
VIREO_OWNED_RECORD(MatchedPoint, 31)
VIREO_RECORD(Transformation, 32)  // DbTransformationSetC is a record of its own

// Base of every record. A record lives in a job, or stands free until DbDatabaseC::Add copies it into one.
class DbObjectC {
 public:
  DbObjectC();
  virtual ~DbObjectC();
  DbObjectC(const DbObjectC&);             // the copy is free-standing (id NULL_ID), whatever the source was
  DbObjectC& operator=(const DbObjectC&);  // takes the values; a record of a job stays that record
  uint32_t GetUniqueId() const;
  DbDatabaseC* GetDatabase() const;

  // bits, as each class names them. SetStatus sets those of the first number and clears those of the second
  unsigned GetStatus() const { return m_status; }
  void SetStatus(unsigned set, unsigned clear = 0);

  // creation or measuring time, set by the caller
  double GetTime() const { return m_time; }
  void SetTime(double);

  double GetModificationTime() const { return m_modified; }
  void SetModificationTime(double);

 protected:
  void Touch();  // before each change: throws when this record cannot be written now

  template <class V>
  void Change(V& field, const std::type_identity_t<V>& value) {
    Touch();
    field = value;
  }

  template <class T>
  void SetLink(uint32_t& field, const RefC<T>& ref) {
    Touch();
    field = TakeLink(ref);
  }

  // null when the record is gone
  template <class T>
  RefC<T> Link(uint32_t id) const {
    return RefC<T>(FindLink(id, KIND_OF<T>));
  }

  enum PlaceT { PL_Named = 0, PL_Settings = 1, PL_Results = 2, PL_Alone = 3 };

  DbGenericResultC* NamedRecord(PlaceT, const char* typeName, bool create);
  void SetNamedRecord(PlaceT, const DbGenericResultC*);  // a copy; null removes it
  virtual void Visit(ColumnsC&) = 0;                     // names every stored field

  virtual FieldsC* GetFields() { return nullptr; }  // fields by name, for the classes that have them

  virtual void OnAdded() {}  // the record is in its job now

  // keeps a record of a job alive; null for a free-standing one
  std::shared_ptr<CoreC> GetCore() const;
  std::shared_ptr<SlotS> Hold() const;

 private:
  friend class CoreC;
  friend struct SlotS;
  template <class T>
  friend class SetC;
  friend class DbMeasSettingsC;
  friend class DbGenericResultAccessorC;
  uint32_t TakeLink(const class RefBaseC&);
  std::shared_ptr<SlotS> FindLink(uint32_t id, int kind) const;
  SlotS* m_slot = nullptr;        // null: free-standing
  std::shared_ptr<CoreC> m_core;  // of a free-standing record: the job that its links mean
  std::vector<std::pair<PlaceT, std::shared_ptr<DbGenericResultC>>> m_records;  // likewise: its named records
  unsigned m_status = 0;
  double m_time = 0, m_modified = 0;
};

// A reference to a record. It survives commits, the end of the record and the end of its job.
class RefBaseC {
 public:
  bool IsNull() const { return !m_slot; }  // refers to nothing

  bool IsInDB() const;  // the record exists in an open job

  bool IsValid() const { return IsInDB(); }  // !IsNull() && IsInDB()

  uint32_t GetUniqueId() const;  // NULL_ID for null

  void Reset() { m_slot.reset(); }

  // Removes the record from its job. Other references to it stay, and answer IsInDB() with false
  void Delete();

 protected:
  RefBaseC() = default;

  explicit RefBaseC(std::shared_ptr<SlotS> slot) : m_slot(std::move(slot)) {}

  DbObjectC& Load() const;
  bool IsSame(const RefBaseC&) const;

 private:
  friend class DbObjectC;
  friend class DbVariantC;
  friend class CoreC;
  friend class DbDatabaseC;
  std::shared_ptr<SlotS> m_slot;
};

template <class T>
class RefC : public RefBaseC {
 public:
  RefC() = default;

  explicit RefC(std::shared_ptr<SlotS> slot) : RefBaseC(std::move(slot)) {}

  // the live record; EC_NotFound when it was deleted, EC_Closed when its job is closed
  T* operator->() const { return static_cast<T*>(&Load()); }

  T& operator*() const { return *operator->(); }

  bool operator==(const RefC& other) const { return IsSame(other); }  // same job and same id
};

// Which records of a kind a query gives: a condition in SQL with its values.
class FilterBaseC {
 public:
  using ValueT = std::variant<int64_t, double, std::string>;
  virtual ~FilterBaseC() = default;

 protected:
  void Where(const char* condition, std::vector<ValueT> values) {
    m_condition = condition;
    m_values = std::move(values);
  }

  // empty: everything passes. Distance: what sort key 4 orders by, with the first two values
  std::string m_condition, m_distance;

 private:
  friend class CoreC;
  std::vector<ValueT> m_values;
};

template <class T>
class FilterC : public FilterBaseC {};

class FilterListBaseC {
 protected:
  friend class CoreC;
  std::vector<const FilterBaseC*> m_filters;
};

template <class T>
class FilterListC : public FilterListBaseC {  // not owned, all must pass
 public:
  FilterListC(std::initializer_list<FilterC<T>*> filters = {}) { m_filters.assign(filters.begin(), filters.end()); }

  void Add(FilterC<T>* filter) { m_filters.push_back(filter); }
};

struct SortBaseC {
  bool descending;
  int key;
};

// The order of a query. Key 0: id, 1 name, 2 time, 3 modification time, 4 distance. (true, 0) is "newest first".
template <class T>
class SortC : public SortBaseC {
 public:
  SortC(bool descending, int key = 0) : SortBaseC{descending, key} {}
};

// Walks over what a query found. It survives commits, and the deletion of what it walks over.
class IteratorBaseC {
 public:
  bool First() { return Go(0); }

  bool Next() { return Go(m_at + 1); }

  bool Last() { return Go(m_ids.size() - 1); }

  bool Previous() { return Go(m_at - 1); }

  bool IsAtEnd() const { return m_at >= m_ids.size(); }

  unsigned Count() const { return unsigned(m_ids.size()); }

  void Delete();  // the current record; the position moves to the next

 protected:
  std::shared_ptr<SlotS> GetSlot() const;

 private:
  friend class ExtentBaseC;

  // before the first is past the last
  bool Go(size_t at) {
    m_at = std::min(at, m_ids.size());
    return !IsAtEnd();
  }

  std::shared_ptr<CoreC> m_core;
  int m_kind = 0;
  std::vector<uint32_t> m_ids;
  size_t m_at = 0;
};

template <class T>
class IteratorC : public IteratorBaseC {
 public:
  // null when the record was deleted meanwhile
  RefC<T> GetCurrent() const { return RefC<T>(GetSlot()); }

  // ---- for (const auto& point : job->GetPoints().Select())

  struct StepS {
    IteratorC* records;
    RefC<T> operator*() const { return records->GetCurrent(); }
    void operator++() { records->Next(); }
    bool operator==(std::default_sentinel_t) const { return records->IsAtEnd(); }
  };
  StepS begin() { return First(), StepS{this}; }
  std::default_sentinel_t end() const { return {}; }
};

class ExtentBaseC {
 public:
  bool IsEmpty() const { return !HasAny(nullptr); }

 protected:
  ExtentBaseC() = default;
  ExtentBaseC(DbDatabaseC&, int kind);

  ExtentBaseC(std::shared_ptr<CoreC> core, int kind, const char* condition, uint32_t owner)
      : m_core(std::move(core)), m_kind(kind), m_condition(condition), m_owner(owner) {}

  unsigned CountAll(const FilterListBaseC*) const;
  bool HasAny(const FilterListBaseC*) const;
  std::shared_ptr<SlotS> GetSlot(uint32_t id) const;
  void Fill(IteratorBaseC&, const FilterListBaseC*, const SortBaseC*, DbAbortTesterI*) const;
  void FillFrom(IteratorBaseC&, int sortKey, const DbVariantC& from) const;

 private:
  friend class CoreC;
  std::shared_ptr<CoreC> m_core;  // null: owned by a free-standing record, so empty
  int m_kind = 0;
  const char* m_condition = nullptr;  // of a set, with the id of its owner as ?1
  uint32_t m_owner = 0;
};

// All records of one kind in a job.
template <class T>
class ExtentC : public ExtentBaseC {
 public:
  explicit ExtentC(DbDatabaseC& database) : ExtentBaseC(database, KIND_OF<T>) {}

  unsigned Count(const FilterListC<T>* filters = nullptr) const { return CountAll(filters); }

  bool Exists(const FilterListC<T>* filters) const { return HasAny(filters); }

  RefC<T> Get(uint32_t id) const { return RefC<T>(GetSlot(id)); }  // null when unknown

  void Select(IteratorC<T>& to, const FilterListC<T>* filters = nullptr, const SortC<T>* sort = nullptr,
              DbAbortTesterI* abort = nullptr) const {
    Fill(to, filters, sort, abort);
  }

  IteratorC<T> Select(const FilterListC<T>* filters = nullptr, const SortC<T>* sort = nullptr) const {
    IteratorC<T> found;
    Fill(found, filters, sort, nullptr);
    return found;
  }

  // ascending by that key, first record not below `from`
  void SelectFrom(IteratorC<T>& to, int sortKey, const DbVariantC& from) const { FillFrom(to, sortKey, from); }

 protected:
  using ExtentBaseC::ExtentBaseC;
};

template <class T>
class SetC : public ExtentC<T> {  // the records that belong to one owner, oldest first
 public:
  SetC() = default;

  SetC(const DbObjectC& owner, const char* condition)
      : ExtentC<T>(owner.m_slot ? owner.GetCore() : nullptr, KIND_OF<T>, condition, owner.GetUniqueId()) {}
};
}

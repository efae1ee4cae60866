#pragma once
#include "base/Std.h"
#include "causeway/setout/CW_SetoutModel.h"

namespace CW {
// A group of items that keeps its values. The constructor of a derived class names them, then calls Init.
class SetoutGroupC : public SetoutDataI {
 public:
  int GetSetoutDataType() const override { return m_kind; }
  bool InitValue(int item) override;
  void Init() override;
#define CW_ITEM(T, N)                       \
  bool Get##N(int item, T&) const override; \
  bool Set##N(int item, const T&) override;
  CW_ITEMS(CW_ITEM)
#undef CW_ITEM
  bool SetOnGround(int item, const RCL::DoubleC&) override;

 protected:
  explicit SetoutGroupC(int kind, bool hasTaskName = true) : m_kind(kind), m_hasTaskName(hasTaskName) {}

  // These items are of this type; `initial` is what they have at the beginning.
  template <class T>
  void Keep(std::initializer_list<int> kept, const T& initial = {}) {
    for (int item : kept) KeepRange<T>(item, item, initial);
  }
  template <class T>
  void KeepRange(int from, int to, const T& initial = {}) {
    auto& items = std::get<ItemsS<T>>(m_items);
    if (items.entries.empty()) items.first = from;
    if (from < items.first) {
      items.entries.insert(items.entries.begin(), size_t(items.first - from), {});
      items.first = from;
    }
    items.entries.resize(std::max(items.entries.size(), size_t(to - items.first + 1)));
    for (int item = from; item <= to; ++item) items.entries[size_t(item - items.first)] = {true, initial, initial};
  }

  template <class T>
  T* Find(int item) {
    auto& items = std::get<ItemsS<T>>(m_items);
    const size_t i = size_t(item - items.first);
    return item >= items.first && i < items.entries.size() && items.entries[i].isKept ? &items.entries[i].value
                                                                                      : nullptr;
  }
  template <class T>
  const T* Find(int item) const {
    return const_cast<SetoutGroupC*>(this)->Find<T>(item);
  }

 private:
  template <class T>
  struct ItemsS {
    struct EntryS {
      bool isKept = false;
      T value{}, initial{};
    };
    int first = 0;
    std::vector<EntryS> entries;
  };

  int m_kind;
  bool m_hasTaskName;        // answers for the name of the task
  std::set<int> m_onGround;  // items whose length is kept as it is there
  std::tuple<ItemsS<RCL::ChainageC>, ItemsS<RCL::DoubleC>, ItemsS<int32_t>, ItemsS<bool>, ItemsS<StringC>,
             ItemsS<GMP::LineC>, ItemsS<GMP::Point3DC>, ItemsS<CrossingsT>>
      m_items;
};

// Offsets and shifts of the stake
class SetoutStringlineDataC : public SetoutGroupC {
 public:
  SetoutStringlineDataC();
  bool InitValue(int item) override;
  void Init() override;
  bool GetDouble(int item, RCL::DoubleC&) const override;  // defined offsets are 0 unless they apply
};

class SetoutCentrelineDataC : public SetoutGroupC {
 public:
  SetoutCentrelineDataC();
  bool GetDouble(int item, RCL::DoubleC&) const override;  // MVI_Corridor is that of the settings
  bool GetStr(int item, StringC&) const override;
};

// The measured, the defined and the design point
class SetoutCoordinateDataC : public SetoutGroupC {
 public:
  SetoutCoordinateDataC();
  bool InitValue(int item) override;
  void Init() override;  // leaves the two points
  // MVI_ActEst to MVI_ActHgt are the coordinates of MVI_MeasPoint
  bool GetDouble(int item, RCL::DoubleC&) const override;
  bool SetDouble(int item, const RCL::DoubleC&) override;
};

struct SetoutBullseyeDataC : SetoutGroupC {
  SetoutBullseyeDataC();
};

struct SetoutInfoDataC : SetoutGroupC {
  SetoutInfoDataC();
};

struct SetoutDtmDataC : SetoutGroupC {
  SetoutDtmDataC();
  bool GetStr(int item, StringC&) const override;
};

struct Setout2ndDtmDataC : SetoutGroupC {
  Setout2ndDtmDataC();
};

struct SetoutManDtmDataC : SetoutGroupC {
  SetoutManDtmDataC();
};

class SetoutSlopeDataC : public SetoutGroupC {
 public:
  SetoutSlopeDataC();
  bool InitValue(int item) override;  // the ratios of cut and fill stay
  void Init() override;
  bool SetDouble(int item, const RCL::DoubleC&) override;
  bool GetStr(int item, StringC&) const override;
};

struct SetoutXSlopeDataC : SetoutGroupC {
  SetoutXSlopeDataC();
  bool GetStr(int item, StringC&) const override;
};

struct SetoutCrownDataC : SetoutGroupC {
  SetoutCrownDataC();
  bool GetStr(int item, StringC&) const override;
};

struct SetoutLayerDataC : SetoutGroupC {
  SetoutLayerDataC();
  bool GetStr(int item, StringC&) const override;
};

// The messages of the last calculation
struct SetoutErrorDataC : SetoutGroupC {
  SetoutErrorDataC();
};

struct SetoutBoxDataC : SetoutGroupC {
  SetoutBoxDataC();
};

struct Setout2ndLineDataC : SetoutGroupC {
  Setout2ndLineDataC();
  bool GetDouble(int item, RCL::DoubleC&) const override;  // defined offsets are 0 unless they apply
};
}

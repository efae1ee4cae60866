#pragma once
#include "base/Obs.h"
#include "base/RefCount.h"
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Types.h"

namespace GUI {
// What an app knows, apart from its screens. Shared by count; tells its observers of changes.
class ModelC : public UTL::RefCounterC {
 public:
  virtual ~ModelC();
  OBS::SubjectC& GetSubject();  // (event, value), numbers of the model's own
  // Setters of models use it, never the subject. Dropped, not queued, while notification is off.
  void Notify(int event, int value = 0, const BSS::TSK::MsgPtr& = {});
  void EnableNotification(bool on);  // nests: as often on as off
  bool IsNotificationEnabled() const;

 private:
  OBS::SubjectC m_subject;
  int m_notificationOff = 0;
};

// Holds a model: a controller, an application, a control.
class ModelHandlerC {
 public:
  virtual ~ModelHandlerC();
  // Hook: overrides check the class and answer false for one that does not fit. Base: keeps the model and lets the
  // former one go. Null clears.
  virtual bool SetModel(ModelC* model);
  ModelC* GetModel() const;  // borrowed; callers cast

 private:
  Ptr<ModelC> m_model;
};

// A model of numbered values, which controls with the same ids can show and change.
class GModelC : public ModelC, public BSS::ValueTypesS {
 public:
  bool AddItem(int id, ValueTypeT);  // false for an id already there; a new item is empty
  bool HasItem(int id) const;
  bool GetItemType(int id, ValueTypeT& out) const;

  template <class T>
  bool SetItemVal(int id, const T&);  // false: unknown id or unsuitable type
  template <class T>
  bool GetItemVal(int id, T& out) const;  // false: unknown, EMPTY, or unsuitable; out untouched
  bool SetItemEmpty(int id);              // "no value", distinct from 0 and from the empty text
  bool IsItemEmpty(int id) const;         // true also for an unknown id

  // (item id, 0) when its value or emptiness really changes.
  OBS::SubjectC& GetItemSubject(int id);

  // ---- For binding and persistence

  // empty; all whole numbers; all reals
  using ItemValueT = std::variant<std::monostate, bool, int64_t, double, StringC, std::string, std::any>;
  const ItemValueT& GetItem(int id) const;
  bool SetItem(int id, const ItemValueT&);

 private:
  struct ItemT {
    ValueTypeT type;
    ItemValueT value;
    std::unique_ptr<OBS::SubjectC> subject;
  };

  std::map<int, ItemT> m_items;
  static bool ToWhole(const ItemValueT&, int64_t min, int64_t max, int64_t& out);
  static bool ToReal(const ItemValueT&, double& out);
};

template <class T>
bool GModelC::SetItemVal(int id, const T& value) {
  if constexpr (std::is_same_v<T, bool>)
    return SetItem(id, ItemValueT(value));
  else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
    if constexpr (std::is_same_v<T, uint64_t>)
      if (value > uint64_t(std::numeric_limits<int64_t>::max())) return false;
    return SetItem(id, ItemValueT(std::in_place_type<int64_t>, static_cast<int64_t>(value)));
  } else if constexpr (std::is_floating_point_v<T>)
    return SetItem(id, ItemValueT(static_cast<double>(value)));
  else if constexpr (std::is_convertible_v<const T&, StringC>)
    return SetItem(id, ItemValueT(StringC(value)));
  else if constexpr (std::is_convertible_v<const T&, std::string>)
    return SetItem(id, ItemValueT(std::string(value)));
  else
    return SetItem(id, ItemValueT(std::in_place_type<std::any>, value));
}

template <class T>
bool GModelC::GetItemVal(int id, T& out) const {
  const ItemValueT& value = GetItem(id);
  if constexpr (std::is_same_v<T, bool>) {
    int64_t whole;
    if (std::holds_alternative<double>(value) || !ToWhole(value, 0, 1, whole)) return false;
    out = whole != 0;
  } else if constexpr (std::is_enum_v<T>) {
    std::underlying_type_t<T> number;
    if (!GetItemVal(id, number)) return false;
    out = static_cast<T>(number);
  } else if constexpr (std::is_integral_v<T>) {
    using LimitsT = std::numeric_limits<T>;
    int64_t whole;
    if (!ToWhole(value, int64_t(LimitsT::min()),
                 std::is_same_v<T, uint64_t> ? std::numeric_limits<int64_t>::max() : int64_t(LimitsT::max()), whole))
      return false;
    out = static_cast<T>(whole);
  } else if constexpr (std::is_floating_point_v<T>) {
    double real;
    if (!ToReal(value, real)) return false;
    out = static_cast<T>(real);
  } else if constexpr (std::is_same_v<T, StringC> || std::is_same_v<T, std::string>) {
    const T* text = std::get_if<T>(&value);
    if (!text) return false;
    out = *text;
  } else {
    const std::any* object = std::get_if<std::any>(&value);
    const T* held = object ? std::any_cast<T>(object) : nullptr;
    if (!held) return false;
    out = *held;
  }
  return true;
}
}

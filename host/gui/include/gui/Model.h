#pragma once
#include "base/Std.h"
#include "gui/Types.h"
#include "base/RefCount.h"
#include "base/Obs.h"
#include "base/StringC.h"

namespace GUI {
class ModelC : public UTL::RefCounterC {                 // base of every app model
public:
  virtual ~ModelC();
  OBS::SubjectC& GetSubject();          // the model's own notifications; apps send (code, value[, msg object])
  void Notify(int event, int value = 0, const BSS::TSK::MsgPtr& = {});  // through GetSubject(), unless switched off
  void EnableNotification(bool on);     // off: dropped, not queued. Apps switch it off around a base activation and
  bool IsNotificationEnabled() const;   // on again; nests (a counter). Setters of models use Notify, never the subject
};

class ModelHandlerC {                                    // "has a model"; base of applications, controllers,
public:                                                  // many dialogs and controls, and of some models
  virtual ~ModelHandlerC();
  virtual bool SetModel(ModelC* model); // hook: overrides check the type by dynamic_cast and answer false.
                                        // Base: takes a reference, releases the former model, true. Null clears.
  ModelC* GetModel() const;             // borrowed; callers cast
};
}

namespace GUI {
class GModelC : public ModelC, public BSS::ValueTypesS {
public:
  bool AddItem(int id, ValueTypeT);     // false for an id already there; a new item is empty
  bool HasItem(int id) const;
  bool GetItemType(int id, ValueTypeT& out) const;
  template<class T> bool SetItemVal(int id, const T&) { VIREO_TODO(); }   // false: unknown id or unsuitable type
  template<class T> bool GetItemVal(int id, T& out) const { VIREO_TODO(); } // false: unknown, EMPTY, or unsuitable; out untouched
  bool SetItemEmpty(int id);            // "no value", distinct from 0 and from the empty text
  bool IsItemEmpty(int id) const;       // true also for an unknown id
  OBS::SubjectC& GetItemSubject(int id);// one per item, made on demand: notified (item id, 0) when its value or
                                        // emptiness really changes
  using ItemValueT = std::variant<std::monostate, bool, int64_t, double, StringC, std::string, std::any>;  // empty; all whole numbers; all reals
  const ItemValueT& GetItem(int id) const;  // for binding and persistence
  bool SetItem(int id, const ItemValueT&);
};
}

#pragma once
#include "base/Std.h"
#include "gui/Types.h"
#include "base/StringC.h"

namespace GUI {
class FunctionKeyI {                                     // receiver of key presses
public:
  FunctionKeyI() = default;
  FunctionKeyI(const FunctionKeyI&) {}                   // no key names the copy
  FunctionKeyI& operator=(const FunctionKeyI&) { return *this; }
  virtual ~FunctionKeyI();                               // clears every definition that names it
  virtual void OnF1Pressed(), OnF2Pressed(), OnF3Pressed(), OnF4Pressed(), OnF5Pressed(), OnF6Pressed();         // base bodies empty
  virtual void OnSHF1Pressed(), OnSHF2Pressed(), OnSHF3Pressed(), OnSHF4Pressed(), OnSHF5Pressed(), OnSHF6Pressed();
  void Press(FncKeys);                  // dispatches to the twelve
private:
  friend class FunctionKeyEventI;
  std::vector<class FunctionKeyEventI*> m_holders;       // whose definitions name this receiver; one entry a definition
};

struct FKDef {
  StringC       strText;
  bool          bEnabled = true;        // false: shown grey (or blank with the empty text), press ignored
  FunctionKeyI* poOwner  = nullptr;     // not owned; null = press ignored
};

class FunctionKeyEventI : public FunctionKeyI {          // base of applications, controllers and dialogs
public:
  FunctionKeyEventI() = default;
  FunctionKeyEventI(const FunctionKeyEventI&) = delete;
  ~FunctionKeyEventI() override;
  void SetFunctionKey(int key, const FKDef&);            // key 0..11
  void SetFunctionKey(int key, const StringC& text, FunctionKeyI* owner, bool enabled = true);
  void RemoveFunctionKey(int key);      // no definition here: the layer below shows through
  const FKDef& GetFunctionKey(int key) const;            // empty definition when none
  bool HasFunctionKey(int key) const;
  void EnableFunctionKey(int key, bool);
  virtual void RefreshFunctionKeys();   // recompute the visible bar now; harmless without an active dialog
private:
  friend class FunctionKeyI;
  void Forget(const FunctionKeyI*);
  std::array<std::optional<FKDef>, FK_COUNT> m_keys;
};
}

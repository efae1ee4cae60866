#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Types.h"

namespace GUI {
// Gets the presses of function keys that name it as their owner.
class FunctionKeyI {
 public:
  FunctionKeyI() = default;

  FunctionKeyI(const FunctionKeyI&) {}  // no key names the copy

  FunctionKeyI& operator=(const FunctionKeyI&) { return *this; }

  virtual ~FunctionKeyI();  // clears every definition that names it

  // Hooks. SHF: with SHIFT. Base bodies empty.
  virtual void OnF1Pressed();
  virtual void OnF2Pressed();
  virtual void OnF3Pressed();
  virtual void OnF4Pressed();
  virtual void OnF5Pressed();
  virtual void OnF6Pressed();
  virtual void OnSHF1Pressed();
  virtual void OnSHF2Pressed();
  virtual void OnSHF3Pressed();
  virtual void OnSHF4Pressed();
  virtual void OnSHF5Pressed();
  virtual void OnSHF6Pressed();
  void Press(FncKeys);  // calls the hook of that key

 private:
  friend class FunctionKeyEventI;
  // whose definitions name this receiver; one entry a definition
  std::vector<class FunctionKeyEventI*> m_holders;
};

// What a key shows and who hears of it.
struct FKDef {
  StringC strText;
  bool bEnabled = true;             // false: shown grey (or blank with the empty text), press ignored
  FunctionKeyI* poOwner = nullptr;  // not owned; null: press ignored
};

// Something that brings keys along: application, controller or dialog. The bar shows those of the page in front; where
// a layer defines none, that of the layer below shows through.
class FunctionKeyEventI : public FunctionKeyI {
 public:
  FunctionKeyEventI() = default;
  FunctionKeyEventI(const FunctionKeyEventI&) = delete;
  ~FunctionKeyEventI() override;

  // Key: FncKeys. With an empty text and no owner the key is blank, and hides the one of the layer below.
  void SetFunctionKey(int key, const FKDef&);
  void SetFunctionKey(int key, const StringC& text, FunctionKeyI* owner, bool enabled = true);
  void RemoveFunctionKey(int key);             // the layer below shows through again
  const FKDef& GetFunctionKey(int key) const;  // empty definition when none
  bool HasFunctionKey(int key) const;
  void EnableFunctionKey(int key, bool);
  virtual void RefreshFunctionKeys();  // recompute the visible bar now; harmless without an active dialog

 private:
  friend class FunctionKeyI;
  void Forget(const FunctionKeyI*);
  std::array<std::optional<FKDef>, FK_COUNT> m_keys;
};
}

#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace GUI {
class ListIteratorC {
 public:
  virtual ~ListIteratorC();
  // false at the ends, position unchanged
  virtual bool Advance() = 0;
  virtual bool StepBack() = 0;
  virtual void Reset(bool toEnd = false) = 0;  // first or last row
  virtual bool IsAtBegin() const = 0;
  virtual bool IsAtEnd() const = 0;
  // base: walks from the first row; back where it was if nothing fits
  virtual bool Search(const StringC& text, bool nearest = true);
  virtual bool SearchUnique(const StringC& text, bool nearest = false);  // base: Search(text, nearest)
  virtual const StringC& GetElementStr() const = 0;                      // text of the current row
  virtual const StringC& GetUniqueStr() const;                           // base: GetElementStr()
  virtual int GetItemCount() const = 0;
  virtual ListIteratorC* Clone() const;  // base: null
  virtual bool IsDeletable() const;      // base: true unless nothing is selected
  virtual bool Delete();                 // base: false
  virtual bool IsEmpty() const;          // base: GetItemCount() == 0
  // base: true; refused
  virtual bool IsChecked() const;
  virtual bool SetChecked(bool);
  // row icon; base: empty. Also called GetRowImage, GetIcon, GetEntryIcon
  virtual bool GetElementImage(StringC& url) const;
  // flag only, no override
  void SelectNone(bool none = true);
  bool IsNoneSelected() const;

 private:
  friend class ListDynCtrlC;

  struct SerialT {
    std::uint64_t number;
    SerialT();

    SerialT(const SerialT&) : SerialT() {}

    SerialT& operator=(const SerialT&) { return *this; }
  };

  SerialT m_serial;  // tells a new object from an old one that had the same address
  bool m_none = false;
};
}

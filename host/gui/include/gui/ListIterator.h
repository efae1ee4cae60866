#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace GUI {
// The app's model of a list: a position that moves over rows, of which one is visible at a time. The position IS the
// selection: apps read the selected row here, never from the list control.
//
// A list control works on the app's iterator itself. It tests IsEmpty first, walks the rows on the screen with StepBack
// and Advance, and stands on the same row again before any event is sent. It never calls GetItemCount or Clone, and
// asks for check marks and icons only where they are switched on.
//
// Texts are references that the next call may overwrite: copy before it.
class ListIteratorC {
 public:
  virtual ~ListIteratorC();

  // ---- Moving. False at the ends, position unchanged

  virtual bool Advance() = 0;
  virtual bool StepBack() = 0;
  virtual void Reset(bool toEnd = false) = 0;  // first or last row
  virtual bool IsAtBegin() const = 0;
  virtual bool IsAtEnd() const = 0;

  // Exact: the first equal text; without one false, and no move. Nearest: the lowest text that is not below the wanted
  // one, else the first row; false only for an empty list. Base: walks from the first row.
  virtual bool Search(const StringC& text, bool nearest = true);
  virtual bool SearchUnique(const StringC& text, bool nearest = false);  // base: Search(text, nearest)

  // ---- The current row

  virtual const StringC& GetElementStr() const = 0;  // its text
  virtual const StringC& GetUniqueStr() const;  // finds it again after the rows were read anew. Base: GetElementStr()
  virtual bool GetElementImage(StringC& url) const;  // its icon; base: empty
  // Check mark. Bases: true; refused.
  virtual bool IsChecked() const;
  virtual bool SetChecked(bool);
  virtual bool IsDeletable() const;  // base: true unless nothing is selected
  virtual bool Delete();             // moves to the row before, or stays on the first. Base: false
  // No row is selected, though the position stays.
  void SelectNone(bool none = true);
  bool IsNoneSelected() const;

  // ---- All rows

  virtual int GetItemCount() const = 0;
  virtual bool IsEmpty() const;          // base: GetItemCount() == 0
  virtual ListIteratorC* Clone() const;  // base: null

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

#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "base/StringC.h"

namespace GUI {
class CheckBoxCtrlC : public BaseCtrlC { public:
  bool SetText(const StringC&);  bool IsChecked() const;  virtual void SetChecked(bool); };     // virtual: containers follow it. User: 12
class RadioButtonCtrlC : public BaseCtrlC { public:
  RadioButtonCtrlC(const StringC& text, int value);         // the id is separate; menus set it to the value
  int GetRadioValue() const;  bool IsSelected() const;      // this one
  int GetSelectedSibling() const;  bool SetSelectedSibling(int value); };     // the group's value, -1 none; false for an unknown value
class TextCtrlC : public BaseCtrlC { public:                // explanation or heading; never takes the focus
  explicit TextCtrlC(int style=0);  bool SetText(const StringC&);  StringC GetText() const; };  // style 1: heading
class ImageCtrlC : public CtrlC { public: void SetImage(const StringC& url);  void Clear(); };  // ObscuredTarget, WatchPost
class GeospatialViewCtrlC : public CtrlC { public:          // surface for GSV::GeospatialViewCtrlC, which paints and hit-tests
  void Invalidate();                                        // ask for a repaint at the next idle moment
 protected:
  virtual void OnViewShown(bool);                           // its tab or dialog appeared or went away
  virtual void OnTap(int x, int y, bool longPress);  virtual void OnPan(int dx, int dy);  virtual void OnZoom(double factor, int x, int y); };
}

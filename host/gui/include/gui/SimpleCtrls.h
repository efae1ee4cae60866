#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Ctrl.h"

namespace GUI {
// A tick with its text. The user's change sends CE_Toggled.
class CheckBoxCtrlC : public BaseCtrlC {
 public:
  bool SetText(const StringC&);
  bool IsChecked() const;
  virtual void SetChecked(bool);  // virtual: containers follow it
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;

 private:
  StringC m_text;
  bool m_checked = false;
};

// One of several buttons of which one is selected: all radio buttons of a dialog are one group.
class RadioButtonCtrlC : public BaseCtrlC {
 public:
  RadioButtonCtrlC(const StringC& text, int value);  // the control's id is separate

  int GetRadioValue() const;
  bool IsSelected() const;
  void SetSelected(bool);  // this one alone, the others stay

  // Of the group: -1 for none; false for an unknown value.
  int GetSelectedSibling() const;
  bool SetSelectedSibling(int value);

  int GetBoundId() const;  // that its events carry: its own, else the first one in the group
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;
  int GetEventId() const override;

 private:
  std::vector<RadioButtonCtrlC*> GetGroup() const;
  StringC m_text;
  int m_value;
  bool m_selected = false;
};

// Explanation or heading; never takes the focus.
class TextCtrlC : public BaseCtrlC {
 public:
  explicit TextCtrlC(int style = 0);  // 1: heading
  bool SetText(const StringC&);
  StringC GetText() const;
  void Describe(CtrlInfoT&) const override;

 protected:
  bool CanTakeFocus() const override;

 private:
  StringC m_text;
  int m_style;
};

// A picture.
class ImageCtrlC : public CtrlC {
 public:
  void SetImage(const StringC& url);
  void Clear();
  void Describe(CtrlInfoT&) const override;

 protected:
  bool CanTakeFocus() const override;

 private:
  StringC m_url;
};

// The surface of a map. GSV::GeospatialViewCtrlC paints it and finds what was tapped.
class GeospatialViewCtrlC : public CtrlC {
 public:
  void Invalidate();    // asks for a repaint at the next idle moment
  void ShowView(bool);  // its tab or dialog appears or goes away; a repetition changes nothing
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool CanTakeFocus() const override;

  // Hooks; places in pixels from the upper left corner.
  virtual void OnViewShown(bool);  // its tab or dialog appeared or went away
  virtual void OnTap(int x, int y, bool longPress);
  virtual void OnPan(int dx, int dy);
  virtual void OnZoom(double factor, int x, int y);

 private:
  bool m_shown = false;
};
}

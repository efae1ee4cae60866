#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Ctrl.h"

namespace GUI {
class CheckBoxCtrlC : public BaseCtrlC {
 public:
  // virtual: containers follow it. User: 12
  bool SetText(const StringC&);
  bool IsChecked() const;
  virtual void SetChecked(bool);
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;

 private:
  StringC m_text;
  bool m_checked = false;
};

class RadioButtonCtrlC : public BaseCtrlC {
 public:
  RadioButtonCtrlC(const StringC& text, int value);  // the id is separate; menus set it to the value
  // this one
  int GetRadioValue() const;
  bool IsSelected() const;
  // the group's value, -1 none; false for an unknown value
  int GetSelectedSibling() const;
  bool SetSelectedSibling(int value);
  // the id that its events carry; this one alone, the others stay
  int GetBoundId() const;
  void SetSelected(bool);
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

// explanation or heading; never takes the focus
class TextCtrlC : public BaseCtrlC {
 public:
  // style 1: heading
  explicit TextCtrlC(int style = 0);
  bool SetText(const StringC&);
  StringC GetText() const;
  void Describe(CtrlInfoT&) const override;

 protected:
  bool CanTakeFocus() const override;

 private:
  StringC m_text;
  int m_style;
};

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

// surface for GSV::GeospatialViewCtrlC, which paints and hit-tests
class GeospatialViewCtrlC : public CtrlC {
 public:
  void Invalidate();    // ask for a repaint at the next idle moment
  void ShowView(bool);  // its tab or dialog appears or goes away; a repetition changes nothing
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool CanTakeFocus() const override;
  virtual void OnViewShown(bool);  // its tab or dialog appeared or went away
  virtual void OnTap(int x, int y, bool longPress);
  virtual void OnPan(int dx, int dy);
  virtual void OnZoom(double factor, int x, int y);

 private:
  bool m_shown = false;
};
}

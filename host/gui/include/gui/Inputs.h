#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Ctrl.h"
#include "gui/Validation.h"
#include "gui/ValueText.h"

namespace GUI {
class EditCtrlC : public BaseCtrlC, public InputValidationC {
 public:
  virtual void SetEmpty();       // shows nothing, whatever the empty rule says
  StringC GetShownText() const;  // as displayed, without unit
  bool IsEditing() const;
  bool IsEditCancelled() const;
  bool FinishEdit() override;
  bool IsEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  virtual StringC GetValueText() const = 0;  // of the value, without unit; empty for none
  // typed text becomes the value; false, and the user is told, when it cannot
  virtual bool TakeText(const StringC&) = 0;
  // typed text without the characters that are ignored here
  virtual StringC KeepAllowed(const StringC&) const = 0;
  bool BeginEdit();
  bool OnAction(const ActionT&) override;
  void CancelEdit() override;
  bool OnCtrlKey(Key) override;

 private:
  friend class EditStringCtrlC;
  StringC GetOpenText() const;  // as it is, hidden or not
  StringC m_typed, m_before;
  bool m_editing = false, m_cancelled = false, m_hiddenText = false;
};

// kind 1
class EditStringCtrlC : public EditCtrlC {
 public:
  enum AllowedCharsT { AC_All = 0, AC_PointId = 3, AC_FileName = 4 };

  bool SetString(const StringC&);  // cut to the maximum; true unless the text has a forbidden character
  StringC GetString() const;
  bool SetCharsCountMax(int);  // false below 1; start 255
  bool SetAllowedCharsDef(AllowedCharsT);
  void SetHiddenText(bool);  // dots instead of characters; GetString is unaffected
  void SetEmpty() override;

 protected:
  StringC GetValueText() const override;
  bool TakeText(const StringC&) override;
  StringC KeepAllowed(const StringC&) const override;
  bool CheckInput(bool silent) const override;

 private:
  StringC m_string;
  int m_max = 255;
  AllowedCharsT m_allowed = AC_All;
};

// all numeric kinds
class EditValueCtrlC : public EditCtrlC {
 public:
  explicit EditValueCtrlC(const UnitConfiguratorC&);  // kind and options
  // standard unit; overridden by Piles' slanted angle
  virtual void SetValue(double std);
  virtual double GetValue() const;

  void SetValueStd(double v) { SetValue(v); }

  double GetValueStd() const { return GetValue(); }

  // same thing; false when min > max
  bool SetRangeStd(double min, double max);
  bool SetRange(double min, double max);
  bool GetRange(double& min, double& max) const;
  // chainage lines: one more allowed interval. The first AddRange replaces the plain range
  bool AddRange(double min, double max);
  bool SetDecimalPlaces(int);        // 0..12; overrides the user's setting for this input
  void SetUnitText(const StringC&);  // "%", "\"": shown after the number of kinds 2, 3 and 5
  void SetTimeSpan(bool);            // IC_Time only
  void SetGradeMode(int);            // kind 26 only: 1 vertical to horizontal, 2 percent (start)
  void SetEmpty() override;
  void Describe(CtrlInfoT&) const override;

 protected:
  StringC GetValueText() const override;
  bool TakeText(const StringC&) override;
  StringC KeepAllowed(const StringC&) const override;
  bool CheckInput(bool silent) const override;
  bool OnAction(const ActionT&) override;

 private:
  struct FormatT Format() const;
  bool FitRange(double&) const;
  void ShowRange() const;
  double m_value;
  int m_kind, m_decimals = -1;
  StringC m_unit;
  bool m_span = false, m_ratio = false, m_added = false;
  std::vector<std::pair<double, double>> m_ranges;  // none: everything is allowed
};

// kind 22: plummet intensity
class SliderCtrlC : public BaseCtrlC {
 public:
  // sends 3
  void SetUp(int value, int min, int max);
  int GetPosition() const;
  void SetPosition(int);
  int GetMin() const;
  int GetMax() const;
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;

 private:
  int m_position = 0, m_min = 0, m_max = 100;
};

// kind 30: address lines of the link apps
class EditIpCtrlC : public EditStringCtrlC {
 public:
  // sends 6 like a text
  int32_t GetAddress() const;
  void SetAddress(int32_t);
  static int32_t IpStringToNum(const StringC&);
  static StringC IpNumToString(int32_t);

 protected:
  StringC KeepAllowed(const StringC&) const override;
  bool CheckInput(bool silent) const override;
  bool TakeText(const StringC&) override;
};
}

#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Ctrl.h"
#include "gui/Validation.h"
#include "gui/ValueText.h"

namespace GUI {
// A field that the user types into. What he types becomes the value when the edit ends.
class EditCtrlC : public BaseCtrlC, public InputValidationC {
 public:
  virtual void SetEmpty();       // shows nothing, whatever the empty rule says
  StringC GetShownText() const;  // as displayed, without unit
  bool IsEditing() const;
  bool IsEditCancelled() const;  // while CE_EditEnd is sent: it ended by Escape
  bool FinishEdit() override;
  bool IsEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  virtual StringC GetValueText() const = 0;  // of the value, without unit; empty for none
  // Typed text becomes the value; false, and the user is told, when it cannot.
  virtual bool TakeText(const StringC&) = 0;
  // Typed text without the characters that are ignored here.
  virtual StringC KeepAllowed(const StringC&) const = 0;
  bool BeginEdit();
  bool OnAction(const ActionT&) override;
  void CancelEdit() override;
  bool OnCtrlKey(Key) override;

 private:
  friend class EditStringCtrlC;
  StringC GetOpenText() const;  // as it is, hidden or not
  StringC m_typed, m_before;
  bool m_editing = false, m_cancelled = false, m_refused = false, m_hiddenText = false;
};

// A text. What is typed loses the blanks at both ends.
class EditStringCtrlC : public EditCtrlC {
 public:
  enum AllowedCharsT { AC_All = 0, AC_PointId = 3, AC_FileName = 4 };

  bool SetString(const StringC&);  // cut to the maximum; true unless the text has a forbidden character
  StringC GetString() const;
  void SetEmpty() override;
  bool SetCharsCountMax(int);  // false below 1; start 255
  bool SetAllowedCharsDef(AllowedCharsT);
  void SetHiddenText(bool);  // dots instead of characters; GetString is unaffected. It keeps blanks from then on
  void SetKeepsBlanks();     // for a part of a text: "Top " before an id

 protected:
  StringC GetValueText() const override;
  bool TakeText(const StringC&) override;
  StringC KeepAllowed(const StringC&) const override;
  bool CheckInput(bool silent) const override;

 private:
  StringC m_string;
  int m_max = 255;
  AllowedCharsT m_allowed = AC_All;
  bool m_keepsBlanks = false;
};

// A number of any kind that GUI::ComboLineCtrlC lists. Code sees it in the standard unit given there, the user in his
// own.
class EditValueCtrlC : public EditCtrlC {
 public:
  explicit EditValueCtrlC(const UnitConfiguratorC&);  // kind and options

  virtual void SetValue(double std);  // NaN: empty
  virtual double GetValue() const;

  void SetValueStd(double v) { SetValue(v); }

  double GetValueStd() const { return GetValue(); }

  void SetEmpty() override;

  // ---- What may be entered, in the standard unit

  bool SetRangeStd(double min, double max);  // false when min > max
  bool SetRange(double min, double max);     // the same
  bool GetRange(double& min, double& max) const;
  // One more allowed interval. The first AddRange replaces the plain range.
  bool AddRange(double min, double max);

  // ---- How it is shown

  bool SetDecimalPlaces(int);        // 0..12; overrides the user's setting for this input
  void SetUnitText(const StringC&);  // "%", "\"": shown after the number of kinds 2, 3 and 5
  void SetTimeSpan(bool);            // IC_Time only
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

// A position between two ends, moved by the finger or the cursor keys.
class SliderCtrlC : public BaseCtrlC {
 public:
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

// An IPv4 address, as text or as number.
class EditIpCtrlC : public EditStringCtrlC {
 public:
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

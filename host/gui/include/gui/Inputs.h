#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "gui/Validation.h"
#include "gui/ValueText.h"
#include "base/StringC.h"

namespace GUI {
class EditCtrlC : public BaseCtrlC, public InputValidationC {
 public:
  virtual void SetEmpty();                    // shows nothing, whatever the empty rule says
  StringC GetShownText() const;               // as displayed, without unit
  bool IsEditing() const;  bool IsEditCancelled() const;
};

class EditStringCtrlC : public EditCtrlC {    // kind 1
 public:
  enum AllowedCharsT { AC_All=0, AC_PointId=3, AC_FileName=4 };
  bool SetString(const StringC&);             // cut to the maximum; true unless the text has a forbidden character
  StringC GetString() const;
  bool SetCharsCountMax(int);                 // false below 1; start 255
  bool SetAllowedCharsDef(AllowedCharsT);
  void SetHiddenText(bool);                   // dots instead of characters; GetString is unaffected
};

class EditValueCtrlC : public EditCtrlC {     // all numeric kinds
 public:
  explicit EditValueCtrlC(const UnitConfiguratorC&);        // kind and options
  virtual void SetValue(double std);  virtual double GetValue() const;      // standard unit; overridden by Piles' slanted angle
  void SetValueStd(double v) { SetValue(v); }  double GetValueStd() const { return GetValue(); }
  bool SetRangeStd(double min, double max);  bool SetRange(double min, double max);    // same thing; false when min > max
  bool GetRange(double& min, double& max) const;
  bool AddRange(double min, double max);      // chainage lines: one more allowed interval. The first AddRange replaces the plain range
  bool SetDecimalPlaces(int);                 // 0..12; overrides the user's setting for this input
  void SetUnitText(const StringC&);           // "%", "\"": shown after the number of kinds 2, 3 and 5
  void SetTimeSpan(bool);                     // IC_Time only
  void SetGradeMode(int);                     // kind 26 only: 1 vertical to horizontal, 2 percent (start)
};

class SliderCtrlC : public BaseCtrlC {        // kind 22: plummet intensity
 public: void SetUp(int value, int min, int max);  int GetPosition() const;  void SetPosition(int); };      // sends 3

class EditIpCtrlC : public EditStringCtrlC {  // kind 30: address lines of the link apps
 public: int32_t GetAddress() const;  void SetAddress(int32_t);             // sends 6 like a text
         static int32_t IpStringToNum(const StringC&);  static StringC IpNumToString(int32_t); };
}

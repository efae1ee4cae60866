#pragma once
#include "base/Std.h"
#include "gui/ComboBox.h"
#include "gui/Inputs.h"

namespace GUI {
class StandardDialogC;

// A caption with its input: the usual line of a page. The kind says what it holds, in which standard unit, and how the
// user sees it.
class ComboLineCtrlC : public BaseCtrlC, public InputValidationC {
 public:
  enum InputControlT {
    IC_None = 0,          // nothing yet; the kind is set later
    IC_String = 1,        // text
    IC_Int = 2,           // whole number; typed text must be whole
    IC_Float = 3,         // number, as it is
    IC_Value = 5,         // number, as it is, with a text for its unit
    IC_Time = 6,          // day value: its time of day. As a time span: hours, shown h:mm:ss
    IC_Date = 7,          // day value: its date
    IC_SubDistance = 8,   // metres, shown in the small unit (mm, inch)
    IC_Distance = 9,      // metres, in the user's length unit and decimals
    IC_Chainage = 10,     // metres, in the user's chainage form
    IC_Angle = 11,        // radians, in the user's angle unit, sign kept
    IC_Latitude = 12,     // radians, in degrees, minutes and seconds whatever the user's unit; south is negative
    IC_Longitude = 13,    // the same; west is negative
    IC_Azimuth = 14,      // radians, brought into one circle, in the user's direction format
    IC_AngleHz = 15,      // the same
    IC_AngleVt = 16,      // radians, zenith angle, in the user's vertical format
    IC_Temperature = 18,  // degrees Celsius, in the user's temperature unit
    IC_Ppm = 21,          // fraction, in parts per million
    IC_Slider = 22,       // position
    IC_ComboBox = 24,     // fixed entries
    IC_ComboBoxDyn = 25,  // the rows of a list iterator
    IC_Slope = 26,        // radians, zenith angle 0..pi, as percent or v:h (UnitConfiguratorC)
    IC_SlopeRatio = 27,   // the same as h:v, e.g. 2.000:1
    IC_GradeCross = 28,   // the same in percent, two decimals: level is 0, uphill positive
    IC_Grade = 29,        // the same
    IC_IpAddress = 30     // IPv4 address, dotted; the item holds a number or a text
  };

  explicit ComboLineCtrlC(int kind = IC_None);  // makes the input
  ~ComboLineCtrlC() override;
  virtual void SetCaption(const StringC&);
  StringC GetCaption() const;
  StringC GetShownText() const;  // of any input

  // ---- The input

  int GetInputControlType() const;
  // Replaces the input and drops its value; caption, id, state and observers stay.
  bool SetInputInputControlType(int kind);

  // An input of the app's own.
  template <class T>
  T* SetInputCtrl(std::unique_ptr<T> input, int kind) {
    T* p = input.get();
    return TakeInput(std::move(input), kind) ? p : nullptr;
  }

  CtrlC* GetInputCtrl();  // whatever is there, or null

  // Each is null when the line has another kind.
  EditStringCtrlC* GetStringInputCtrl();
  EditValueCtrlC* GetValueInputCtrl();  // ANY numeric kind, not only IC_Value
  EditValueCtrlC *GetIntInputCtrl(), *GetFloatInputCtrl(), *GetDistanceInputCtrl(), *GetChainageInputCtrl(),
      *GetAzimuthInputCtrl(), *GetAngleHzInputCtrl(), *GetTimeInputCtrl(), *GetDateInputCtrl();
  SliderCtrlC* GetSliderInputCtrl();
  EditIpCtrlC* GetIpInputCtrl();
  ComboBoxCtrlC* GetComboBoxInputCtrl();
  ComboBoxDynCtrlC* GetComboBoxDynInputCtrl();

  // Gives a text line a list button, whose page fills the line. A line without an input (IC_None) becomes a command
  // that the selector carries out. Not owned.
  void SetSelector(ActivateSelectionI*);

  // ---- As any control

  void SetHidden(bool) override;
  bool SetCtrlState(CtrlStateT) override;
  bool FinishEdit() override;
  void Describe(CtrlInfoT&) const override;
  ResultT ValidateInput(bool silent = false) override;
  bool IsEmpty() const override;

 protected:
  bool OnAction(const ActionT&) override;
  void OnFocusGot() override;
  void OnFocusLost() override;
  void CancelEdit() override;
  bool OnCtrlKey(Key) override;
  bool CanTakeFocus() const override;

 private:
  bool TakeInput(std::unique_ptr<CtrlC>, int kind);
  EditValueCtrlC* GetValueInput(int kind) const;
  bool IsCommand() const;
  CtrlC* m_input = nullptr;
  int m_kind = IC_None;
  StringC m_caption;
  ActivateSelectionI* m_selector = nullptr;
};

// A line at the end of the page that only shows its value.
ComboLineCtrlC* AddOutput(StandardDialogC& page, int kind, const StringC& caption);

// Controls side by side without a common caption; each keeps its id, state and subject.
class ComboLineFlexCtrlC : public BaseCtrlC {
 public:
  template <class T>
  T* AddChild(std::unique_ptr<T> child) {
    T* p = child.get();
    return p && Place(Own(std::move(child))) ? p : nullptr;
  }

  bool SetFocus() override;  // to the first child that can be reached
  void Describe(CtrlInfoT&) const override;

 protected:
  bool CanTakeFocus() const override;
};
}

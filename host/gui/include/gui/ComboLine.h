#pragma once
#include "base/Std.h"
#include "gui/ComboBox.h"
#include "gui/Inputs.h"

namespace GUI {
class ComboLineCtrlC : public BaseCtrlC, public InputValidationC {
 public:
  enum InputControlT {   // what the line holds, in standard units; then what is shown
    IC_None = 0,         // nothing yet; kind set later (attribute lines)
    IC_String = 1,       // text
    IC_Int = 2,          // whole number; typed text must be whole
    IC_Float = 3,        // number; as it is; single precision is enough, keep double
    IC_Value = 5,        // number; as it is, with unit text
    IC_Time = 6,         // day value; time of day of it; as a time span: hours, shown h:mm:ss
    IC_Date = 7,         // day value; its date
    IC_SubDistance = 8,  // metres; in the small unit (mm, inch)
    IC_Distance = 9,     // metres; user's length unit and decimals
    IC_Chainage = 10,    // metres; as length, user's chainage form
    IC_Angle = 11,       // radians; user's angle unit, sign kept
    // radians; degrees, minutes and seconds whatever the user's unit, south and west negative
    IC_Latitude = 12,
    IC_Longitude = 13,
    IC_Azimuth = 14,
    IC_AngleHz = 15,      // radians; brought into one circle, user's direction format
    IC_AngleVt = 16,      // radians, zenith angle; user's vertical format
    IC_Temperature = 18,  // degrees Celsius; user's temperature unit (ShotSheet's sun shot)
    IC_Ppm = 21,          // fraction; parts per million
    IC_Slider = 22,       // position
    IC_ComboBox = 24,     // fixed entries
    IC_ComboBoxDyn = 25,  // iterator
    // radians, zenith angle 0..pi; percent, or v:h as SetGradeMode says (Mining has one line of each)
    IC_Slope = 26,
    IC_SlopeRatio = 27,  // same; h:v, one decimal pair, e.g. 2.000:1
    IC_GradeCross = 28,
    IC_Grade = 29,  // same; percent, two decimals, level is 0, uphill positive
    IC_IpAddress = 30
  };  // IPv4 address; dotted; the item holds a number or a text

  explicit ComboLineCtrlC(int kind = IC_None);  // makes the input
  // virtual: Mining appends to it. Apps also say label, prompt, title
  virtual void SetCaption(const StringC&);
  StringC GetCaption() const;
  int GetInputControlType() const;
  // replaces the input, drops its value, keeps label, id, state, observers
  bool SetInputInputControlType(int kind);

  // an input of the app's own
  template <class T>
  T* SetInputCtrl(std::unique_ptr<T> input, int kind) {
    T* p = input.get();
    return TakeInput(std::move(input), kind) ? p : nullptr;
  }

  CtrlC* GetInputCtrl();                  // whatever is there, or null
  EditStringCtrlC* GetStringInputCtrl();  // each getter is null when the line has another kind
  EditValueCtrlC *GetIntInputCtrl(), *GetFloatInputCtrl(), *GetDistanceInputCtrl(), *GetChainageInputCtrl(),
      *GetAngleInputCtrl(), *GetAzimuthInputCtrl(), *GetAngleHzInputCtrl(), *GetGradeInputCtrl(), *GetTimeInputCtrl(),
      *GetDateInputCtrl();
  EditValueCtrlC* GetValueInputCtrl();  // ANY numeric kind, not only IC_Value
  SliderCtrlC* GetSliderInputCtrl();
  EditIpCtrlC* GetIpInputCtrl();
  ComboBoxCtrlC* GetComboBoxInputCtrl();
  ComboBoxDynCtrlC* GetComboBoxDynInputCtrl();
  StringC GetShownText() const;  // text of any input; "current text of the code line"
  // gives a text line a list button: its page fills the line. A line without an input (IC_None) becomes a command that
  // the selector carries out. Not owned
  void SetSelector(ActivateSelectionI*);
  ~ComboLineCtrlC() override;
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

// controls side by side without a common label; each keeps its id, state and subject
class ComboLineFlexCtrlC : public BaseCtrlC {
 public:
  template <class T>
  T* AddChild(std::unique_ptr<T> child) {
    T* p = child.get();
    return p && Place(Own(std::move(child))) ? p : nullptr;
  }

  // the focus goes to the first child that can be reached
  bool SetFocus() override;
  void Describe(CtrlInfoT&) const override;

 protected:
  bool CanTakeFocus() const override;
};
}

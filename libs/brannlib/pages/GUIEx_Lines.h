#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"

namespace ABL {
class SettingsPageC;
}

namespace GUIEx {
// A line for an azimuth. While it has the focus it lends the dialog an F5 that computes the azimuth from two points.
class AzimuthCtrl : public GUI::ComboLineCtrlC, public GUI::FunctionKeyI {
 public:
  explicit AzimuthCtrl(GUI::FunctionKeyEventI* dialog);
  ~AzimuthCtrl() override;
  void OnF5Pressed() override;

 protected:
  void OnFocusGot() override;
  void OnFocusLost() override;

 private:
  void OnAppClosed(int appId, int commandId);
  GUI::FunctionKeyEventI* m_dialog;
  std::optional<GUI::FKDef> m_former;
  bool m_isLent = false;
  std::unique_ptr<class CogoInverseAppLauncher> m_appCogo;
  OBS::ObserverC m_closed{this, &AzimuthCtrl::OnAppClosed};
};

// A line for a span of hours, minutes and seconds.
class TimeSpanComboLineCtrl : public GUI::ComboLineCtrlC {
 public:
  TimeSpanComboLineCtrl();
  bool SetRange(unsigned minSec, unsigned maxSec);
  void GetRange(unsigned&, unsigned&) const;
  void SetSeconds(unsigned);  // brought into the range
  unsigned GetSeconds() const;
  ResultT ValidateInput(bool silent = false) override;

 private:
  unsigned m_min = 0, m_max = 359'999'999;
};

// Tells a control's subject when the control gains (2002, id) or loses (2003, id) the focus.
class StandardDialog : public GUI::StandardDialogC {
 public:
  void OnChildFocusGot(int ctrlId) override;
  void OnChildFocusLost(int ctrlId) override;
};

// Tells its controller when a key goes down (2000, dialog id) and up (2001, dialog id).
template <class DialogT>
class KeyEventDialog : public DialogT {
 public:
  using DialogT::DialogT;

  bool OnKeyPress(GUI::Key key) override {
    this->PostUserEvent(2000, this->GetId());
    return DialogT::OnKeyPress(key);
  }

  bool OnKeyReleased(GUI::Key key) override {
    this->PostUserEvent(2001, this->GetId());
    return DialogT::OnKeyReleased(key);
  }
};

// A line that the host makes, at the end of the page. Kind: ABL::HostLineT. Null when there is none for this model.
GUI::ComboLineCtrlC* AddHostLine(GUI::StandardDialogC&, int kind, GUI::ModelC* = nullptr);

// A line of a settings page that only shows a number, of any kind of GUI::ComboLineCtrlC (NaN: empty), or a text.
GUI::ComboLineCtrlC* AddOutput(ABL::SettingsPageC&, int kind, const StringC& caption, std::function<double()>);
GUI::ComboLineCtrlC* AddOutput(ABL::SettingsPageC&, const StringC& caption, std::function<StringC()>);

// The line of a start page that chooses the job to measure in.
struct WorkingJobLine {
  static std::unique_ptr<GUI::ComboLineCtrlC> Create(int ctrlId);
  static bool Apply(GUI::ComboLineCtrlC*);  // false: the user knows why not
};

// Asks whether something may be replaced. An answer for all holds until Reset. Ask before a write transaction begins.
struct OverwriteQuestionC {
  bool Ask(const StringC& text);
  bool IsForAll() const;
  void Reset();

 private:
  bool m_overwrite = false, m_forAll = false;
};
}

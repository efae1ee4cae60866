#pragma once
#include "base/Std.h"
#include "gui/StandardDialog.h"
#include "gui/ComboLine.h"

namespace GUIEx {
class AzimuthCtrl : public GUI::ComboLineCtrlC, public GUI::FunctionKeyI {  // with the focus it lends the dialog an F5 that computes the azimuth from two points
 public: explicit AzimuthCtrl(GUI::FunctionKeyEventI* dialog);  ~AzimuthCtrl() override;  void OnF5Pressed() override;
 protected: void OnFocusGot() override;  void OnFocusLost() override;
 private: void OnAppClosed(int appId, int commandId);
  GUI::FunctionKeyEventI* m_dialog;  std::optional<GUI::FKDef> m_former;  bool m_isLent = false;  std::unique_ptr<class CogoInverseAppLauncher> m_appCogo;
  OBS::ObserverC m_closed{this, &AzimuthCtrl::OnAppClosed}; };
class TimeSpanComboLineCtrl : public GUI::ComboLineCtrlC { public: TimeSpanComboLineCtrl();  bool SetRange(unsigned minSec, unsigned maxSec);  void GetRange(unsigned&, unsigned&) const;
  void SetSeconds(unsigned);  unsigned GetSeconds() const;  ResultT ValidateInput(bool silent = false) override;   // SetSeconds: brought into the range
 private: unsigned m_min = 0, m_max = 359'999'999; };
class StandardDialog : public GUI::StandardDialogC {  // a control's subject hears (2002, id) when it gains, (2003, id) when it loses the focus
 public: void OnChildFocusGot(int ctrlId) override;  void OnChildFocusLost(int ctrlId) override; };
template<class DialogT> class KeyEventDialog : public DialogT {  // its controller hears (2000, dialog id) for a key pressed and (2001, dialog id) for one released
 public: using DialogT::DialogT;  GUI::Key GetPressedKey() const { return m_key; }   // 0: none is down
  bool OnKeyPress(GUI::Key key) override { m_key = key;  this->PostUserEvent(2000, this->GetId());  return DialogT::OnKeyPress(key); }
  bool OnKeyReleased(GUI::Key key) override { m_key = 0;  this->PostUserEvent(2001, this->GetId());  return DialogT::OnKeyReleased(key); }
 private: GUI::Key m_key = 0; };
struct WorkingJobLine { static std::unique_ptr<GUI::ComboLineCtrlC> Create(int ctrlId);  static bool Apply(GUI::ComboLineCtrlC*); };  // begin panels. Apply: false after telling the user why not
struct OverwriteQuestionC { bool Ask(const StringC& text);  bool IsForAll() const;  void Reset();  // an answer for all holds until Reset. Ask before a write transaction begins
 private: bool m_overwrite = false, m_forAll = false; };
}

#pragma once
#include "Lines.h"
#include "gui/Controller.h"

namespace ABL::Screens {
// One page of lines; F1 checks them, takes them over and closes with 1.
class FormC : public GUI::ControllerC {
 public:
  explicit FormC(const StringC& title, int dialogId = 1) : m_dialogId(dialogId) { SetTitle(title); }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (m_page) return;
    m_page = AddDialog(m_dialogId, std::make_unique<GUI::StandardDialogC>());
    Fill(*m_page);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override {
    if (m_page && m_page->ConfirmInput() && Take()) Close(GUI::EC_KEY_CONT);
  }

 protected:
  virtual void Fill(GUI::StandardDialogC&) = 0;
  virtual bool Take() = 0;  // false after it has said what is wrong
  GUI::StandardDialogC* m_page = nullptr;

 private:
  int m_dialogId;
};

// One that begins with the files of a kind. At its foot it says when there are none, and follows what is put there.
class FileFormC : public FormC {
 public:
  using FormC::FormC;
  void OnShown() override { TellNoFile(*m_page, *m_files, m_folderType); }

 protected:
  void AddFiles(GUI::StandardDialogC& page, const StringC& caption, int folderType, const StringC& pattern) {
    m_files = AddFileLine(page, caption, folderType, pattern);
    m_folderType = folderType;
  }
  FileComboLineCtrlC* m_files = nullptr;

 private:
  int m_folderType = 0;
};

inline void SetNumber(LineT* line, double value) {
  std::isnan(value) ? line->GetValueInputCtrl()->SetEmpty() : line->GetValueInputCtrl()->SetValue(value);
}
inline double GetNumber(LineT* line) { return line->GetValueInputCtrl()->GetValue(); }
inline StringC GetText(LineT* line) { return line->GetStringInputCtrl()->GetString(); }
inline int GetChoice(LineT* line) { return line->GetComboBoxInputCtrl()->GetSelectedId(); }
}

#pragma once
#include "JBC_Texts.h"
#include "brannlib/lists/GUIEx_PropertyTreeIterator.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace JBC {
void ShowDocument(const StringC& path);  // with the device's program for it; the user is told when there is none

// Shows one element of what the service has sent, as lines of a page. F4 and F5 step through the others of its list,
// and move the position of that list.
class JsonPropertyTreeController : public GUI::ControllerC {
 public:
  struct FieldS {
    const char* element;
    StringC label;  // empty: the element's name
  };
  using RowsT = std::shared_ptr<GUIEx::PropertyTreeIteratorC>;
  JsonPropertyTreeController(RowsT, std::vector<FieldS>, bool showsOthers);
  void OnControllerActivated() override;
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 protected:
  GUIEx::PropertyTreeIteratorC& GetRows() const { return *m_rows; }
  StringC GetField(const char* element) const { return m_rows->GetValueAt(m_rows->QualifyName(element)); }

 private:
  void Refresh();
  void ShowLine(size_t index, const StringC& label, const StringC& value);

  const RowsT m_rows;
  const std::vector<FieldS> m_fields;
  const bool m_showsOthers;
  GUI::StandardDialogC* m_page;
  std::vector<GUI::ComboLineCtrlC*> m_lines;
};

// A task, with its points on F2 and its documents on F3.
class JsonTaskViewerController : public JsonPropertyTreeController {
 public:
  explicit JsonTaskViewerController(GUIEx::PropertyTreeIteratorC& tasks);
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  enum { CTL_TaskViewPoint = 8, CTL_TaskViewAttach = 9 };
  RowsT GetChildren(const char* container, const char* name) const;
};

// A document of the office. F3 fetches and opens it.
class JsonAttachmentViewerController : public JsonPropertyTreeController {
 public:
  explicit JsonAttachmentViewerController(RowsT);
  void OnF3Pressed() override;
};
}

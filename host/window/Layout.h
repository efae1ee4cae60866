#pragma once
#include <QPainter>
#include <QRect>
#include <QRegion>

#include "gui/CtrlInput.h"
#include "gui/FrontEnd.h"
#include "gui/Menu.h"
#include "gui/SimpleCtrls.h"

namespace ABL {
class SketchCtrlC;
}
namespace GSV {
class GeospatialViewCtrlC;
}
namespace GUI {
class DeclarativeCtrlC;
class TabbedDialogC;
}

namespace WND {
// What the user did. It is run when the host is idle; false: the host has refused it.
using InputT = std::function<bool()>;

// What the window alone knows of a page. Kept for the next pages: the place in the main menu, and those in lists.
struct ViewStateT {
  const GUI::BaseDialogC* page = nullptr;
  // Pixels by which the page has moved up.
  int scroll = 0, startScroll = 0;
  // The menu entry and the control that were scrolled into sight last.
  int marked = -1;
  const GUI::CtrlC* focused = nullptr;
  // Where the current row of a list stands on the screen, counted from the top. A list may be gone.
  std::map<const GUI::CtrlC*, int> rows;
  bool keypad = false, capitals = false;
  const GUI::CtrlC* touched = nullptr;  // the line that the keypad was last opened for
  // The line whose choices are shown, and how they stand.
  GUI::CtrlC* openList = nullptr;
  int choiceBefore = -1;
  struct OverlayT {
    int scroll = 0, current = -1;
  };
  std::optional<OverlayT> overlay;
};

// A place on the screen: how it is drawn, and what a touch does. Without tap and ctrl it is for the eye alone.
struct PartT {
  QRect rect;
  std::function<void(QPainter&)> paint;
  InputT tap = {};
  GUI::CtrlC* ctrl = nullptr;  // of lines, lists and maps
  bool scrolls = false;        // with the page; it is cut where the page ends
  QString text = {};           // what is written on it, for those who look for a place by its words
  bool isQuick = false;        // two quick touches are meant as two: to type, to step, to open a row
};

// The host's screen laid out on a surface of that size, in pixels: parts in drawing order, of which the last one under
// a finger is touched. It holds for one state of the screen; after a change a new one is made.
class LayoutC {
 public:
  LayoutC(QSize size, ViewStateT& state);
  void Paint(QPainter&) const;
  // What is touched there; null: nothing.
  const PartT* Find(QPoint) const;
  const std::vector<PartT>& GetParts() const { return m_parts; }
  QRect GetContent() const { return m_content; }
  GUI::CtrlC* GetFocused() const { return m_focused; }
  bool IsTyping() const { return m_isTyping; }  // in the line that has the focus
  // Opens the choices of the line that has the focus. Empty: it has none.
  InputT GetOpener() const { return m_opener; }
  // Turns the pages of the list that has the focus. Empty: no list has it.
  InputT GetPager(int pages) const { return m_pager ? m_pager(pages) : InputT(); }
  // The mark of that list moves on the screen, not the rows beneath it.
  void StepMark(int rows) const {
    if (m_stepper) m_stepper(rows);
  }
  // Closes the choices that lie over the page. Empty: there are none.
  InputT GetCloser() const { return m_closer; }
  bool HasKeypad() const { return m_hasKeypad; }  // on the screen: Escape and back close it first
  bool IsCancelKey(QPoint) const;
  std::vector<GUI::CtrlC*> GetReachable() const;  // in the order of Tab
  struct DocumentT {
    GUI::DeclarativeCtrlC* ctrl;
    QRect rect;
  };
  const std::vector<DocumentT>& GetDocuments() const { return m_documents; }
  const QRegion& GetCovered() const { return m_covered; }  // where something lies over the page
  int GetNeighbour(int entry, int right, int down) const;  // of a menu; the entry itself at the border

 private:
  struct BlockT {
    GUI::CtrlC* ctrl;
    GUI::CtrlInfoT info;
    QRect rect;
  };
  struct FlowT {
    int height = 0, growing = 0;
  };
  void AddTitle(const GUI::ScreenC&);
  void AddTabs(GUI::TabbedDialogC&);
  void AddKeys(const GUI::ScreenC&);
  void AddMenu(GUI::GraphMenuDialogC&);
  void AddEntry(const GUI::GraphMenuDialogC&, const GUI::GraphMenuDialogC::ItemT&, const QRect&, bool needsIcon);
  void AddMessage(const GUI::MessageInfoC&);
  void AddProgress(const GUI::ProgressDialogC&);
  void AddFootNote(const StringC&);
  void AddInfo(const GUI::ScreenC&);
  void AddPage(GUI::BaseDialogC&);
  void AddKeypad();
  struct ChoiceT {
    QString text;
    bool current;
    InputT take;  // empty: a heading
  };
  void AddChoices();
  void AddMapMenu(GSV::GeospatialViewCtrlC&);
  void AddOverlay(const std::vector<ChoiceT>&, InputT close);
  void AddScrollBar(int whole);
  FlowT Flow(const GUI::WidgetC& parent, int x, int y, int width);
  void Place(const BlockT&);
  void PlaceLine(const BlockT&);
  void PlaceSwitch(const BlockT&);
  void PlaceCommand(const BlockT&);
  void PlaceList(const BlockT&);
  void PlaceMap(const BlockT&);
  void PlaceSheet(const BlockT&, const ABL::SketchCtrlC&);
  void PlaceSlider(const BlockT&);
  int GetHeight(const GUI::CtrlInfoT&, int width) const;
  PartT& Add(QRect rect, std::function<void(QPainter&)> paint, InputT tap = {});

  QSize m_size;
  ViewStateT& m_state;
  QRect m_content;
  std::vector<PartT> m_parts;
  std::vector<BlockT> m_blocks;
  std::vector<DocumentT> m_documents;
  QRegion m_covered;
  struct EntryT {
    int id;
    QRect rect;
  };
  std::vector<EntryT> m_entries;  // of a menu
  GUI::CtrlC* m_focused = nullptr;
  bool m_isTyping = false;
  GUI::CtrlInfoT m_focusedInfo;
  InputT m_opener, m_closer;
  std::function<InputT(int)> m_pager;
  std::function<void(int)> m_stepper;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  int m_keysTop = 0, m_lineHeight = 0, m_growHeight = 0;
  bool m_inPage = false, m_hasKeypad = false;
};

// Input for a control of the page in front; nothing when it is gone by then.
InputT Act(GUI::CtrlC*, GUI::ActionT);
// A key for the line that was touched. Its first digit goes to no one else: a survey may take digits for a code.
InputT Type(GUI::CtrlC* line, int key);
bool IsShown(const GUI::CtrlC*);
bool IsMainMenu(const GUI::BaseDialogC*);
}

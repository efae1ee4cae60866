#pragma once
#include <QPainter>
#include <QRect>
#include <QRegion>

#include "gui/CtrlInput.h"
#include "gui/FrontEnd.h"
#include "gui/Menu.h"
#include "gui/SimpleCtrls.h"

namespace GSV {
class GeospatialViewCtrlC;
}
namespace GUI {
class DeclarativeCtrlC;
class TabbedDialogC;
}

namespace WND {
using InputT = std::function<bool()>;  // what the user did: run as input of the host, false when it was refused

// What the window alone knows of a page. Nothing of it is kept when the page changes.
struct ViewStateT {
  const GUI::BaseDialogC* page = nullptr;
  int scroll = 0;
  int marked = -1;                      // the menu entry scrolled into sight last
  const GUI::CtrlC* focused = nullptr;  // scrolled into sight when it changes
  int row = 0;                          // of the list: where its current row stands on the screen
  bool keypad = false, capitals = false;
  GUI::CtrlC* openList = nullptr;  // a line whose choices are shown
  struct OverlayT {
    int scroll = 0, current = -1;
  };
  std::optional<OverlayT> overlay;  // of the choices over the page
};

struct PartT {
  QRect rect;
  std::function<void(QPainter&)> paint;
  InputT tap = {};
  GUI::CtrlC* ctrl = nullptr;  // of lines, lists and maps
  bool scrolls = false;
  QString text = {};  // what is written on it, for those who look for a place by its words
};

// The host's screen laid out on a surface: parts in drawing order, of which the last one under a finger is touched.
class LayoutC {
 public:
  LayoutC(QSize size, ViewStateT& state);
  void Paint(QPainter&) const;
  const PartT* Find(QPoint) const;
  const std::vector<PartT>& GetParts() const { return m_parts; }
  QRect GetContent() const { return m_content; }
  GUI::CtrlC* GetFocused() const { return m_focused; }
  InputT GetOpener() const { return m_opener; }  // opens the list of the line that has the focus; may be empty
  InputT GetPager(int pages) const { return m_pager ? m_pager(pages) : InputT(); }  // of the list that has the focus
  void StepMark(int rows) const {  // the mark of that list moves, not the rows beneath it
    if (m_stepper) m_stepper(rows);
  }
  InputT GetCloser() const { return m_closer; }   // closes what lies over the page; may be empty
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
bool IsShown(const GUI::CtrlC*);
}

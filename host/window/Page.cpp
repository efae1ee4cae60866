// The controls of a page.
#include "Documents.h"
#include "Layout.h"
#include "MapPainter.h"
#include "Pictures.h"
#include "Text.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Declarative.h"
#include "gui/Inputs.h"
#include "gui/Layout.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedDialog.h"
#include "map/MapCtrl.h"
#include "screens/Sketch.h"

namespace WND {
namespace {
using namespace Style;
using InfoT = GUI::CtrlInfoT;
using ActT = GUI::ActionT;
constexpr int HEAD_HEIGHT = 30, VIEW_KEY = 31, PAD_ROW = 40, LEAST_GROW = 110;

GUI::EditCtrlC* GetEdit(GUI::CtrlC* ctrl) {
  auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(ctrl);
  return dynamic_cast<GUI::EditCtrlC*>(line ? line->GetInputCtrl() : ctrl);
}

bool Grows(const InfoT& info) {
  return info.kind == InfoT::List || info.kind == InfoT::Map || info.kind == InfoT::Image ||
         (info.kind == InfoT::Declarative && DocumentsC::GetOwnHeight(info.text) == 0);
}

bool Contains(const GUI::WidgetC& around, const GUI::CtrlC* wanted) {
  for (const GUI::WidgetC* w = around.GetFirstChild(); w; w = w->GetNextSibling()) {
    if (w == wanted || Contains(*w, wanted)) return true;
  }
  return false;
}

void DrawChevron(QPainter& p, QPoint centre, int up) {
  p.setRenderHint(QPainter::Antialiasing);
  p.setPen(QPen(Accent, 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  p.drawPolyline(QPolygon({centre + QPoint(-8, 4 * up), centre + QPoint(0, -4 * up), centre + QPoint(8, 4 * up)}));
}

void DrawTick(QPainter& p, const QRect& box, bool ticked, bool usable) {
  p.setRenderHint(QPainter::Antialiasing);
  p.setPen(QPen(usable ? Ink : Grey, 2));
  p.drawRoundedRect(box, 3, 3);
  if (!ticked) return;
  p.setPen(QPen(usable ? Accent : Grey, 4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  p.drawPolyline(QPolygon({box.center() + QPoint(-7, 0), box.center() + QPoint(-2, 6), box.center() + QPoint(8, -6)}));
}

struct ButtonT {
  char16_t sign;
  double factor;  // 0: all of it
};
}

bool IsShown(const GUI::CtrlC* ctrl) {
  GUI::BaseDialogC* dialog = GUI::Screen().dialog;
  auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(dialog);
  if (tabs && tabs->IsMapShown()) return tabs->GetMapCtrl() == ctrl;
  if (tabs) dialog = tabs->GetShownPage();
  return dialog && Contains(*dialog, ctrl);
}

InputT Act(GUI::CtrlC* ctrl, ActT action) {
  return [ctrl, action] { return IsShown(ctrl) && ctrl->Perform(action); };
}

InputT Type(GUI::CtrlC* line, int key) {
  return [line, key] {
    const GUI::EditCtrlC* edit = key >= '0' && key <= '9' && IsShown(line) ? GetEdit(line) : nullptr;
    if (edit && !edit->IsEditing())
      return Act(line, {ActT::BeginEdit})() && Act(line, {ActT::SetEditText, StringC(std::wstring(1, wchar_t(key)))})();
    return GUI::InputC::KeyPress(key) && (GUI::InputC::KeyRelease(key), true);
  };
}

// ---- where everything stands

int LayoutC::GetHeight(const InfoT& info, int width) const {
  if (Grows(info)) return m_growHeight;
  if (info.kind == InfoT::Declarative) return DocumentsC::GetOwnHeight(info.text);
  if (info.kind == InfoT::Text) {
    const bool heading = info.inputKind == 1;
    return info.text.IsEmpty() ? 0 : GetTextHeight(ToQt(info.text), width - 8, heading ? 18 : 17, heading) + 12;
  }
  return info.reachable ? std::max(m_lineHeight, LeastLineHeight) : m_lineHeight;  // fingers need more than eyes
}

LayoutC::FlowT LayoutC::Flow(const GUI::WidgetC& parent, int x, int y, int width) {
  FlowT flow;
  std::vector<GUI::WidgetC*> shown;
  for (GUI::WidgetC* w = parent.GetFirstChild(); w; w = w->GetNextSibling()) {
    if (!w->IsHidden() && !dynamic_cast<GUI::BaseDialogC*>(w)) shown.push_back(w);
  }
  const auto* layout = dynamic_cast<const GUI::LayoutC*>(&parent);
  const bool beside = (layout && layout->GetKind() == 1) || dynamic_cast<const GUI::ComboLineFlexCtrlC*>(&parent);
  const int part = beside && !shown.empty() ? width / int(shown.size()) : width;
  int group = 0;
  std::vector<size_t> row;
  for (GUI::WidgetC* w : shown) {
    FlowT own;
    auto* ctrl = dynamic_cast<GUI::CtrlC*>(w);
    const int top = y + (beside ? 0 : flow.height);
    if (!ctrl || dynamic_cast<GUI::ComboLineFlexCtrlC*>(w)) {
      own = Flow(*w, x, top, part);
    } else {
      InfoT info;
      ctrl->Describe(info);
      if (info.hidden) continue;
      const int space = std::exchange(group, info.group) != info.group && flow.height > 0 && !beside ? 6 : 0;
      const int height = GetHeight(info, part - Gap);
      if (beside && !Grows(info)) row.push_back(m_blocks.size());
      m_blocks.push_back({ctrl, info, QRect(x, top + space, part - (beside ? Gap : 0), height)});
      own = {height + space, Grows(info)};
    }
    flow.height = beside ? std::max(flow.height, own.height) : flow.height + own.height;
    flow.growing = beside ? std::max(flow.growing, own.growing) : flow.growing + own.growing;
    if (beside) x += part;
  }
  for (const size_t i : row) m_blocks[i].rect.setHeight(flow.height);  // what stands side by side stands level
  return flow;
}

void LayoutC::AddPage(GUI::BaseDialogC& page) {
  const int x = 12, width = m_content.width() - 24;
  const auto flow = [&](int lineHeight, int growHeight) {
    m_lineHeight = lineHeight;
    m_growHeight = growHeight;
    m_blocks.clear();
    return Flow(page, x, 0, width);
  };
  FlowT all = flow(LineHeight, 0);
  for (const BlockT& block : m_blocks) {
    if (!block.info.focused) continue;
    m_focused = block.ctrl;
    m_focusedInfo = block.info;
  }
  if (m_state.keypad && m_focused && m_focusedInfo.editable && GetEdit(m_focused)) AddKeypad();
  const int space = m_content.height() - 2 * 6;
  int lineHeight = LineHeight;
  while (all.growing == 0 && all.height > space && lineHeight > LeastValueHeight) all = flow(--lineHeight, 0);
  if (all.height > space) all = flow(lineHeight = LineHeight, 0);  // it scrolls anyway
  if (all.growing > 0) all = flow(lineHeight, std::max(LEAST_GROW, (space - all.height) / all.growing));

  if (m_state.focused != m_focused) {
    m_state.focused = m_focused;
    for (const BlockT& block : m_blocks) {
      if (block.ctrl == m_focused && block.rect.height() < space)
        m_state.scroll = std::clamp(m_state.scroll, block.rect.bottom() + 12 - space, block.rect.top());
    }
  }
  m_state.scroll = std::clamp(m_state.scroll, 0, std::max(0, all.height - space));
  for (BlockT& block : m_blocks) block.rect.translate(0, m_content.top() + 6 - m_state.scroll);
  for (size_t i = 0; i < m_blocks.size();) {  // a frame around neighbours of a group
    QRect frame = m_blocks[i].rect;
    const int group = m_blocks[i].info.group;
    for (; i < m_blocks.size() && m_blocks[i].info.group == group; ++i) frame |= m_blocks[i].rect;
    if (group > 0) {
      Add(frame, [frame](QPainter& p) {
        p.setRenderHint(QPainter::Antialiasing);
        p.setPen(QPen(Edge, 1));
        p.drawRoundedRect(QRectF(frame).adjusted(-5.5, 0.5, 5.5, -0.5), 4, 4);
      });
    }
  }
  for (const BlockT& block : m_blocks) Place(block);
  AddScrollBar(all.height + 2 * 6);
}

std::vector<GUI::CtrlC*> LayoutC::GetReachable() const {
  std::vector<GUI::CtrlC*> reachable;
  const auto isChosen = [](const BlockT& b) { return b.info.kind == InfoT::Radio && b.info.checked; };
  const bool hasChoice = std::any_of(m_blocks.begin(), m_blocks.end(), isChosen);
  for (const BlockT& block : m_blocks) {
    const bool isOther =
        hasChoice && block.info.kind == InfoT::Radio && !block.info.checked;  // F1 takes what is marked
    if (block.info.reachable && !isOther) reachable.push_back(block.ctrl);
  }
  return reachable;
}

void LayoutC::Place(const BlockT& block) {
  const QRect& rect = block.rect;
  switch (block.info.kind) {
    case InfoT::Line:
      return block.info.inputKind == GUI::ComboLineCtrlC::IC_Slider ? PlaceSlider(block) : PlaceLine(block);
    case InfoT::Check:
    case InfoT::Radio:
      return PlaceSwitch(block);
    case InfoT::List:
      return PlaceList(block);
    case InfoT::Map:
      return PlaceMap(block);
    case InfoT::Text: {
      const bool heading = block.info.inputKind == 1;
      Add(rect, [=, text = ToQt(block.info.text)](QPainter& p) {
        Write(p, rect.adjusted(4, 0, -4, 0), text, heading ? 18 : 17, heading ? Accent : Ink, Qt::AlignVCenter,
              heading);
      });
      return;
    }
    case InfoT::Image:
      Add(rect, [=, url = block.info.text](QPainter& p) {
        const double scale = p.device()->devicePixelRatioF() * p.transform().m11();
        const QPixmap picture = LoadPicture(url, rect.size() - QSize(8, 8), scale);
        p.drawPixmap(QRectF(rect).center() - QRectF(QPointF(), picture.deviceIndependentSize()).center(), picture);
      });
      return;
    case InfoT::Declarative:
      m_documents.push_back({dynamic_cast<GUI::DeclarativeCtrlC*>(block.ctrl), rect});
      Add(rect, [](QPainter&) {}).ctrl = block.ctrl;
      return;
    case InfoT::Command:
      return PlaceCommand(block);
    case InfoT::Row:
      return;
  }
}

// ---- lines

namespace {
bool Opens(const InfoT& line) { return line.hasList && line.editable; }

void PaintLine(QPainter& p, const InfoT& info, const QRect& label, const QRect& field, bool editing) {
  p.setRenderHint(QPainter::Antialiasing);
  if (info.editable || info.focused) {
    p.setPen(QPen(info.focused ? Accent : Edge, info.focused ? 3 : 1.5));
    p.setBrush(info.focused && !editing ? AccentPale : Paper);
    p.drawRoundedRect(QRectF(field).adjusted(1.5, 1.5, -1.5, -1.5), 4, 4);
  }
  const QColor ink = info.enabled ? Ink : Grey;
  Write(p, label, ToQt(info.label), 17, ink, Qt::AlignVCenter);
  QString text = ToQt(info.text);
  if (editing) text += u'\u2502';
  const QString unit = info.text.IsEmpty() && !info.editable ? QString() : ToQt(info.unit);
  const int unitWidth = unit.isEmpty() ? 0 : GetTextWidth(unit, 17) + 8;
  const QRect inner = field.adjusted(12, 0, Opens(info) ? -46 : -10, 0);
  Write(p, inner.adjusted(0, 0, -unitWidth, 0), text, 19, ink, Qt::AlignVCenter, !info.editable);
  const int textWidth = std::min(GetTextWidth(text, 19, true) + 7, inner.width() - unitWidth);
  const int side = info.editable ? Qt::AlignRight : Qt::AlignLeft;  // of a field at its end, where nothing is typed
  Write(p, inner.adjusted(info.editable ? 0 : textWidth, 0, 0, 0), unit, 17, ink, Qt::AlignVCenter | side);
  if (Opens(info)) DrawChevron(p, {field.right() - 24, field.center().y()}, -1);
}
}

void LayoutC::PlaceLine(const BlockT& block) {
  const InfoT& info = block.info;
  const QRect rect = block.rect;
  const int labelWidth = info.label.IsEmpty() ? 0 : rect.width() * 45 / 100;
  const QRect label(rect.left() + 4, rect.top(), labelWidth - 10, rect.height());
  const QRect field = rect.adjusted(labelWidth, 2, 0, -2);
  const GUI::EditCtrlC* edit = GetEdit(block.ctrl);
  const bool editing = edit && edit->IsEditing(), opens = Opens(info);
  m_isTyping = m_isTyping || editing;
  Add(rect, [=](QPainter& p) { PaintLine(p, info, label, field, editing); });
  if (!info.reachable) return;
  PartT& whole = m_parts.back();
  whole.ctrl = block.ctrl;
  whole.text = ToQt(info.label);
  const auto open = [ctrl = block.ctrl, &state = m_state, fixed = !info.choices.empty(), current = info.current] {
    if (!Act(ctrl, {ActT::OpenList})()) return false;
    if (fixed && IsShown(ctrl)) state.openList = ctrl, state.choiceBefore = current;  // else a handler opened a page
    return true;
  };
  if (opens && info.focused) m_opener = open;
  if (opens && !edit) {
    whole.tap = open;
    return;
  }
  // A second touch goes on with a text; a number is typed anew.
  const bool isText = info.inputKind == GUI::ComboLineCtrlC::IC_String || info.inputKind == 0;
  const bool again = info.focused && m_state.keypad && m_state.touched == block.ctrl && edit && isText;
  whole.tap = [ctrl = block.ctrl, &state = m_state, again, ends = editing && !isText] {
    if (ends && !Act(ctrl, {ActT::EndEdit})()) return false;
    const bool done = Act(ctrl, {again ? ActT::BeginEdit : ActT::Focus})();
    if (done) state.keypad = true, state.focused = nullptr, state.touched = ctrl;
    return done;
  };
  if (opens)
    Add(
        QRect(field.right() - 46, rect.top(), 47, rect.height()), [](QPainter&) {}, open);
}

void LayoutC::PlaceSlider(const BlockT& block) {
  const QRect rect = block.rect;
  PlaceLine({block.ctrl, block.info, rect.adjusted(0, 0, -2 * 56, 0)});
  for (const int step : {-1, 1}) {
    const QRect button(rect.right() - (step < 0 ? 2 : 1) * 54, rect.top() + 2, 52, rect.height() - 4);
    Add(
        button,
        [=](QPainter& p) {
          p.fillRect(button, AccentPale);
          Write(p, button, step < 0 ? QString(QChar(u'\u2212')) : QString("+"), 26, Accent, Qt::AlignCenter, true);
        },
        Act(block.ctrl, {.kind = ActT::Step, .number = step}))
        .isQuick = true;
  }
}

void LayoutC::PlaceSwitch(const BlockT& block) {
  const InfoT& info = block.info;
  const QRect rect = block.rect, box(rect.left() + 10, rect.center().y() - 13, 26, 26);
  Add(
      rect,
      [=](QPainter& p) {
        p.setRenderHint(QPainter::Antialiasing);
        if (info.focused) {
          p.setPen(QPen(Accent, 3));
          p.setBrush(AccentPale);
          p.drawRoundedRect(QRectF(rect).adjusted(1.5, 2, -1.5, -2), 4, 4);
          p.setBrush(Qt::NoBrush);
        }
        if (info.kind == InfoT::Check) {
          DrawTick(p, box, info.checked, info.editable);
        } else {
          p.setPen(QPen(info.editable ? Ink : Grey, 2));
          p.drawEllipse(box);
          p.setBrush(info.editable ? Accent : Grey);
          if (info.checked) p.drawEllipse(box.adjusted(6, 6, -6, -6));
        }
        Write(p, rect.adjusted(50, 0, -6, 0), ToQt(info.label), 18, info.editable ? Ink : Grey, Qt::AlignVCenter);
      },
      info.editable ? Act(block.ctrl, {ActT::Toggle}) : InputT())
      .text = ToQt(info.label);
}

void LayoutC::PlaceCommand(const BlockT& block) {
  const InfoT& info = block.info;
  const QRect rect = block.rect;
  const QString text = ToQt(info.label);
  const QRect key(rect.left(), rect.top() + 2, std::min(rect.width(), GetTextWidth(text, 18, true) + 48),
                  rect.height() - 4);
  Add(
      key,
      [=](QPainter& p) {
        p.setRenderHint(QPainter::Antialiasing);
        p.setPen(QPen(info.editable ? Accent : Edge, info.focused ? 3 : 1.5));
        p.setBrush(info.editable ? AccentPale : Pale);
        p.drawRoundedRect(QRectF(key).adjusted(1.5, 1.5, -1.5, -1.5), 5, 5);
        Write(p, key.adjusted(12, 0, -12, 0), text, 18, info.editable ? Accent : Grey, Qt::AlignCenter, true);
      },
      info.editable ? Act(block.ctrl, {ActT::OpenList}) : InputT())
      .text = text;
}

// The choices of a line, over the page.
void LayoutC::AddChoices() {
  if (!IsShown(m_state.openList)) {
    m_state.openList = nullptr;
    return;
  }
  InfoT info;
  m_state.openList->Describe(info);
  std::vector<ChoiceT> choices;
  for (const StringC& text : info.choices) {
    const int index = int(choices.size());
    choices.push_back({ToQt(text), index == info.current, [&state = m_state, ctrl = m_state.openList, index] {
                         state.openList = nullptr;
                         return Act(ctrl, {.kind = ActT::Choose, .number = index})();
                       }});
  }
  AddOverlay(choices, [&state = m_state, marked = info.current] {  // a touch beside the list
    GUI::CtrlC* list = std::exchange(state.openList, nullptr);
    return !list || marked == state.choiceBefore || Act(list, {.kind = ActT::Choose, .number = marked})();
  });
}

// What a long press on a map has opened. Entries of a submenu stand below its name.
void LayoutC::AddMapMenu(GSV::GeospatialViewCtrlC& map) {
  std::vector<ChoiceT> choices;
  int index = -1;
  for (const auto& entry : map.GetOpenMenu()) {
    ++index;
    const bool opens = std::any_of(map.GetOpenMenu().begin(), map.GetOpenMenu().end(),
                                   [&](const auto& other) { return other.parent == index; });
    if (entry.separator) continue;
    const QString indent(entry.parent < 0 ? 0 : 4, u' ');
    choices.push_back(
        {indent + ToQt(entry.text), false, opens ? InputT() : Act(&map, {.kind = ActT::Choose, .number = index})});
  }
  AddOverlay(choices, [&map] {
    if (IsShown(&map)) BSS::EventQueueC::Ui().RunNow([&map] { map.CloseMenu(); });
    return true;
  });
}

void LayoutC::AddOverlay(const std::vector<ChoiceT>& choices, InputT close) {
  constexpr int height = 44, mostColumns = 3;
  const int count = int(choices.size()), most = (m_size.height() - 20) / height;
  const int columns = std::clamp((count + most - 1) / most, 1, mostColumns), rows = (count + columns - 1) / columns;
  const int width = std::min(m_size.width() - 40, std::max(400, columns * 250)), shown = std::min(rows, most);
  const QRect box((m_size.width() - width) / 2, (m_size.height() - shown * height) / 2 - 4, width, shown * height + 8);
  const auto row = [=](int i) { return rows > most ? i / columns : i % rows; };  // what scrolls is read line by line
  const auto column = [=](int i) { return rows > most ? i % columns : i / rows; };

  const auto marked = std::find_if(choices.begin(), choices.end(), [](const ChoiceT& c) { return c.current; });
  const int current = marked == choices.end() ? 0 : int(marked - choices.begin());
  if (!m_state.overlay) m_state.overlay = decltype(m_state.overlay)::value_type{};
  int& scroll = m_state.overlay->scroll;
  if (std::exchange(m_state.overlay->current, current) != current)
    scroll = std::clamp(scroll, (row(current) - shown + 1) * height, row(current) * height);
  scroll = std::clamp(scroll, 0, (rows - shown) * height);
  const int first = (scroll + height / 2) / height;
  m_closer = close;
  m_covered += QRect(QPoint(), m_size);
  Add(
      QRect(QPoint(), m_size),
      [=, whole = QRect(QPoint(), m_size)](QPainter& p) {
        p.fillRect(whole, QColor(0, 0, 0, 110));
        p.fillRect(box, Paper);
      },
      std::move(close));
  for (int i = 0; i < count; ++i) {
    if (row(i) < first || row(i) >= first + shown) continue;
    const auto& [text, isCurrent, take] = choices[size_t(i)];
    const QRect place(box.left() + column(i) * width / columns, box.top() + 4 + (row(i) - first) * height,
                      width / columns, height);
    const QColor ink = isCurrent ? Paper : take ? Ink : Accent;
    Add(
        place,
        [=, text = text, isCurrent = isCurrent](QPainter& p) {
          if (isCurrent) p.fillRect(place, Accent);
          Write(p, place.adjusted(18, 0, -10, 0), text, 19, ink, Qt::AlignVCenter, isCurrent);
        },
        take ? take : [] { return false; })
        .text = text;
  }
  if (shown == rows) return;
  const QRect bar(box.right() - 5, box.top() + first * box.height() / rows, 5, shown * box.height() / rows);
  Add(bar, [=](QPainter& p) { p.fillRect(bar, Edge); });
}

// ---- keys for a finger

void LayoutC::AddKeypad() {
  m_hasKeypad = true;
  using LineT = GUI::ComboLineCtrlC;
  const int kind = m_focusedInfo.inputKind;
  const GUI::ConfigC& units = *GUI::ConfigC::Instance();
  const bool isBearing = (kind == LineT::IC_Azimuth || kind == LineT::IC_AngleHz) && units.GetDirectionFormat() >= 3,
             hasHalves = kind == LineT::IC_Time && units.GetTimeFormat() == 1;
  const bool words = kind == LineT::IC_String || kind == 0 || isBearing || hasHalves;  // SE 26.3354, 2:30 pm
  constexpr char16_t back = 0x232b, enter = 0x23ce, capitals = 0x21e7, down = 0x2304;
  static const std::vector<std::u16string> letters = {u"1234567890", u"qwertyuiop", u"asdfghjkl\u232b",
                                                      u"\u21e7zxcvbnm.-", u"\u2304_:/*?   @+\u23ce"},
                                           digits = {u"789\u232b", u"456-", u"123:", u"\u23040.\u23ce"};
  const auto& rows = words ? letters : digits;
  const int least = std::max(PAD_ROW, m_size.height() / 20);  // an upright window is small for fingers, but has room
  const int height = words ? least - 2 : least + 4;
  const QRect pad(0, m_keysTop - int(rows.size()) * height - 6, m_size.width(), int(rows.size()) * height + 6);
  m_content.setBottom(pad.top() - 1);
  const bool inPage = std::exchange(m_inPage, false);
  Add(
      pad, [pad](QPainter& p) { p.fillRect(pad, Pale); }, [] { return false; });
  int y = pad.top() + 3;
  for (const std::u16string& row : rows) {
    const int width = (pad.width() - 6) / int(row.size());
    for (size_t i = 0; i < row.size();) {
      size_t end = i + 1;
      while (row[i] == u' ' && row[end] == u' ') ++end;  // one long key
      const char16_t sign = row[i];
      const QRect key(3 + int(i) * width, y, int(end - i) * width, height);
      i = end;
      const bool upper = m_state.capitals && sign >= u'a' && sign <= u'z';
      const int code = sign == back ? 0x01000003 : sign == enter ? 0x01000004 : upper ? sign - u'a' + u'A' : sign;
      InputT press = Type(m_focused, code);
      if (sign == capitals) press = [&state = m_state] { return state.capitals = !state.capitals, true; };
      if (sign == down)
        press = [&state = m_state, end = Act(m_focused, {ActT::EndEdit})] { return state.keypad = false, end(), true; };
      const bool special = sign > 0x2000, lit = sign == capitals && m_state.capitals;
      Add(
          key,
          [=](QPainter& p) {
            p.setRenderHint(QPainter::Antialiasing);
            p.setPen(QPen(Edge, 1));
            p.setBrush(lit ? Accent : special ? AccentPale : Paper);
            p.drawRoundedRect(QRectF(key).adjusted(2, 2, -2, -2), 4, 4);
            if (sign == down)
              DrawChevron(p, key.center(), -1);
            else
              Write(p, key, QString(QChar(upper ? char16_t(code) : sign)), 22, lit ? Paper : Ink, Qt::AlignCenter,
                    true);
          },
          press);
      m_parts.back().text = QChar(sign);
      m_parts.back().isQuick = sign == back || !special;
    }
    y += height;
  }
  m_inPage = inPage;
}

// ---- lists and maps

void LayoutC::PlaceList(const BlockT& block) {
  const InfoT& info = block.info;
  const QRect rect = block.rect;
  const int count = std::max(0, int(info.rows.size()) - 1), cols = info.rows.empty() ? 0 : int(info.rows[0].size());
  const auto isNamed = [](const StringC& caption) { return !caption.IsEmpty(); };
  const bool hasHead = cols > 0 && std::any_of(info.rows[0].begin(), info.rows[0].end(), isNamed);
  const int headHeight = hasHead ? HEAD_HEIGHT : 4, fits = std::max(1, (rect.height() - headHeight) / ListRowHeight);
  const bool more = count > fits;
  int& marked = m_state.rows[block.ctrl];
  const int first = std::clamp(info.current - marked, 0, std::max(0, count - fits));
  marked = std::clamp(info.current - first, 0, fits - 1);
  const int width = rect.width() - (more ? 52 : 0),
            lead = (info.marks.empty() ? 0 : 40) + (info.icons.empty() ? 0 : 36);
  std::vector<int> widths(size_t(cols), 40);
  for (const auto& row : info.rows) {
    for (size_t col = 0; col < row.size() && col < widths.size(); ++col)
      widths[col] = std::max(widths[col], GetTextWidth(ToQt(row[col]), 17) + 24);
  }
  const int viewKey = hasHead && info.hasList ? VIEW_KEY : 0;  // at the end of the head, beside the last caption
  if (viewKey > 0) widths.back() = std::max(widths.back(), GetTextWidth(ToQt(info.rows[0].back()), 17) + 24 + viewKey);
  const int whole = std::max(1, std::accumulate(widths.begin(), widths.end(), 0));
  for (int& w : widths) w = w * (width - lead) / whole;

  const auto write = [=](QPainter& p, const QRect& line, const std::vector<StringC>& cells, int size, const QColor& ink,
                         bool bold) {
    int x = line.left() + lead;
    for (size_t col = 0; col < cells.size() && col < widths.size(); x += widths[col++])
      Write(p, QRect(x + 8, line.top(), std::min(widths[col], line.right() - x) - 12, line.height()), ToQt(cells[col]),
            size, ink, Qt::AlignVCenter, bold);
  };
  Add(rect, [=](QPainter& p) {
    const QRect head(rect.left(), rect.top(), width, headHeight);
    if (hasHead) p.fillRect(head, Pale), write(p, head.adjusted(0, 0, -viewKey, 0), info.rows[0], 15, Ink, true);
    p.setPen(QPen(info.focused ? Accent : Edge, info.focused ? 3 : 1));
    p.drawRect(rect.adjusted(1, 1, -1, -1));
  });
  m_parts.back().ctrl = block.ctrl;
  if (viewKey > 0) {
    const QRect head(rect.left(), rect.top(), width, headHeight), end(head.right() - viewKey, head.top() + 3, 28, 25);
    const QString sign = QChar(u'\u203a');
    Add(
        head,
        [=](QPainter& p) {
          p.fillRect(end, Pale);
          Write(p, end, sign, 26, Accent, Qt::AlignCenter, true);
        },
        Act(block.ctrl, {.kind = ActT::NextView, .number = 1}));
    m_parts.back().ctrl = block.ctrl;
    m_parts.back().text = sign;
  }
  if (info.focused) {
    m_pager = [ctrl = block.ctrl, fits](int pages) { return Act(ctrl, {.kind = ActT::Step, .number = pages * fits}); };
    m_stepper = [&marked, fits](int rows) { marked = std::clamp(marked + rows, 0, fits - 1); };
  }
  for (int i = first; i < std::min(first + fits, count); ++i) {
    const QRect line(rect.left() + 2, rect.top() + headHeight + (i - first) * ListRowHeight, width - 4, ListRowHeight);
    const bool current = i == info.current;
    const auto touch = [&](auto kind) -> InputT {
      return
          [&state = m_state, ctrl = block.ctrl, row = i - first, act = Act(block.ctrl, {.kind = kind, .number = i})] {
            state.rows[ctrl] = row;  // it stays beneath the finger
            return act();
          };
    };
    Add(
        line,
        [=](QPainter& p) {
          if (current) p.fillRect(line, Accent);
          const QColor ink = current ? Paper : Ink;
          if (size_t(i) < info.marks.size()) {
            p.fillRect(QRect(line.left() + 8, line.center().y() - 12, 25, 25), Paper);
            DrawTick(p, QRect(line.left() + 8, line.center().y() - 12, 24, 24), info.marks[size_t(i)], true);
          }
          if (size_t(i) < info.icons.size()) {
            const double scale = p.device()->devicePixelRatioF() * p.transform().m11();
            p.drawPixmap(line.left() + lead - 32, line.center().y() - 14,
                         LoadPicture(info.icons[size_t(i)], {28, 28}, scale));
          }
          write(p, line, info.rows[size_t(i) + 1], 17, ink, false);
          p.setPen(Pale);
          p.drawLine(line.bottomLeft(), line.bottomRight());
        },
        touch(current ? ActT::Confirm : ActT::MoveTo));
    m_parts.back().ctrl = block.ctrl;
    m_parts.back().isQuick = true;
    if (!info.marks.empty())
      Add(
          QRect(line.left(), line.top(), 40, line.height()), [](QPainter&) {}, touch(ActT::CheckRow))
          .ctrl = block.ctrl;
  }
  for (const int step : {-1, 1}) {
    const int half = rect.height() / 2;
    const QRect button(rect.right() - 50, step < 0 ? rect.top() : rect.bottom() - half + 1, 50, half);
    if (!more) break;
    Add(
        button,
        [=](QPainter& p) {
          p.fillRect(button.adjusted(2, 2, -2, -2), AccentPale);
          DrawChevron(p, button.center(), -step);
        },
        Act(block.ctrl, {.kind = ActT::Step, .number = step * fits}))
        .isQuick = true;
  }
}

// Pixel for pixel, so that ink appears where the pen is.
void LayoutC::PlaceSheet(const BlockT& block, const ABL::SketchCtrlC& sheet) {
  QRect rect(block.rect.topLeft(), QSize(ABL::SketchCtrlC::WIDTH, ABL::SketchCtrlC::HEIGHT));
  rect.moveLeft(block.rect.left() + std::max(0, block.rect.width() - rect.width()) / 2);
  rect &= block.rect;
  Add(rect, [rect, &sheet](QPainter& p) {
    const QImage picture(reinterpret_cast<const uchar*>(sheet.GetPixels().data()), ABL::SketchCtrlC::WIDTH,
                         ABL::SketchCtrlC::HEIGHT, QImage::Format_RGB32);
    p.drawImage(rect.topLeft(), picture, QRect(QPoint(), rect.size()));
    p.setPen(Edge);
    p.drawRect(rect.adjusted(0, 0, -1, -1));
  });
  m_parts.back().ctrl = block.ctrl;
  m_parts.back().isQuick = true;
}

void LayoutC::PlaceMap(const BlockT& block) {
  if (const auto* sheet = dynamic_cast<const ABL::SketchCtrlC*>(block.ctrl)) return PlaceSheet(block, *sheet);
  const QRect rect = block.rect;
  auto* map = dynamic_cast<GSV::GeospatialViewCtrlC*>(block.ctrl);
  if (!map) return;
  m_map = map;
  Add(rect, [=](QPainter& p) {
    p.setClipRect(rect, Qt::IntersectClip);
    p.setRenderHint(QPainter::Antialiasing);
    p.translate(rect.topLeft());
    MapPainterC painter(p);
    GSV::Paint(*map, painter, rect.width(), rect.height());
  });
  m_parts.back().ctrl = block.ctrl;
  int y = rect.bottom() - 3 * 54 - 2;  // the north arrow stands above
  for (const auto& [sign, factor] : {ButtonT{u'+', 1.5}, ButtonT{u'\u2212', 1 / 1.5}, ButtonT{u'\u25a1', 0}}) {
    const QRect button(rect.right() - 56, y, 48, 48);
    y += 54;
    InputT tap = [ctrl = block.ctrl, map] {
      if (!IsShown(ctrl)) return false;
      BSS::EventQueueC::Ui().RunNow([map] { map->ZoomAll(); });
      return true;
    };
    if (factor > 0)
      tap = Act(block.ctrl, {.kind = ActT::Zoom, .x = rect.width() / 2, .y = rect.height() / 2, .factor = factor});
    Add(
        button,
        [=, text = QString(QChar(sign))](QPainter& p) {
          p.setRenderHint(QPainter::Antialiasing);
          p.setPen(QPen(Edge, 1.5));
          p.setBrush(Paper);
          p.drawRoundedRect(QRectF(button).adjusted(1, 1, -1, -1), 5, 5);
          Write(p, button, text, 26, Accent, Qt::AlignCenter, true);
        },
        std::move(tap));
    m_parts.back().text = QChar(sign);
    m_parts.back().isQuick = true;
  }
}
}

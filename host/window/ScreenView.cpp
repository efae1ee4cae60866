#include "ScreenView.h"

#include <QKeyEvent>

#include "Documents.h"
#include "Style.h"
#include "app/Registry.h"
#include "design/Drawing.h"
#include "design/JobFiles.h"
#include "gui/Declarative.h"
#include "gui/ListCtrls.h"
#include "gui/Menu.h"
#include "gui/TabbedDialog.h"
#include "screens/Sketch.h"

namespace WND {
namespace {
using ActT = GUI::ActionT;
constexpr int DRAG_START = 12, DOUBLE_TAP_MS = 180, LONG_PRESS_MS = 600, WHEEL_STEP = 120;

bool PressKey(int key) { return GUI::InputC::KeyPress(key) && (GUI::InputC::KeyRelease(key), true); }

InputT Times(int count, int key) {
  return [=] {
    bool done = false;
    for (int i = 0; i < count; ++i) done = PressKey(key) || done;
    return done;
  };
}

// At a place on the screen.
InputT ActAt(GUI::CtrlC* ctrl, const QRect& rect, QPoint at, ActT action) {
  action.x = at.x() - rect.left();
  action.y = at.y() - rect.top();
  return Act(ctrl, action);
}

bool IsMap(const PartT* part) { return part && dynamic_cast<GUI::GeospatialViewCtrlC*>(part->ctrl); }

// The next page that is offered, round and round; the map is the last one.
bool StepTab(int step) {
  auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(GUI::Screen().dialog);
  if (!tabs) return false;
  const int count = tabs->GetPageCount() + (tabs->GetMapCtrl() ? 1 : 0);
  int index = tabs->IsMapShown() ? tabs->GetPageCount() : tabs->GetActivePage();
  for (int i = 0; i < count; ++i) {
    index = (index + step + count) % count;
    if (index == tabs->GetPageCount() || !tabs->IsTabInvisible(index)) return GUI::InputC::SelectTab(index);
  }
  return false;
}
}

ScreenViewC::ScreenViewC(QWidget* parent) : QWidget(parent), m_documents(std::make_unique<DocumentsC>(*this)) {
  setMinimumSize(Style::Width / 2, Style::Height / 2);
  setFocusPolicy(Qt::StrongFocus);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setAttribute(Qt::WA_AcceptTouchEvents);
  resize(Style::Width, Style::Height);
}

ScreenViewC::~ScreenViewC() = default;

double ScreenViewC::GetScale() const {
  return std::max(0.1, std::min(double(width()) / Style::Width, double(height()) / Style::Height));
}
QSize ScreenViewC::GetLogicalSize() const {
  return {int(std::lround(width() / GetScale())), int(std::lround(height() / GetScale()))};
}
QPoint ScreenViewC::ToScreen(QPointF at) const { return (at / GetScale()).toPoint(); }

const LayoutC& ScreenViewC::GetLayout() {
  if (!m_layout) m_layout = std::make_unique<LayoutC>(GetLogicalSize(), m_state);
  return *m_layout;
}

void ScreenViewC::ShowDocuments() {
  m_documents->Show(GetLayout().GetDocuments(), GetLayout().GetContent(), GetLayout().GetCovered(), GetScale());
}

void ScreenViewC::Refresh() {
  m_layout.reset();
  update();
  QMetaObject::invokeMethod(this, &ScreenViewC::ShowDocuments,
                            Qt::QueuedConnection);  // no widgets while one is painted
}

void ScreenViewC::resizeEvent(QResizeEvent*) { Refresh(); }

void ScreenViewC::paintEvent(QPaintEvent*) {
  const RCL::PaintingC painting;
  QPainter painter(this);
  painter.scale(GetScale(), GetScale());
  GetLayout().Paint(painter);
}

QImage ScreenViewC::GetPicture(double scale) {
  RCL::DrawingC::GetAll(), ABL::InterfaceAccessorC::GetIfcEngine();  // a picture is painted once: they must be there
  const QSize before = size();
  resize(QSize(Style::Width, Style::Height) * scale);
  Refresh();
  ShowDocuments();
  QImage picture = grab().toImage();
  QPainter painter(&picture);
  m_documents->Paint(painter);
  painter.end();
  resize(before);
  return picture;
}

QPoint ScreenViewC::GetPlaceOf(const QString& text) {
  for (const PartT& part : GetLayout().GetParts()) {
    const QRect shown = part.scrolls ? part.rect & GetLayout().GetContent() : part.rect;
    if (part.text == text && part.tap && GetLayout().Find(shown.center()) == &part)
      return (QPointF(shown.center()) * GetScale()).toPoint();
  }
  return {};
}

// ---- what waits for the host

void ScreenViewC::AddInput(InputT input) {
  if (!input) return;
  m_inputs.push_back(std::move(input));
  if (onInput) onInput();
}

std::optional<InputT> ScreenViewC::TakeInput() {
  if (m_inputs.empty()) return {};
  InputT input = std::move(m_inputs.front());
  m_inputs.pop_front();
  return [this, input = std::move(input)] {
    const bool done = input();
    Refresh();  // also what the window alone knows may have changed
    return done;
  };
}

bool ScreenViewC::TakeCancel() {
  m_inputs.clear();
  return std::exchange(m_cancel, false);
}

// ---- fingers, pen and mouse

void ScreenViewC::mousePressEvent(QMouseEvent* event) { Press(ToScreen(event->position()), event->timestamp()); }
void ScreenViewC::mouseMoveEvent(QMouseEvent* event) { Move(ToScreen(event->position())); }
void ScreenViewC::mouseReleaseEvent(QMouseEvent* event) { Release(ToScreen(event->position())); }

// A glove touches twice where once was meant, quicker than anybody presses a key again. Only to type and in lists do
// people touch as quickly.
void ScreenViewC::Press(QPoint at, quint64 time) {
  const PartT* part = GetLayout().Find(at);
  const bool isSecond = !m_press.moved && time > m_press.time && time - m_press.time < DOUBLE_TAP_MS &&
                        (at - m_press.at).manhattanLength() < 2 * DRAG_START;
  const bool isQuick = part && part->isQuick;
  if (isSecond && !(isQuick && m_press.isQuick && m_press.page == m_state.page)) return;
  GUI::CtrlC* ctrl = part ? part->ctrl : nullptr;
  m_press = {.at = at,
             .last = at,
             .ctrl = ctrl,
             .rect = part ? part->rect : QRect(),
             .isMap = IsMap(part),
             .isList = dynamic_cast<GUI::ListCtrlBaseC*>(ctrl) != nullptr,
             .isDown = true,
             .time = time,
             .page = m_state.page,
             .isQuick = isQuick};
  if (m_longPress) killTimer(std::exchange(m_longPress, 0));
  if (dynamic_cast<ABL::SketchCtrlC*>(ctrl)) {  // the pen goes down where the stroke begins
    AddInput(ActAt(ctrl, part->rect, at, {ActT::Tap}));
    m_press.moved = true;  // a short stroke is one, too
  } else {
    m_longPress = startTimer(LONG_PRESS_MS);
  }
}

void ScreenViewC::Move(QPoint at) {
  if (!m_press.isDown || (!m_press.moved && (at - m_press.at).manhattanLength() < DRAG_START)) return;
  m_press.moved = true;
  Drag(at);
}

void ScreenViewC::Drag(QPoint to) {
  const QPoint by = to - m_press.last;
  if (m_press.isMap) {
    AddInput(Act(m_press.ctrl, {.kind = ActT::Pan, .x = by.x(), .y = by.y()}));
  } else if (m_press.isList) {
    const int rows = by.y() / Style::ListRowHeight;
    if (rows != 0) AddInput(Act(m_press.ctrl, {.kind = ActT::Step, .number = -rows}));
    m_press.last.ry() += rows * Style::ListRowHeight;  // what is left counts with the next move
    return;
  } else {
    Scroll(-by.y());
  }
  m_press.last = to;
}

// The choices when they are open, else the page.
void ScreenViewC::Scroll(int pixels) {
  (m_state.overlay ? m_state.overlay->scroll : m_state.scroll) += pixels;
  Refresh();
}

void ScreenViewC::Release(QPoint at) {
  if (m_longPress) killTimer(std::exchange(m_longPress, 0));
  if (!std::exchange(m_press.isDown, false) || m_press.moved) return;
  const PartT* part = GetLayout().Find(at);
  if (!part || part != GetLayout().Find(m_press.at) || m_press.page != m_state.page) return;  // another page has come
  if (GUI::Screen().progress) m_cancel = GetLayout().IsCancelKey(at);
  if (IsMap(part) && !part->tap) {
    AddInput(ActAt(part->ctrl, part->rect, at, {ActT::Tap}));
  } else if (auto* document = dynamic_cast<GUI::DeclarativeCtrlC*>(part->ctrl)) {
    AddInput([this, document, place = (QPointF(at) * GetScale()).toPoint()] {
      return IsShown(document) && m_documents->Click(document, place);
    });
  } else {
    AddInput(part->tap);
  }
}

void ScreenViewC::timerEvent(QTimerEvent* event) {
  if (event->timerId() != m_longPress) return;
  killTimer(std::exchange(m_longPress, 0));
  if (!m_press.isDown || m_press.moved || !m_press.isMap) return;
  m_press.isDown = false;
  AddInput(ActAt(m_press.ctrl, m_press.rect, m_press.at, {ActT::LongTap}));
}

void ScreenViewC::wheelEvent(QWheelEvent* event) {
  const QPoint at = ToScreen(event->position());
  const PartT* part = GetLayout().Find(at);
  const double steps = event->angleDelta().y() / double(WHEEL_STEP);
  if (IsMap(part)) {
    AddInput(ActAt(part->ctrl, part->rect, at, {.kind = ActT::Zoom, .factor = std::pow(1.25, steps)}));
  } else if (part && dynamic_cast<GUI::ListCtrlBaseC*>(part->ctrl)) {
    AddInput(Act(part->ctrl, {.kind = ActT::Step, .number = steps > 0 ? -1 : 1}));
  } else {
    Scroll(-int(steps * Style::LineHeight));
  }
}

bool ScreenViewC::event(QEvent* event) {
  if (event->type() != QEvent::TouchBegin && event->type() != QEvent::TouchUpdate && event->type() != QEvent::TouchEnd)
    return QWidget::event(event);
  const auto& touch = *static_cast<const QTouchEvent*>(event);
  if (touch.points().size() < 2 || touch.type() == QEvent::TouchBegin) m_pinch.reset();
  if (touch.points().size() > 1)
    TouchWithSeveral(touch.points(), touch.timestamp());
  else
    TouchWithOne(touch);
  event->accept();
  return true;
}

QPoint ScreenViewC::GetPlace(const QEventPoint& finger) const {
  return ToScreen(mapFromGlobal(finger.globalPosition()));
}

void ScreenViewC::TouchWithOne(const QTouchEvent& touch) {
  const QPoint at = touch.points().isEmpty() ? QPoint() : GetPlace(touch.points()[0]);
  if (touch.type() == QEvent::TouchBegin) {
    m_pen = touch.points()[0].id();
    Press(at, touch.timestamp());
  } else if (touch.type() == QEvent::TouchUpdate) {
    Move(at);
  } else {
    Release(at);
  }
}

// They type, draw, or move and stretch the map beneath them.
void ScreenViewC::TouchWithSeveral(const QList<QEventPoint>& fingers, quint64 time) {
  const auto isOnSheet = [this](const QEventPoint& finger) {
    const PartT* part = GetLayout().Find(GetPlace(finger));
    return part && dynamic_cast<ABL::SketchCtrlC*>(part->ctrl);
  };
  if (GetLayout().HasKeypad()) {  // one thumb comes down before the other has left
    for (const QEventPoint& finger : fingers) {
      if (finger.state() != QEventPoint::Pressed) continue;
      Release(m_press.last);
      Press(GetPlace(finger), time);
      Release(GetPlace(finger));
    }
  } else if (std::ranges::any_of(fingers, isOnSheet)) {
    for (const QEventPoint& finger : fingers) Draw(finger, time);
  } else {
    m_press.isDown = false;  // the first finger was no tap
    const QPointF a = mapFromGlobal(fingers[0].globalPosition()), b = mapFromGlobal(fingers[1].globalPosition());
    Pinch(ToScreen((a + b) / 2), std::hypot(a.x() - b.x(), a.y() - b.y()));
  }
}

// Which one is the pen, and which the hand beside it? The one that moves first draws.
void ScreenViewC::Draw(const QEventPoint& finger, quint64 time) {
  const QPoint at = GetPlace(finger);
  const auto isMoved = [](QPoint from, QPoint to) { return (to - from).manhattanLength() >= DRAG_START; };
  const auto begin = [&](QPoint from) {
    m_pen = finger.id();
    Press(from, time);
  };
  if (finger.state() == QEventPoint::Pressed) {
    m_beside = {finger.id(), at};
    if (!m_press.isDown) begin(at);
  } else if (finger.id() == m_pen) {
    finger.state() == QEventPoint::Released ? Release(at) : Move(at);
  } else if (finger.id() == m_beside.first && isMoved(m_beside.second, at) && !isMoved(m_press.at, m_press.last)) {
    begin(m_beside.second);
    Move(at);
  }
}

void ScreenViewC::Pinch(QPoint middle, double spread) {
  const PartT* part = GetLayout().Find(middle);
  const auto before = std::exchange(m_pinch, PinchT{middle, spread});
  if (!before || !IsMap(part) || !(before->spread > 0 && spread > 0)) return;
  const QPoint by = middle - before->middle;
  AddInput(Act(part->ctrl, {.kind = ActT::Pan, .x = by.x(), .y = by.y()}));
  AddInput(ActAt(part->ctrl, part->rect, middle, {.kind = ActT::Zoom, .factor = spread / before->spread}));
}

// ---- keys

void ScreenViewC::MoveFocus(int step) {
  const std::vector<GUI::CtrlC*> reachable = GetLayout().GetReachable();
  if (reachable.empty()) return;
  const auto at = std::find(reachable.begin(), reachable.end(), GetLayout().GetFocused());
  const int count = int(reachable.size());
  const int from = at == reachable.end() ? (step > 0 ? -1 : count) : int(at - reachable.begin());
  AddInput(Act(reachable[size_t((from + step + count) % count)], {ActT::Focus}));
}

// Entries may stand side by side and in groups: the host knows only the next and the previous one.
bool ScreenViewC::PressInMenu(int key) {
  const auto* menu = dynamic_cast<const GUI::GraphMenuDialogC*>(GUI::Screen().dialog);
  const int right = key == Qt::Key_Right || key == Qt::Key_Tab      ? 1
                    : key == Qt::Key_Left || key == Qt::Key_Backtab ? -1
                                                                    : 0;
  const int down = key == Qt::Key_Down ? 1 : key == Qt::Key_Up ? -1 : 0;
  if (!menu || (right == 0 && down == 0)) return false;
  AddInput([this, right, down] {
    const auto* menu = dynamic_cast<const GUI::GraphMenuDialogC*>(GUI::Screen().dialog);
    if (!menu) return false;
    const auto position = [menu](int id) {
      const auto& items = menu->GetItems();
      return std::find_if(items.begin(), items.end(), [id](const auto& item) { return item.id == id; }) - items.begin();
    };
    const int marked = menu->GetSelection();
    const auto steps = position(GetLayout().GetNeighbour(marked, right, down)) - position(marked);
    return Times(int(std::abs(steps)), steps > 0 ? Qt::Key_Down : Qt::Key_Up)();
  });
  return true;
}

// Up, down and the first letters move the choice that is open; every way out closes the list.
bool ScreenViewC::PressInChoices(int key, const QString& text) {
  const InputT close = GetLayout().GetCloser();
  if (!close) return false;
  const bool isTyped = !text.isEmpty() && text[0].isPrint();
  if (key == Qt::Key_Up || key == Qt::Key_Down || (isTyped && m_state.openList)) {
    const ActT step{.kind = ActT::Step, .number = key == Qt::Key_Up ? -1 : 1};
    if (m_state.openList) AddInput(isTyped ? Times(1, int(text.toUcs4()[0])) : Act(m_state.openList, step));
  } else {
    AddInput([this, taken = key != Qt::Key_Escape] { return EndChoice(taken); });
    AddInput(close);
  }
  return true;
}

// Of the list that is open: taken as a touch takes it, or as it was before.
bool ScreenViewC::EndChoice(bool taken) {
  GUI::CtrlC* list = std::exchange(m_state.openList, nullptr);
  if (!list) return false;
  GUI::CtrlInfoT info;
  list->Describe(info);
  if (taken) return Act(list, {.kind = ActT::Choose, .number = info.current})();
  return m_state.choiceBefore >= 0 && Act(list, {.kind = ActT::Step, .number = m_state.choiceBefore - info.current})();
}

// What means the same on each page. False: this key doesn't.
bool ScreenViewC::PressAnywhere(const QKeyEvent& event) {
  const int key = event.key();
  const bool isForward = key == Qt::Key_Tab || key == Qt::Key_PageDown,
             isBackward = key == Qt::Key_Backtab || key == Qt::Key_PageUp;
  const bool isShifted = event.modifiers() & Qt::ShiftModifier || GUI::Screen().shift;
  if (key == Qt::Key_Shift)
    AddInput([] { return GUI::InputC::SetShift(true), true; });
  else if (key >= Qt::Key_F1 && key <= Qt::Key_F6 && isShifted)
    AddInput([key] { return GUI::InputC::FunctionKey(GUI::SHFK1 + key - Qt::Key_F1); });
  else if ((event.modifiers() & Qt::ControlModifier) && (isForward || isBackward))
    AddInput([isForward] { return StepTab(isForward ? 1 : -1); });
  else
    return false;
  return true;
}

// To another line, to further rows of its list, or into its choices.
bool ScreenViewC::PressToMove(const QKeyEvent& event) {
  const int key = event.key();
  if ((key == Qt::Key_PageDown || key == Qt::Key_PageUp) && GetLayout().GetPager(1))
    AddInput(GetLayout().GetPager(key == Qt::Key_PageDown ? 1 : -1));
  else if (key == Qt::Key_Tab || key == Qt::Key_Backtab)
    MoveFocus(key == Qt::Key_Tab ? 1 : -1);
  else if (key == Qt::Key_Down && event.modifiers() & Qt::AltModifier)
    AddInput(GetLayout().GetOpener());
  else
    return false;
  return true;
}

void ScreenViewC::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  const bool acts = (key >= Qt::Key_F1 && key <= Qt::Key_F12) || key == Qt::Key_Escape || key == Qt::Key_Home ||
                    key == Qt::Key_Return || key == Qt::Key_Enter;
  if (acts && event->isAutoRepeat()) return;  // held down, others move and type on
  const bool hadKeypad = GetLayout().HasKeypad();
  m_state.keypad = false;
  if (hadKeypad) Refresh();
  if (GUI::Screen().progress) {
    m_cancel = m_cancel || key == Qt::Key_F6 || key == Qt::Key_Escape;
    return;
  }
  if (key == Qt::Key_Escape && (hadKeypad || IsMainMenu(GUI::Screen().dialog))) return;
  const bool isCommand = event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
  const QString text = event->text();
  if (PressAnywhere(*event) || PressInChoices(key, isCommand ? QString() : text) || PressInMenu(key) ||
      PressToMove(*event))
    return;
  if (key == Qt::Key_Down || key == Qt::Key_Up) GetLayout().StepMark(key == Qt::Key_Down ? 1 : -1);
  if (isCommand && key < Qt::Key_Escape) return;              // Ctrl+A is no A
  if (key == Qt::Key_Home && GetLayout().IsTyping()) return;  // to the first letter, not out of the app
  const int sign = !text.isEmpty() && text[0].isPrint() ? int(text.toUcs4()[0]) : key;
  AddInput(hadKeypad ? Type(GetLayout().GetFocused(), sign) : Times(1, sign));
}

void ScreenViewC::keyReleaseEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Shift) AddInput([] { return GUI::InputC::SetShift(false), true; });
}
}

// What stands around a page: title, tabs, function keys, and what lies over it.
#include "Groups.h"
#include "Layout.h"
#include "Pictures.h"
#include "Text.h"
#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/TabbedDialog.h"
#include "job/Database.h"
#include "map/MapCtrl.h"
#include "measure/Sensor.h"
#include "screens/MainMenu.h"

namespace WND {
namespace {
using namespace Style;
const QString BETWEEN = QStringLiteral(u"  \u00b7  ");
constexpr int SHIFT_WIDTH = 68, BACK_WIDTH = TitleHeight + 12, TILE_HEIGHT = 62, HEADING_HEIGHT = 28;

void DrawButton(QPainter& painter, const QRect& rect, const QColor& fill, const QColor& edge) {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(edge, 1.5));
  painter.setBrush(fill);
  painter.drawRoundedRect(QRectF(rect).adjusted(2, 2, -2, -2), 5, 5);
  painter.setBrush(Qt::NoBrush);
}

QString GetJobName() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job ? ToQt(job->GetJob()->GetName()) : QString();
}

QString GetSystemName() {
  const auto system = ABL::SystemStateC::Instance()->GetMeasSys();
  if (system == ABL::SystemStateC::MS_None) return {};
  return Words(system == ABL::SystemStateC::MS_Gps ? TXT_Rover : TXT_TotalStation);
}

// Where the instrument stands, by its own knowledge; empty for a rover and without a station.
QString GetStationName() {
  TPI::InstrumentSetupC station;
  if (ABL::SystemStateC::Instance()->GetMeasSys() != ABL::SystemStateC::MS_Tps || !station.Get()) return {};
  return station.GetStationId().IsEmpty() ? QString()
                                          : ToQt(HostText(HOST_Station)) + u' ' + ToQt(station.GetStationId());
}

// Job, measuring system and station, as far as there are any.
QString GetWhereabouts() {
  QStringList parts{GetJobName(), GetSystemName(), GetStationName()};
  parts.removeAll(QString());
  return parts.join(BETWEEN);
}
}

bool IsMainMenu(const GUI::BaseDialogC* dialog) {
  return dialog && dynamic_cast<const ABL::MainMenuC*>(dialog->GetController());
}

LayoutC::LayoutC(QSize size, ViewStateT& state) : m_size(size), m_state(state) {
  const GUI::ScreenC& screen = GUI::Screen();
  const bool hasKeys =
      std::any_of(screen.keys.begin(), screen.keys.end(), [](const GUI::FKDef& key) { return !key.strText.IsEmpty(); });
  m_keysTop = size.height() - (hasKeys ? KeyHeight : 0);
  m_content = QRect(0, TitleHeight, size.width(), m_keysTop - TitleHeight);
  auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(screen.dialog);
  GUI::BaseDialogC* page = tabs ? tabs->GetShownPage() : screen.dialog;
  if (const GUI::BaseDialogC* shown = page ? page : screen.dialog; m_state.page != shown) {
    const int start = m_state.startScroll;
    m_state = {
        .page = shown, .scroll = IsMainMenu(shown) ? start : 0, .startScroll = start, .rows = std::move(m_state.rows)};
  }
  if (tabs) AddTabs(*tabs);
  if (!screen.messageText.IsEmpty()) AddFootNote(screen.messageText);
  m_inPage = true;
  if (screen.message)
    AddMessage(*screen.message);
  else if (auto* menu = dynamic_cast<GUI::GraphMenuDialogC*>(page))
    AddMenu(*menu);
  else if (tabs && tabs->IsMapShown() && tabs->GetMapCtrl())
    Place({tabs->GetMapCtrl(), {.kind = GUI::CtrlInfoT::Map}, m_content});
  else if (page)
    AddPage(*page);
  m_inPage = false;
  AddTitle(screen);
  if (hasKeys) AddKeys(screen);
  if (m_state.openList) AddChoices();
  if (m_map && !m_map->GetOpenMenu().empty()) AddMapMenu(*m_map);
  if (!m_closer) m_state.overlay.reset();
  if (screen.progress) AddProgress(*screen.progress);
  if (!screen.infoText.IsEmpty()) AddInfo(screen);
}

PartT& LayoutC::Add(QRect rect, std::function<void(QPainter&)> paint, InputT tap) {
  m_parts.push_back({rect, std::move(paint), std::move(tap), nullptr, m_inPage});
  return m_parts.back();
}

void LayoutC::Paint(QPainter& painter) const {
  painter.fillRect(QRect(QPoint(), m_size), Paper);
  for (const PartT& part : m_parts) {
    painter.save();
    if (part.scrolls) painter.setClipRect(m_content);
    part.paint(painter);
    painter.restore();
  }
}

const PartT* LayoutC::Find(QPoint at) const {
  const auto part = std::find_if(m_parts.rbegin(), m_parts.rend(), [&](const PartT& p) {
    return p.rect.contains(at) && (p.tap || p.ctrl) && (!p.scrolls || m_content.contains(at));
  });
  return part == m_parts.rend() ? nullptr : &*part;
}

bool LayoutC::IsCancelKey(QPoint at) const {
  const int width = (m_size.width() - SHIFT_WIDTH) / 6;
  return QRect(5 * width, m_size.height() - KeyHeight, width, KeyHeight).contains(at);
}

void LayoutC::AddTitle(const GUI::ScreenC& screen) {
  const QRect bar(0, 0, m_size.width(), TitleHeight);
  const bool isStart = IsMainMenu(screen.dialog);
  const int back = isStart ? 16 : BACK_WIDTH;
  const StringC name = screen.title.IsEmpty() ? ABL::AppLibrariesC::GetName(screen.appId) : screen.title;
  const QString title = ToQt(name), job = isStart ? GetWhereabouts() : GetJobName();
  const int jobWidth = std::min(bar.width() / 2, GetTextWidth(job, 15) + 20);
  Add(bar, [=, busy = screen.busy](QPainter& p) {
    p.fillRect(bar, Bar);
    Write(p, bar.adjusted(back, 0, -jobWidth, 0), title, 20, Paper, Qt::AlignVCenter, true);
    Write(p, QRect(bar.right() - jobWidth, 0, jobWidth - 10, TitleHeight), busy ? QString(QChar(u'\u231b')) : job, 15,
          Paper, Qt::AlignRight | Qt::AlignVCenter);
  });
  if (isStart) return;
  Add(
      QRect(0, 0, back, TitleHeight),
      [=](QPainter& p) {
        p.setRenderHint(QPainter::Antialiasing);
        p.setPen(QPen(Paper, 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        p.drawPolyline(QPolygon({{back / 2 + 4, 12}, {back / 2 - 6, 22}, {back / 2 + 4, 32}}));
      },
      [&state = m_state, hasKeypad = m_hasKeypad] {
        if (!hasKeypad) return GUI::InputC::Back();
        state.keypad = false;
        return true;
      });
}

void LayoutC::AddTabs(GUI::TabbedDialogC& tabs) {
  struct TabT {
    int index;
    QString caption;
    bool shown;
  };
  std::vector<TabT> offered;
  for (int i = 0; i < tabs.GetPageCount(); ++i) {
    if (!tabs.IsTabInvisible(i))
      offered.push_back({i, ToQt(tabs.GetPageCaption(i)), i == tabs.GetActivePage() && !tabs.IsMapShown()});
  }
  if (tabs.GetMapCtrl()) offered.push_back({tabs.GetPageCount(), ToQt(HostText(HOST_Map)), tabs.IsMapShown()});
  if (offered.size() < 2) return;
  const int width = std::min(200, m_size.width() / int(offered.size()));
  QRect tab(0, m_content.top(), width, TabHeight);
  Add(QRect(0, tab.top(), m_size.width(), TabHeight),
      [=, row = QRect(0, tab.top(), m_size.width(), TabHeight)](QPainter& p) {
        p.fillRect(row, Pale);
        p.fillRect(QRect(row.left(), row.bottom() - 1, row.width(), 2), Accent);
      });
  for (const TabT& t : offered) {
    Add(
        tab,
        [=](QPainter& p) {
          if (t.shown) p.fillRect(tab, Accent);
          Write(p, tab.adjusted(6, 0, -6, 0), t.caption, 17, t.shown ? Paper : Ink, Qt::AlignCenter, t.shown);
        },
        [index = t.index] { return GUI::InputC::SelectTab(index); })
        .text = t.caption;
    tab.translate(width, 0);
  }
  m_content.setTop(m_content.top() + TabHeight);
}

void LayoutC::AddKeys(const GUI::ScreenC& screen) {
  const int top = m_keysTop, width = (m_size.width() - SHIFT_WIDTH) / 6;
  Add(QRect(0, top, m_size.width(), KeyHeight),
      [=, row = QRect(0, top, m_size.width(), KeyHeight)](QPainter& p) { p.fillRect(row, Bar); });
  for (int i = 0; i < 6; ++i) {
    const int key = i + (screen.shift ? 6 : 0);
    const GUI::FKDef& definition = screen.keys[size_t(key)];
    if (definition.strText.IsEmpty()) continue;
    const QRect rect(i * width, top, width, KeyHeight);
    const bool usable = definition.bEnabled && definition.poOwner && !screen.busy;
    Add(
        rect,
        [=, text = ToQt(definition.strText)](QPainter& p) {
          const QColor ink = usable ? Ink : Grey;
          DrawButton(p, rect, usable ? Paper : Pale, Edge);
          Write(p, rect.adjusted(8, 4, 0, 0), QString("F%1").arg(i + 1), 11, ink, Qt::AlignLeft | Qt::AlignTop);
          Write(p, rect.adjusted(7, 15, -7, -4), text, 17, ink, Qt::AlignCenter, true);
        },
        [&state = m_state, key] {
          state.keypad = false;  // what the key brings is read on the page
          return GUI::InputC::FunctionKey(key);
        })
        .text = ToQt(definition.strText);
  }
  const bool more = std::any_of(screen.keys.begin() + GUI::SHFK1, screen.keys.end(),
                                [](const GUI::FKDef& k) { return !k.strText.IsEmpty() && k.bEnabled && k.poOwner; });
  if (!more) return;
  const QRect rect(m_size.width() - SHIFT_WIDTH, top, SHIFT_WIDTH, KeyHeight);
  Add(
      rect,
      [=, on = screen.shift](QPainter& p) {
        DrawButton(p, rect, on ? Accent : AccentPale, Edge);
        Write(p, rect, QString(QChar(u'\u21e7')), 28, on ? Paper : Accent, Qt::AlignCenter, true);
      },
      [on = screen.shift] { return GUI::InputC::SetShift(!on), true; });
}

void LayoutC::AddFootNote(const StringC& text) {
  const QRect line(0, m_content.bottom() - 29, m_size.width(), 30);
  m_content.setBottom(line.top() - 1);
  Add(line, [=, text = ToQt(text)](QPainter& p) {
    p.fillRect(line, Pale);
    Write(p, line.adjusted(12, 0, -12, 0), text, 16, Ink, Qt::AlignVCenter);
  });
}

// Over the title: what the surveyor reads and fills in stays free.
void LayoutC::AddInfo(const GUI::ScreenC& screen) {
  const int back = IsMainMenu(screen.dialog) ? 0 : BACK_WIDTH;
  const QRect box(back, 0, m_size.width() - back, TitleHeight);
  Add(box, [=, words = ToQt(screen.infoText)](QPainter& p) {
    p.fillRect(box, AccentPale);
    Write(p, box.adjusted(12, 2, -12, -2), words, 18, Ink, Qt::AlignVCenter, true);
  });
}

void LayoutC::AddMessage(const GUI::MessageInfoC& message) {
  const QString text = ToQt(message.text);
  const int width = std::min(m_content.width() - 60, 640), inner = width - 112;
  const int height = std::clamp(GetTextHeight(text, inner, 20) + 40, 110, m_content.height() - 20);
  const QRect box(m_content.center().x() - width / 2, m_content.center().y() - height / 2, width, height);
  Add(m_content, [=, area = m_content, type = message.type](QPainter& p) {
    p.fillRect(area, Pale);
    DrawButton(p, box, Paper, Ink);
    const bool wrong = type == GUI::MessageDialogC::MT_Error || type == GUI::MessageDialogC::MT_Warning;
    const QRect sign(box.left() + 22, box.center().y() - 26, 52, 52);
    p.setPen(Qt::NoPen);
    p.setBrush(wrong ? Alarm : Accent);
    p.drawEllipse(sign);
    Write(p, sign,
          wrong                                      ? "!"
          : type == GUI::MessageDialogC::MT_Question ? "?"
                                                     : "i",
          34, Paper, Qt::AlignCenter, true);
    Write(p, box.adjusted(92, 12, -18, -12), text, 20, Ink, Qt::AlignVCenter);
  });
}

void LayoutC::AddProgress(const GUI::ProgressDialogC& progress) {
  const QRect box(m_size.width() / 2 - 280, m_size.height() / 2 - 70, 560, 130);
  m_covered += box;
  Add(m_content.united(box), [=, text = ToQt(progress.GetText()), percent = progress.GetProgress()](QPainter& p) {
    DrawButton(p, box, Paper, Ink);
    Write(p, box.adjusted(20, 12, -20, -64), text, 19, Ink, Qt::AlignVCenter);
    const QRect bar = box.adjusted(20, 76, -20, -24);
    p.fillRect(bar, Pale);
    p.fillRect(QRect(bar.topLeft(), QSize(bar.width() * std::clamp(percent, 0, 100) / 100, bar.height())), Accent);
  });
}

// ---- menus

void LayoutC::AddMenu(GUI::GraphMenuDialogC& menu) {
  const bool isStart = IsMainMenu(&menu), tiles = menu.GetItemCount() > 8;
  const int columns = tiles ? 3 : 1, count = menu.GetItemCount(), width = (m_content.width() - 16) / columns;
  const int height =
      tiles ? TILE_HEIGHT : std::clamp((m_content.height() - 12) / std::max(count, 1), LeastMenuHeight, 66);
  std::vector<const GUI::GraphMenuDialogC::ItemT*> items;
  for (const auto& item : menu.GetItems()) items.push_back(&item);
  const auto group = [](const auto* item) { return GetGroup(item->id); };
  if (isStart) std::stable_sort(items.begin(), items.end(), [&](auto* a, auto* b) { return group(a) < group(b); });

  int y = 6, column = 0;
  std::vector<std::pair<QRect, GroupT>> headings;
  for (const auto* item : items) {
    if (isStart && (headings.empty() || headings.back().second != group(item))) {
      y += column > 0 ? height : 0;
      column = 0;
      headings.push_back({QRect(14, y, m_content.width() - 28, HEADING_HEIGHT), group(item)});
      y += HEADING_HEIGHT;
    }
    m_entries.push_back({item->id, QRect(8 + column * width, y, width, height)});
    if (++column == columns) column = 0, y += height;
  }
  const int whole = y + (column > 0 ? height : 0) + 6;
  for (const EntryT& entry : m_entries) {
    if (entry.id != menu.GetSelection() || m_state.marked == entry.id) continue;
    m_state.marked = entry.id;
    m_state.scroll =
        std::clamp(m_state.scroll, entry.rect.bottom() + 6 - m_content.height(), entry.rect.top() - HEADING_HEIGHT);
  }
  m_state.scroll = std::clamp(m_state.scroll, 0, std::max(0, whole - m_content.height()));
  if (isStart) m_state.startScroll = m_state.scroll;
  for (const auto& [place, which] : headings) {
    const QRect rect = place.translated(0, m_content.top() - m_state.scroll);
    const QString text = GetGroupName(which);
    Add(rect, [=](QPainter& p) { Write(p, rect, text, 15, Accent, Qt::AlignVCenter, true); });
  }
  for (size_t i = 0; i < items.size(); ++i) {
    m_entries[i].rect.translate(0, m_content.top() - m_state.scroll);
    AddEntry(menu, *items[i], m_entries[i].rect, isStart);
  }
  AddScrollBar(whole);
}

void LayoutC::AddEntry(const GUI::GraphMenuDialogC& menu, const GUI::GraphMenuDialogC::ItemT& item, const QRect& rect,
                       bool needsIcon) {
  const bool isMarked = item.id == menu.GetSelection();
  const QColor ink = menu.IsItemEnabled(item.id) ? Ink : Grey;
  Add(
      rect,
      [=, id = item.id, icon = item.icon, text = ToQt(item.text), more = ToQt(item.description)](QPainter& p) {
        DrawButton(p, rect, isMarked ? AccentPale : Paper, isMarked ? Accent : Edge);
        const double scale = p.device()->devicePixelRatioF() * p.transform().m11();
        QPixmap picture = LoadPicture(icon, {40, 40}, scale);
        if (picture.isNull() && needsIcon) picture = LoadIcon(id, {40, 40}, scale);
        if (!picture.isNull()) {
          const QRectF place(QPointF(), picture.deviceIndependentSize());
          p.drawPixmap(QPointF(rect.left() + 32, rect.center().y()) - place.center(), picture);
        }
        const QRect words = rect.adjusted(picture.isNull() ? 16 : 60, 4, -8, -4);
        const int upper = more.isEmpty() ? 0 : words.height() / 2;
        Write(p, words.adjusted(0, 0, 0, -upper), text, 18, ink, Qt::AlignVCenter, isMarked);
        if (!more.isEmpty()) Write(p, words.adjusted(0, upper, 0, 0), more, 14, ink, Qt::AlignVCenter);
      },
      [id = item.id] { return GUI::InputC::MenuItem(id); })
      .text = ToQt(item.text);
}

int LayoutC::GetNeighbour(int entry, int right, int down) const {
  const auto from = std::find_if(m_entries.begin(), m_entries.end(), [&](const EntryT& e) { return e.id == entry; });
  if (from == m_entries.end()) return entry;
  if (right != 0) {
    const auto next = from - m_entries.begin() + right;
    return next < 0 || next >= std::ssize(m_entries) ? entry : m_entries[size_t(next)].id;
  }
  const QPoint start = from->rect.center();
  const auto distance = [&](const EntryT& e) {
    const QPoint way = e.rect.center() - start;
    return way.y() * down <= 0 ? std::numeric_limits<int>::max() : 10 * std::abs(way.y()) + std::abs(way.x());
  };
  const auto next = std::min_element(m_entries.begin(), m_entries.end(),
                                     [&](const EntryT& a, const EntryT& b) { return distance(a) < distance(b); });
  return distance(*next) == std::numeric_limits<int>::max() ? entry : next->id;
}

void LayoutC::AddScrollBar(int whole) {
  if (whole <= m_content.height()) return;
  const int height = m_content.height() * m_content.height() / whole;
  const QRect bar(m_content.right() - 5, m_content.top() + m_state.scroll * m_content.height() / whole, 5, height);
  Add(bar, [=](QPainter& p) { p.fillRect(bar, Edge); });
}
}

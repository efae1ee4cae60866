#include "SitePanel.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QRadioButton>

#include "ScreenView.h"
#include "Text.h"
#include "app/SystemState.h"
#include "base/StringC.h"
#include "measure/Sim.h"

namespace WND {
namespace {
constexpr int HIDDEN = Qt::UserRole, IS_ROVER = Qt::UserRole + 1;
constexpr int LEAST_ROWS = 4, ANSWER_HEIGHT = 36;  // two lines

std::optional<SIM::PrismC> FindPrism(const std::string& name) {
  for (const SIM::PrismC& prism : SIM::WorldC::Instance().GetPrisms()) {
    if (prism.name == name) return prism;
  }
  return {};
}
}

SitePanelC::SitePanelC(ScreenViewC& view, QWidget* parent)
    : QWidget(parent),
      m_view(view),
      m_systems(new QButtonGroup(this)),
      m_prisms(new QListWidget),
      m_command(new QLineEdit),
      m_answer(new QLabel(this)) {
  setFont(Style::Font(14));
  setFixedWidth(230);
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins(10, 6, 10, 6);
  int row = 0;
  auto* title = new QLabel(Words(TXT_Site));
  title->setFont(Style::Font(16, true));
  grid->addWidget(title, row++, 0, 1, 2);
  for (const auto& [id, text, word] : {std::tuple{ABL::SystemStateC::MS_Tps, TXT_TotalStation, "system tps"},
                                       std::tuple{ABL::SystemStateC::MS_Gps, TXT_Rover, "system gnss"}}) {
    auto* button = new QRadioButton(Words(text));
    button->setFocusPolicy(Qt::NoFocus);  // the keys stay with the controller
    m_systems->addButton(button, id);
    connect(button, &QRadioButton::clicked, [this, word = std::string(word)] { Say(word); });
    grid->addWidget(button, row++, 0, 1, 2);
  }
  grid->addWidget(m_prisms, row++, 0, 1, 2);
  m_prisms->setFocusPolicy(Qt::NoFocus);
  connect(m_prisms, &QListWidget::currentRowChanged, [this] { ShowPlace(); });

  m_aim = AddButton(Words(TXT_Aim), [this] { Say("aim " + GetPrism()); });
  m_hide = AddButton(Words(TXT_Hide), [this] {
    const auto prism = FindPrism(GetPrism());
    if (prism) Say((prism->visible ? "hide " : "show ") + prism->name);
  });
  grid->addWidget(m_aim, row, 0);
  grid->addWidget(m_hide, row++, 1);
  const std::array names{TXT_Easting, TXT_Northing, TXT_Height};
  for (size_t i = 0; i < names.size(); ++i) {
    m_place[i] = new QDoubleSpinBox;
    m_place[i]->setDecimals(3);
    m_place[i]->setRange(-1e8, 1e8);
    m_place[i]->installEventFilter(this);
    grid->addWidget(new QLabel(Words(names[i])), row, 0);
    grid->addWidget(m_place[i], row++, 1);
  }
  m_move = AddButton(Words(TXT_Move), [this] { MoveChosen(); });
  grid->addWidget(m_move, row++, 0, 1, 2);
  grid->addWidget(AddButton(Words(TXT_Level), [this] { Say("tilt 0 0"); }), row, 0);
  grid->addWidget(AddButton(Words(TXT_Knock), [this] { Say("tilt 0.2 0.1"); }), row++, 1);
  m_command->setPlaceholderText(Words(TXT_Command));
  m_command->installEventFilter(this);
  connect(m_command, &QLineEdit::returnPressed, [this] { Say(m_command->text().toStdString()); });
  grid->addWidget(m_command, row++, 0, 1, 2);
  grid->setRowMinimumHeight(row, ANSWER_HEIGHT);
  m_answer->setWordWrap(true);
  m_answer->setTextFormat(Qt::PlainText);
  m_answer->setMargin(2);
  m_answer->setAutoFillBackground(true);
  m_answer->installEventFilter(this);
  m_answer->hide();
  Refresh();
  m_prisms->setMinimumHeight(LEAST_ROWS * m_prisms->sizeHintForRow(0) + 2 * m_prisms->frameWidth());
}

QPushButton* SitePanelC::AddButton(const QString& caption, std::function<void()> pressed) {
  auto* button = new QPushButton(caption);
  button->setMinimumHeight(28);
  button->setFocusPolicy(Qt::NoFocus);
  connect(button, &QPushButton::clicked, std::move(pressed));
  return button;
}

// Below the command; a long one lies over the panel until it is touched.
void SitePanelC::ShowAnswer(const QString& text) {
  const QRect line = m_command->geometry();
  m_answer->setText(text);
  const int height = m_answer->heightForWidth(line.width());
  const bool fits = height <= ANSWER_HEIGHT + layout()->spacing();
  m_answer->setFrameShape(fits ? QFrame::NoFrame : QFrame::Box);
  m_answer->setGeometry(line.left(), fits ? line.bottom() + 2 : std::max(0, line.top() - height - 4), line.width(),
                        height);
  m_answer->raise();
  m_answer->show();
}

void SitePanelC::resizeEvent(QResizeEvent*) {
  if (m_answer->isVisible()) ShowAnswer(m_answer->text());
}

bool SitePanelC::eventFilter(QObject* field, QEvent* event) {
  if (field == m_answer && event->type() == QEvent::MouseButtonPress) m_answer->hide();
  if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(field, event);
  const int key = static_cast<QKeyEvent*>(event)->key();
  if (key != Qt::Key_Escape && (key < Qt::Key_F1 || key > Qt::Key_F12)) return QWidget::eventFilter(field, event);
  m_view.setFocus();
  QApplication::sendEvent(&m_view, event);
  return true;
}

void SitePanelC::Say(const std::string& word) {
  m_view.AddInput([this, word] {
    std::string answer;
    bool done = false;
    BSS::EventQueueC::Ui().RunNow([&] { done = SIM::WorldC::Instance().Command(word, answer); });
    const QString text = answer == "locked" ? Words(TXT_Locked) : QString::fromStdString(answer);
    ShowAnswer(text.isEmpty() ? Words(TXT_Done) : text);
    Refresh();
    return done;
  });
}

std::string SitePanelC::GetPrism() const {
  return m_prisms->currentItem() && !IsRoverChosen() ? m_prisms->currentItem()->text().toStdString() : std::string();
}
bool SitePanelC::IsRoverChosen() const {
  return m_prisms->currentItem() && m_prisms->currentItem()->data(IS_ROVER).toBool();
}

void SitePanelC::MoveChosen() {
  const std::string what = IsRoverChosen() ? "rover" : "move " + GetPrism();
  Say(StrFormatA("%s %.3f %.3f %.3f", what, m_place[0]->value(), m_place[1]->value(), m_place[2]->value()));
}

void SitePanelC::Refresh() {
  if (QAbstractButton* system = m_systems->button(ABL::SystemStateC::Instance()->GetMeasSys()))
    system->setChecked(true);
  const std::vector<SIM::PrismC> prisms = SIM::WorldC::Instance().GetPrisms();
  const int count = int(prisms.size());
  bool same = count + 1 == m_prisms->count();
  for (int i = 0; same && i < count; ++i) {
    const auto* item = m_prisms->item(i);
    const SIM::PrismC& prism = prisms[size_t(i)];
    same = item->text().toStdString() == prism.name && item->data(HIDDEN).toBool() == !prism.visible;
  }
  if (same) {  // a command may have moved what is chosen, or its path
    const bool isTyped =
        std::any_of(m_place.begin(), m_place.end(), [](const auto* field) { return field->hasFocus(); });
    if (!isTyped && GetPlace() != m_shown) ShowPlace();
    return;
  }
  const bool wasRover = IsRoverChosen();
  const std::string chosenPrism = GetPrism();
  const QSignalBlocker quiet(m_prisms);
  m_prisms->clear();
  for (const SIM::PrismC& prism : prisms) {
    auto* item = new QListWidgetItem(QString::fromStdString(prism.name), m_prisms);
    item->setData(HIDDEN, !prism.visible);
    if (!prism.visible) item->setForeground(Style::Grey);
    if (prism.name == chosenPrism || m_prisms->count() == 1) m_prisms->setCurrentItem(item);
  }
  (new QListWidgetItem(Words(TXT_Rover), m_prisms))->setData(IS_ROVER, true);
  if (wasRover || count == 0) m_prisms->setCurrentRow(count);
  ShowPlace();
}

std::array<double, 3> SitePanelC::GetPlace() const {
  const auto prism = FindPrism(GetPrism());
  const SIM::PlaceC place = prism ? prism->centre : SIM::WorldC::Instance().GetRover().ground;
  return {place.easting, place.northing, place.height};
}

void SitePanelC::ShowPlace() {
  const auto prism = FindPrism(GetPrism());
  for (QPushButton* button : {m_aim, m_hide}) button->setEnabled(prism.has_value());
  m_move->setEnabled(prism || IsRoverChosen());
  if (prism) m_hide->setText(Words(prism->visible ? TXT_Hide : TXT_Show));
  if (!prism && !IsRoverChosen()) return;
  m_shown = GetPlace();
  for (size_t i = 0; i < m_place.size(); ++i) m_place[i]->setValue(m_shown[i]);
}
}

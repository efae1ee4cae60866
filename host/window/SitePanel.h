#pragma once
#include <QButtonGroup>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

namespace WND {
class ScreenViewC;

// What a surveyor does outside with hands and feet, here with buttons: each is a word of the simulated site. Function
// keys and Escape go to the controller wherever the focus is.
class SitePanelC : public QWidget {
 public:
  explicit SitePanelC(ScreenViewC& view, QWidget* parent = nullptr);
  void Refresh();  // prisms, rover and measuring system as they are now

 protected:
  bool eventFilter(QObject*, QEvent*) override;
  void resizeEvent(QResizeEvent*) override;

 private:
  void Say(const std::string& word);  // the answer, or what is wrong, stands at the foot
  void ShowAnswer(const QString&);
  std::string GetPrism() const;  // empty for the rover
  bool IsRoverChosen() const;
  std::array<double, 3> GetPlace() const;  // of the chosen prism, or of the rover
  void ShowPlace();
  void MoveChosen();
  QPushButton* AddButton(const QString& caption, std::function<void()> pressed);

  ScreenViewC& m_view;
  QButtonGroup* m_systems;
  QListWidget* m_prisms;  // and the rover behind them
  std::array<QDoubleSpinBox*, 3> m_place{};
  std::array<double, 3> m_shown{};
  QPushButton *m_aim, *m_hide, *m_move;
  QLineEdit* m_command;
  QLabel* m_answer;
};
}

#pragma once
#include <QButtonGroup>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

namespace WND {
class ScreenViewC;

// What a surveyor does outside with hands and feet, here with buttons: each is a word of the simulated site.
class SitePanelC : public QWidget {
 public:
  explicit SitePanelC(ScreenViewC& view, QWidget* parent = nullptr);
  void Refresh();  // prisms and measuring system as they are now

 private:
  void Say(const std::string& word);  // the answer, or what is wrong, stands at the foot
  std::string GetPrism() const;
  void ShowPrism();
  QPushButton* AddButton(const QString& caption, std::function<void()> pressed);

  ScreenViewC& m_view;
  QButtonGroup* m_systems;
  QListWidget* m_prisms;
  std::array<QDoubleSpinBox*, 3> m_place{};
  QPushButton *m_aim, *m_hide, *m_move;
  QLineEdit* m_command;
  QLabel* m_answer;
};
}

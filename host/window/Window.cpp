#include "Window.h"

#include <QHBoxLayout>
#include <QScreen>
#include <QStyle>

#include "Style.h"

namespace WND {
WindowC::WindowC() : m_screen(this), m_site(m_screen, this), m_frontEnd(m_screen) {
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, 0, 0);
  row->setSpacing(0);
  row->addWidget(&m_screen, 1);
  row->addWidget(&m_site);
  resize(Style::Width + m_site.width(), Style::Height);
  setWindowTitle("Vireo");
  m_frontEnd.onChanged = [this] { m_site.Refresh(); };
}

void WindowC::Run() {
  const QSize room = screen()->availableSize();
  const bool fits =
      width() <= room.width() && height() + style()->pixelMetric(QStyle::PM_TitleBarHeight) <= room.height();
  resize(size().boundedTo(room));  // nobody maximizes it where no window manager runs
  fits ? show() : showMaximized();
  m_screen.setFocus();
  m_frontEnd.Run();
}

void WindowC::closeEvent(QCloseEvent*) { m_frontEnd.End(); }
}
